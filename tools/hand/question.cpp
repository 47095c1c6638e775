#include "hand/question.h"

#include <algorithm>

namespace {

constexpr std::string_view kSuits = "mspzf"; // nine kinds each, but seven honours and eight flowers

const Json *find(const Json &question, const char *field) {
    const auto found = question.find(field);
    return found == question.end() ? nullptr : &*found;
}

Error missing(const char *field) { return Error(std::string("\"") + field + "\" is missing"); }

struct NumberField {
    std::string_view name;
    int Player::*field;
    int low, high;
};
constexpr NumberField kNumbers[] = {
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
    bool Player::*field;
};
constexpr FlagField kFlags[] = {
    {"reached", &Player::reached},
    {"double_reach", &Player::double_reach},
    {"ibatsu", &Player::ibatsu},
    {"first_discard", &Player::first_discard},
    {"last_tile", &Player::last_tile},
    {"someoneGotFlower", &Player::someoneGotFlower},
};

bool isOn(const Json &value, const char *field) {
    if (value.is_boolean())
        return value.get<bool>();
    if (value.is_number_integer() && (value == 0 || value == 1))
        return value == 1;
    throw Error(std::string("\"") + field + "\" must be true or false");
}

void setField(AskedSeat &seat, const Json &context, const std::string &name) {
    const auto isNamed = [&name](const auto &field) { return field.name == name; };
    if (name == "num_winner") {
        seat.numWinner = number(context, name.c_str(), 1, 3);
    } else if (const auto found = std::ranges::find_if(kNumbers, isNamed); found != std::end(kNumbers)) {
        seat.player.*found->field = number(context, name.c_str(), found->low, found->high);
    } else if (const auto flagged = std::ranges::find_if(kFlags, isNamed); flagged != std::end(kFlags)) {
        seat.player.*flagged->field = flag(context, name.c_str());
    } else {
        throw Error("unknown field \"" + name + "\" in the context");
    }
}

} // namespace

int number(const Json &question, const char *field, int low, int high) {
    const Json *value = find(question, field);
    if (!value)
        throw missing(field);
    const auto fits = value->is_number_integer() && *value >= low && *value <= high;
    if (!fits)
        throw Error(std::string("\"") + field + "\" must be a whole number from " + std::to_string(low) + " to " +
                    std::to_string(high));
    return value->get<int>();
}

int number(const Json &question, const char *field, int low, int high, int otherwise) {
    return find(question, field) ? number(question, field, low, high) : otherwise;
}

bool flag(const Json &question, const char *field) {
    const Json *value = find(question, field);
    return value && isOn(*value, field);
}

std::string text(const Json &question, const char *field) {
    const Json *value = find(question, field);
    if (!value)
        throw missing(field);
    if (!value->is_string())
        throw Error(std::string("\"") + field + "\" must be a text");
    return value->get<std::string>();
}

std::string text(const Json &question, const char *field, const char *otherwise) {
    return find(question, field) ? text(question, field) : otherwise;
}

MJ_TYPE variant(const Json &question) {
    const std::string name = text(question, "variant");
    if (const std::optional<MJ_TYPE> type = findVariant(name))
        return *type;
    throw Error("unknown variant \"" + name + "\"");
}

std::vector<Tile> TileReader::read(std::string_view written) {
    std::vector<Tile> tiles;
    while (!written.empty()) {
        const std::size_t end = written.find_first_not_of("0123456789");
        const std::size_t suit = end == written.npos ? kSuits.npos : kSuits.find(written[end]);
        if (end == 0 || suit == kSuits.npos)
            throw Error("tiles are digits and a suit letter, not \"" + std::string(written) + "\"");
        for (const char digit : written.substr(0, end)) {
            const int rank = digit - '0', ranks = suit == 3 ? 7 : suit == 4 ? 8 : 9;
            if (rank < 1 || rank > ranks)
                throw Error(std::string("no tile is called ") + digit + written[end]);
            tiles.push_back(take(suit == 4 ? 33 + rank : static_cast<int>(suit) * 9 + rank - 1));
        }
        written.remove_prefix(end + 1);
    }
    return tiles;
}

