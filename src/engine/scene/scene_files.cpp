#include "engine/scene/scene_files.h"

#include "engine/scene/layers.h"
#include "engine/scene/scene_class.h"

#include <pugixml.hpp>

#include <algorithm>
#include <iterator>
#include <map>
#include <sstream>

namespace {

std::map<std::string, std::vector<std::string>, std::less<>> &elements() {
    static std::map<std::string, std::vector<std::string>, std::less<>> known;
    return known;
}

using Parameters = std::map<std::string, std::string, std::less<>>;

// Sets the common attributes of an object; false when the name is none of them.
bool setCommon(SceneObject &object, std::string_view name, const std::string &value, bool &understood) {
    Vec3 vector;
    bool flag = false;
    if (name == "name")
        object.setName(value);
    else if (name == "at" && (understood = FieldParser<Vec3>::parse(value, vector)))
        object.setLocalPosition(vector);
    else if (name == "turn" && (understood = FieldParser<Vec3>::parse(value, vector)))
        object.setLocalAngles(vector);
    else if (name == "scale") {
        float all = 1;
        if (FieldParser<float>::parse(value, all))
            object.setLocalScale(Vec3(all));
        else if ((understood = FieldParser<Vec3>::parse(value, vector)))
            object.setLocalScale(vector);
    } else if (name == "active" && (understood = FieldParser<bool>::parse(value, flag)))
        object.setActive(flag);
    else if (name == "layer") {
        const std::optional<int> number = findLayer(value);
        object.setLayer(number.value_or(0));
        understood = number.has_value();
    } else
        return name == "at" || name == "turn" || name == "active";
    return true;
}

bool hasContentSlot(pugi::xml_node root) {
    return bool(root.find_node([](pugi::xml_node node) { return std::string_view(node.name()) == "content"; }));
}

bool isOff(std::string_view value) {
    return value.empty() || value == "false";
}

} // namespace

struct SceneFiles::Document {
    std::string path;
    std::vector<std::size_t> lineStarts{0};
    pugi::xml_document xml;
    std::string error;

    Document(std::string from, const std::string &text) : path(std::move(from)) {
        for (std::size_t i = 0; i < text.size(); ++i)
            if (text[i] == '\n')
                lineStarts.push_back(i + 1);
        if (const pugi::xml_parse_result result = xml.load_buffer(text.data(), text.size()); !result)
            error = place(result.offset) + result.description();
    }

    std::string place(std::ptrdiff_t offset) const {
        const auto line = std::upper_bound(lineStarts.begin(), lineStarts.end(), static_cast<std::size_t>(offset));
        return path + ":" + std::to_string(line - lineStarts.begin()) + ": ";
    }
};

// Builds one file: objects first, then the references between them.
class SceneFiles::Builder {
public:
    explicit Builder(SceneFiles &files) : files_(files) {}

    void build(const Document &document, pugi::xml_node parent, Scene &scene) {
        scene_ = &scene;
        if (!document.error.empty()) {
            scene.errors.push_back(document.error);
            return;
        }
        scene.readable = true;
        const Use use{&document, {}, {}, nullptr};
        for (const pugi::xml_node node : parent.children())
            addNode(node, use, [&](std::unique_ptr<SceneObject> object) { scene.objects.push_back(std::move(object)); });
        bindReferences();
    }

private:
    // Where an element stands: its file, the template's parameters, and what fills the template's content slot.
    struct Use {
        const Document *document;
        Parameters parameters;
        pugi::xml_node content;
        const Use *outer;
    };
    using Add = std::function<void(std::unique_ptr<SceneObject>)>;
    struct Owner {
        Component *component;
        std::string place;
    };

    void fail(const Use &use, pugi::xml_node node, const std::string &message) {
        scene_->errors.push_back(use.document->place(node.offset_debug()) + message);
    }

    std::string fill(const Use &use, pugi::xml_node node, std::string_view text) {
        std::string filled;
        for (std::size_t open; (open = text.find('{')) != std::string_view::npos;) {
            const std::size_t close = text.find('}', open);
            const auto value = close == std::string_view::npos
                                   ? use.parameters.end()
                                   : use.parameters.find(text.substr(open + 1, close - open - 1));
            if (value == use.parameters.end()) {
                fail(use, node, "no such parameter in \"" + std::string(text) + "\"");
                break;
            }
            filled += std::string(text.substr(0, open)) + value->second;
            text.remove_prefix(close + 1);
        }
        return filled + std::string(text);
    }

