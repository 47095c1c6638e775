// What the human does with the hand: picking a tile, finishing an open choice, and the six action buttons.
#include "table/playing.h"

#include "foundation/ui/user_setting.h"
#include "table/sound.h"
#include "table/table_hud.h"

#include <algorithm>

namespace {

constexpr float kRepeatAfter = 0.7f, kRepeatEach = 0.05f;

// The ranks that a way needs beside the discard, from the discard's own.
std::array<int, 2> stepsOf(int way) {
    return way == 1 ? std::array{-2, -1} : way == 2 ? std::array{-1, 1} : std::array{1, 2};
}

} // namespace

// --- Picking a tile.

void Playing::selectByTouch() {
    keySelect = false;
    const int before = std::exchange(tile_selected, -1);
    checkValue = -1;
    const Player &human = client.cp();
    if (const int index = view->handSlotAt(pointer(), human.size()); index >= 0) {
        checkValue = human.tile_value(index);
        if ((client.readyToDiscard || choosing()) && !human.hand[static_cast<std::size_t>(index)].isLock)
            tile_selected = index;
    }
    if (tile_selected != before) {
        if (tile_selected != -1)
            sound(&SoundManager::playTileSelect);
        if ((client.isTurnPlayer() && client.readyToDiscard && !human.reached) || choosing())
            refreshHuman();
    }
    checkHighlight(true);
}

void Playing::selectByKey() {
    keySelect = false;
    checkValue = tile_selected >= 0 && tile_selected < client.cp().size() ? client.cp().tile_value(tile_selected) : -1;
    refreshHuman();
    checkHighlight(false);
}

// Left and right run around the hand, past locked tiles and, while a kan is chosen, past the same kind.
void Playing::moveSelection(bool right) {
    const auto &hand = client.cp().hand;
    const int size = client.cp().size(), from = tile_selected;
    const bool acts = keyLeftRightHold == 0 || keyLeftRightHold >= kRepeatAfter;
    if (acts && size > 0) {
        const auto qualifies = [&](int index) {
            const Tile &tile = hand[static_cast<std::size_t>(index)];
            return !tile.isLock && !(kanChoosing && from >= 0 && tile == hand[static_cast<std::size_t>(from)]);
        };
        int at = from;
        for (int steps = 0; steps < size; ++steps) {
            at = right ? (at + 1) % size : at <= 0 ? size - 1 : at - 1;
            if (qualifies(at)) {
                tile_selected = at;
                break;
            }
        }
        if (keyLeftRightHold >= kRepeatAfter)
            keyLeftRightHold = kRepeatAfter - kRepeatEach;
    }
    keySelect = true;
    keyLeftRightHold += static_cast<float>(World::current().time().frameSeconds);
}

// Touching a tile anywhere shows where its other copies lie.
void Playing::checkHighlight(bool withPointer) {
    if (checkValue == -1 && withPointer)
        checkValue = view->shownTileAt(pointer());
    if (checkValue == -1 && withPointer) {
        const int value = view->tableTileAt(pointer());
        const bool hidden = value >= 0 && std::any_of(client.player.begin() + 1, client.player.end(), [=](const Player &seat) { return seat.exists(Tile(value), false); });
        checkValue = hidden ? -1 : value;
    }
    view->checkColors(client, checkValue);
}

int Playing::checkhandtileislock(int index) {
    for (; index > 0; --index)
        if (!client.cp().hand[static_cast<std::size_t>(index)].isLock)
            return index;
    return 0;
}

void Playing::selectLastOpenTile() {
    tile_selected = checkhandtileislock(client.cp().size() - 1);
    keySelect = true;
}

// --- Finishing what was picked. False: the tutorial refuses and ends the frame.

