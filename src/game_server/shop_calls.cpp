// The shop, the personal offers and the daily free coins. The server's own balances and counts decide; the rules of the
// conditions are the ones that the game shows its items by.
#include "calls/shop_refusal.h"
#include "data/records/account_records.h"
#include "data/records/data_context.h"
#include "data/records/level_info.h"
#include "game_server/records.h"
#include "game_server/shown.h"

namespace {

// What the conditions ask about a player.
class Shopper : public DataContext {
public:
    explicit Shopper(Call &call) : call_(call), before_(setCurrent(this)) {}
    ~Shopper() override { setCurrent(before_); }
    Shopper(const Shopper &) = delete;
    Shopper &operator=(const Shopper &) = delete;

    const Config_Game &gameConfig() const override { return call_.content.game; }
    const db_ply_info *profile() const override { return &call_.player.profile; }
    std::int32_t usedQuota(std::int32_t item) const override {
        return call_.database.integer("SELECT used FROM purchase WHERE player = ? AND item = ?", 0, call_.id(), item);
    }
    std::int32_t highestLevel() const override {
        return LevelInfo::GetLevel(call_.database.integer("SELECT experience FROM player WHERE id = ?", 0, call_.id())).Level;
    }
    std::int32_t freeGamesPlayed() const override {
        std::int32_t games = 0;
        for (Row row = call_.database.find("SELECT line FROM record WHERE player = ?", call_.id()); row; row.next())
            if (const auto record = db_ply_record::Parse(row.text(0)))
                games += record->Gameplayed_Free;
        return games;
    }
    std::shared_ptr<ConditionShopItem> currentOffer(std::int32_t item) const override {
        const Row row = call_.database.find(
            "SELECT item, start, finish, used FROM offer WHERE player = ? AND item = ? AND used = 0 AND start <= ?3 AND finish > ?3",
            call_.id(), item, shownAt(call_, APIRequestFunc::GetConditionShopItem).ToString());
        return row ? ConditionShopItem::Parse(row.text(0) + ";" + row.text(1) + ";" + row.text(2) + ";" + row.text(3)) : nullptr;
    }

private:
    Call &call_;
    DataContext *before_;
};

bool isWithinWindow(const ShopItem &item, DateTime now) {
    const std::string time = now.ToString();
    return (item.StartTime.empty() || item.StartTime <= time) && (item.EndTime.empty() || item.EndTime > time);
}

// Level, bought gold and free games. A limited offer is judged once, when it starts.
bool isFor(const ShopItem &item) {
    for (const std::string &token : StringExtension::split(item.Condition, ShopItem::S2))
        if ((token.starts_with("Lvl") || token.starts_with("Buy") || token.starts_with("Free")) &&
            !ShopItemTable::ConditionCheck_(item, token))
            return false;
    return true;
}

Answer catalogue(Call &call) {
    const Shopper shopper(call);
    noteShown(call);
    std::string rows;
    for (const auto &[id, item] : call.content.items) {
        if (!isWithinWindow(item, call.now) || (!item.ISLimitTimeSpan && !isFor(item)))
            continue;
        if (item.ISLimitTimeSpan && isFor(item))
            call.database.change("INSERT OR IGNORE INTO offer (player, item, start, finish) VALUES (?, ?, ?, ?)", call.id(), id,
                                 call.now.ToString(), (call.now + item.ConditionLimitTimeSpan).ToString());
        addRow(rows, item.ToNetString());
    }
    return rows;
}

Answer offers(Call &call) {
    noteShown(call);
    return call.database.rows("SELECT item, start, finish, used FROM offer WHERE player = ? AND used = 0 AND finish > ?",
                              call.id(), call.now.ToString());
}

// An item without a row here would count as used up.
Answer quotas(Call &call) {
    const Shopper shopper(call);
    std::string rows;
    for (const auto &[id, item] : call.content.items)
        if (item.MaxQuota != ShopItem::UNLIMITED_QUOTA)
            (rows += rows.empty() ? "" : ";") += payloadPart(id) + "," + payloadPart(shopper.usedQuota(id));
    return rows;
}

Answer refuse(ShopItemConditionCheckResult reason) {
    return {APIError::ConditionNotClear, std::to_string(static_cast<std::int32_t>(reason))};
}

// The item that carries the quota: its product's setting item, or itself.
const ShopItem &counted(const ShopItem &item) {
    const auto setting = findRow(ShopItemTable::ExtraShopItemList, [&](const ShopItem &other) {
        return other.ISTimeSameProductSetting && other.ProductID == item.ProductID;
    });
    return item.ISTimeSameProduct && setting ? *setting : item;
}

Answer judge(Call &call, const Shopper &shopper, const std::shared_ptr<ShopItem> &item) {
    using enum ShopItemConditionCheckResult;
    if (!item)
        return refuse(NoSuchItem);
    const DateTime shown = shownAt(call, APIRequestFunc::GetExtraShopItemTable);
    const ShopItem &limited = counted(*item);
    if (item->ISTimeSameProductSetting || !(isWithinWindow(limited, call.now) || isWithinWindow(limited, shown)))
        return refuse(NotForSale);
    if (limited.MaxQuota != ShopItem::UNLIMITED_QUOTA && shopper.usedQuota(limited.PriceItem_ID) >= limited.MaxQuota)
        return refuse(QuotaReached);
    if (item->ISLimitTimeSpan && !shopper.currentOffer(item->PriceItem_ID))
        return refuse(OfferEnded);
    return "";
}

APIError pay(db_ply_info &profile, const ShopItem &item) {
    if (item.SourceCurrency == CurrencyType::Gold)
        return profile.UseAmount_Gold(false, item.SourceAmount) ? APIError::NoError : APIError::NotEnoughSourceAmount;
    if (profile.GetAmount(item.SourceCurrency) < item.SourceAmount)
        return APIError::NotEnoughSourceAmount;
    profile.UseAmount(item.SourceCurrency, item.SourceAmount);
    return APIError::NoError;
}

void deliver(Call &call, const ShopItem &item) {
    if (item.TargetCurrency == CurrencyType::Unknown)
        giveRewards(call, item.Attachment_str);
    else if (item.TargetCurrency == CurrencyType::Gold)
        call.player.profile.AddAmount_Gold(false, item.TargetAmount);
    else
        call.player.profile.AddAmount(item.TargetCurrency, item.TargetAmount);
}

Answer check(Call &call) {
    const Shopper shopper(call);
    return judge(call, shopper, ShopItemTable::GetShopItem(call.number(0)));
}

Answer buy(Call &call) {
    const Shopper shopper(call);
    const auto item = ShopItemTable::GetShopItem(call.number(0));
    if (Answer refusal = judge(call, shopper, item); refusal.error != APIError::NoError)
        return refusal;
    if (const APIError refusal = pay(call.player.profile, *item); refusal != APIError::NoError)
        return refusal;
    deliver(call, *item);
    call.player.save();
    call.database.change("UPDATE offer SET used = 1 WHERE player = ? AND item = ?", call.id(), item->PriceItem_ID);
    call.database.change("INSERT INTO purchase (player, item, used) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET used = used + 1",
                         call.id(), counted(*item).PriceItem_ID);
    return "";
}

// --- Free coins

db_ply_freegifttimer freeCoins(Call &call) {
    db_ply_freegifttimer own;
    own.PLY_ID = call.id();
    if (const Row row = call.database.find("SELECT next, iif(day = ?, today, 0), total FROM free_coin WHERE player = ?",
                                           call.now.date().ToString(), call.id())) {
        own.NextFreeCoinTime = row.text(0);
        own.TodayObtained = row.integer(1);
        own.TotalObtained = row.integer(2);
    }
    own.NextFreeCoinTime = own.NextFreeCoinTime_dt(std::chrono::minutes(10)).value_or(call.now).ToString();
    return own;
}

Answer claimFreeCoins(Call &call) {
    const db_ply_freegifttimer own = freeCoins(call);
    if (own.TodayObtained >= call.content.game.FreeCoin_MaxQuota)
        return APIError::DailyFreeCoinQuotaReachMax;
    if (own.NextFreeCoinTime > call.now.ToString())
        return APIError::DailyFreeCoinCoolDownNotYetReady;
    call.database.change("INSERT OR REPLACE INTO free_coin (player, next, day, today, total) VALUES (?, ?, ?, ?, ?)", call.id(),
                         (call.now + std::chrono::minutes(call.content.game.FreeCoin_CoolDown)).ToString(),
                         call.now.date().ToString(), own.TodayObtained + 1, own.TotalObtained + 1);
    call.player.profile.AddAmount(CurrencyType::Coin, call.content.game.FreeCoin_EachClaimAmount);
    call.player.save();
    return "";
}

constexpr AnswerRow kRows[] = {
    {APIRequestFunc::GetExtraShopItemTable, Who::Reads, catalogue},
    {APIRequestFunc::GetConditionShopItem, Who::Reads, offers},
    {APIRequestFunc::GetShopItemQuotaList, Who::Reads, quotas},
    {APIRequestFunc::ShopItemConditionChecking, Who::Reads, check},
    {APIRequestFunc::BuyShopItem, Who::Books, buy},
    {APIRequestFunc::GetFreeGiftStatus, Who::Reads, [](Call &call) -> Answer { return freeCoins(call).ToNetString(); }},
    {APIRequestFunc::ClaimDailyFreeCoin, Who::Books, claimFreeCoins},
};

} // namespace

const AnswerRows kShopCalls = kRows;
