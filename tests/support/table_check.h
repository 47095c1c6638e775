// TableCheck: compares what the player sees of a match with what the table server knows and the rules say. Call afterFrame() after each
// frame. Each check is a function whose name ends in "Difference". It returns what is wrong, such as "tiles in the wall: 43 instead of 42", or an
// empty text.
//
// The table server is ahead of the view, which takes its time to show each step. So most checks only apply while the server waits for the human.
// By then, nothing else will happen, and the view has to be right before the player decides.
#pragma once

#include "engine/platform/localisation.h"
#include "engine/scene/world.h"
#include "engine/widgets/widget_system.h"
#include "table/panels/hand_gen.h"
#include "tests/support/results_check.h"
#include "tests/support/visible_tiles.h"

#include <cmath>

class TableCheck : TableComparison {
public:
    explicit TableCheck(Playing &table, SoundCounter *sounds = nullptr) : TableComparison(table, sounds), results_(table, sounds) {}

    // Returns the first difference, or an empty text.
    std::string afterFrame() {
        if (!World::current().isDrawing() || table_.isQuitGame || table_.client.isNetworkGame() || table_.isReplay()) {
            previousRound_.reset(); // nobody sees the table, or the match has been abandoned, or the server does not decide
            results_.cancel();
            return {};
        }
        clearSoundsBetweenRounds();
        for (const std::string &difference : {differenceAtAnyMoment(), differenceBetweenRounds(), differenceDuringQuestion()})
            if (!difference.empty())
                return difference;
        return {};
    }

    // What has happened in the rounds that have ended. Tests make sure that their matches contain what they are about.
    struct Events {
        int rounds = 0, wins = 0, dealerWins = 0, runs = 0, triplets = 0, kans = 0, hiddenKans = 0, flowers = 0, claimOffers = 0, readyHands = 0, lockedTiles = 0, timeouts = 0, finalPlaces = 0;
    } events;

private:
    // --- What the server waits for.

    struct Question {
        int round, turn, tilesInWall;
        bool isClaim; // the human can claim another seat's tile; otherwise it is the human's turn
        bool operator==(const Question &) const = default;
    };
    // Returns what the human has to decide, or nothing. After reach, and when the time has run out, the program decides.
    std::optional<Question> currentQuestion() const {
        const Player &human = server_.player[0];
        if (!server_.gameStart || !server_.isIdle() || human.reached || isTimeUp())
            return {};
        const bool isClaim = server_.waiting_someone;
        if (isClaim && allowedActions() == 0)
            return {}; // the program passes for the human
        return Question{server_.numRound * 100 + server_.numDealer, server_.turnNumber, server_.deck.tileRemain(), isClaim};
    }
    // Returns whether the player can already decide. A key that is pressed in the first frame of a turn counts at once.
    bool canDecide() const {
        if (!question_)
            return false;
        return question_->isClaim ? !visibleButtons().empty() || table_.human.choice.isOpen() : table_.client.isTurnPlayer() && table_.client.readyToDiscard;
    }
    bool isTimeUp() const {
        if (!table_.timeMode)
            return false;
        constexpr double kTolerance = 0.2;
        const bool isUsedUp = secondsOnClock_ + kTolerance > Player::FREE_TIME + std::min(bankAtStart_, kMaxBankSeconds);
        return table_.hud->TimeIsUpHint->active() || (isUsedUp && !table_.hud->CountDownBarPanel->object().active());
    }
    // Returns the actions that the rules allow the human now, such as kChiBit.
    int allowedActions() const {
        Player human = server_.player[0]; // a copy, because some questions change the seat
        if (server_.flowerWinChance)
            return kWinBit;
        if (!server_.waiting_someone)
            return allowedOnOwnTurn(human);
        const int kind = server_.current_discard.type();
        if (server_.isKaning)
            return canRobKan(human) ? kWinBit : 0;
        human.update_waiting_list(server_.current_discard.value, server_.turn_player);
        return server_.deck.tileRemain() > 0 ? human.waiting_list[kind] : human.waiting_list[kind] & kWinBit;
    }
    int allowedOnOwnTurn(Player &human) const {
        const bool hasDrawn = !human.actionPerformed || human.kanNumber > 0; // and not claimed a discard
        int actions = hasDrawn && human.canTsumo() && !human.watering ? kWinBit : 0;
        if (server_.deck.tileRemain() <= 0)
            return actions;
        human.update_selfKanTable();
        if (human.canHiddenKan(-1) && (hasDrawn || server_.rule().kanAfterShown))
            actions |= kKanBit;
        for (int kind = 0; kind < 34; ++kind)
            human.sea_type_remain[kind] = unseenCopies(kind); // the server also counts hidden tiles
        if (human.isReachable())
            actions |= kReachBit;
        return actions;
    }
    bool canRobKan(const Player &human) const {
        const int kind = server_.current_discard.type();
        const auto &melds = server_.player[server_.pos2ply(server_.turn_player)].shown;
        const bool isConcealed = std::ranges::any_of(melds, [=](const Set &meld) { return meld.type == Meld::Kan && !meld.show && meld.start.type() == kind; });
        const bool isAllowed = !isConcealed || (server_.rule().thirteenRobHidden && human.max_win_hand.check(kThirteenOrphans));
        return isAllowed && human.waiting_list[kind] != 0 && !human.watering;
    }

    // Where the server has a tile.
    enum class Area { Wall,
                      Hand,
                      Discards,
                      Melds,
                      Flowers };
    struct Place {
        Area area = Area::Wall;
        int seat = -1, index = 0; // in the row of this area
        const Set *meld = nullptr;
    };