bool Playing::commit() {
    if (checkValue != -1)
        view->clearColor(TableView::ccheck);
    checkValue = -1;
    const Player &human = client.cp();
    if (tile_selected == -1) {
        if (chiChoosing && (keyControl || chipanel_chiobject_selected)) {
            if (tutorial && tutorialStep == 2) {
                if (keyChiWay != 2) { // the lesson goes on with the run in the middle
                    chipanel_chiobject_selected = false;
                    tutorialSetStep(2);
                    return false;
                }
                tutorialBoxClose();
            }
            chiChoosing = chipanel_chiobject_selected = false;
            client.sendAction(ACTION::CHI, std::exchange(keyChiWay, -1));
            endChoice();
        }
        return true;
    }
    if (tile_selected >= human.size())
        return tile_selected = -1, true;
    if (tutorial && tutorialStep == 2) {
        if (tile_selected != 5 && tile_selected != 7 && tile_selected != 8) {
            tile_selected = -1;
            handRefresh(client.player[0].position);
            tutorialSetStep(2);
            return false;
        }
        tutorialBoxClose();
    }
    if (chiChoosing) {
        commitChi();
    } else if (ponChoosing) {
        const bool red = human.hand[static_cast<std::size_t>(tile_selected)].isRed();
        ponChoosing = false;
        client.sendAction(ACTION::PON, red ? 0 : kKeepsRedFive);
        endChoice();
    } else if (kanChoosing) {
        client.sendSelfAction(ACTION::KAN, human.hand[static_cast<std::size_t>(tile_selected)].type());
        endChoice();
    } else if (reachChoosing) {
        reachChoosing = false;
        client.sendSelfAction(ACTION::REACH, tile_selected);
        endChoice();
    } else {
        discardTile(tile_selected);
        tile_selected = -1;
    }
    return true;
}

void Playing::endChoice() {
    tile_selected = -1;
    client.cp().unlockAll();
    hud->hideChiPanel();
    refreshHuman();
}

void Playing::lockExcept(const std::vector<int> &indexes) {
    auto &hand = client.cp().hand;
    for (std::size_t i = 0; i < hand.size(); ++i)
        hand[i].isLock = std::ranges::find(indexes, static_cast<int>(i)) == indexes.end();
}

// The first red copy of a kind and the first plain one, by hand index.
std::vector<int> Playing::redAndPlain(int kind) const {
    const auto &hand = client.player[0].hand;
    std::vector<int> found;
    for (const bool red : {true, false}) {
        const auto copy = std::ranges::find_if(hand, [=](const Tile &tile) { return tile.type() == kind && tile.isRed() == red; });
        if (copy != hand.end())
            found.push_back(static_cast<int>(copy - hand.begin()));
    }
    return found;
}

bool Playing::needsFive(int way) const {
    const int rank = client.current_discard.rank();
    const auto steps = stepsOf(way);
    return rank + steps[0] == 5 || rank + steps[1] == 5;
}

// Which way the picks mean; false while another pick is needed to know.
bool Playing::chiWayOfPick(int &way) {
    const auto &hand = client.cp().hand;
    const Tile discard = client.current_discard, pick = hand[static_cast<std::size_t>(tile_selected)];
    const int r = discard.rank(), q = pick.rank(), ways = client.cp().canChiWay(discard.value);
    if (chiSelected != -1) {
        const int q1 = hand[static_cast<std::size_t>(chiSelected)].rank();
        way = q1 < r && q < r ? 1 : q1 > r && q > r ? 4 : 2;
        return true;
    }
    chiSelected = tile_selected;
    if (ways == 1 || ways == 2 || ways == 4) {
        way = ways;
    } else {
        way = q == r - 2 ? 1 : q == r + 2 ? 4 : 2;
        const int both = q == r - 1 ? 3 : 6;
        if (rule.mj_type == MJ_TYPE::JAPAN && way == 2 && (ways & both) == both) {
            // Either of two runs: the second pick tells which.
            const std::array partners = q == r - 1 ? std::array{r - 2, r + 1} : std::array{r - 1, r + 2};
            std::vector<int> open;
            for (std::size_t i = 0; i < hand.size(); ++i)
                if (hand[i].suit() == discard.suit() && std::ranges::find(partners, hand[i].rank()) != partners.end())
                    open.push_back(static_cast<int>(i));
            lockExcept(open);
            return false;
        }
    }
    if (rule.mj_type == MJ_TYPE::JAPAN && q != 5 && needsFive(way)) {
        const auto fives = redAndPlain(discard.type() - r + 5);
        if (fives.size() == 2) {
            lockExcept(fives);
            return false;
        }
    }
    return true;
}

