#include "hand/question.h"

#include <algorithm>

namespace {

// The letter of each suit, in the order of the kinds: characters, bamboo, dots, winds and dragons, flowers.
constexpr std::string_view kSuits = "mspzf";
constexpr int kRanks[] = {9, 9, 9, 7, 8};
constexpr int kFlowerSuit = 4;
constexpr int kFirstHonour = 27, kFirstFlower = 34;       // kinds
constexpr int kFirstFlowerTile = 136, kCopiesPerKind = 4; // each flower exists only once

const Json *find(const Json &question, const char *field) {
    const auto found = question.find(field);
    return found == question.end() ? nullptr : &*found;
}

Error missingField(const char *field) { return Error(std::string("\"") + field + "\" is missing"); }

// Members of the player that a question can set in "context".
struct NumberField {
    std::string_view name;
    int Player::*member;
    int min, max;
};
constexpr NumberField kNumberFields[] = {
    {"position", &Player::position, 0, 3},
    {"numRound", &Player::numRound, 0, 15},
    {"numDealer", &Player::numDealer, 0, 1000},
    {"bao", &Player::bao, -1, 103},
    {"kanNumber", &Player::kanNumber, 0, 5},
    {"flowerNumber", &Player::flowerNumber, 0, 8},
    {"sea_tile_number", &Player::sea_tile_number, 0, 144},
    {"fanNeed", &Player::fanNeed, 0, 1000},
};

struct FlagField {
    std::string_view name;
    bool Player::*member;
};
constexpr FlagField kFlagFields[] = {
    {"reached", &Player::reached},
    {"double_reach", &Player::double_reach},
    {"ibatsu", &Player::ibatsu},
    {"first_discard", &Player::first_discard},
    {"last_tile", &Player::last_tile},
    {"someoneGotFlower", &Player::someoneGotFlower},
};

bool toBool(const Json &value, const char *field) {
    if (value.is_boolean())
        return value.get<bool>();
    if (value.is_number_integer() && (value == 0 || value == 1))
        return value == 1;
    throw Error(std::string("\"") + field + "\" must be true or false");
}

void applyContextField(SeatSetup &seat, const Json &context, const std::string &name) {
    const auto hasName = [&name](const auto &field) { return field.name == name; };
    if (name == "num_winner") {
        seat.numWinner = number(context, name.c_str(), 1, 3);
    } else if (const auto numberField = std::ranges::find_if(kNumberFields, hasName); numberField != std::end(kNumberFields)) {
        seat.player.*numberField->member = number(context, name.c_str(), numberField->min, numberField->max);
    } else if (const auto flagField = std::ranges::find_if(kFlagFields, hasName); flagField != std::end(kFlagFields)) {
        seat.player.*flagField->member = flag(context, name.c_str());
    } else {
        throw Error("unknown field \"" + name + "\" in the context");
    }
}

} // namespace

int number(const Json &question, const char *field, int min, int max) {
    const Json *value = find(question, field);
    if (!value)
        throw missingField(field);
    const bool isValid = value->is_number_integer() && *value >= min && *value <= max;
    if (!isValid)
        throw Error(std::string("\"") + field + "\" must be a whole number from " + std::to_string(min) + " to " +
                    std::to_string(max));
    return value->get<int>();
}

int number(const Json &question, const char *field, int min, int max, int fallback) {
    return find(question, field) ? number(question, field, min, max) : fallback;
}

bool flag(const Json &question, const char *field) {
    const Json *value = find(question, field);
    return value && toBool(*value, field);
}

std::string text(const Json &question, const char *field) {
    const Json *value = find(question, field);
    if (!value)
        throw missingField(field);
    if (!value->is_string())
        throw Error(std::string("\"") + field + "\" must be a text");
    return value->get<std::string>();
}

std::string text(const Json &question, const char *field, const char *fallback) {
    return find(question, field) ? text(question, field) : fallback;
}

MJ_TYPE variant(const Json &question) {
    const std::string name = text(question, "variant");
    if (const std::optional<MJ_TYPE> type = findVariant(name))
        return *type;
    throw Error("unknown variant \"" + name + "\"");
}

// Reads tiles such as "123m55z": the digits are ranks, and the letter after them is their suit.
std::vector<Tile> TileReader::read(std::string_view text) {
    std::vector<Tile> tiles;
    while (!text.empty()) {
        const std::size_t suitOffset = text.find_first_not_of("0123456789");
        const std::size_t suit = suitOffset == text.npos ? kSuits.npos : kSuits.find(text[suitOffset]);
        if (suitOffset == 0 || suit == kSuits.npos)
            throw Error("tiles are digits and a suit letter, not \"" + std::string(text) + "\"");
        for (const char digit : text.substr(0, suitOffset)) {
            const int rank = digit - '0';
            if (rank < 1 || rank > kRanks[suit])
                throw Error(std::string("there is no tile ") + digit + text[suitOffset]);
            const int firstKind = suit == kFlowerSuit ? kFirstFlower : static_cast<int>(suit) * 9;
            tiles.push_back(nextCopy(firstKind + rank - 1));
        }
        text.remove_prefix(suitOffset + 1);
    }
    return tiles;
}

