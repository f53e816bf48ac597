#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {

// A tree of objects that comes and goes together. Open scenes are an ordered list, and names may repeat.
class Scene : public Tracked {
public:
    const std::string& Name() const { return _name; }
    const std::string& Path() const { return _path; }  // in content/, empty for one made at run time
    bool IsLoaded() const { return _progress == 1; }
    float LoadProgress() const { return _progress; }  // from 0 to 1
    double OpenedAt() const { return _openedAt; }     // by Time::RealSinceStart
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
    // From now on the object and all under it live in a scene of their own, which stays when others are replaced.
    static void KeepAcrossLoads(StageObject& object);
    bool OutlivesLoads() const;

    // Opens content/scenes/NAME.json beside the others, or in place of them all. It goes on over the next frames; when the
    // task is done, the create and enable hooks have run.
    static Task<Ref<Scene>> Load(std::string name, bool replaceOthers = false);
    // At the end of the frame. Fails when the scene isn't open.
    static Task<> Unload(Ref<Scene> scene);

private:
    friend class World;
    friend class StageObject;
    Scene(std::string name, std::string path);

    void Wake(std::vector<std::unique_ptr<StageObject>> roots);

    std::string _name;
    std::string _path;
    float _progress = 1;
    double _openedAt;
    bool _isClosing = false;  // and nothing wakes in it any more
    std::vector<std::unique_ptr<StageObject>> _roots;
};

}  // namespace Engine