    void addNode(pugi::xml_node node, const Use &use, const Add &add) {
        if (node.type() != pugi::node_element)
            return;
        if (const auto condition = node.attribute("if"); condition && isOff(fill(use, node, condition.value())))
            return;
        const std::string_view tag = node.name();
        if (tag == "content") {
            if (use.outer)
                for (const pugi::xml_node child : use.content.children())
                    addNode(child, *use.outer, add);
            return;
        }
        const auto classes = elements().find(tag);
        if (classes == elements().end() && tag != "object") {
            addTemplate(node, use, add);
            return;
        }
        auto object = SceneObject::createDetached(std::string(tag));
        if (classes != elements().end())
            for (const std::string &name : classes->second)
                addClass(*object, name, use, node);
        setAttributes(*object, node, use, {});
        for (const pugi::xml_node child : node.children())
            addNode(child, use, [&](std::unique_ptr<SceneObject> inner) { object->addChild(std::move(inner)); });
        add(std::move(object));
    }

    void addTemplate(pugi::xml_node node, const Use &use, const Add &add) {
        const Document *document = files_.load("templates/" + std::string(node.name()) + ".xml");
        if (!document) {
            fail(use, node, "neither an element nor a template: \"" + std::string(node.name()) + "\"");
            return;
        }
        if (!document->error.empty()) {
            scene_->errors.push_back(document->error);
            return;
        }
        if (++depth_ > 32) {
            fail(use, node, "the template \"" + std::string(node.name()) + "\" contains itself");
            --depth_;
            return;
        }
        const pugi::xml_node root = document->xml.document_element();
        if (node.find_child([](pugi::xml_node child) { return child.type() == pugi::node_element; }) && !hasContentSlot(root))
            fail(use, node, "the template \"" + std::string(node.name()) + "\" has no place for what stands in it");
        Use inner{document, {}, node, &use};
        if (!root.attribute("name"))
            inner.parameters["name"] = fill(use, node, node.attribute("name").value());
        for (const pugi::xml_attribute parameter : root.attributes()) {
            const auto given = node.attribute(parameter.name());
            if (!given && std::string_view(parameter.value()) == "?")
                fail(use, node, "the attribute \"" + std::string(parameter.name()) + "\" is required");
            inner.parameters[parameter.name()] = given ? fill(use, node, given.value()) : fill(inner, node, parameter.value());
        }
        for (const pugi::xml_node part : root.children())
            addNode(part, inner, [&](std::unique_ptr<SceneObject> object) {
                setAttributes(*object, node, use, inner.parameters);
                scopes_.push_back(object.get());
                add(std::move(object));
            });
        --depth_;
    }

    void addClass(SceneObject &object, const std::string &name, const Use &use, pugi::xml_node node) {
        const SceneClass *kind = SceneClass::find(name);
        Component *component = kind ? kind->addTo(object) : nullptr;
        if (!component) {
            fail(use, node, "no component class \"" + name + "\"");
            return;
        }
        owners_.push_back({component, use.document->place(node.offset_debug())});
    }

    // Sets all attributes but those that are parameters of a template (the name is both).
    void setAttributes(SceneObject &object, pugi::xml_node node, const Use &use, const Parameters &used) {
        if (const auto classes = node.attribute("class"); classes && !used.contains("class")) {
            std::string names = fill(use, node, classes.value());
            for (std::size_t end; !names.empty(); names.erase(0, end == std::string::npos ? end : end + 1))
                if (end = names.find(' '); end != 0)
                    addClass(object, names.substr(0, end), use, node);
        }
        for (const pugi::xml_attribute attribute : node.attributes()) {
            const std::string_view name = attribute.name();
            if (name == "class" || name == "if" || (name != "name" && used.contains(name)))
                continue;
            const std::string value = fill(use, node, attribute.value());
            if (name == "name" && !value.empty())
                named_.insert(&object);
            bool understood = true;
            if (!setCommon(object, name, value, understood) && !setField(object, name, value, understood))
                fail(use, node, "nothing here has a field \"" + std::string(name) + "\"");
            if (!understood)
                fail(use, node, "\"" + value + "\" is no value for \"" + std::string(name) + "\"");
        }
    }

    static bool setField(SceneObject &object, std::string_view name, const std::string &value, bool &understood) {
        for (const auto &component : object.allComponents())
            for (const SceneField *field : SceneClass::fieldsOf(*component))
                if (!field->isReference() && field->name() == name) {
                    understood = field->read(*component, value);
                    return true;
                }
        return false;
    }

    // Looks a name up below one component's object. What stands inside another owner or template instance is that one's
    // own business, and is searched only when the name is nowhere nearer. An object that was given no name has its
    // element's, which counts only where no object was given it.
    class Binder : public FieldBinder {
    public:
        Binder(Builder &builder, const Owner &owner) : builder_(builder), owner_(owner) {}

        SceneObject *find(std::string_view name) override {
            found_.clear();
            search(owner_.component->object(), name, 0);
            const auto nearest = std::ranges::min_element(found_, {}, &Found::distance);
            if (nearest == found_.end())
                return nullptr;
            if (std::ranges::count(found_, nearest->distance, &Found::distance) > 1)
                fail("the name \"" + std::string(name) + "\" is there more than once");
            return nearest->object;
        }
        void fail(const std::string &message) override {
            builder_.scene_->errors.push_back(owner_.place + owner_.component->name() + ": " + message);
        }