    void changeQuestion(const std::optional<Question> &question) {
        events.timeouts += isTimeUp();
        if (secondsOnClock_ > 0)
            bankAtStart_ = shownBank(); // what the last decision has left
        secondsOnClock_ = 0;
        question_ = question;
        lastDifference_.clear();
        if (question_)
            prepareQuestion();
    }
    // Determines what the view has to show until the human has decided.
    void prepareQuestion() {
        places_.fill({});
        for (int seat = 0; seat < 4; ++seat) {
            const Player &player = server_.player[seat];
            int index = 0;
            for (const Set &meld : player.shown)
                for (const int value : meld.index)
                    places_[value] = {Area::Melds, seat, index++, &meld};
            for (int i = 0; i < player.size(); ++i)
                places_[player.tile_value(i)] = {Area::Hand, seat, i};
            for (int i = 0; i < static_cast<int>(player.flower.size()); ++i)
                places_[player.flower_value(i)] = {Area::Flowers, seat, i};
        }
        for (int seat = 0; seat < 4; ++seat) {
            int index = 0;
            for (const Tile &discard : server_.player[seat].table)
                if (places_[discard.value].area == Area::Wall) // it has not been claimed
                    places_[discard.value] = {Area::Discards, seat, index++};
        }
        allowedActions_ = allowedActions();
        adviceAtStart_ = previousAdvice_; // a key can already ask for advice in the first frame
        discardsForReadyHand_.clear();
        Player human = server_.player[0];
        waits_ = question_->isClaim ? human.waits() : std::vector<Tile>();
        const bool canStillWin = !question_->isClaim && server_.deck.tileRemain() > 0; // after the discard
        for (std::size_t i = 0; i < human.hand.size() && canStillWin; ++i) {
            const Tile tile = human.hand[i];
            human.hand.erase(human.hand.begin() + static_cast<std::ptrdiff_t>(i));
            if (!tile.isLock && !human.waits().empty())
                discardsForReadyHand_.insert(tile.value);
            human.hand.insert(human.hand.begin() + static_cast<std::ptrdiff_t>(i), tile);
        }
        events.claimOffers += question_->isClaim;
        events.readyHands += !discardsForReadyHand_.empty();
        events.lockedTiles += std::ranges::any_of(human.hand, &Tile::isLock);
    }

    // --- While the server waits for the human.

    // The view may take a few seconds to catch up with the server, but it has to be right when the player decides.
    std::string differenceDuringQuestion() {
        std::string difference;
        if (const std::optional<Question> question = currentQuestion(); question != question_) {
            if (framesToDecide_ > 1 && !lastDifference_.empty())
                difference = lastDifference_ + ", when the player decided";
            changeQuestion(question);
        }
        updateClock();
        if (canDecide() && framesToDecide_ == 0)
            firstFocus_ = table_.hud->actions->focused();
        usesOnlyKeys_ = table_.input.keyControl && (framesToDecide_ == 0 || usesOnlyKeys_);
        if (question_)
            lastDifference_ = viewDifference();
        previousAdvice_ = table_.advice.getAdvice();
        framesToDecide_ = canDecide() ? framesToDecide_ + 1 : 0;
        const double now = World::current().time().now;
        if (lastDifference_.empty())
            lastTruth_ = now;
        constexpr double kMaxDelay = 5; // seconds
        return difference.empty() && now - lastTruth_ > kMaxDelay ? lastDifference_ : difference;
    }

    // Compares everything that the player sees now.
    std::string viewDifference() {
        tiles_.clear();
        for (int value = 0; value < server_.deck.MAX_numtile; ++value)
            tiles_.emplace_back(table_.view->tiles, value);
        using Check = std::string (TableCheck::*)() const;
        constexpr Check kChecks[] = {&TableCheck::displayDifference, &TableCheck::scoreBoardDifference, &TableCheck::buttonDifference,
                                     &TableCheck::buttonWordDifference, &TableCheck::styleDifference, &TableCheck::lockDifference, &TableCheck::placeDifference,
                                     &TableCheck::cameraDifference, &TableCheck::handOrderDifference, &TableCheck::discardOrderDifference,
                                     &TableCheck::claimedTileDifference, &TableCheck::overlapDifference, &TableCheck::discardMarkerDifference,
                                     &TableCheck::signDifference, &TableCheck::copyDifference, &TableCheck::arrowDifference, &TableCheck::unseenCopiesDifference,
                                     &TableCheck::waitDifference, &TableCheck::clockDifference, &TableCheck::discardSoundDifference, &TableCheck::musicDifference,
                                     &TableCheck::nextRoundDifference, &TableCheck::touchDifference, &TableCheck::focusDifference, &TableCheck::runDifference,
                                     &TableCheck::adviceDifference};
        for (const Check check : kChecks)
            if (std::string difference = (this->*check)(); !difference.empty())
                return difference;
        return {};
    }

    // The display in the middle of the table shows the wall, the points, the winds, the round and whose turn it is.
    std::string displayDifference() const {
        const TableView &view = *table_.view;
        if (const std::string &text = view.tileRemainText->text(); text != std::to_string(server_.deck.tileRemain()))
            return difference("tiles in the wall", text, server_.deck.tileRemain());
        if (const int repeats = firstDigitsIn(view.numDealerText->text()).value_or(0); repeats != server_.numDealer)
            return difference("how often the dealer has stayed", repeats, server_.numDealer);
        if (const int round = firstDigitsIn(view.roundPlate->texture()).value_or(-1); round != server_.numRound)
            return difference("round on the table", round, server_.numRound);
        for (std::size_t seat = 0; seat < 4; ++seat) {
            const Player &player = server_.player[seat];
            if (const std::string &points = view.playerPointText[seat]->text(); points != std::to_string(player.point))
                return difference("points on the table", points, player.point, static_cast<int>(seat));
            if (const int wind = firstDigitsIn(view.directions[seat]->texture()).value_or(-1); wind != player.position)
                return difference("wind on the table", wind, player.position, static_cast<int>(seat));
        }
        const float pictures = 5; // in the texture: none of the lights, and that of each seat
        const int litSeat = static_cast<int>(std::lround(view.turnPlayerArrow->component<MeshRenderer>()->uvs[0].x * pictures)) - 1;
        const int turnSeat = server_.pos2ply(server_.turn_player);
        return litSeat == turnSeat ? "" : difference("seat whose turn it is", litSeat, turnSeat);
    }

