#include "services/custom_language_manager.h"

#include "engine/platform/localisation.h"
#include "engine/scene/scene_class.h"

SCENE_CLASS(CustomLanguageManager)

SharedInstance<CustomLanguageManager> CustomLanguageManager::Share{"CustomLanguageManager"};

LanguageEnum CustomLanguageManager::languageFor(std::string_view deviceLanguage) const {
    return Language::fromCultureCode(deviceLanguage).value_or(defaultLanguage);
}

void CustomLanguageManager::onCreate() {
    if (Share.registerFirst(*this))
        Localisation::current().setLanguage(Language::cultureCode(defaultLanguage));
}