    private:
        struct Found {
            SceneObject *object;
            int distance; // in scopes
        };
        void search(const SceneObject &object, std::string_view name, int distance) {
            constexpr int kUnnamed = 1000;
            for (const auto &child : object.children()) {
                if (child->name() == name)
                    found_.push_back({child.get(), distance + (builder_.named_.contains(child.get()) ? 0 : kUnnamed)});
                search(*child, name, distance + (builder_.isScope(*child) ? 1 : 0));
            }
        }
        Builder &builder_;
        const Owner &owner_;
        std::vector<Found> found_;
    };

    bool isScope(const SceneObject &object) const {
        return std::find(scopes_.begin(), scopes_.end(), &object) != scopes_.end();
    }

    void bindReferences() {
        const auto hasReferences = [](const Owner &owner) {
            const auto fields = SceneClass::fieldsOf(*owner.component);
            return std::any_of(fields.begin(), fields.end(), [](const SceneField *field) { return field->isReference(); });
        };
        std::erase_if(owners_, [&](const Owner &owner) { return !hasReferences(owner); });
        for (const Owner &owner : owners_)
            scopes_.push_back(&owner.component->object());
        for (const Owner &owner : owners_) {
            Binder binder(*this, owner);
            for (const SceneField *field : SceneClass::fieldsOf(*owner.component))
                if (field->isReference())
                    field->bind(*owner.component, binder);
        }
    }

    SceneFiles &files_;
    Scene *scene_ = nullptr;
    std::vector<Owner> owners_;
    std::vector<const SceneObject *> scopes_;
    std::set<const SceneObject *> named_;
    int depth_ = 0;
};

SceneFiles::SceneFiles(Read read) : read_(std::move(read)) {}

bool SceneFiles::element(const char *name, std::vector<std::string> classes) {
    elements()[name] = std::move(classes);
    return true;
}

const SceneFiles::Document *SceneFiles::load(const std::string &path) {
    for (const auto &document : documents_)
        if (document->path == path)
            return document.get();
    const std::optional<std::string> text = read_(path);
    if (!text)
        return nullptr;
    return documents_.emplace_back(std::make_shared<Document>(path, *text)).get();
}

SceneFiles::ParsedFiles SceneFiles::readScene(const std::string &sceneName) const {
    ParsedFiles source;
    std::set<std::string> seen;
    std::vector<std::string> paths{"scenes/" + sceneName + ".xml"};
    const auto collect = [&](pugi::xml_node node) {
        for (const pugi::xml_attribute attribute : node.attributes()) {
            std::istringstream words(attribute.value());
            source.words.insert(std::istream_iterator<std::string>(words), {});
        }
        if (const std::string base = node.attribute("from").value(); node.name() == std::string_view("scene") && !base.empty())
            paths.push_back("scenes/" + base + ".xml");
        if (node.type() == pugi::node_element && !elements().contains(node.name()) && seen.insert(node.name()).second)
            paths.push_back("templates/" + std::string(node.name()) + ".xml");
        return false;
    };
    for (std::size_t i = 0; i < paths.size(); ++i)
        if (const std::optional<std::string> text = read_(paths[i]))
            source.documents.emplace_back(std::make_shared<Document>(paths[i], *text))->xml.find_node(collect);
    return source;
}

void SceneFiles::cache(ParsedFiles source) {
    for (auto &document : source.documents)
        if (std::none_of(documents_.begin(), documents_.end(), [&](const auto &known) { return known->path == document->path; }))
            documents_.push_back(std::move(document));
}

SceneFiles::Scene SceneFiles::createScene(const std::string &name) {
    Scene scene;
    add(name, scene);
    return scene;
}

void SceneFiles::add(const std::string &name, Scene &scene) {
    const Document *document = load("scenes/" + name + ".xml");
    if (!document) {
        scene.errors.push_back("there is no scene \"" + name + "\"");
        return;
    }
    const pugi::xml_node root = document->xml.document_element();
    if (const std::string base = root.attribute("from").value(); !base.empty() && base != name)
        add(base, scene);
    Builder(*this).build(*document, root, scene);
}

SceneFiles::Scene SceneFiles::createFromTemplate(const std::string &templateName, const std::string &attributes) {
    return parse("<scene><" + templateName + " " + attributes + "/></scene>", templateName);
}

SceneFiles::Scene SceneFiles::parse(const std::string &text, const std::string &fileName) {
    Scene scene;
    const Document document(fileName, text);
    Builder(*this).build(document, document.xml.document_element(), scene);
    return scene;
}