    // The score board, which the player can open at any time, shows the same. Seats with more points have better places.
    std::string scoreBoardDifference() const {
        const auto &players = table_.battle().Data->players;
        for (int seat = 0; seat < 4; ++seat) {
            const Player &player = server_.player[seat];
            if (const std::string points = boardText(seat, "PlayerScore"); points != std::to_string(player.point))
                return difference("points on the score board", points, player.point, seat);
            if (const std::string name = boardText(seat, "PlayerName"); name != players[seat].Name)
                return difference("name on the score board", name, players[seat].Name, seat);
            if (const std::string wind = boardText(seat, "PlayerPosition"), expected = localised("Position" + std::to_string(player.position)); wind != expected)
                return difference("wind on the score board", wind, expected, seat);
            if (table_.hud->players->PlayerInfoTaiwanPanel[seat]->activeSelf() != (server_.rule().mj_type == MJ_TYPE::TAIWAN))
                return "only in TAIWAN, the score board contains debts";
        }
        return boardPlaceDifference();
    }

    // There is a button for each action that the rules allow, and no other.
    std::string buttonDifference() const {
        std::string expected;
        const HandChoice &choice = table_.human.choice;
        const bool isClaim = question_->isClaim, isTileHidden = table_.hud->Finger->object().active();
        if (choice.cancelOnly())
            expected = " Pass";
        else if (!choice.isOpen() && !isTileHidden && allowedActions_ != 0)
            expected = (isClaim || server_.flowerWinChance ? " Pass" : "") + actionNames(allowedActions_);
        return visibleButtons() == expected ? "" : difference("action buttons", visibleButtons(), expected);
    }

    // The first button takes back a choice, or declines something. The word for a win says whether the player has drawn the tile.
    std::string buttonWordDifference() const {
        const bool isOwnTurn = server_.pos2ply(server_.turn_player) == 0;
        const std::pair<ActionKind, std::string> words[] = {{ActionKind::Pass, table_.human.choice.cancelOnly() ? "ButtonCancel" : "ButtonPass"},
                                                            {ActionKind::Win, isOwnTurn ? "ButtonTsumo" : "ButtonRon"}};
        for (const auto &[button, expected] : words) {
            const Sprite &sprite = *table_.hud->actions->ActionButton[static_cast<std::size_t>(button)]->component<Sprite>();
            if (sprite.object().active() && sprite.spriteName() != expected)
                return difference("word on an action button", sprite.spriteName(), expected);
            if (sprite.atlasName() != localised("SpriteAtlas_Calls"))
                return difference("language of an action button", sprite.atlasName(), localised("SpriteAtlas_Calls"));
        }
        return {};
    }

    // All tiles have the same style, also those on the panels.
    std::string styleDifference() const {
        const Texture *style = nullptr;
        for (const MeshRenderer *mesh : MeshRenderer::allEnabled()) {
            const SceneObject *parent = mesh->object().parent();
            const bool isTile = parent && parent->name() == "Pose";
            const Texture *texture = isTile ? mesh->material(0)->texture.get() : nullptr;
            if (style && texture && texture != style)
                return "a tile has another style: " + parent->parent()->name();
            style = texture ? texture : style;
        }
        return {};
    }

    // Tiles of the hand look locked if they cannot be discarded.
    std::string lockDifference() const {
        for (const Tile &tile : server_.player[0].hand)
            if (!table_.human.choice.isOpen() && tiles_[tile.value].isDark() != tile.isLock)
                return difference("the " + tile.print() + " in the hand", tile.isLock ? "normal" : "locked", tile.isLock ? "locked" : "normal");
        return {};
    }

    // Each tile lies where the server has it: in the wall, in a hand, or among the discards, melds or flowers of a seat.
    std::string placeDifference() const {
        for (const VisibleTile &tile : tiles_) {
            const Place &place = places_[tile.value];
            if (tile.isOnTable() != (place.area != Area::Wall))
                return nameOf(tile) + (tile.isOnTable() ? " lies on the table instead of in the wall" : " is missing on the table");
            if (place.area != Area::Wall && !tile.isMoving && !liesIn(place, tile))
                return nameOf(tile) + " does not lie " + describe(place);
        }
        return {};
    }
    // Returns whether a tile lies in this area, and in the right way. Nobody but its owner sees the face of a tile in a hand.
    bool liesIn(const Place &place, const VisibleTile &tile) const {
        const SeatView centre = seenFrom(place.seat, tile.centre), top = seenFrom(place.seat, tile.top);
        const float distance = -centre.forward; // from the middle of the table
        const bool isReadable = top.forward > 0.9f;
        switch (place.area) {
        case Area::Hand: return distance > 0.27f && distance < 0.3f && tile.stands() && seenFrom(place.seat, tile.face).forward < -0.9f;
        case Area::Discards: return distance > 0.12f && distance < 0.24f && centre.right > -0.12f && tile.liesFaceUp() && isReadable;
        case Area::Flowers: return distance > 0.17f && distance < 0.25f && centre.right < -0.11f && tile.liesFaceUp() && isReadable;
        case Area::Melds: return distance > 0.24f && distance < 0.36f && tile.liesFaceUp() != isFaceDown(place);
        case Area::Wall: break;
        }
        return false;
    }

    // Of a concealed kan, three tiles lie face down or, in JAPAN, the outer two. Some variants also hide the last one from the other players.
    bool isFaceDown(const Place &place) const {
        if (place.meld->show)
            return false;
        const int index = place.index - places_[place.meld->index.front()].index;
        if (server_.rule().mj_type == MJ_TYPE::JAPAN)
            return index == 0 || index == 3;
        const bool isHidden = server_.rule().hiddenKanAllClose && place.seat != 0;
        return server_.rule().mj_type != MJ_TYPE::CANTON && (index < 3 || isHidden);
    }

    // A camera shows each tile on the screen. The human's hand and melds have cameras of their own, which show them larger.
    std::string cameraDifference() const {
        const Vec2 screen(Input::current().screenWidth(), Input::current().screenHeight());
        for (const VisibleTile &tile : tiles_) {
            const Place &place = places_[tile.value];
            if (place.area == Area::Wall)
                continue;
            const bool isLarge = place.seat == 0 && (place.area == Area::Hand || place.area == Area::Melds);
            const auto isShownBy = [&](const Camera *camera) {
                const Vec3 pixel = camera->worldToScreen(tile.centre);
                const bool isOnScreen = pixel.x > 0 && pixel.y > 0 && pixel.x < screen.x && pixel.y < screen.y;
                return isOnScreen && camera->layers.has(tile.layer) && camera->orthographic == isLarge;
            };
            if (std::ranges::none_of(Camera::allEnabled(), isShownBy))
                return nameOf(tile) + " is not visible " + describe(place);
        }
        return {};
    }

