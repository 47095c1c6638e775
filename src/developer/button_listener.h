// ButtonListener: handles the developers' panel at the table, which starts a match of any rule variant and has buttons for test settings.
// The panel's objects are found by name and may be missing.
#pragma once

#include "engine/scene/world.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"

#include <string>

class Playing;

class ButtonListener : public Component {
public:
    static ButtonListener *share() { return World::current().find<ButtonListener>(); }
    bool timeMode = false; // whether matches that are started here are played against the clock
    int cameraAngle = 0;
    Ref<SceneObject> modePanel, debugPanel;

    void onStart() override;
    void onFrame() override;
    void gamemodeInit(const std::string &button); // the last letter of the button's name selects the variant or mode
    void toggleUI(SceneObject *button = nullptr); // without a button, hides both panels
    void changeCamera(int x);

    void toggleOldAI();
    // The following functions are only used by scenes whose buttons name them.
    void functionTest();
    void testA();
    void testB();
    void testC();
    void ButtonClick(const SceneObject &button);

private:
    void handlePresetKeys() const;
    void updateSoundCaption() const;
    void colorSwitch(const char *button, bool isOn, Color color) const;
    SceneObject *find(std::string_view name) const;
};
