// SceneFiles: builds scene objects from the readable files under assets/scenes/ and assets/templates/.
//
//     <scene>
//       <object name="Lamp" at="0 120" turn="0 0 45" scale="1.5" active="false" layer="3" class="Glow Flicker">
//         <label name="caption" text="…"/>
//       </object>
//       <card name="J_Mode_Button" at="-480 0" picture="mode_free" text="System_Free"/>
//     </scene>
//
// An element is an object. Its name decides what it is made of: `object` is bare, a registered element (label,
// button …) brings its components, and any other name is a file of assets/templates/:
//
//     <template picture="" text="" width="400">       the parameters with their defaults, which may name earlier
//                                                      ones and {name}; a `?` default is required
//       <button size="{width} 560">
//         <sprite sprite="{picture}"/>
//         <content/>                                  here stand the children given where the template is used
//       </button>
//     </template>
//
// Attributes that are no parameters go to the template's outermost object. `class` adds registered components;
// every other attribute sets the plain field of that name. `if="{text}"` leaves an element out when the value is
// empty or "false". References are bound by name once a whole file stands, each within its owner's own tree. What
// is missing, ambiguous or mistyped is an error that names file, line and name.
//
// Pictures and sounds that a scene's elements name are made ready before it takes over, and so are those, and whole
// folders of them, that only its code asks for: `<scene needs="ui Voice/">`. A scene that begins with all of another one
// names it: `<scene from="Playing">`.
#pragma once

#include "engine/scene/scene_object.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

class SceneFiles {
    struct Document;

public:
    // Reads a file by its path below the assets folder; none when it does not exist.
    using Read = std::function<std::optional<std::string>(const std::string &path)>;
    explicit SceneFiles(Read read);

    // A scene's files, read and parsed but not yet built: its own and those of the templates that it uses.
    struct ParsedFiles {
        std::vector<std::shared_ptr<const Document>> documents;
        std::set<std::string> words; // of all their attributes: pictures and sounds are among them
    };
    ParsedFiles readScene(const std::string &sceneName) const; // on any thread
    void cache(ParsedFiles files);                        // spares the building the reading

    struct Scene {
        std::vector<std::unique_ptr<SceneObject>> objects; // not yet in the world
        std::vector<std::string> errors;
        bool readable = false;
    };
    // The objects of assets/scenes/NAME.xml. With errors, what could be built is there all the same.
    Scene createScene(const std::string &name);
    // One object from assets/templates/NAME.xml, with its attributes given as a piece of XML: `title="…"`.
    Scene createFromTemplate(const std::string &templateName, const std::string &attributes = {});
    Scene parse(const std::string &text, const std::string &fileName);

    // Registers what an element of this name is made of: scene classes, in the order in which they are added.
    static bool element(const char *name, std::vector<std::string> classes);

private:
    class Builder;
    void add(const std::string &name, Scene &scene); // with the scene that it begins with
    const Document *load(const std::string &path);

    Read read_;
    std::vector<std::shared_ptr<const Document>> documents_;
};

#define SCENE_ELEMENT(tag, ...) \
    [[maybe_unused]] static const bool SCENE_JOIN(sceneElement, __COUNTER__) = SceneFiles::element(tag, {__VA_ARGS__});
