#pragma once

#include "engine/content/AssetReference.h"
#include "framework/core/loader/ALoadItemDefinition.h"

namespace Orvo::Loader {

// Lists further objects, normally below its own, whose loadable components belong to the same load.
class PrefabChildLoadableProvider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PrefabChildLoadableProvider>& type);
    const std::vector<Engine::Ref<Engine::StageObject>>& LoadableObjects() const { return _loadableObjects; }
    void Add(Engine::StageObject& object);
    bool Contains(const Engine::StageObject& object) const;

private:
    std::vector<Engine::Ref<Engine::StageObject>> _loadableObjects;
};

// The object's own components of the type, then those of the objects that its provider lists.
template <class T>
std::vector<T*> GetLoadableComponents(const Engine::StageObject* object) {
    if (!object) return {};
    std::vector<T*> found = object->GetComponents<T>();
    if (auto* provider = object->GetComponent<PrefabChildLoadableProvider>()) {
        for (const auto& listed : provider->LoadableObjects()) {
            if (!listed) continue;
            std::vector<T*> more = listed->GetComponents<T>();
            found.insert(found.end(), more.begin(), more.end());
        }
    }
    return found;
}

// Makes an object from a template and loads all loadable components on it, together.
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

// The same with a template that is fetched when it is needed, and given back when its object is destroyed.
class PrefabReferenceLoadItemDefinition : public APrefabLoadItemDefinition {
public:
    static void Describe(Engine::TypeBuilder<PrefabReferenceLoadItemDefinition>& type);
    const Engine::AssetReference<Engine::StageObject>& TemplateObjectReference() const { return _templateObjectReference; }
    bool IsValid() const override { return !_templateObjectReference.Key().empty(); }

private:
    Engine::Task<Engine::StageObject*> CreateInstance() override;
    Engine::AssetReference<Engine::StageObject> _templateObjectReference;
};

// Loads a plain object that the item itself holds.
class SerializedLoadItemDefinition : public ALoadItemDefinition {
public:
    static void Describe(Engine::TypeBuilder<SerializedLoadItemDefinition>& type);
    bool IsValid() const override { return _target != nullptr; }

private:
    Engine::Task<> LoadContent(ProgressCallback progressCallback) override { return _target->Load(std::move(progressCallback)); }
    std::shared_ptr<ILoadable> _target;
};

}  // namespace Orvo::Loader