    // The human's hand lies in the order of the server's, and except for a drawn tile, it is sorted.
    std::string handOrderDifference() const {
        const std::vector<Tile> &hand = server_.player[0].hand;
        for (std::size_t i = 1; i < hand.size(); ++i) {
            const bool isDrawnTile = i == hand.size() - 1 && !question_->isClaim;
            if (tiles_[hand[i].value].centre.x <= tiles_[hand[i - 1].value].centre.x)
                return nameOf(tiles_[hand[i].value]) + " lies on the wrong side of its neighbour in the hand";
            if (!isDrawnTile && hand[i].value < hand[i - 1].value)
                return "the hand is not sorted at the " + hand[i].print();
        }
        return {};
    }

    // The discards of a seat lie in rows of seven from left to right, in the order in which they were made.
    std::string discardOrderDifference() const {
        constexpr int kRow = 7, kRows = 3; // further ones continue the rows
        for (const VisibleTile &tile : tiles_) {
            const Place &place = places_[tile.value];
            if (place.area != Area::Discards || place.index >= kRow * kRows || tile.isMoving)
                continue;
            const SeatView centre = seenFrom(place.seat, tile.centre);
            const int column = static_cast<int>(std::lround(centre.right / TILEWIDTH)) + kRow / 2, row = static_cast<int>((-centre.forward - 0.115f) / TILEHEIGHT);
            if (row * kRow + column != place.index)
                return difference("place of the discard " + Tile(tile.value).print(), row * kRow + column, place.index, place.seat);
        }
        return {};
    }

    std::string claimedTileDifference() const {
        for (int seat = 0; seat < 4; ++seat)
            for (const Set &meld : server_.player[seat].shown)
                if (const std::string difference = sidewaysDifference(seat, meld); !difference.empty())
                    return "in the meld " + meld.print() + "of seat " + std::to_string(seat) + ", " + difference;
        return {};
    }
    // In the variants without flowers, the claimed tile of a meld lies sideways, on the side of the seat that discarded it. The fourth tile of a kan
    // can lie in front of it, also sideways.
    std::string sidewaysDifference(int seat, const Set &meld) const {
        const MJ_TYPE variant = server_.rule().mj_type;
        std::vector<int> row = meld.index; // from left to right
        std::ranges::sort(row, {}, [&](int value) { return seenFrom(seat, tiles_[value].centre).right; });
        const auto isSideways = [&](int value) { return std::abs(seenFrom(seat, tiles_[value].top).right) > 0.9f; };
        const auto count = std::ranges::count_if(row, isSideways);
        const auto claimed = std::ranges::find_if(row, [this](int value) { return discarderOf(value) >= 0; });
        if (claimed == row.end() || hasFlowers(variant))
            return count == 0 ? "" : "a tile lies sideways";
        const bool isKan = meld.type == Meld::Kan, isRun = meld.type == Meld::Chi;
        if (count != 1 && !(isKan && count == 2))
            return difference("sideways tiles", count, 1);
        if (!isKan && !isSideways(*claimed)) // the four tiles of a kan are equal
            return "the claimed " + nameOf(tiles_[*claimed]) + " does not lie sideways";
        if (isRun && variant == MJ_TYPE::ZUNGJUNG)
            return {}; // its tiles are in the order of their ranks
        const int discarder = discarderOf(*claimed), previousSeat = (seat + 3) % 4, nextSeat = (seat + 1) % 4;
        const bool isOnCorrectSide = isSideways(row.front()) == (discarder == previousSeat) && isSideways(row.back()) == (discarder == nextSeat);
        return isOnCorrectSide ? "" : "the sideways tile is not on the side of seat " + std::to_string(discarder);
    }
    int discarderOf(int value) const {
        for (int seat = 0; seat < 4; ++seat)
            if (std::ranges::count(server_.player[seat].table, value, &Tile::value) > 0)
                return seat;
        return -1;
    }

    // No two tiles lie in each other, and none floats over the table, except for those that the human has lifted out of the hand.
    std::string overlapDifference() const {
        for (const VisibleTile &tile : tiles_) {
            if (!tile.isOnTable() || tile.isMoving)
                continue;
            const bool isLifted = isInHumanHand(tile);
            bool hasSupport = isLifted || std::abs(tile.bottom()) < 0.002f;
            for (const VisibleTile &other : tiles_) {
                if (other.value == tile.value || !other.isOnTable() || other.isMoving)
                    continue;
                const bool areSeenTogether = isLifted == isInHumanHand(other); // this hand has a camera of its own
                if (areSeenTogether && overlap(tile, other))
                    return nameOf(tile) + " lies in " + nameOf(other);
                const Vec3 distance = tile.centre - other.centre;
                const bool isOnOther = std::hypot(distance.x, distance.z) < 0.01f && std::abs(distance.y - tile.halfSize.y - other.halfSize.y) < 0.002f;
                hasSupport |= isOnOther;
            }
            if (!hasSupport)
                return nameOf(tile) + " floats over the table";
        }
        return {};
    }

    bool isInHumanHand(const VisibleTile &tile) const { return places_[tile.value].area == Area::Hand && places_[tile.value].seat == 0; }

    // The table shows which seats have declared a ready hand, and whether the human cannot win for the moment after passing up a win.
    std::string signDifference() const {
        for (std::size_t seat = 0; seat < 4; ++seat)
            if (const bool isMarked = table_.view->pTenpai[seat]->active(); isMarked != server_.player[seat].reached)
                return std::string(isMarked ? "a" : "no") + " marker for a declared ready hand at seat " + std::to_string(seat);
        if (!question_->isClaim)
            return {}; // on the own turn, the sign only matters for the next win
        const bool cannotWin = isTaiwanese(server_.rule().mj_type) && server_.player[0].watering;
        return table_.hud->Watering->active() == cannotWin ? "" : cannotWin ? "no sign for a passed up win"
                                                                            : "a sign for a passed up win";
    }

