#pragma once

#include "engine/content/AssetReference.h"
#include "framework/core/loader/ALoadItemDefinition.h"

namespace Orvo::Loader {

// Lists other objects whose loadable components are loaded together with those of this object.
class PrefabChildLoadableProvider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PrefabChildLoadableProvider>& type);
    const std::vector<Engine::Ref<Engine::StageObject>>& LoadableObjects() const { return _loadableObjects; }
    void Add(Engine::StageObject& object);
    bool Contains(const Engine::StageObject& object) const;

private:
    std::vector<Engine::Ref<Engine::StageObject>> _loadableObjects;
};

// Returns the object's own components of type T and those of the objects that its PrefabChildLoadableProvider lists.
template <class T>
std::vector<T*> GetLoadableComponents(const Engine::StageObject* object) {
    if (!object) return {};
    std::vector<T*> components = object->GetComponents<T>();
    if (auto* provider = object->GetComponent<PrefabChildLoadableProvider>()) {
        for (const auto& listed : provider->LoadableObjects()) {
            if (!listed) continue;
            std::vector<T*> listedComponents = listed->GetComponents<T>();
            components.insert(components.end(), listedComponents.begin(), listedComponents.end());
        }
    }
    return components;
}

// Instantiates a template and loads all its loadable components in parallel.
class APrefabLoadItemDefinition : public ALoadItemDefinition {
protected:
    Engine::Task<> LoadContent(ProgressCallback progressCallback) override;
    virtual Engine::Task<Engine::StageObject*> CreateInstance() = 0;
};

class PrefabLoadItemDefinition : public APrefabLoadItemDefinition {
public:
    static void Describe(Engine::TypeBuilder<PrefabLoadItemDefinition>& type);
    Engine::StageObject* Prefab() const { return _prefab.Get(); }
    bool IsValid() const override { return bool(_prefab); }

private:
    Engine::Task<Engine::StageObject*> CreateInstance() override;
    Engine::Ref<Engine::StageObject> _prefab;
};

// Loads the template when it is needed and releases it when the instance is destroyed.
class PrefabReferenceLoadItemDefinition : public APrefabLoadItemDefinition {
public:
    static void Describe(Engine::TypeBuilder<PrefabReferenceLoadItemDefinition>& type);
    const Engine::AssetReference<Engine::StageObject>& TemplateObjectReference() const { return _templateObjectReference; }
    bool IsValid() const override { return !_templateObjectReference.Key().empty(); }

private:
    Engine::Task<Engine::StageObject*> CreateInstance() override;
    Engine::AssetReference<Engine::StageObject> _templateObjectReference;
};

// Loads a plain object that is defined in the item itself.
class SerializedLoadItemDefinition : public ALoadItemDefinition {
public:
    static void Describe(Engine::TypeBuilder<SerializedLoadItemDefinition>& type);
    bool IsValid() const override { return _target != nullptr; }
    ServiceTypes RepresentedTypes() const override;

private:
    Engine::Task<> LoadContent(ProgressCallback progressCallback) override;
    std::shared_ptr<ILoadable> _target;
};

}  // namespace Orvo::Loader
