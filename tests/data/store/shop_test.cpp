// The shop's items and when they are for sale, quotas, offers and free coins.
#include "tests/data/store/store_fixture.h"

#include "data/records/common_variable.h"

using testing::ElementsAre;

namespace {

class ShopTest : public StoreTest {
protected:
    struct Item {
        int id = 100, type = 2, classification = 0;
        std::string product = {}, condition = {};
        int quota = -1, ordering = 0, target = 3;
        std::string start = {}, end = {};
    };
    static std::string line(const Item &i) {
        return std::to_string(i.id) + ";" + std::to_string(i.type) + ";" + std::to_string(i.classification) + ";" + i.product +
               ";name;2;10;" + std::to_string(i.target) + ";5;;" + i.condition + ";" + std::to_string(i.quota) + ";0;" +
               i.start + ";" + i.end + ";" + std::to_string(i.ordering) + ";1";
    }
    void offer(int id, const std::string &start, const std::string &end, int used = 0) {
        store.SetConditionShopItemList({ConditionShopItem::Parse(std::to_string(id) + ";" + start + ";" + end + ";" + std::to_string(used))});
    }
    static std::shared_ptr<ShopItem> shopItem(const Item &item) { return ShopItem::Parse(line(item)); }
    static bool isForSale(const ShopItem &item) { return ShopItemTable::ConditionCheck(item); }
    const std::string before = "2026/01/01 08:00:00", now = "2026/01/01 08:10:00", later = "2026/01/01 09:00:00";
};

// What players buy with gold has the type 1. Among this, coins have the classification 2, and advice items 3. The game itself contains the coins 13 to 15
// and the advice items 16 to 18. line() returns another item as the server sends it, with the type 2 unless given.
TEST_F(ShopTest, SortsItemsByOrderingThenById) {
    ShopItemTable::ExtraShopItemList =
        ShopItem::ParseList(line({.id = 12, .type = 1, .classification = 2}) + "#" +
                            line({.id = 1, .type = 1, .classification = 2, .ordering = 5}) + "#" + line({.id = 13}) + "#" +
                            line({.id = 50, .classification = 7}) + "#");
    EXPECT_THAT(idsOf(ShopItemTable::GetShopItemList_GoldExchangeCoin()), ElementsAre(12, 13, 14, 15, 1));
    EXPECT_THAT(idsOf(ShopItemTable::GetShopItemList_GoldExchangeTips()), ElementsAre(16, 17, 18));
    EXPECT_THAT(idsOf(ShopItemTable::GetShopItemList(/*type=*/2, /*classification=*/-1, /*conditionchecking=*/false)), ElementsAre(13, 50)) << "-1 stands for any";
    EXPECT_EQ(ShopItemTable::GetShopItem(13)->ItemName, "250 coins") << "the game's own item 13, not the server's";
    EXPECT_EQ(ShopItemTable::GetShopItem(99), nullptr);
}

// "ltime1D12H%Lvl10" means: for sale during 1 day and 12 hours, up to level 10. "Buy" and "Free" depend on purchases and free matches.
TEST_F(ShopTest, ParsesConditions) {
    struct Case { const char *condition; int hours, level, buy, free; bool limited; };
    for (const Case &c : {Case{"ltime72H", 72, -1, -1, -1, true}, Case{"ltime2D", 48, -1, -1, -1, true}, Case{"ltime1D12H%Lvl10", 36, 10, -1, -1, true},
                          Case{"ltime", 0, -1, -1, -1, true}, Case{"Buy0%Free100%%Lvlx", 0, -1, 0, 100, false}, Case{"Buy1%odd", 0, -1, 1, -1, false}}) {
        const auto item = shopItem({.condition = c.condition});
        EXPECT_EQ(item->ConditionLimitTimeSpan.count(), c.hours) << c.condition;
        EXPECT_THAT((std::vector{item->ConditionLevel, item->Buy, item->FreePlay}), ElementsAre(c.level, c.buy, c.free)) << c.condition;
        EXPECT_EQ(item->ISLimitTimeSpan, c.limited) << c.condition;
    }
    EXPECT_EQ(shopItem({.condition = "ltime12H1D"}), nullptr) << "days must come before hours";
}

// An item with "ltime" can only be bought while the player has a personal offer for it, here for the item 100.
TEST_F(ShopTest, LimitedItemIsOnlyForSaleWithAValidOffer) {
    const auto item = shopItem({.id = 100, .condition = "ltime72H"});
    EXPECT_FALSE(isForSale(*item));
    struct Case { int id; std::string start, end; int used; bool forSale; };
    for (const Case &c : {Case{100, before, later, 0, true}, Case{100, now, later, 0, true}, Case{100, before, now, 0, false}, Case{100, later, later, 0, false},
                          Case{100, before, later, 1, false}, Case{101, before, later, 0, false}, Case{100, "", "soon", 0, false}}) {
        offer(c.id, c.start, c.end, c.used);
        EXPECT_EQ(isForSale(*item), c.forSale) << c.start << " " << c.end;
    }
    offer(100, later, later);
    EXPECT_EQ(store.GetConditionItem(100, /*condtioncheck=*/true), nullptr) << "the offer is not valid yet";
    EXPECT_NE(store.GetConditionItem(100, /*condtioncheck=*/false), nullptr);
}

TEST_F(ShopTest, ItemIsNotForSaleOnceItsQuotaIsUsed) {
    const auto once = shopItem({.quota = 1});
    EXPECT_TRUE(isForSale(*once));
    store.AddUsedQuotaToList(*once, 1);
    EXPECT_FALSE(isForSale(*once));

    store.SetQuotaList(db_ply_shopquota::ParseList("5,2;6,1;5,1")); // item,purchases: the item 5 was bought 2 + 1 times
    EXPECT_EQ(store.GetUsedQuotaAmount(5), 3);
    EXPECT_EQ(store.GetUsedQuotaAmount(7), 0);
    store.AddUsedQuotaToList(*shopItem({.id = 5}), 1);
    EXPECT_EQ(db_ply_shopquota::ToNetString(store.shop_quota), "6,1;5,1;5,3") << "the purchase should be added to the first record of the item, which moves to the end";

    signIn(7, "");
    const auto noAds = shopItem({.target = 10}); // a game without ads, which players can buy once
    EXPECT_TRUE(isForSale(*noAds));
    store.PlayerInfo->VideoKey = 1; // has bought it
    EXPECT_FALSE(isForSale(*noAds));
}

// Items of one product can share a quota and the dates of sale. These are stored in an additional item, which is never for sale itself.
TEST_F(ShopTest, ItemsOfAProductUseItsSettingItem) {
    const auto linked = shopItem({.id = 201, .product = "p", .condition = "timeSameProduct"});
    EXPECT_FALSE(isForSale(*linked));
    struct Case { int quota; std::string start, end; bool forSale; };
    for (const Case &c :
         {Case{2, now, later, true}, Case{2, before, now, false}, Case{2, "x", later, false}, Case{-1 /* a setting item needs a quota */, now, later, false}}) {
        const std::string setting = line({.id = 200, .product = "p", .condition = "timeSameProductSetting", .quota = c.quota, .start = c.start, .end = c.end});
        ShopItemTable::ExtraShopItemList = ShopItem::ParseList(setting);
        EXPECT_EQ(isForSale(*linked), c.forSale) << c.start << " " << c.quota;
        EXPECT_FALSE(isForSale(*ShopItemTable::GetShopItem(200)));
    }
    store.AddUsedQuotaToList(*linked, 1);
    EXPECT_EQ(store.GetUsedQuotaAmount(200), 1) << "the purchase should count for the setting item";
    EXPECT_EQ(store.GetUsedQuotaAmount(201), 0);
    store.AddUsedQuotaToList(*shopItem({.id = 301, .product = "other"}), 1);
    EXPECT_EQ(store.GetUsedQuotaAmount(200), 1) << "a purchase of another product should not count";
    EXPECT_EQ(store.GetUsedQuotaAmount(301), 1);
}

// The player has reached level 10, finished 100 free matches, and bought nothing. "Lvl" is followed by the highest level at which an item is for sale, and
// "Free" by the number of free matches that it requires, which must not be 0. "time…" conditions need an offer or another item, which do not exist here.
TEST_F(ShopTest, ChecksASingleCondition) {
    const ShopItem item;
    const auto judge = [&](const char *condition) { return ShopItemTable::ConditionCheck_(item, condition); };
    store.GetRecord(GameMode::Single, MJ_TYPE::Korvane)->Level = 10;
    store.GetRecord(GameMode::Single, MJ_TYPE::Korvane)->Gameplayed_Free = 100;
    for (const char *passes : {"Lvl10", "Buy0", "Free100"})
        EXPECT_TRUE(judge(passes)) << passes;
    for (const char *fails : {"Lvl9", "Buy1", "Free101", "Free0", "ltime1H", "timeSameProduct", "timeSameProductSetting", ""})
        EXPECT_FALSE(judge(fails)) << fails;
}

// What the shop sells are currencies, too: two kinds of advice items (Advice01 and Advice02), days of VIP membership, or a game without ads. Advice03 is not for sale,
// and has no name or picture. Texts in <> are keys of translated texts.
TEST_F(ShopTest, NamesAndPicturesOfCurrencies) {
    struct Case { CurrencyType type; const char *sprite, *brief, *full; };
    using enum CurrencyType;
    for (const Case &c :
         {Case{Gold, "Gold", "x 30", " 30 <System_Gold>"}, Case{Advice02, "TipsB", "x 30", " 30 <System_Tips>"},
          Case{VIPDay, "mj_vip", "30 <System_Day>", " VIP 30<System_Day>"}, Case{NoAdv, "treasure", "", " <System_NoAdv>"},
          Case{Unknown, "treasure", "", " "}, Case{Advice03, "", "", " "}}) {
        EXPECT_EQ(CommonVariable::GetItemSpriteNameWithCurrency(c.type), c.sprite);
        EXPECT_EQ(CommonVariable::GetShopItemUnitShort(c.type, 30), c.brief);
        EXPECT_EQ(CommonVariable::GetShopItemUnitLong(c.type, 30), c.full);
    }
    ShopItem package; // contains several things, as a list of type,amount
    EXPECT_EQ(package.GetShopItemTargetUnitLong(), "");
    package.Attachments = Attachment::ParseList("1,5@2,6");
    EXPECT_EQ(package.GetShopItemTargetUnitLong(), "5 <System_Gold>\n6 <System_Coin>");
}

TEST_F(ShopTest, TimeStampsAreTheSecondsUntilTheEndOf2050) {
    EXPECT_EQ(CommonVariable::TimeStampConverter(24 * 60 * 60), DateTime(2050, 12, 29, 23, 59, 59)); // a day before
}

// The game may stay open for days without fetching the number of today's collections again.
TEST_F(ShopTest, AllFreeCoinsCanBeCollectedAgainAfterMidnight) {
    const std::int32_t dailyLimit = context.gameConfig().FreeCoin_MaxQuota;
    store.SetFreeItemTimer(db_ply_freegifttimer::Parse("7;" + now + ";" + std::to_string(dailyLimit) + ";99"));
    EXPECT_EQ(store.freeCoinCollectionsLeft(), 0);
    clock.advance(24 * 60 * 60 * 1000);
    EXPECT_EQ(store.freeCoinCollectionsLeft(), dailyLimit);
}

// HaveFreeGift() returns whether the server has told when the player can collect free coins. GetFriendRoom() creates a missing record.
TEST_F(ShopTest, KnowsFreeCoinsAndFriendRooms) {
    EXPECT_FALSE(store.HaveFreeGift());
    store.SetFreeItemTimer(db_ply_freegifttimer::Parse("7;" + now + ";0;0"));
    store.SetFreeItemTimer(nullptr); // an invalid reply changes nothing
    EXPECT_TRUE(store.HaveFreeGift());
    store.freeItem->PLY_ID = -1; // no player
    EXPECT_FALSE(store.HaveFreeGift());
    const auto room = store.GetFriendRoom(/*host=*/7, /*table=*/3);
    EXPECT_EQ(store.GetFriendRoom(7, 3), room);
    store.SetFriendRoomNumber(7, /*number=*/12); // which friends type to join
    EXPECT_EQ(store.GetFriendRoomNumber(7), 12);
    EXPECT_EQ(store.GetFriendRoomNumber(8), -1) << "the player 8 has no room";
}

} // namespace
