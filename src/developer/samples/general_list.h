// Examples of long lists: UIGeneralList is a virtual list of a thousand invented cards, which only creates objects for visible entries.
// OldGeneralList creates an object for each card, to compare the speed.
#pragma once

#include "engine/widgets/button.h"
#include "engine/widgets/grid.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"
#include "foundation/ui/infinite_scroll_view.h"

struct GeneralData {
    int UID = -1;
    std::string Name = "Name";
    int Kind = 0, Rare = 1, Level = 1;
    bool IsUsing = false, IsFavour = false;

    void Init(int id);
    static std::vector<std::shared_ptr<GeneralData>> GetList(int count); // the ids repeat from 1 to 100
};

class UIGeneralIcon : public UIDisplayItem {
public:
    Ref<Sprite> Frame, RareStars, Favour, Using;
    Ref<TextureWidget> Body;
    Ref<Label> Level, Name;

    void SetBinding(std::shared_ptr<GeneralData> data) { binding_ = std::move(data); }
    void Refresh() override;
    void onClick() override;
    static std::string SpriteName_Frame(int type, bool special);
    static std::string SpriteName_Rare(int rare) { return "icon_rare_0" + std::to_string(rare); }

private:
    std::shared_ptr<GeneralData> binding_;
};

class UIGeneralList : public Component {
public:
    Ref<UIInfiniteScrollView> ScrollView;
    Ref<Button> SortButton, RemoveButton;
    std::vector<std::shared_ptr<GeneralData>> DataList;

    void Init();
    void Refresh();
    using Component::onClick;
    void onClick(const UIGeneralIcon &icon, const GeneralData &data);
    void TestSort();   // by rarity, then by level
    void TestRemove(); // removes the fifth card

    void onStart() override;
};

class OldGeneralList : public Component {
public:
    static constexpr int Count = 400;
    Ref<SceneObject> DisplayItem;
    std::vector<Ref<UIGeneralIcon>> UIGeneralIcons;

    void onCreate() override;
};
