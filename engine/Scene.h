#pragma once

#include "engine/StageObject.h"

namespace Engine {

// A tree of objects that comes and goes together. Open scenes are an ordered list, and names may repeat.
class Scene : public Tracked {
public:
    const std::string& Name() const { return _name; }
    const std::string& Path() const { return _path; }  // in content/, empty for one made at run time
    bool IsLoaded() const { return _progress == 1; }
    float LoadProgress() const { return _progress; }  // from 0 to 1
    const std::vector<std::unique_ptr<StageObject>>& Roots() const { return _roots; }
    StageObject& Add(std::unique_ptr<StageObject> root);

    template <class T>
    T* FindComponent(bool includeInactive = false) const {
        for (const auto& root : _roots) {
            if (T* found = root->GetComponentInChildren<T>(includeInactive)) return found;
        }
        return nullptr;
    }

    static Scene& Create(std::string name);
    static Scene& Active();
    static void SetActive(Scene& scene);
    static const std::vector<std::unique_ptr<Scene>>& All();
    static Scene* Find(std::string_view name);
    static void Move(StageObject& root, Scene& scene);
    // The object and all under it outlive the loading of another scene.
    static void KeepAcrossLoads(StageObject& object);

    // Opens a scene of content/ beside the others, or in place of them all. Its hooks have run when the task is done.
    static Task<Ref<Scene>> Load(std::string name, bool replaceOthers = false);
    static Task<> Unload(Ref<Scene> scene);

private:
    friend class World;
    friend class StageObject;
    Scene(std::string name, std::string path) : _name(std::move(name)), _path(std::move(path)) {}

    std::string _name;
    std::string _path;
    float _progress = 1;
    std::vector<std::unique_ptr<StageObject>> _roots;
};

}  // namespace Engine
