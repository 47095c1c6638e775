#include "engine/scene/scene_files.h"

#include "engine/scene/layers.h"
#include "engine/scene/scene_class.h"

#include <pugixml.hpp>

#include <algorithm>
#include <iterator>
#include <map>
#include <sstream>

namespace {

// The component classes of each registered element.
std::map<std::string, std::vector<std::string>, std::less<>> &elementClasses() {
    static std::map<std::string, std::vector<std::string>, std::less<>> classes;
    return classes;
}

using Parameters = std::map<std::string, std::string, std::less<>>;

enum class AttributeResult { Set, InvalidValue, UnknownName };

// Sets an attribute that every object has.
AttributeResult setObjectAttribute(SceneObject &object, std::string_view name, const std::string &value) {
    Vec3 vector;
    float uniformScale = 1;
    bool flag = false;
    bool isValid = true;
    if (name == "name") {
        object.setName(value);
    } else if (name == "at") {
        if ((isValid = FieldParser<Vec3>::parse(value, vector)))
            object.setLocalPosition(vector);
    } else if (name == "turn") {
        if ((isValid = FieldParser<Vec3>::parse(value, vector)))
            object.setLocalAngles(vector);
    } else if (name == "scale") {
        if (FieldParser<float>::parse(value, uniformScale))
            object.setLocalScale(Vec3(uniformScale));
        else if ((isValid = FieldParser<Vec3>::parse(value, vector)))
            object.setLocalScale(vector);
    } else if (name == "active") {
        if ((isValid = FieldParser<bool>::parse(value, flag)))
            object.setActive(flag);
    } else if (name == "layer") {
        const std::optional<int> layer = findOrAddLayer(value);
        object.setLayer(layer.value_or(0));
        isValid = layer.has_value();
    } else {
        return AttributeResult::UnknownName;
    }
    return isValid ? AttributeResult::Set : AttributeResult::InvalidValue;
}

// Sets the field with this name in the first component that has one.
AttributeResult setField(SceneObject &object, std::string_view name, const std::string &value) {
    for (const auto &component : object.allComponents())
        for (const SceneField *field : SceneClass::fieldsOf(*component))
            if (!field->isReference() && field->name() == name)
                return field->setFromText(*component, value) ? AttributeResult::Set : AttributeResult::InvalidValue;
    return AttributeResult::UnknownName;
}

bool hasContentElement(pugi::xml_node root) {
    return bool(root.find_node([](pugi::xml_node node) { return std::string_view(node.name()) == "content"; }));
}

bool isEmptyOrFalse(std::string_view value) {
    return value.empty() || value == "false";
}

} // namespace

struct SceneFiles::Document {
    std::string path;
    std::vector<std::size_t> lineStarts{0};
    pugi::xml_document xml;
    std::string error;

    Document(std::string filePath, const std::string &text) : path(std::move(filePath)) {
        for (std::size_t i = 0; i < text.size(); ++i)
            if (text[i] == '\n')
                lineStarts.push_back(i + 1);
        if (const pugi::xml_parse_result result = xml.load_buffer(text.data(), text.size()); !result)
            error = location(result.offset) + result.description();
    }

    // Returns the file and line of a text offset, as the start of an error message: "scenes/Main.xml:12: ".
    std::string location(std::ptrdiff_t offset) const {
        const auto line = std::upper_bound(lineStarts.begin(), lineStarts.end(), static_cast<std::size_t>(offset));
        return path + ":" + std::to_string(line - lineStarts.begin()) + ": ";
    }
};

// Creates the objects of one file, and then binds the references between them.
class SceneFiles::Builder {
public:
    Builder(SceneFiles &files, Scene &scene) : files_(files), scene_(scene) {}

    // Creates the objects of a scene file. They are not yet in the world.
    void build(const Document &document, pugi::xml_node root) {
        if (!document.error.empty()) {
            scene_.errors.push_back(document.error);
            return;
        }
        scene_.isReadable = true;
        const Context context{&document, {}, {}, nullptr};
        for (const pugi::xml_node node : root.children())
            addNode(node, context, [&](std::unique_ptr<SceneObject> object) { scene_.objects.push_back(std::move(object)); });
        bindReferences();
    }

private:
    // The file that is being processed: the scene itself or a template.
    struct Context {
        const Document *document;
        // Only for a template:
        Parameters parameters;
        pugi::xml_node user;  // the element that uses the template; its children replace <content/>
        const Context *outer; // the context of that element
    };
    using AddObject = std::function<void(std::unique_ptr<SceneObject>)>;
    struct CreatedComponent {
        Component *component;
        std::string location; // for error messages
    };

