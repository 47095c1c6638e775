#include "table/tiles/tile_style.h"

#include "foundation/ui/user_setting.h"

const char *tileFolder(int skin) {
    constexpr const char *kFolders[] = {"type4Tile", "normalTile", "type3Tile", "numberTile", "specialTile"};
    return kFolders[skin >= 0 && skin < 5 ? skin : 1];
}

void chooseTileFolder(std::string &folder, const std::string &normal, const std::string &number, const std::string &special) {
    UserSetting *settings = UserSetting::Share;
    if (!settings)
        return;
    switch (settings->setting()._skin()) {
    case MJSkin::TypeFour: folder = "type4Tile"; break;
    case MJSkin::Normal: folder = normal; break;
    case MJSkin::TypeThree: folder = "type3Tile"; break;
    case MJSkin::Western: folder = number; break;
    case MJSkin::Special: folder = special; break;
    }
}