void Playing::commitChi() {
    int way = 0;
    if (!chiWayOfPick(way)) {
        tile_selected = -1;
        refreshHuman();
        return;
    }
    if (rule.mj_type == MJ_TYPE::JAPAN)
        for (const int index : {chiSelected, tile_selected}) {
            const Tile &pick = client.cp().hand[static_cast<std::size_t>(index)];
            if (pick.rank() != 5)
                continue;
            if (!pick.isRed() && redAndPlain(pick.type()).size() == 2)
                way += kKeepsRedFive;
            break;
        }
    chiChoosing = false;
    client.sendAction(ACTION::CHI, way);
    endChoice();
}

std::array<int, 2> Playing::chiWayTiles(int way) const {
    std::array<int, 2> indexes{-1, -1};
    if (way <= 0)
        return indexes;
    const auto &hand = client.player[0].hand;
    const Tile discard = client.current_discard;
    const auto steps = stepsOf(way);
    for (std::size_t i = 0; i < 2; ++i) {
        const auto tile = std::ranges::find_if(hand, [&](const Tile &t) { return t.suit() == discard.suit() && t.rank() == discard.rank() + steps[i]; });
        if (tile != hand.end())
            indexes[i] = static_cast<int>(tile - hand.begin());
    }
    return indexes;
}

// The tile that completes the run which the selected one begins.
int Playing::chiPartner() const {
    const auto &hand = client.player[0].hand;
    if (!chiChoosing || tile_selected < 0 || tile_selected >= static_cast<int>(hand.size()))
        return -1;
    const Tile discard = client.current_discard;
    int partner = 0;
    switch (hand[static_cast<std::size_t>(tile_selected)].rank() - discard.rank()) {
    case -2: partner = -1; break;
    case -1: partner = 1; break;
    case 1: partner = -1; break;
    case 2: partner = 1; break;
    default: return -1;
    }
    const auto tile = std::ranges::find_if(hand, [&](const Tile &t) { return t.suit() == discard.suit() && t.rank() == discard.rank() + partner; });
    return tile == hand.end() ? -1 : static_cast<int>(tile - hand.begin());
}

void Playing::discardTile(int index) {
    if (tutorial && tutorialRefuses(index)) {
        tile_selected = -1;
        handRefresh(client.player[0].position);
        tutorialSetStep(tutorialStep);
        return;
    }
    Player &human = client.cp();
    view->tiles.setTileColor(human.tile_value(index), TableView::cnormal);
    human.willDiscard = -1;
    client.discardTile(index);
    hud->hideArrows();
    patternPaid = fingerDrawingChecked = false;
    playerTimerStop();
}

// --- The action buttons.

void Playing::actionButtonClick(int button) {
    if (client.actionAvailable == 0)
        return;
    if (tutorial && tutorialStep == 2 && button == 0) {
        tutorialSetStep(2);
        return;
    }
    client.actionAvailableDelay = 0;
    view->clearColor(TableView::csuggest);
    switch (button) {
    case 0: clickPass(); break;
    case 1: clickChi(); break;
    case 2: clickPon(); break;
    case 3: clickKan(); break;
    case 4: clickWin(); break;
    case 5: clickReach(); break;
    }
    hud->hideCursor();
    actionUIFinished = false;
    if (oneTimeSuggestion && AISuggestion && !autoPlay)
        toggleAISuggestion(-1);
    if (!choosing())
        playerTimerStop();
}

void Playing::closeChoices() {
    cancelOnly = chiChoosing = ponChoosing = kanChoosing = reachChoosing = false;
    client.cp().reachChoosing = false;
}

