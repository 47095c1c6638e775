#include "spare/localised_widgets.h"

#include "engine/platform/resources.h"
#include "foundation/core/alt_debug.h"

SCENE_FIELDS(SL_PanovaLabel, localizedKey)
SCENE_FIELDS(SL_PanovaSpriteAtlas, localizedKey)
SCENE_FIELDS(SL_PanovaSpriteName, localizedKey)

void LocalisedWidget::onStart() {
    Localisation::current().changed.add({this, &LocalisedWidget::OnChangeLanguage});
    Refesh();
}

void LocalisedWidget::RemoveOnChangeLanguage() {
    Localisation::current().changed.remove({this, &LocalisedWidget::OnChangeLanguage});
}

void SL_PanovaLabel::OnChangeLanguage(Localisation &words) {
    if (Label *label = component<Label>())
        label->setText(words.text(localizedKey));
}

// The pictures of a sprite come from an atlas. Each language can name another atlas under this widget's key.
void SL_PanovaSpriteAtlas::OnChangeLanguage(Localisation &words) {
    Sprite *sprite = component<Sprite>();
    if (!sprite || !words.has(localizedKey))
        return;
    if (const auto atlas = Resources::current().atlas(words.asset(localizedKey))) {
        sprite->setAtlas(atlas);
        sprite->makePixelPerfect();
    } else if (AltDebug::Debug::Enable) {
        AltDebug::Debug::LogError("no atlas for ", localizedKey);
    }
}

void SL_PanovaSpriteName::OnChangeLanguage(Localisation &words) {
    if (Sprite *sprite = component<Sprite>()) {
        sprite->setSpriteName(words.text(localizedKey));
        sprite->makePixelPerfect();
    }
}
