// CustomLanguageManager: the language that the game speaks until the player's settings say another one.
#pragma once

#include "foundation/ui/user_setting.h"

class CustomLanguageManager : public Component {
public:
    static SharedInstance<CustomLanguageManager> Share;
    LanguageEnum defaultLanguage = LanguageEnum::EN;
    // For a device in this language ("en-GB", "zh-HK"): its own, or the nearest that has texts.
    LanguageEnum languageFor(std::string_view device) const;
    void onCreate() override;
};
