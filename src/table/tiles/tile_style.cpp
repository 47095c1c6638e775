#include "table/tiles/tile_style.h"

#include "foundation/ui/user_setting.h"

const char *tileFolder(int skin) {
    constexpr const char *kFolders[] = {"type4Tile", "normalTile", "type3Tile", "numberTile", "specialTile"};
    return kFolders[skin >= 0 && skin < 5 ? skin : 1];
}

bool hasYellowBacks() {
    return UserSetting::Share && UserSetting::Share->setting()._backskin() == MJBackSkin::Yellow;
}

// Sets `folder` to the pictures of the tile style that the player has chosen. The caller can replace the folders of three styles: the
// normal one, the Western one with numbers on the tiles, and the special one.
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