Tile TileReader::take(int kind) {
    const bool flower = kind >= 34;
    const int copy = taken_[kind]++;
    if (copy >= (flower ? 1 : 4))
        throw Error(std::string(flower ? "a second " : "a fifth ") + kindText(kind));
    return Tile(flower ? kind + 102 : kind * 4 + copy);
}

Set TileReader::readMeld(const std::string &written) {
    struct Word {
        std::string_view name;
        Meld type;
        std::size_t tiles;
        int step;
        bool show;
    };
    static constexpr Word kWords[] = {{"chi", Meld::Chi, 3, 1, true},
                                      {"pon", Meld::Pon, 3, 0, true},
                                      {"kan", Meld::Kan, 4, 0, true},
                                      {"akan", Meld::Kan, 4, 0, false}};
    const std::size_t colon = written.find(':');
    const std::string_view name = std::string_view(written).substr(0, colon);
    const auto word = std::ranges::find(kWords, name, &Word::name);
    if (colon == written.npos || word == std::end(kWords))
        throw Error("a meld is chi:, pon:, kan: or akan: and its tiles, not \"" + written + "\"");

    const std::vector<Tile> tiles = read(std::string_view(written).substr(colon + 1));
    bool fits = tiles.size() == word->tiles && tiles[0].type() < (word->step ? 27 : 34);
    for (std::size_t i = 1; fits && i < tiles.size(); ++i)
        fits = tiles[i].type() == tiles[i - 1].type() + word->step && tiles[i].suit() == tiles[0].suit();
    if (!fits)
        throw Error("\"" + written + "\" is no such meld");

    // A claimed meld shows the tile of the seat before; nothing here depends on whose it was.
    Set meld(word->type, word->show, tiles[0], word->show ? 3 : 0, false);
    for (const Tile &tile : tiles)
        meld.index.push_back(tile.value);
    return meld;
}

std::string kindText(int kind) {
    const int suit = kind < 34 ? kind / 9 : 4;
    return std::to_string((kind < 34 ? kind % 9 : kind - 34) + 1) + kSuits[suit];
}

Json kindTexts(const std::vector<Tile> &tiles) {
    Json texts = Json::array();
    for (const Tile &tile : tiles)
        texts.push_back(kindText(tile.type()));
    return texts;
}

AskedSeat::AskedSeat(const Json &question, const char *concealed)
    : rule_(variant(question)), player(0, rule_) {
    player.first_discard = false;
    player.sea_tile_number = 20;

    const Json melds = question.value("melds", Json::array());
    if (!melds.is_array() || !std::ranges::all_of(melds, &Json::is_string))
        throw Error("\"melds\" must be a list of texts");
    for (const Json &meld : melds)
        player.shown.push_back(reader_.readMeld(meld.get<std::string>()));
    player.hand = reader_.read(text(question, concealed));
    if (std::ranges::any_of(player.hand, [](const Tile &tile) { return tile.suit() == Suit::Flower; }))
        throw Error("flowers do not stay in the hand");

    std::string flowers = text(question, "flowers", "");
    if (!flowers.empty() && !hasFlowers(player.mj_type))
        throw Error("this variant has no flowers");
    if (!flowers.empty() && flowers.back() != 'f')
        flowers += 'f';
    player.flower = reader_.read(flowers);

    const Json context = question.value("context", Json::object());
    if (!context.is_object())
        throw Error("\"context\" must be an object");
    for (const auto &field : context.items())
        setField(*this, context, field.key());

    for (const Tile &tile : player.hand)
        --player.sea_type_remain[tile.type()];
    for (const Set &meld : player.shown)
        for (const int value : meld.index)
            --player.sea_type_remain[value / 4];
}

Tile AskedSeat::readTile(const Json &question, const char *field) {
    const std::vector<Tile> tiles = reader_.read(text(question, field));
    if (tiles.size() != 1 || tiles[0].type() >= 34)
        throw Error(std::string("\"") + field + "\" must be one tile that can be played");
    --player.sea_type_remain[tiles[0].type()];
    return tiles[0];
}

void AskedSeat::checkSize(int melds, int more) const {
    const int full = player.maxHand - 1, tiles = player.size() + 3 * melds;
    if (tiles < full || tiles > full + more)
        throw Error("a hand has " + std::to_string(full) + (more ? " or " + std::to_string(full + more) : "") +
                    " tiles here, each meld counted as three, not " + std::to_string(tiles));
}
