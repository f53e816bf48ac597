/*
 * Builds a tree of objects from JSON in two phases. Create makes the objects and their components,
 * notes their ids in _named and queues the components' data in _unread; each call of ReadNext then
 * fills one component. So a reference can name an object that comes later in the file. The queue
 * points into the JSON and the tree, so both must stay in place until ReadNext returns false.
 * Mistakes are reported, and the rest is still read.
 */
#include "engine/content/ObjectReader.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/UnknownComponent.h"
#include "engine/math/Truncate.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/DidYouMean.h"
#include "engine/types/Type.h"

namespace Engine {

namespace {

// Returns a path such as "Canvas/Panel/Title".
std::string PathOf(const StageObject& object) {
    return object.Parent() ? fmt::format("{}/{}", PathOf(*object.Parent()), object.Name()) : object.Name();
}

// Reads [1, 2, 3], or one number for all three.
Vector3 ReadVector(const Json& data) {
    if (data.is_number()) return Vector3(data.get<float>());
    if (!data.is_array() || data.size() < 2) throw std::runtime_error("Expected a number or a list of two or three");
    // [4, 5] gives (4, 5, 0).
    return {data.at(0).get<float>(), data.at(1).get<float>(), data.size() > 2 ? data[2].get<float>() : 0};
}

// Returns the object's first component of exactly this class that isn't in `excluded`, or null.
Component* FindOther(const StageObject& object, const Type& type, const std::vector<Component*>& excluded) {
    for (const auto& owner : object.Components()) {
        Component& component = *owner;
        // Compares the exact class, so an entry for a base class doesn't change a component of a
        // derived class.
        if (typeid(component) != type.Class().Info()) continue;
        if (std::find(excluded.begin(), excluded.end(), &component) == excluded.end()) return &component;
    }
    return nullptr;
}

Component* FindComponent(const StageObject& object, const Type& type) {
    for (const auto& owner : object.Components()) {
        const Component& component = *owner;
        const Type* componentType = Type::Find(typeid(component));
        // Unlike FindOther, accepts derived classes, so a reference can name a base class of the
        // component.
        if (componentType && componentType->DerivesFrom(type)) return owner.get();
    }
    return nullptr;
}

}  // namespace

std::unique_ptr<StageObject> ObjectReader::Create(const Json& data, std::string name) {
    std::unique_ptr<StageObject> root = New(data, std::move(name));
    // _roots doesn't own the object. The caller gets the ownership and must keep it alive while
    // this reader is used.
    _roots.push_back(root.get());
    ReadObject(*root, data);
    return root;
}

std::unique_ptr<StageObject> ObjectReader::New(const Json& data, std::string name) const {
    auto object = std::make_unique<StageObject>(std::move(name));
    if (!data.contains("template")) return object;
    try {
        // The given name isn't applied to a copy of a template. It serves objects without a
        // template, or whose template can't be loaded; these start empty and still get their other
        // members.
        return Copy(Assets::GetTemplate(data["template"].get<std::string>()));
    } catch (const std::exception& error) {
        Report(*object, error.what());
        return object;
    }
}

void ObjectReader::ReadObject(StageObject& object, const Json& data) {
    if (IsNullEntry(object, data, "objects")) return;
    for (const auto& [name, value] : data.items()) {
        // Each member has its own try block, so a wrong "layer" doesn't prevent the "children"
        // from being read.
        try {
            ReadMember(object, name, value);
        } catch (const std::exception& error) {
            Report(object, fmt::format("{}: {}", name, error.what()));
        }
    }
}

void ObjectReader::ReadMember(StageObject& object, std::string_view name, const Json& data) {
    Transform& transform = object.GetTransform();
    if (name == "name") return object.SetName(data.get<std::string>());
    // If an id is used twice, the later object or component replaces the earlier one.
    if (name == "id") return void(_named[data.get<std::string>()] = &object);
    if (name == "active") return object.SetActive(data.get<bool>());
    if (name == "layer") return object.SetLayer(Truncate<int>(data.get<double>()));
    if (name == "tag") return object.SetTag(data.get<std::string>());
    // The qualified call runs Transform's own version, even if a derived class overrides it.
    if (name == "position") return transform.Transform::SetLocalPosition(ReadVector(data));  // relative to the anchors, if the object has any
    if (name == "rotation") return transform.SetLocalAngles(ReadVector(data));
    if (name == "scale") return transform.SetLocalScale(ReadVector(data));
    if (name == "components") return ReadComponents(object, data);
    if (name == "children") return ReadChildren(object, data);
    // New has already applied "template", and members with "$" are skipped. Others, such as a
    // misspelt "postion", are reported.
    if (name != "template" && !name.starts_with('$')) throw std::runtime_error("An object has no such member");
}

bool ObjectReader::IsNullEntry(const StageObject& object, const Json& entry, std::string_view list) const {
    if (entry.is_null()) Report(object, fmt::format("{}: This entry is null. Remove it, or fill it in.", list));
    return entry.is_null();
}

void ObjectReader::ReadComponents(StageObject& object, const Json& list) {
    // The components that already belong to an entry of this list. If a template has one Light and
    // the list has two, the first entry changes the existing Light, and the second adds another.
    std::vector<Component*> described;
    for (const Json& data : list) {
        if (IsNullEntry(object, data, "components")) continue;
        // An entry is either only the name of a class or an object with "$type".
        const std::string& name = (data.is_string() ? data : data.at("$type")).get_ref<const std::string&>();
        const Type* type = Type::Find(name);
        if (!type || !type->CanMake() || !type->Is<Component>()) {
            std::string remedy = type ? " It is abstract, or no component." : DidYouMeanType(name);
            std::string mistake = fmt::format("There is no component '{}' with a Described line.{}", name, remedy);
            Report(object, mistake);
            // Leaves a component on the object that keeps the message, in addition to the log.
            object.AddComponent<UnknownComponent>().Mistake = fmt::format("{}: {}", LocationOf(object), mistake);
            continue;
        }
        Component* component = FindOther(object, *type, described);
        if (!component) component = &object.Add(type->New<Component>());
        described.push_back(component);
        if (data.is_string()) continue;
        if (data.contains("$id")) _named[data["$id"].get<std::string>()] = component;
        // Without "$enabled", the component keeps its state, for example the one from the
        // template.
        component->SetEnabled(data.value("$enabled", component->IsEnabled()));
        // The fields wait for ReadNext, because their references may name objects that don't exist
        // yet.
        _unread.push_back({component, &data});
    }
}

void ObjectReader::ReadChildren(StageObject& object, const Json& list) {
    for (const Json& data : list) {
        if (IsNullEntry(object, data, "children")) continue;
        // A child with the name of an existing one changes that one, so a file can adjust parts of
        // a template. New isn't called then, and a "template" in the entry has no effect.
        StageObject* fromTemplate = data.contains("name") ? object.FindChild(data["name"].get<std::string>()) : nullptr;
        ReadObject(fromTemplate ? *fromTemplate : object.AddChild(New(data, "Object")), data);
    }
}

bool ObjectReader::ReadNext() {
    if (_readCount == _unread.size()) return false;
    const Unread& next = _unread[_readCount++];
    Read(*next.data, *next.component);
    return true;
}

// The 1 prevents a division by zero if nothing is queued. It also keeps the result below 1: after
// 3 of 3 components it is 0.75.
float ObjectReader::Progress() const { return static_cast<float>(_readCount) / static_cast<float>(_unread.size() + 1); }

// name has the form "id/Child/Grandchild:Component". The first part can also be the name of a root object.
Object* ObjectReader::FindLocal(std::string_view name) const {
    // Ids are tried first and with the whole name, so an id may contain "/" or ":", and it wins
    // over a root object of the same name. "menu/Panel:Button" is taken apart from its end: the
    // call for "menu/Panel" calls itself for "menu", finds its child "Panel", and FindComponent
    // then searches that child for a Button.
    if (auto found = _named.find(name); found != _named.end()) return found->second;
    std::size_t colon = name.rfind(':');
    // The Transform comes from GetTransform, not from a search through the components.
    if (colon != std::string_view::npos && name.substr(colon + 1) == "Transform") {
        auto* object = As<StageObject>(FindLocal(name.substr(0, colon)));
        return object ? &object->GetTransform() : nullptr;
    }
    // If the text after the colon names no type, the colon counts as part of an object's name, and
    // the search goes on below.
    if (const Type* type = colon != std::string_view::npos ? Type::Find(name.substr(colon + 1)) : nullptr) {
        auto* object = As<StageObject>(FindLocal(name.substr(0, colon)));
        return object ? FindComponent(*object, *type) : nullptr;
    }
    std::size_t slash = name.rfind('/');
    if (slash != std::string_view::npos) {
        auto* parent = As<StageObject>(FindLocal(name.substr(0, slash)));
        return parent ? parent->FindChild(name.substr(slash + 1)) : nullptr;
    }
    for (StageObject* root : _roots) {
        if (root->Name() == name) return root;
    }
    return nullptr;
}

static std::string LocationInFile(const Component& component) {
    return fmt::format("{}, {}", PathOf(component.GetObject()), Type::NameOf(component));
}

std::string ObjectReader::LocationInFile(const Object& object) const {
    const auto* component = As<const Component>(&object);
    // An object that is no component must be a StageObject, because the result of As is
    // dereferenced unchecked.
    return component ? Engine::LocationInFile(*component) : PathOf(*As<const StageObject>(&object));
}

void UnknownComponent::Describe(TypeBuilder<UnknownComponent>& type) { type.Field<&UnknownComponent::Mistake>(); }
static const Described<UnknownComponent> described;

// Run this after ReadNext has returned false; fields of components that are still queued don't
// have their values from the file yet.
void CheckNeededFields(const StageObject& root, const std::string& file) {
    root.ForEachInChildren<const Component>(true, [&](const Component& component) {
        const Type* type = Type::Find(typeid(component));
        if (!type) return;
        // The cast to void* gives the address of the whole object, which the type describes. The
        // Component part can lie at another address inside it.
        type->FindUnsetFields(dynamic_cast<const void*>(&component), [&](const std::string& field, const std::string& mistake) {
            Log::Error(fmt::format("{}.json, {}: {} Path '{}'.", file, LocationInFile(component), mistake, field), &component);
        });
    });
}

}  // namespace Engine
