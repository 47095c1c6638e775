// ServicesTest: a world with the player's data and message boxes, stubs of the device and the services, and a record of all analytics
// events.
#pragma once

#include "data/data_root.h"
#include "data/global_config.h"
#include "data/player_data.h"
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "engine/scene/scene_loader.h"
#include "foundation/ui/message_boxes.h"
#include "services/analytics_service.h"
#include "tests/data/records/records_fixture.h"

class ServicesTest : public DataTest {
protected:
    struct Browser : Device {
        bool openAddress(std::string_view address) const override { return opened += std::string(address) + "\n", true; }
        mutable std::string opened;
    };
    ServicesTest() {
        settings.set("analytics.key", "secret");
        analyticsStub_.onCall = [this](std::string_view call) { analytics += std::string(call) + "\n"; };
    }
    void open(const std::string &objects) {
        texts_.push_back("<scene>" + objects + "</scene>");
        scenes_.load(std::to_string(texts_.size())); // each scene needs a new name, because the loader caches texts
        run(0.2);
    }
    void run(double seconds) {
        for (double elapsed = 0; elapsed < seconds; elapsed += 0.05) {
            clock.advance(50);
            world.step(0.05);
        }
    }
    static inline const std::string kData =
        "<object name='A' class='PlayerData'/><object name='B' class='DataRoot'/><object name='C' class='GlobalConfig'/>"
        "<object name='D' class='UserSetting'/>"
        "<object name='Box' class='UI_MessageBox'><object name='Title_text' class='Label'/><object name='Info_text' class='Label'/>"
        "<object name='Tween' class='TweenScale'/><object name='BlockingCollider' class='BoxCollider'/>"
        "<object name='Yes_btn' class='Button'><object name='Yes_label' class='Label'/></object>"
        "<object name='No_btn' class='Button'><object name='No_label' class='Label'/></object></object>";

    Browser device;
    World world;
    std::string analytics; // the recorded events, one per line

private:
    Preferences preferences_;
    AnalyticsStub analyticsStub_;
    ScopedReplacement<Device> deviceReplacement_{device};
    ScopedReplacement<Preferences> preferencesReplacement_{preferences_};
    ScopedReplacement<AnalyticsService> analyticsReplacement_{analyticsStub_};
    std::vector<std::string> texts_;
    SceneLoader &scenes_ = world.addSystem<SceneLoader>(world, [this](const std::string &path) -> std::optional<std::string> {
        return path == "scenes/" + std::to_string(texts_.size()) + ".xml" ? std::optional(texts_.back()) : std::nullopt;
    });
};
