#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/objects/Scene.h"

namespace Engine {

// The components that override one of the hooks OnFixedStep, OnFrame and OnLateFrame, sorted by execution order, then by the time at which they were
// added. Components can be added and removed while the hooks run. Added ones are called from the next pass on.
class HookList {
public:
    explicit HookList(int kind) : _kind(kind) {}
    void Add(Component& component);
    void Remove(Component& component);
    template <class Call>
    void Run(Call&& call);

private:
    // The components with one execution order. A removed component leaves a gap, and gaps are closed only when there are many.
    struct Rank {
        std::vector<Component*> components;
        std::size_t gaps = 0;
        std::size_t due = 0;  // the number of components to call in this pass
    };
    void CloseGaps(Rank& rank) const;

    int _kind;
    std::map<int, Rank> _ranks;
};

// All objects of the running game, and the rules for activating and destroying them.
class World {
public:
    static World& Current();

    // Calls OnEnable or OnDisable of all components whose state has changed.
    static void Refresh(StageObject& object);
    static void Refresh(Component& component);
    static void ParentChanged(StageObject& object);

    void DestroyLater(Object& object) { _toDestroy.emplace_back(&object); }
    void DestroyNow(Object& object);
    void Discard(std::unique_ptr<Object> object);
    DataSheet& Adopt(std::unique_ptr<DataSheet> sheet);
    void Close(Scene& scene);

    void RunStarts();
    void RunFixedStep();
    void RunFrame();
    void RunLateFrame();
    void DestroyMarked();
    void ReleaseDestroyed();  // releases the memory of all destroyed objects
    void Pause(bool paused);
    void Quit();

    // Destroys all objects and sheets, and cancels all tasks. Called when the program ends.
    void Clear();

    std::vector<std::unique_ptr<Scene>> scenes;
    Ref<Scene> active;
    Ref<Scene> kept;  // contains the objects that stay when scenes are replaced
    bool hasOpenedScene = false;
    std::vector<std::unique_ptr<DataSheet>> sheets;
    std::vector<std::unique_ptr<StageObject>> templates;  // loaded templates, which aren't in any scene, so that none of their hooks run

private:
    void Destroy(StageObject& object);
    // Destroys the object, but leaves it in the list of its siblings until RemoveDestroyed is called.
    void EndInPlace(StageObject& object);
    // Removes all destroyed objects from a list of siblings.
    void RemoveDestroyed(std::vector<std::unique_ptr<StageObject>>& siblings);
    void Destroy(Component& component);
    void Destroy(DataSheet& sheet);
    static void RunDestroyHooks(StageObject& object);
    static void RunDestroyHook(Component& component);
    static void End(StageObject& object);
    void RegisterHooks(Component& component);
    void UnregisterHooks(Component& component);
    std::vector<Ref<Component>> AllComponents() const;

    std::vector<Ref<Component>> _toStart;
    std::vector<Ref<Object>> _toDestroy;
    std::vector<Ref<StageObject>> _parentsOfDestroyed;
    std::vector<std::unique_ptr<Object>> _destroyed;
    HookList _fixedStep{0};
    HookList _frame{1};
    HookList _lateFrame{2};
};

}  // namespace Engine