    void addError(const Context &context, pugi::xml_node node, const std::string &message) {
        scene_.errors.push_back(context.document->location(node.offset_debug()) + message);
    }

    // Replaces each {parameter} in an attribute by its value. Only templates have parameters.
    std::string expand(const Context &context, pugi::xml_node node, std::string_view text) {
        std::string expanded;
        for (std::size_t open; (open = text.find('{')) != std::string_view::npos;) {
            const std::size_t close = text.find('}', open);
            const auto value = close == std::string_view::npos
                                   ? context.parameters.end()
                                   : context.parameters.find(text.substr(open + 1, close - open - 1));
            if (value == context.parameters.end()) {
                addError(context, node, "unknown parameter in \"" + std::string(text) + "\"");
                break;
            }
            expanded += std::string(text.substr(0, open)) + value->second;
            text.remove_prefix(close + 1);
        }
        return expanded + std::string(text);
    }

    // Creates the object of an XML element with its children and passes it to `addObject`. A registered element, such as
    // <button>, gets its components; the name of any other element is that of a template file. In a template, <content/> stands
    // for the children of the element that uses the template.
    void addNode(pugi::xml_node node, const Context &context, const AddObject &addObject) {
        if (node.type() != pugi::node_element)
            return;
        if (const auto condition = node.attribute("if"); condition && isEmptyOrFalse(expand(context, node, condition.value())))
            return;
        const std::string_view tag = node.name();
        if (tag == "content") {
            if (context.outer)
                for (const pugi::xml_node child : context.user.children())
                    addNode(child, *context.outer, addObject);
            return;
        }
        const auto classes = elementClasses().find(tag);
        if (classes == elementClasses().end() && tag != "object") {
            addTemplate(node, context, addObject);
            return;
        }
        auto object = SceneObject::createDetached(std::string(tag));
        if (classes != elementClasses().end())
            for (const std::string &name : classes->second)
                addComponent(*object, name, context, node);
        setAttributes(*object, node, context, {});
        for (const pugi::xml_node child : node.children())
            addNode(child, context, [&](std::unique_ptr<SceneObject> childObject) { object->addChild(std::move(childObject)); });
        addObject(std::move(object));
    }

    // Creates the objects of a template for the element `node` that uses it. The attributes of the template's root element are
    // its parameters with their default values; `?` marks one that `node` has to set.
    void addTemplate(pugi::xml_node node, const Context &context, const AddObject &addObject) {
        const Document *document = files_.load("templates/" + std::string(node.name()) + ".xml");
        if (!document) {
            addError(context, node, "there is no element or template \"" + std::string(node.name()) + "\"");
            return;
        }
        if (!document->error.empty()) {
            scene_.errors.push_back(document->error);
            return;
        }
        constexpr int kMaxTemplateDepth = 32;
        if (++templateDepth_ > kMaxTemplateDepth) {
            addError(context, node, "the template \"" + std::string(node.name()) + "\" contains itself");
            --templateDepth_;
            return;
        }
        const pugi::xml_node root = document->xml.document_element();
        const bool hasChildElements = bool(node.find_child([](pugi::xml_node child) { return child.type() == pugi::node_element; }));
        if (hasChildElements && !hasContentElement(root))
            addError(context, node, "the template \"" + std::string(node.name()) + "\" has no <content/> for child elements");
        Context inner{document, {}, node, &context};
        if (!root.attribute("name"))
            inner.parameters["name"] = expand(context, node, node.attribute("name").value());
        for (const pugi::xml_attribute parameter : root.attributes()) {
            const auto argument = node.attribute(parameter.name());
            if (!argument && std::string_view(parameter.value()) == "?")
                addError(context, node, "the attribute \"" + std::string(parameter.name()) + "\" is required");
            inner.parameters[parameter.name()] = argument ? expand(context, node, argument.value()) : expand(inner, root, parameter.value());
        }
        for (const pugi::xml_node child : root.children())
            addNode(child, inner, [&](std::unique_ptr<SceneObject> object) {
                setAttributes(*object, node, context, inner.parameters);
                scopes_.push_back(object.get());
                addObject(std::move(object));
            });
        --templateDepth_;
    }