    // The tile that the human can claim has a marker.
    std::string discardMarkerDifference() const {
        const SceneObject &marker = *table_.view->discardMarker;
        const VisibleTile &discard = tiles_[std::max(server_.current_discard.value, 0)];
        const bool isClaimable = question_->isClaim && !table_.human.choice.isOpen();
        if (discard.isMoving || (question_->isClaim && !isClaimable))
            return {};
        if (isClaimable && !marker.active())
            return "the tile that can be claimed is not marked";
        const Vec3 distance = marker.position() - discard.centre;
        return isClaimable && std::hypot(distance.x, distance.z) > 0.01f ? "the marker does not lie on the discard" : "";
    }

    // The copies of the selected tile are red: all of one kind that the player can see, and no tile in the hand of an opponent. Tiles that are locked or
    // belong to the suggested move keep their own colour.
    std::string copyDifference() const {
        const auto red = std::ranges::find_if(tiles_, [](const VisibleTile &tile) { return tile.isOnTable() && tile.isRed(); });
        if (red == tiles_.end())
            return {};
        for (const VisibleTile &tile : tiles_) {
            const Place &place = places_[tile.value];
            const bool isVisible = place.area != Area::Wall && (place.area != Area::Hand || place.seat == 0);
            const bool isCopy = isVisible && Tile(tile.value) == Tile(red->value), hasOwnColor = tile.isDark() || tile.isOrange();
            if (tile.isOnTable() && tile.isRed() != isCopy && !(isCopy && hasOwnColor))
                return nameOf(tile) + (isCopy ? " is not marked as a copy of " : " is marked as a copy of ") + nameOf(*red);
        }
        return {};
    }

    // An arrow points at each tile whose discard makes the hand ready.
    std::string arrowDifference() const {
        const SceneObject &panel = table_.hud->waits->TenpaiPanel->object();
        const bool areVisible = table_.hud->waits->TenpaiPanel->alpha() > 0;
        std::set<int> marked;
        for (const auto &arrow : panel.children())
            if (areVisible && arrow->active())
                marked.insert(handTileBelow(arrow->position().x));
        const bool isHidden = table_.hud->Finger->object().active() || table_.human.choice.is(HandChoice::Kind::Kan);
        const std::set<int> expected = isHidden ? std::set<int>() : discardsForReadyHand_;
        return marked == expected ? "" : difference("arrows over discards that make the hand ready", namesOf(marked), namesOf(expected));
    }
    // Returns the value of the tile in the human's hand that is nearest to a horizontal position on the canvas.
    int handTileBelow(float x) const {
        const auto distance = [&](const Tile &tile) {
            const Vec2 pixels(table_.view->playerCamera->worldToScreen(tiles_[tile.value].centre));
            return std::abs(WidgetSystem::current()->toCanvas(pixels).x - x);
        };
        return std::ranges::min(server_.player[0].hand, {}, distance).value;
    }

    // The table knows how many copies of each tile the player has not seen yet, whether or not a panel shows it at the moment.
    std::string unseenCopiesDifference() const {
        for (int kind = 0; kind < 34; ++kind)
            if (const int unseen = table_.client.player[0].sea_type_remain[kind]; unseen != unseenCopies(kind))
                return difference("unseen copies of " + Tile(firstTileOf(kind)).print(), unseen, unseenCopies(kind));
        return {};
    }
    // After the discard, a panel lists the tiles that would complete the hand, and how many of them the player has not seen yet. It may close if
    // there are many, because a narrow screen has no space for them.
    std::string waitDifference() const {
        if (!question_->isClaim || tiles_[server_.current_discard.value].isMoving)
            return {}; // the numbers change when the discard has landed
        if (!table_.hud->waits->TileWaitingPanel->object().active()) {
            constexpr int kFewTiles = 8;
            const bool hasDiscarded = !server_.player[0].table.empty();
            return hasDiscarded && !waits_.empty() && waits_.size() <= kFewTiles ? "the tiles that would complete the hand are not shown" : "";
        }
        std::string shown, expected;
        for (const auto &tile : HandGen::share->object().children())
            shown += " " + Tile(firstTileOf(firstDigitsIn(tile->name()).value_or(0))).print();
        const SceneObject &numbers = table_.hud->waits->TileWaitingGrid->object();
        for (const auto &column : numbers.children())
            shown += " " + column->child("Remain")->component<Label>()->text();
        for (const Tile &wait : waits_)
            expected += " " + wait.print();
        int total = 0;
        for (const Tile &wait : waits_) {
            const int copies = unseenCopies(wait.type());
            expected += " " + std::to_string(copies);
            total += copies;
        }
        if (shown != expected)
            return difference("tiles that would complete the hand", shown, expected);
        const int shownTotal = firstDigitsIn(table_.hud->waits->TileWaitingTotal->text()).value_or(-1);
        return shownTotal == total ? "" : difference("total of the tiles that would complete the hand", shownTotal, total);
    }
    int unseenCopies(int kind) const {
        int copies = 4;
        for (int value = firstTileOf(kind); value < firstTileOf(kind) + 4; ++value) {
            const Place &place = places_[value];
            const bool isHiddenKan = place.meld && !place.meld->show && place.seat != 0 && server_.rule().hiddenKanAllClose;
            copies -= place.area != Area::Wall && !isHiddenKan && (place.area != Area::Hand || place.seat == 0);
        }
        return copies;
    }

