#include "services/custom_language_manager.h"

#include "engine/platform/localisation.h"
#include "engine/scene/scene_class.h"

SCENE_CLASS(CustomLanguageManager)

SharedInstance<CustomLanguageManager> CustomLanguageManager::Share{"CustomLanguageManager"};

LanguageEnum CustomLanguageManager::languageFor(std::string_view device) const {
    for (const auto &[language, code] : Language::Languages())
        if (code == device)
            return language;
    if (device.starts_with("zh"))
        return device.ends_with("SG") ? LanguageEnum::CN : LanguageEnum::TW;
    return device.starts_with("ja") ? LanguageEnum::JP : defaultLanguage;
}

void CustomLanguageManager::onCreate() {
    if (Share.registerFirst(*this))
        Localisation::current().setLanguage(Language::cultureCode(defaultLanguage));
}
