// SceneFiles: creates scene objects from the XML files in assets/scenes/ and assets/templates/.
//
//     <scene>
//       <object name="Lamp" at="0 120" turn="0 0 45" scale="1.5" active="false" layer="3" class="Glow Flicker">
//         <label name="caption" text="…"/>
//       </object>
//       <card name="J_Mode_Button" at="-480 0" picture="mode_free" text="System_Free"/>
//     </scene>
//
// Each element creates an object. `object` creates one without components, and registered elements such as label or button
// create one with certain components. Any other element name refers to a file in assets/templates/:
//
//     <template picture="" text="" width="400">       the parameters and their defaults. `?` means that the parameter is
//                                                      required. A default can use {name} and earlier parameters.
//       <button size="{width} 560">
//         <sprite sprite="{picture}"/>
//         <content/>                                  replaced by the child elements of the place that uses the template
//       </button>
//     </template>
//
// Attributes that are not parameters are applied to the template's outermost object. `class` adds registered components; all
// other attributes set the field with their name. `if="{text}"` omits the element if the value is empty or "false". When all
// objects of a file exist, references are bound by name, each within the tree of its own object. Errors name the file, the
// line and the name that is missing, ambiguous or of the wrong type.
//
// Before a new scene replaces the old one, the pictures and sounds in its attributes are loaded. If only the code uses a
// resource or a folder of resources, list it here: `<scene needs="ui Voice/">`. A scene can start with all objects of another
// one: `<scene from="Playing">`.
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
    // Reads a file; the path is relative to the assets folder. Returns std::nullopt if the file does not exist.
    using ReadFile = std::function<std::optional<std::string>(const std::string &path)>;
    explicit SceneFiles(ReadFile readFile);

    // The parsed files of a scene and of all templates that it uses.
    struct ParsedFiles {
        std::vector<std::shared_ptr<const Document>> documents;
        std::set<std::string> words; // all words in their attributes; some of them name pictures or sounds
    };
    // Reads and parses a scene's files without creating objects. May be called from any thread.
    ParsedFiles readScene(const std::string &sceneName) const;
    // Makes createScene use these files instead of reading them again.
    void cache(ParsedFiles files);

    struct Scene {
        std::vector<std::unique_ptr<SceneObject>> objects; // not yet in the world
        std::vector<std::string> errors;
        bool isReadable = false; // false if the file is missing or is not valid XML
    };
    // Creates the objects of assets/scenes/NAME.xml. If there are errors, it still creates as much as possible.
    Scene createScene(const std::string &name);
    // Creates an object from assets/templates/NAME.xml. The attributes are written as in XML: `title="…"`.
    Scene createFromTemplate(const std::string &templateName, const std::string &attributes = {});
    Scene parse(const std::string &text, const std::string &fileName);

    // Registers an element name and the component classes that its objects have. Always returns true, so that a static
    // variable can call it; see SCENE_ELEMENT.
    static bool registerElement(const char *name, std::vector<std::string> classes);

private:
    class Builder;
    void addObjects(const std::string &sceneName, Scene &scene);
    const Document *load(const std::string &path); // returns nullptr if the file does not exist

    ReadFile readFile_;
    std::vector<std::shared_ptr<const Document>> documents_; // all that were loaded so far
};

#define SCENE_ELEMENT(tag, ...) \
    [[maybe_unused]] static const bool SCENE_JOIN(sceneElement, __COUNTER__) = SceneFiles::registerElement(tag, {__VA_ARGS__});