    // In a match against the clock, the player sees how many seconds are left in the time bank. Each decision first has two free seconds.
    std::string clockDifference() const {
        const bool isVisible = table_.hud->CountDownBarPanel->object().active();
        const bool isFlying = question_->isClaim && tiles_[server_.current_discard.value].isMoving; // the time begins when the tile has landed
        if (isVisible != table_.timeMode && !isFlying)
            return isVisible ? "a clock runs in a match without a time limit" : "the clock does not run";
        if (!isVisible)
            return {};
        if (std::abs(shownBank() - expectedBank()) > 0.2)
            return difference("seconds in the time bank", shownBank(), expectedBank());
        // A full bar stands for ten seconds. The red one is what the decision can still take out of the bank; the green one also contains the free seconds.
        constexpr double kFullBar = 10;
        const double bankSeconds = std::min(bankAtStart_, kMaxBankSeconds) - (bankAtStart_ - expectedBank());
        const double shownSeconds = table_.hud->Sprite_bar_red->value() * kFullBar;
        return std::abs(shownSeconds - bankSeconds) < 0.3 ? "" : difference("seconds on the red bar", shownSeconds, bankSeconds);
    }
    double shownBank() const { return std::atof(table_.hud->TimerLabel->text().c_str()); }
    double expectedBank() const { return bankAtStart_ - std::max(secondsOnClock_ - Player::FREE_TIME, 0.0); }
    void updateClock() {
        if (!server_.gameStart)
            bankAtStart_ = Player::PLAYER_TIME; // each round begins with a full bank
        else if (question_ && table_.hud->CountDownBarPanel->object().active())
            secondsOnClock_ += World::current().time().frameSeconds;
    }

    // Each discard has made a sound.
    std::string discardSoundDifference() const {
        int discards = 0;
        for (const Player &seat : server_.player)
            discards += static_cast<int>(seat.table.size());
        const bool isFlying = question_->isClaim && tiles_[server_.current_discard.value].isMoving;
        if (!sounds_ || isFlying || sounds_->count("tile_hit") == discards)
            return {};
        return difference("sounds of discards", sounds_->count("tile_hit"), discards);
    }

    // The last round of each prevailing wind has its own music.
    std::string musicDifference() const {
        const std::string music = UserSetting::Share->BGM->clip()->name(), expected = server_.numRound % 4 == 3 ? "LastRound" : "InGame";
        return music == expected ? "" : difference("music", music, expected);
    }

    // The next round starts with the points of the previous one. If the dealer has won, the variant may let it stay; otherwise, the next seat deals.
    std::string nextRoundDifference() const {
        if (!previousRound_)
            return {};
        const PreviousRound &previous = *previousRound_;
        const bool staysDealer = previous.hasDealerWon && server_.rule().agariBeDealer && previous.repeats < Rule::maxNumDealer;
        if (server_.numDealer != (staysDealer ? previous.repeats + 1 : 0))
            return difference("how often the dealer has stayed", server_.numDealer, staysDealer ? previous.repeats + 1 : 0);
        for (int seat = 0; seat < 4; ++seat) {
            const int wind = (previous.winds[seat] + (staysDealer ? 0 : 3)) % 4;
            if (server_.player[seat].position != wind)
                return difference("wind in the next round", server_.player[seat].position, wind, seat);
            const bool isPaidInRound = server_.rule().mj_type == MJ_TYPE::TAIWAN; // for flowers
            if (!isPaidInRound && server_.player[seat].point != previous.points[seat])
                return difference("points in the next round", server_.player[seat].point, previous.points[seat], seat);
        }
        return {};
    }

    // --- What the player can operate.

    // A press on the last tile of the hand selects it, also near its edges. A drawn tile stands apart from the others.
    std::string touchDifference() const {
        const std::vector<Tile> &hand = server_.player[0].hand;
        const int size = static_cast<int>(hand.size());
        for (const float side : {-0.2f, 0.45f}) {
            const Vec3 position(tiles_[hand.back().value].centre.x + side * TileModel::kSize.x, TileModel::kSize.y / 2, TileLayout::handStart.z);
            const int touched = table_.view->handSlotAt(Vec2(table_.view->playerCamera->worldToScreen(position)), size);
            if (touched != size - 1)
                return difference(side < 0 ? "tile under a press on the left half of the last one" : "tile under a press on the right edge of the last one", touched, size - 1);
        }
        return {};
    }

    // With the keys, the player always sees what Enter would do: press a button, or choose a tile that is not locked.
    std::string focusDifference() const {
        const ActionBar &actions = *table_.hud->actions;
        const bool isElsewhere = table_.isCovered() || table_.IsFingerDrawing() || table_.hud->icons->hasFocus() || table_.tableTutorial.tutorialBoxIsOpen();
        if (!usesOnlyKeys_ || !canDecide() || isElsewhere || table_.human.isWaitingForServer())
            return {};
        // Otherwise, a player who presses Enter at once would give a win away.
        if (question_->isClaim && firstFocus_ != (allowedActions_ & kWinBit ? ActionKind::Win : ActionKind::Pass))
            return "the focus of the keys does not begin on the button to win or, if there is none, to pass";
        if (actions.hasFocus())
            return actions.isShown(*actions.focused()) ? "" : "a hidden button has the focus";
        const std::vector<Tile> &hand = table_.client.player[0].hand;
        const int selected = table_.human.tile_selected;
        const bool isTileSelected = selected >= 0 && selected < static_cast<int>(hand.size()) && !hand[selected].isLock;
        return isTileSelected || table_.human.choice.hasChosenWay() ? "" : "neither a button nor a tile has the focus";
    }

    // While the player chooses the tiles for a run, those of the run that the next press would make are raised.
    std::string runDifference() const {
        std::vector<int> run{server_.current_discard.type()};
        for (const Tile &tile : server_.player[0].hand)
            if (tiles_[tile.value].bottom() > 0.01f)
                run.push_back(tile.type());
        const bool isChosen = table_.human.choice.is(HandChoice::Kind::Chi) && run.size() > 1;
        return !isChosen || isRun(run) ? "" : difference("raised tiles for a run", run.size() - 1, "those that fit the discard");
    }
    static bool isRun(std::vector<int> kinds) {
        std::ranges::sort(kinds);
        return kinds.size() == 3 && kinds[1] == kinds[0] + 1 && kinds[2] == kinds[0] + 2;
    }

