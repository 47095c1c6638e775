// ButtonListener: the developers' panel at the table: any variant, any switch. The panel's objects are found by name and
// may be missing. Its first part is what brings the panel to the table.
#pragma once

#include "engine/scene/world.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"

#include <string>

class Playing;

class ButtonListener : public Component {
public:
    static ButtonListener *share() { return World::current().find<ButtonListener>(); }
    bool timeMode = false; // games started from here are played against the clock
    int cameraAngle = 0;
    Ref<SceneObject> modePanel, debugPanel;

    void onStart() override;
    void onFrame() override;
    void gamemodeInit(const std::string &button); // its last letter chooses
    void toggleUI(SceneObject *button = nullptr);
    void changeCamera(int x);

    // For scenes that have buttons for them.
    void toggleOldAI();
    void functionTest();
    void testA();
    void testB();
    void testC();
    void ButtonClick(const SceneObject &button);

private:
    void presetKeys() const;
    void captionSound() const;
    void tint(const char *button, bool on, Color color) const;
    SceneObject *find(std::string_view name) const;
};
