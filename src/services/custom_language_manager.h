// CustomLanguageManager: chooses the language of the game until the player selects one in the settings.
#pragma once

#include "foundation/ui/user_setting.h"

class CustomLanguageManager : public Component {
public:
    static SharedInstance<CustomLanguageManager> Share;
    LanguageEnum defaultLanguage = LanguageEnum::EN;
    // Returns the language of the game that suits a device's language, such as "en-GB" or "zh-HK".
    LanguageEnum languageFor(std::string_view deviceLanguage) const;
    void onCreate() override;
};
