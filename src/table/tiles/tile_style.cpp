#include "table/tiles/tile_style.h"

#include "foundation/ui/user_setting.h"

void chooseTileStyle(std::string &folder, const std::string &normal, const std::string &number, const std::string &special) {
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