    void addComponent(SceneObject &object, const std::string &className, const Context &context, pugi::xml_node node) {
        const SceneClass *sceneClass = SceneClass::find(className);
        Component *component = sceneClass ? sceneClass->addTo(object) : nullptr;
        if (!component) {
            addError(context, node, "no component class \"" + className + "\"");
            return;
        }
        components_.push_back({component, context.document->location(node.offset_debug())});
    }

    // Applies the attributes of an element to its object. If the element uses a template, `parameters` are those of the
    // template. They are skipped, except for the name, which is also the object's name.
    void setAttributes(SceneObject &object, pugi::xml_node node, const Context &context, const Parameters &parameters) {
        if (const auto classes = node.attribute("class"); classes && !parameters.contains("class")) {
            std::istringstream names(expand(context, node, classes.value()));
            for (std::string name; std::getline(names, name, ' ');)
                if (!name.empty())
                    addComponent(object, name, context, node);
        }
        for (const pugi::xml_attribute attribute : node.attributes()) {
            const std::string_view name = attribute.name();
            if (name == "class" || name == "if" || (name != "name" && parameters.contains(name)))
                continue;
            const std::string value = expand(context, node, attribute.value());
            if (name == "name" && !value.empty())
                explicitlyNamed_.insert(&object);
            AttributeResult result = setObjectAttribute(object, name, value);
            if (result == AttributeResult::UnknownName)
                result = setField(object, name, value);
            if (result == AttributeResult::UnknownName)
                addError(context, node, "the object has no field \"" + std::string(name) + "\"");
            if (result == AttributeResult::InvalidValue)
                addError(context, node, "\"" + value + "\" is not a valid value for \"" + std::string(name) + "\"");
        }
    }

    // Finds objects by name below the object of one component. Objects inside a template instance, or below another object
    // with references of its own, belong to a separate scope. They are used only if the name does not occur in a nearer
    // scope. An object without a `name` attribute is named after its element, and is used only if no other object matches.
    class Binder : public FieldBinder {
    public:
        Binder(Builder &builder, const CreatedComponent &owner) : builder_(builder), owner_(owner) { addObjectsBelow(owner.component->object(), 0); }

        // Returns the object with this name in the nearest scope, or nullptr.
        SceneObject *find(std::string_view name) override {
            constexpr int kUnnamedDistance = 1000; // farther away than any object with an explicit name
            std::vector<Candidate> matches;
            for (Candidate candidate : candidates_)
                if (candidate.name == name) {
                    candidate.distance += builder_.explicitlyNamed_.contains(candidate.object) ? 0 : kUnnamedDistance;
                    matches.push_back(candidate);
                }
            const auto nearest = std::ranges::min_element(matches, {}, &Candidate::distance);
            if (nearest == matches.end())
                return nullptr;
            if (std::ranges::count(matches, nearest->distance, &Candidate::distance) > 1)
                addError("there is more than one object \"" + std::string(name) + "\"");
            return nearest->object;
        }
        void addError(const std::string &message) override {
            builder_.scene_.errors.push_back(owner_.location + owner_.component->name() + ": " + message);
        }

    private:
        struct Candidate {
            std::string_view name;
            SceneObject *object;
            int distance; // the number of scopes between the component and the object
        };
        void addObjectsBelow(const SceneObject &parent, int distance) {
            for (const auto &child : parent.children()) {
                candidates_.push_back({child->name(), child.get(), distance});
                if (child->childCount() > 0)
                    addObjectsBelow(*child, distance + (builder_.isScope(*child) ? 1 : 0));
            }
        }
        Builder &builder_;
        const CreatedComponent &owner_;
        std::vector<Candidate> candidates_; // collected once, because a class can have dozens of fields
    };

    bool isScope(const SceneObject &object) const {
        return std::find(scopes_.begin(), scopes_.end(), &object) != scopes_.end();
    }

