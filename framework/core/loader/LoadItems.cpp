/*
 * Runs the boot items that carry something to load: an instance made from a template, or a plain
 * object held by the item itself. For a template, LoadContent creates the instance, refuses
 * unreadable components, gathers the loadables and loads them side by side. Both kinds pass
 * through RequireServices before a loadable starts, which waits for items that stand for needed
 * services and throws if a known one is still missing. The two template kinds differ in
 * CreateInstance and in how they tell whether they are valid.
 */
#include "framework/core/loader/LoadItems.h"

#include "engine/content/UnknownComponent.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/loader/BaseLoaderController.h"

namespace Orvo::Loader {

// Keeps the list free of duplicates, because GetLoadableComponents appends the components of each
// entry, and a repeated object would be loaded twice.
void PrefabChildLoadableProvider::Add(Engine::StageObject& object) {
    if (!Contains(object)) _loadableObjects.emplace_back(&object);
}

bool PrefabChildLoadableProvider::Contains(const Engine::StageObject& object) const {
    return std::find(_loadableObjects.begin(), _loadableObjects.end(), &object) != _loadableObjects.end();
}

// Removes each occurrence, not only the last: "Shop(Clone)(Clone)" becomes "Shop".
static std::string WithoutCloneSuffix(std::string name) {
    constexpr std::string_view suffix = "(Clone)";
    for (std::size_t at; (at = name.find(suffix)) != std::string::npos;) name.erase(at, suffix.size());
    return name;
}

// A loadable that isn't an IDependencyOwner declares no needs, so its result is empty.
static ServiceTypes MissingServices(const ILoadable& loadable, const ServiceTypes& availableTypes) {
    auto* owner = Engine::As<const IDependencyOwner>(&loadable);
    ServiceTypes missing = owner ? owner->GetDependencies() : ServiceTypes();
    std::erase_if(missing, [&](std::type_index type) { return availableTypes.contains(type); });
    return missing;
}

// Waits for items that stand for needed services. Then throws if another service that a loadable depends on is missing. Services that load together
// are accepted. Missing interfaces aren't detected, because it is unknown who provides them.
static Engine::Task<> RequireServices(ALoadItemDefinition& item, std::vector<ILoadable*> loadables) {
    // The coroutine holds its own copy of `loadables`, so the list survives the wait below.
    ServiceTypes availableTypes, missing;
    for (const Core::AnyService& service : Core::AGame::Services()) availableTypes.insert(*service.type->info);
    for (ILoadable* loadable : loadables) {
        // Walks up the base types too, so that a dependency on a base class is met by a loadable
        // of a derived class.
        for (const Engine::Type* type = Engine::Type::Find(typeid(*loadable)); type; type = type->Base()) availableTypes.insert(type->Class().Info());
    }
    for (ILoadable* loadable : loadables) missing.merge(MissingServices(*loadable, availableTypes));
    if (missing.empty()) co_return;
    // The types that the awaited items stand for count as available afterwards, so the second pass
    // throws only for what is still missing.
    if (auto* loader = Engine::As<BaseLoaderController>(Core::AGame::Service<IGameLoader>()))
        availableTypes.merge(co_await loader->Setup()->LoadRepresentatives(item, missing));
    for (ILoadable* loadable : loadables) {
        missing = MissingServices(*loadable, availableTypes);
        for (const Engine::Type* type : missing.empty() ? std::vector<const Engine::Type*>() : Engine::Type::All()) {
            if (!missing.contains(type->Class().Info()) || type->Is<Engine::DataSheet>()) continue;  // data sheets are loaded before all services
            throw std::runtime_error(fmt::format("{} needs {}, which isn't loaded", Engine::Type::NameOf(*loadable), type->ShortName()));
        }
    }
}

// Throws if a component of a service couldn't be read, because other parts of the game would wait for this service forever.
static void RequireAllComponents(const Engine::StageObject& instance) {
    for (auto* unknown : GetLoadableComponents<Engine::UnknownComponent>(&instance)) throw std::runtime_error(unknown->Mistake);
}

Engine::Task<> APrefabLoadItemDefinition::LoadContent(ProgressCallback progressCallback) {
    Engine::Ref<Engine::StageObject> instance = co_await CreateInstance();
    // Throws outside the try block, since there is no instance to destroy yet.
    if (!instance) throw std::runtime_error(fmt::format("Load item '{}' has no object to load", Name()));
    instance->SetName(WithoutCloneSuffix(instance->Name()));

    // Reports the mean progress of all loadables that have reported one.
    auto reported = std::make_shared<std::map<ILoadable*, float>>();
    std::vector<Engine::Task<>> loads;
    try {
        // Comes before the first Load call, so an instance with an unreadable component starts
        // nothing.
        RequireAllComponents(*instance);
        std::vector<ILoadable*> loadables = GetLoadableComponents<ILoadable>(instance.Get());
        co_await RequireServices(*this, loadables);
        for (ILoadable* loadable : loadables) {
            // Each callback copies the pointer to the one shared map. With reports of 0.5 and 1.0
            // the mean is 0.75; a third loadable that then reports 0 joins the count and makes it
            // 0.5.
            loads.push_back(loadable->Load([=](float progress) {
                (*reported)[loadable] = progress;
                float sum = 0;
                for (const auto& [item, part] : *reported) sum += part;
                progressCallback(sum / static_cast<float>(reported->size()));
            }));
        }
        co_await Engine::WhenAll(std::move(loads));
    } catch (...) {
        Engine::Destroy(instance.Get());  // a retry creates a new instance
        throw;
    }
}

// Dereferences _prefab, so IsValid() has to hold before this runs.
Engine::Task<Engine::StageObject*> PrefabLoadItemDefinition::CreateInstance() { co_return &Engine::Instantiate(*_prefab); }

Engine::Task<Engine::StageObject*> PrefabReferenceLoadItemDefinition::CreateInstance() {
    co_return co_await _templateObjectReference.InstantiateAsync();
}

// An empty result makes LoadRepresentatives pass over this item.
ServiceTypes SerializedLoadItemDefinition::RepresentedTypes() const {
    auto* representative = Engine::As<IDependencyRepresentative>(_target.get());
    return representative ? representative->GetRepresentedTypes() : ServiceTypes();
}

Engine::Task<> SerializedLoadItemDefinition::LoadContent(ProgressCallback progressCallback) {
    // The target is the only loadable here, so its own type and base types count as available to
    // it.
    co_await RequireServices(*this, {_target.get()});
    co_await _target->Load(std::move(progressCallback));
}

void PrefabChildLoadableProvider::Describe(Engine::TypeBuilder<PrefabChildLoadableProvider>& type) {
    type.Field<&PrefabChildLoadableProvider::_loadableObjects>();
}
void PrefabLoadItemDefinition::Describe(Engine::TypeBuilder<PrefabLoadItemDefinition>& type) {
    type.Base<ALoadItemDefinition>();
    type.Field<&PrefabLoadItemDefinition::_prefab>().Needed();
}
void PrefabReferenceLoadItemDefinition::Describe(Engine::TypeBuilder<PrefabReferenceLoadItemDefinition>& type) {
    type.Base<ALoadItemDefinition>();
    type.Field<&PrefabReferenceLoadItemDefinition::_templateObjectReference>().Needed();
}
void SerializedLoadItemDefinition::Describe(Engine::TypeBuilder<SerializedLoadItemDefinition>& type) {
    type.Base<ALoadItemDefinition>();
    type.Field<&SerializedLoadItemDefinition::_target>().Needed();
}

}  // namespace Orvo::Loader