void Playing::clickPass() {
    Player &human = client.cp();
    if (cancelOnly) {
        closeChoices();
        human.unlockAll();
        if (!human.reached)
            refreshHuman();
    } else if (std::exchange(client.flowerWinChance, false)) {
        human.initFlowerWinChecked = true;
        if (!client.isTurnPlayer()) {
            client.sendAction(ACTION::CANCEL, 0);
        } else {
            client.sendSelfAction(ACTION::CANCEL, 0);
            if (client.turnNumber > 1) {
                client.drawFromBack = true;
                start(delayDraw());
            } else {
                checkSelfCommand();
            }
        }
    } else {
        client.sendAction(ACTION::CANCEL, 0);
    }
    if (!human.reached)
        sound(&SoundManager::playCancel);
}

void Playing::clickChi() {
    Player &human = client.cp();
    const Tile discard = client.current_discard;
    const bool several = human.chiChoice(discard), fives = human.chiChoiceRed(discard);
    const int ways = human.canChiWay(discard.value);
    if (!several && !fives) {
        client.sendAction(ACTION::CHI, ways);
        return;
    }
    chiChoosing = true;
    chiSelected = -1;
    client.actionAvailable = 0;
    if (keyControl) {
        keyChiWay = *std::ranges::find_if(kChiWays, [=](int way) { return (ways & way) != 0; });
    } else if (several) {
        UserSetting *settings = UserSetting::Share;
        const bool panel = settings && settings->setting()._chistyle() == MJChiStyle::Obvious;
        std::vector<int> candidates;
        for (int i = 0; i < human.size(); ++i) {
            const Tile &tile = human.hand[static_cast<std::size_t>(i)];
            const int step = tile.rank() - discard.rank();
            if (tile.suit() == discard.suit() && step != 0 && std::abs(step) <= 2)
                candidates.push_back(i);
        }
        lockExcept(panel ? std::vector<int>() : candidates);
        if (panel)
            hud->showChiPanel(discard, ways);
    } else {
        lockExcept(redAndPlain(discard.type() - discard.rank() + 5));
    }
    refreshHuman();
}

void Playing::ChiPanel_ChiObjectButton_OnClick(int way) {
    keyChiWay = way;
    chipanel_chiobject_selected = true;
}

void Playing::clickPon() {
    if (!client.cp().ponChoice(client.current_discard)) {
        client.sendAction(ACTION::PON, 0);
        return;
    }
    ponChoosing = true;
    client.actionAvailable = 0;
    lockExcept(redAndPlain(client.current_discard.type()));
    if (keyControl)
        selectLastOpenTile();
    refreshHuman();
}

void Playing::clickKan() {
    Player &human = client.cp();
    if (!client.isTurnPlayer()) {
        client.sendAction(ACTION::KAN, 0);
        return;
    }
    if (!human.kanChoice()) {
        const auto kind = std::ranges::find(human.canSelfKan, true);
        if (kind != human.canSelfKan.end())
            client.sendSelfAction(ACTION::KAN, static_cast<int>(kind - human.canSelfKan.begin()));
        return;
    }
    kanChoosing = cancelOnly = true;
    for (Tile &tile : human.hand)
        tile.isLock = tile.type() > 33 || !human.canSelfKan[static_cast<std::size_t>(tile.type())];
    if (keyControl)
        selectLastOpenTile();
    fingerDrawingChecked = false;
    refreshHuman();
}

void Playing::clickWin() {
    if (client.isTurnPlayer()) {
        client.readyToDiscard = false;
        client.sendSelfAction(ACTION::AGARI, client.flowerWinChance ? kFlowerOfOwn : 0);
    } else {
        client.sendAction(ACTION::AGARI, client.flowerWinChance ? kFlowerOfAnother : client.isKaning ? 1 : 0);
    }
}

void Playing::clickReach() {
    Player &human = client.cp();
    reachChoosing = cancelOnly = human.reachChoosing = true;
    for (std::size_t i = 0; i < human.hand.size(); ++i)
        human.hand[i].isLock = human.ready_hand[i].empty();
    if (keyControl)
        selectLastOpenTile();
    refreshHuman();
}