    // Lets the reference fields of all new components refer to the objects that have the names of these fields.
    void bindReferences() {
        const auto hasReferences = [](const CreatedComponent &created) {
            return std::ranges::any_of(SceneClass::fieldsOf(*created.component), &SceneField::isReference);
        };
        std::erase_if(components_, [&](const CreatedComponent &created) { return !hasReferences(created); });
        for (const CreatedComponent &created : components_)
            scopes_.push_back(&created.component->object());
        for (const CreatedComponent &created : components_) {
            Binder binder(*this, created);
            for (const SceneField *field : SceneClass::fieldsOf(*created.component))
                if (field->isReference())
                    field->bind(*created.component, binder);
        }
    }

    SceneFiles &files_;
    Scene &scene_;
    std::vector<CreatedComponent> components_;
    std::vector<const SceneObject *> scopes_;       // the roots of separate scopes; see Binder
    std::set<const SceneObject *> explicitlyNamed_; // objects with a `name` attribute
    int templateDepth_ = 0;
};

SceneFiles::SceneFiles(ReadFile readFile) : readFile_(std::move(readFile)) {}

bool SceneFiles::registerElement(const char *name, std::vector<std::string> classes) {
    elementClasses()[name] = std::move(classes);
    return true;
}

// Returns a parsed file, which is read at its first use, or nullptr if it does not exist.
const SceneFiles::Document *SceneFiles::load(const std::string &path) {
    for (const auto &document : documents_)
        if (document->path == path)
            return document.get();
    const std::optional<std::string> text = readFile_(path);
    if (!text)
        return nullptr;
    return documents_.emplace_back(std::make_shared<Document>(path, *text)).get();
}

// Reads the file of a scene, of the scene on which it is based, and of all templates that they use. Collects the words in their
// attributes, because some of them name pictures and sounds that have to be loaded.
SceneFiles::ParsedFiles SceneFiles::readScene(const std::string &sceneName) const {
    ParsedFiles files;
    std::set<std::string> knownTemplates;
    std::vector<std::string> paths{"scenes/" + sceneName + ".xml"}; // grows while the files are read
    const auto collectFromNode = [&](pugi::xml_node node) {
        for (const pugi::xml_attribute attribute : node.attributes()) {
            std::istringstream words(attribute.value());
            files.words.insert(std::istream_iterator<std::string>(words), {});
        }
        const std::string_view tag = node.name();
        if (const std::string baseScene = node.attribute("from").value(); tag == "scene" && !baseScene.empty())
            paths.push_back("scenes/" + baseScene + ".xml");
        const bool isTemplate = node.type() == pugi::node_element && !elementClasses().contains(tag);
        if (isTemplate && knownTemplates.emplace(tag).second)
            paths.push_back("templates/" + std::string(tag) + ".xml");
        return false; // continue with the next node
    };
    for (std::size_t i = 0; i < paths.size(); ++i)
        if (const std::optional<std::string> text = readFile_(paths[i]))
            files.documents.emplace_back(std::make_shared<Document>(paths[i], *text))->xml.find_node(collectFromNode);
    return files;
}

void SceneFiles::cache(ParsedFiles files) {
    for (auto &document : files.documents) {
        const auto isSameFile = [&](const auto &cached) { return cached->path == document->path; };
        if (std::ranges::none_of(documents_, isSameFile))
            documents_.push_back(std::move(document));
    }
}

SceneFiles::Scene SceneFiles::createScene(const std::string &name) {
    Scene scene;
    addObjects(name, scene);
    return scene;
}

// Creates the objects of a scene. It may be based on another one, whose objects come first: <scene from="Playing">.
void SceneFiles::addObjects(const std::string &sceneName, Scene &scene) {
    const Document *document = load("scenes/" + sceneName + ".xml");
    if (!document) {
        scene.errors.push_back("there is no scene \"" + sceneName + "\"");
        return;
    }
    const pugi::xml_node root = document->xml.document_element();
    if (const std::string baseScene = root.attribute("from").value(); !baseScene.empty() && baseScene != sceneName)
        addObjects(baseScene, scene);
    Builder(*this, scene).build(*document, root);
}

SceneFiles::Scene SceneFiles::createFromTemplate(const std::string &templateName, const std::string &attributes) {
    return parse("<scene><" + templateName + " " + attributes + "/></scene>", templateName);
}

SceneFiles::Scene SceneFiles::parse(const std::string &text, const std::string &fileName) {
    Scene scene;
    const Document document(fileName, text);
    Builder(*this, scene).build(document, document.xml.document_element());
    return scene;
}