    // A move is only suggested if the player has paid for it in this turn. A light is around its button, and the tiles that it takes from the hand
    // are orange. Together with a claimed discard, they are a meld.
    std::string adviceDifference() const {
        const ActionBar &actions = *table_.hud->actions;
        const bool isLit = actions.isShown() && actions.AdvisedLight->active();
        std::set<int> suggested;
        for (const Tile &tile : server_.player[0].hand)
            if (tiles_[tile.value].isOrange())
                suggested.insert(tile.value);
        if (table_.advice.getAdvice() == adviceAtStart_)
            return isLit || !suggested.empty() ? "a move is suggested that the player has not asked for" : "";
        if (!isLit || table_.human.choice.isOpen())
            return {};
        const auto isAtLight = [&](const Ref<Button> &button) { return button->object().active() && button->object().localPosition() == actions.AdvisedLight->localPosition(); };
        const auto action = static_cast<ActionKind>(std::ranges::find_if(actions.ActionButton, isAtLight) - actions.ActionButton.begin());
        return canTake(action, suggested) ? "" : "the suggested button does not fit the suggested tiles:" + namesOf(suggested);
    }
    // Returns whether the human can take exactly these tiles from the hand for an action.
    bool canTake(ActionKind action, const std::set<int> &tiles) const {
        std::vector<int> meld; // the kinds of its tiles
        for (const int value : tiles)
            meld.push_back(Tile(value).type());
        if (question_->isClaim)
            meld.push_back(server_.current_discard.type());
        const bool areEqual = std::ranges::count(meld, meld.empty() ? 0 : meld.front()) == std::ssize(meld);
        switch (action) {
        case ActionKind::Pass:
        case ActionKind::Win: return tiles.empty();
        case ActionKind::Chi: return isRun(meld);
        case ActionKind::Pon: return areEqual && meld.size() == 3;
        case ActionKind::Kan: return areEqual && (meld.size() == 4 || (meld.size() == 1 && !question_->isClaim)); // or added to a triplet
        case ActionKind::Reach: return tiles.size() == 1 && discardsForReadyHand_.contains(*tiles.begin());
        }
        return false;
    }

    // --- At any moment.

    std::string differenceAtAnyMoment() {
        for (const std::string &difference : {leftoverDifference(), openingDifference(), paymentDifference(), selectionSoundDifference(), hiddenFaceDifference()})
            if (!difference.empty())
                return difference;
        return {};
    }

    // What the player needs for a decision disappears afterwards.
    std::string leftoverDifference() {
        const bool isAsked = server_.gameStart && server_.isIdle();
        framesSinceQuestion_ = isAsked ? 0 : framesSinceQuestion_ + 1;
        if (framesSinceQuestion_ > 1 && !visibleButtons().empty()) // if the time runs out, they disappear in the next frame
            return difference("action buttons after the decision", visibleButtons(), "");
        if (server_.gameStart && !(isAsked && server_.waiting_someone) && table_.view->discardMarker->active())
            return "a discard is marked that nobody can claim";
        if (!isAsked && table_.hud->CountDownBarPanel->object().active())
            return "the clock runs although the player does not have to decide";
        if (table_.hud->TimeIsUpHint->active() && (!table_.timeMode || framesSinceQuestion_ > 1))
            return "the player is still told that the time is up";
        const auto &arrows = table_.hud->waits->TenpaiPanel;
        const bool hasArrow = arrows->alpha() > 0 && std::ranges::any_of(arrows->object().children(), [](const auto &arrow) { return arrow->active(); });
        if (hasArrow && table_.client.player[0].reached && server_.gameStart)
            return "an arrow points at a discard although the player has declared the hand";
        return {};
    }

    // While the tiles are dealt, a panel shows the name of the round.
    std::string openingDifference() const {
        const std::string &text = table_.hud->RoundLabel->text();
        const bool isRight = text.find(windName(server_.numRound / 4)) != text.npos && text.find(roundNumberText(server_.numRound)) != text.npos;
        return isRight || !table_.hud->OpeningPanel->object().active() ? "" : difference("name of the round", text, server_.numRound);
    }

    // In TAIWAN, seats also pay each other during a round. The player sees for a moment what each of them receives or pays.
    std::string paymentDifference() {
        const bool wasRoundVisible = std::exchange(isRoundVisible_, table_.client.gameStart && !table_.client.gameFinish);
        for (std::size_t seat = 0; seat < 4; ++seat) {
            const int points = toNumber(table_.view->playerPointText[seat]->text()), change = points - std::exchange(visiblePoints_[seat], points);
            const Label &payment = *table_.hud->players->TaiwanPaying[seat];
            const bool isVisible = payment.object().active() && payment.alpha() > 0.9f;
            if (wasRoundVisible && isRoundVisible_ && change != 0 && !(isVisible && toNumber(payment.text()) == change))
                return difference("visible payment", isVisible ? payment.text() : "none", change, static_cast<int>(seat));
        }
        return {};
    }

    // The player hears when action buttons appear. A selected tile makes a sound only once.
    std::string selectionSoundDifference() {
        const bool hasButtons = !visibleButtons().empty(), hadButtons = std::exchange(hadButtons_, hasButtons);
        const int selected = table_.human.tile_selected, previousSelection = std::exchange(previousSelection_, selected);
        if (!sounds_)
            return {};
        const int buttonSounds = sounds_->count("action"), tileSounds = sounds_->count("tile_select");
        const bool areButtonsHeard = buttonSounds > std::exchange(buttonSounds_, buttonSounds), isTileHeard = tileSounds > std::exchange(tileSounds_, tileSounds);
        if (hasButtons && !hadButtons && !areButtonsHeard)
            return "action buttons appear without a sound";
        const bool wasTileHeard = std::exchange(wasTileHeard_, isTileHeard);
        return isTileHeard && wasTileHeard && selected == previousSelection ? "the selected tile makes a sound again" : "";
    }

    // The player sees the faces of the own hand and of what lies open on the table, but not of the opponents' hands or the wall.
    std::string hiddenFaceDifference() {
        if (!server_.gameStart && !server_.gameFinish)
            return {}; // the server has dealt the next round, and the table may still show the previous one
        std::set<int> openTiles;
        for (const Player &seat : server_.player) {
            for (const auto &tiles : {seat.table, seat.flower, seat.isWinner || &seat == &server_.player[0] ? seat.hand : std::vector<Tile>()})
                for (const Tile &tile : tiles)
                    openTiles.insert(tile.value);
            for (const Set &meld : seat.shown)
                openTiles.insert(meld.index.begin(), meld.index.end());
        }
        for (int value = 0; value < server_.deck.MAX_numtile; ++value) {
            const VisibleTile tile(table_.view->tiles, value);
            const bool isFaceVisible = tile.liesFaceUp() || (tile.stands() && tile.face.z < -0.9f);
            if (tile.isOnTable() && !tile.isMoving && isFaceVisible && !openTiles.contains(value))
                return "the player sees the face of the hidden " + nameOf(tile);
        }
        return {};
    }