// Returns a tile of this kind that the question has not used yet. Tiles have numbers: there are four of each kind, but only one of each
// flower.
Tile TileReader::nextCopy(int kind) {
    const bool isFlower = kind >= kFirstFlower;
    const int copy = usedCopies_[kind]++;
    if (copy >= (isFlower ? 1 : kCopiesPerKind))
        throw Error(std::string(isFlower ? "there is no second " : "there is no fifth ") + kindText(kind));
    return Tile(isFlower ? kFirstFlowerTile + kind - kFirstFlower : kind * kCopiesPerKind + copy);
}

// Reads a meld such as "pon:555z", "chi:789s", "kan:1111m" or, for a concealed kan, "akan:2222p".
Set TileReader::readMeld(const std::string &text) {
    struct MeldForm {
        std::string_view name;
        Meld type;
        std::size_t size;
        int rankStep; // from one tile to the next
        bool isExposed;
    };
    static constexpr MeldForm kForms[] = {{"chi", Meld::Chi, 3, 1, true},
                                          {"pon", Meld::Pon, 3, 0, true},
                                          {"kan", Meld::Kan, 4, 0, true},
                                          {"akan", Meld::Kan, 4, 0, false}};
    const std::size_t colon = text.find(':');
    const std::string_view name = std::string_view(text).substr(0, colon);
    const auto form = std::ranges::find(kForms, name, &MeldForm::name);
    if (colon == text.npos || form == std::end(kForms))
        throw Error("a meld is chi:, pon:, kan: or akan: and its tiles, not \"" + text + "\"");

    const std::vector<Tile> tiles = read(std::string_view(text).substr(colon + 1));
    bool isValid = tiles.size() == form->size && tiles[0].type() < (form->rankStep ? kFirstHonour : kFirstFlower);
    for (std::size_t i = 1; isValid && i < tiles.size(); ++i)
        isValid = tiles[i].type() == tiles[i - 1].type() + form->rankStep && tiles[i].suit() == tiles[0].suit();
    if (!isValid)
        throw Error("\"" + text + "\" is not a valid meld");

    // An exposed meld needs the seat whose discard was claimed. No answer depends on which one it was.
    const int discarder = form->isExposed ? 3 : 0;
    Set meld(form->type, form->isExposed, tiles[0], discarder, /*isAddKan=*/false);
    for (const Tile &tile : tiles)
        meld.index.push_back(tile.value);
    return meld;
}

std::string kindText(int kind) {
    const int suit = kind < kFirstFlower ? kind / 9 : kFlowerSuit;
    const int rank = (kind < kFirstFlower ? kind % 9 : kind - kFirstFlower) + 1;
    return std::to_string(rank) + kSuits[suit];
}

Json kindTexts(const std::vector<Tile> &tiles) {
    Json texts = Json::array();
    for (const Tile &tile : tiles)
        texts.push_back(kindText(tile.type()));
    return texts;
}

// Creates the seat that a question describes: its hand, its melds and flowers, and other members of the player in "context". Unless the
// question says otherwise, the round is in full swing, so that patterns for a win at its start do not count.
SeatSetup::SeatSetup(const Json &question, const char *handField)
    : rule_(variant(question)), player(0, rule_) {
    player.first_discard = false;
    player.sea_tile_number = 20; // discards on the table

    const Json melds = question.value("melds", Json::array());
    if (!melds.is_array() || !std::ranges::all_of(melds, &Json::is_string))
        throw Error("\"melds\" must be a list of texts");
    for (const Json &meld : melds)
        player.shown.push_back(reader_.readMeld(meld.get<std::string>()));
    player.hand = reader_.read(text(question, handField));
    if (std::ranges::any_of(player.hand, [](const Tile &tile) { return tile.suit() == Suit::Flower; }))
        throw Error("a hand cannot contain flowers");

    std::string flowers = text(question, "flowers", ""); // such as "12f" or just "12"
    if (!flowers.empty() && !hasFlowers(player.mj_type))
        throw Error("this variant has no flowers");
    if (!flowers.empty() && flowers.back() != 'f')
        flowers += 'f';
    player.flower = reader_.read(flowers);

    const Json context = question.value("context", Json::object());
    if (!context.is_object())
        throw Error("\"context\" must be an object");
    for (const auto &field : context.items())
        applyContextField(*this, context, field.key());

    // `sea_type_remain` counts the tiles of each kind that the seat has not seen. A meld stores which of the 136 tiles it consists of.
    for (const Tile &tile : player.hand)
        --player.sea_type_remain[tile.type()];
    for (const Set &meld : player.shown)
        for (const int value : meld.index)
            --player.sea_type_remain[value / kCopiesPerKind];
}

Tile SeatSetup::readTile(const Json &question, const char *field) {
    const std::vector<Tile> tiles = reader_.read(text(question, field));
    if (tiles.size() != 1 || tiles[0].type() >= kFirstFlower)
        throw Error(std::string("\"") + field + "\" must be a single tile and no flower");
    --player.sea_type_remain[tiles[0].type()];
    return tiles[0];
}

// Throws an Error unless the hand has the right size between two turns, or up to `extraTiles` more. `melds` are on the table.
void SeatSetup::checkSize(int melds, int extraTiles) const {
    const int expected = player.maxHand - 1, tiles = player.size() + 3 * melds; // `maxHand` includes the tile just drawn
    if (tiles < expected || tiles > expected + extraTiles)
        throw Error("the hand must have " + std::to_string(expected) + (extraTiles ? " or " + std::to_string(expected + extraTiles) : "") +
                    " tiles, counting three for each meld, not " + std::to_string(tiles));
}
