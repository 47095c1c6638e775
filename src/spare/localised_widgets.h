// Components that change the text, the atlas or the picture of their widget when the player changes the language.
#pragma once

#include "engine/platform/localisation.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"

#include <string>
#include <utility>

class LocalisedWidget : public Component {
public:
    explicit LocalisedWidget(std::string key) : localizedKey(std::move(key)) {}
    std::string localizedKey;

    void onStart() override;
    void onDestroy() override { RemoveOnChangeLanguage(); }
    void Refesh() { OnChangeLanguage(Localisation::current()); }
    void RemoveOnChangeLanguage();
    virtual void OnChangeLanguage(Localisation &words) = 0;
};

class SL_PanovaLabel : public LocalisedWidget {
public:
    SL_PanovaLabel() : LocalisedWidget("INSERT_KEY_HERE") {}
    void OnChangeLanguage(Localisation &words) override;
};
class SL_PanovaSpriteAtlas : public LocalisedWidget {
public:
    SL_PanovaSpriteAtlas() : LocalisedWidget("INSERT KEY HERE") {}
    void OnChangeLanguage(Localisation &words) override;
};
class SL_PanovaSpriteName : public LocalisedWidget {
public:
    SL_PanovaSpriteName() : LocalisedWidget("INSERT KEY HERE") {}
    void OnChangeLanguage(Localisation &words) override;
};
