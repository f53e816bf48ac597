#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {

// A tree of objects that are loaded and unloaded together. The open scenes are ordered. Several scenes can have the same name.
class Scene : public Tracked {
public:
    const std::string& Name() const { return _name; }
    const std::string& Path() const { return _path; }  // the path in content/, or empty if the scene was created at run time
    bool IsLoaded() const { return _progress == 1; }
    float LoadProgress() const { return _progress; }  // from 0 to 1
    double OpenedAt() const { return _openedAt; }     // in seconds since the start of the program, as Time::RealSinceStart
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
    // Moves the object and its descendants to a separate scene, which stays open when other scenes are replaced.
    static void KeepAcrossLoads(StageObject& object);
    bool OutlivesLoads() const;

    // Opens content/scenes/NAME.json in addition to the open scenes, or instead of them. Loading takes several frames. When the task is done,
    // OnCreate and OnEnable of all objects have been called.
    static Task<Ref<Scene>> Load(std::string name, bool replaceOthers = false);
    // Closes the scene at the end of the frame. The task fails if the scene isn't open.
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
    bool _isClosing = false;  // true while the scene is being closed; no object can become active in it then
    std::vector<std::unique_ptr<StageObject>> _roots;
};

}  // namespace Engine
