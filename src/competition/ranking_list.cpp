#include "competition/ranking_list.h"

#include "data/records/common_variable.h"
#include "engine/platform/localisation.h"
#include "foundation/ui/loading_box.h"
#include "server/connection_manager.h"

#include <algorithm>

SCENE_FIELDS(RankingRow, Medal, Place, Text, Detail, Figure)
SCENE_FIELDS(RankingList, OwnRow, EmptyMessage)

// --- A row.

void RankingRow::Refresh() {
    if (const auto row = record<RankRow>())
        show(*row);
}

void RankingRow::show(const RankRow &row) {
    const std::string place = Rankings::placeText(row.place);
    Medal->setSpriteName(row.place >= 1 && row.place <= 3 ? "rank" + std::to_string(row.place) : "rank4");
    Place->setText(place);
    Text->setText(row.name);
    Detail->setText(row.detail);
    Figure->setText(row.value);
}

// --- The list.

void RankingList::Init() {
    if (Button *own = OwnRow->component<Button>())
        own->clicked = Callback([this] {
            if (own_ && own_->open)
                own_->open();
        });
    OwnRow->object().setActive(false);
    UI_ListPanel::Init();
}

Task RankingList::Show() {
    draw();
    co_await UI_ListPanel::Show();
}

void RankingList::linkBelow(std::vector<FocusRows::Row> above) {
    above_ = std::move(above);
}

void RankingList::show(Ranking ranking) {
    ranking_ = std::move(ranking);
    ++shown_;
    if (!ranking_.askedOnce.empty() && !asked_.insert(ranking_.askedOnce).second)
        ranking_.missing.clear();
    draw();
    if (!ranking_.missing.empty())
        start(fetch(shown_));
}

Task RankingList::fetch(int shown) {
    const DateTime now = DateTimeWithZoneHK::Now();
    const int wait = ranking_.waitsForServer && now.minute() == CommonVariable::ServerDataRefeshMinute
                         ? std::max(CommonVariable::ServerDataRefeshSecond - now.second(), 0)
                         : 0;
    if (wait > 0) {
        const Localisation &words = Localisation::current();
        UI_LoadingBox::Share->Show(words.text("System_Connection_Title"), words.text("System_Connection_Content"));
        co_await seconds(wait);
    }
    if (shown != shown_)
        co_return;
    ConnectionManager::Share->SetConnectionMethod(ranking_.missing, ServerCallback([self = Ref<RankingList>(this), shown](bool success) {
                                                      if (self && success && shown == self->shown_)
                                                          self->draw();
                                                  }));
}

void RankingList::draw() {
    if (!ranking_.rows)
        return;
    DataList.clear();
    for (RankRow &row : ranking_.rows())
        DataList.emplace_back(std::make_shared<RankRow>(std::move(row)));
    const auto own = ranking_.own ? ranking_.own() : std::nullopt;
    own_ = own ? std::make_shared<RankRow>(*own) : nullptr;
    OwnRow->object().setActive(own_ != nullptr);
    if (own_)
        OwnRow->show(*own_);
    EmptyMessage->setActive(DataList.empty());
    UI_ListPanel::Refresh();
    std::vector<FocusRows::Row> rows = above_;
    rows.push_back(ToSceneObjectList(InfiniteScrollView->VirtualItems));
    if (own_)
        rows.push_back(ToList(OwnRow));
    std::erase_if(rows, [](const auto &row) { return row.empty(); });
    SetUpButtonLink(FocusRows(std::move(rows)));
}

void RankingList::onItemClick(UIDisplayItem *, std::any data) {
    if (const auto row = std::any_cast<std::shared_ptr<RankRow>>(data); row->open)
        row->open();
}
