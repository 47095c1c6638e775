// CustomLanguageManager: the language that the game speaks until the player's settings say another one.
#pragma once

#include "foundation/ui/user_setting.h"

class CustomLanguageManager : public Component {
public:
    static SharedInstance<CustomLanguageManager> Share;
    LanguageEnum defaultLanguage = LanguageEnum::EN;
    void onCreate() override;
};