    // --- Between the rounds.

    void clearSoundsBetweenRounds() {
        const bool isBetweenRounds = !server_.gameStart && !server_.gameFinish, wasBetweenRounds = std::exchange(isBetweenRounds_, isBetweenRounds);
        if (isBetweenRounds && !wasBetweenRounds && sounds_)
            sounds_->clear();
    }

    // Follows the results from the end of a round until the next one has been dealt.
    std::string differenceBetweenRounds() {
        std::string difference;
        const bool wasRoundOver = std::exchange(isRoundOver_, server_.gameFinish);
        if (isRoundOver_ && !wasRoundOver) {
            difference = announcementDifference();
            countEvents();
        }
        if (difference.empty())
            difference = isRoundOver_ ? results_.afterFrame() : results_.end();
        events.finalPlaces = results_.finalPlaces;
        if (server_.gameStart) {
            round_ = server_.numRound;
            dealerRepeats_ = server_.numDealer;
        }
        return difference;
    }

    // At the start of a round, a voice has said the prevailing wind, the number of the round, and the human's wind. Resumed rounds are not announced.
    std::string announcementDifference() const {
        if (!sounds_ || !previousRound_)
            return {};
        const std::pair<const char *, int> announcements[] = {{"wind", round_ / 4}, {"round", round_ % 4}, {"pos", server_.player[0].position}};
        for (const auto &[name, number] : announcements) {
            const std::string expected = name + std::to_string(number + 1);
            if (sounds_->count(name) != 1 || sounds_->count(expected) != 1)
                return "the round was not announced with the sound " + expected;
        }
        return {};
    }

    void countEvents() {
        PreviousRound &round = previousRound_.emplace();
        round.repeats = dealerRepeats_;
        for (int seat = 0; seat < 4; ++seat) {
            const Player &player = server_.player[seat];
            round.winds[seat] = player.position;
            round.points[seat] = player.point;
            round.hasDealerWon |= player.isWinner && player.position == 0;
        }
        results_.begin();
        ++events.rounds;
        events.dealerWins += round.hasDealerWon;
        for (const Player &seat : server_.player) {
            events.wins += seat.isWinner;
            events.flowers += static_cast<int>(seat.flower.size());
            for (const Set &meld : seat.shown) {
                ++(meld.type == Meld::Chi ? events.runs : meld.type == Meld::Pon ? events.triplets
                                                                                 : events.kans);
                events.hiddenKans += !meld.show && &seat != &server_.player[0];
            }
        }
        const bool isMatchOver = server_.numDealer == 0 && server_.numRound % 4 == 0;
        if (isMatchOver) // the next one starts from the beginning
            previousRound_.reset();
    }

    // --- Texts.

    static std::string actionNames(int actions) {
        constexpr const char *kNames[] = {" Chi", " Pon", " Kan", " Win", " Reach"};
        std::string names;
        for (int i = 0; i < 5; ++i)
            names += actions >> i & 1 ? kNames[i] : "";
        return names;
    }
    std::string visibleButtons() const {
        const auto &buttons = table_.hud->actions->ActionButton;
        int actions = 0;
        for (std::size_t i = 1; i < buttons.size(); ++i)
            actions |= buttons[i]->object().active() << (i - 1);
        return (buttons[0]->object().active() ? " Pass" : "") + actionNames(actions);
    }
    static std::string nameOf(const VisibleTile &tile) { return "tile " + Tile(tile.value).print() + " (" + std::to_string(tile.value) + ")"; }
    static std::string describe(const Place &place) {
        constexpr const char *kAreas[] = {"in the wall", "upright in the hand", "face up among the discards", "in the melds", "face up among the flowers"};
        return std::string(kAreas[static_cast<std::size_t>(place.area)]) + " of seat " + std::to_string(place.seat);
    }

    struct PreviousRound {
        std::array<int, 4> winds{}, points{}; // by seat; the points at its end
        bool hasDealerWon = false;
        int repeats = 0; // how often its dealer had stayed dealer
    };

    static constexpr double kMaxBankSeconds = 8; // that one decision can take out of the time bank
    ResultsCheck results_;
    std::optional<PreviousRound> previousRound_;
    int framesSinceQuestion_ = 0, framesToDecide_ = 0;
    int round_ = 0, dealerRepeats_ = 0;           // of the running round
    double secondsOnClock_ = 0, bankAtStart_ = 0; // of this question
    std::optional<Question> question_;
    double lastTruth_ = World::current().time().now; // when there was no difference
    std::string lastDifference_;                     // while the server waits; empty if there was none in the last frame
    bool isRoundOver_ = false, isBetweenRounds_ = false;
    int allowedActions_ = 0;

    // What was true in the previous frame.
    bool hadButtons_ = true, wasTileHeard_ = false;
    int previousSelection_ = -1, buttonSounds_ = 0, tileSounds_ = 0, previousAdvice_ = table_.advice.getAdvice();

    int adviceAtStart_ = 0;                // how many advice items the player had when the question began
    std::optional<ActionKind> firstFocus_; // the button that had the focus of the keys when the player could first decide
    bool usesOnlyKeys_ = false;            // since the player could first decide
    std::array<Place, TileSet::kCount> places_;
    std::set<int> discardsForReadyHand_; // values of tiles in the human's hand
    std::vector<Tile> waits_;            // the tiles that would complete the hand; empty on the own turn
    std::vector<VisibleTile> tiles_;     // in this frame, by value
    bool isRoundVisible_ = false;        // on the table, which shows its end later than the server
    std::array<int, 4> visiblePoints_{}; // in the middle of the table
};
