#pragma once

#include "engine/content/AssetReference.h"
#include "engine/math/Vector.h"
#include "framework/core/game/AService.h"
#include "game/level/fight/pooling/IPooledObject.h"

namespace Entities::Level {

class SpawnPool;

// The pools of a level for enemies, projectiles, effects and areas. They are cleared at the end of the level.
class LevelPools : public Orvo::Core::AService<LevelPools> {
public:
    static constexpr const char* PoolName = "LevelPool";
    using TemplateReference = Engine::AssetReference<Engine::StageObject>;

    // Returns false while the pools are cleared and after the end of the level.
    bool IsOpen() const;
    // Returns the component of a copy of prefab's object. Returns null if prefab is null or while the pools are cleared.
    template <class T>
    T* GetInstance(T* prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, Engine::Transform* parent = nullptr) {
        Engine::StageObject* object = prefab ? SpawnInstance(prefab->GetObject(), position, rotation, parent) : nullptr;
        return object ? object->GetComponent<T>() : nullptr;
    }
    // Returns the component of a copy of the referenced template. If the template isn't preloaded, logs a warning and loads it at once.
    template <class T>
    T* GetInstance(const TemplateReference& reference, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                   Engine::Transform* parent = nullptr) {
        return GetInstance(GetPrefab<T>(reference), position, rotation, parent);
    }
    template <class T>
    T* GetPrefab(const TemplateReference& reference) {
        Engine::StageObject* prefab = GetLoadedPrefab(reference);
        if (!prefab) return nullptr;
        T* component = prefab->GetComponent<T>();
        if (!component) ReportMissing(*prefab, typeid(T));
        return component;
    }
    void ReturnInstance(Engine::StageObject* instance);
    void ReturnInstance(Engine::Component* instance) {
        if (instance) ReturnInstance(&instance->GetObject());
    }

    // Makes sure that the pool has at least count copies.
    void Preload(Engine::StageObject* prefab, int count);
    void Preload(Engine::Component* prefab, int count) {
        if (prefab) Preload(&prefab->GetObject(), count);
    }
    Engine::Task<Engine::StageObject*> PreloadAsync(TemplateReference reference, int count);
    Engine::StageObject* GetLoadedPrefab(const TemplateReference& reference);
    // Logs a warning if no waiting copy is available, to find causes of stutter.
    void LogIfNotPreloaded(const Engine::StageObject& prefab) const;

    Engine::Task<> ClearAsync();
    void Clear();

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Engine::StageObject* SpawnInstance(Engine::StageObject& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                       Engine::Transform* parent);
    void ReportFailedLoad(const TemplateReference& reference) const;
    void ReportMissing(const Engine::StageObject& prefab, const std::type_info& type) const;
    void CreatePool();
    void DestroyPool();
    void ReleaseHandles();

    Engine::Ref<SpawnPool> _pool;
    std::unordered_map<std::string, Engine::AssetHandle<Engine::StageObject>> _handles;
};

}  // namespace Entities::Level
