#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/objects/Scene.h"

namespace Engine {

// The components that have a repeated hook of one kind, in execution order and then in the order in which they joined.
// They may come and go while the hooks run; who joins meanwhile has its turn in the next pass.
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
        std::size_t due = 0;  // of them, in this pass
    };
    void CloseGaps(Rank& rank) const;

    int _kind;
    std::map<int, Rank> _ranks;
};

// Everything that exists in the running game, and the rules by which it wakes, sleeps and ends.
class World {
public:
    static World& Current();

    // Brings hooks in line with what is now active and enabled.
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
    void Pause(bool paused);
    void Quit();

    // Ends every object, sheet and task, as when the program closes.
    void Clear();

    std::vector<std::unique_ptr<Scene>> scenes;
    Ref<Scene> active;
    Ref<Scene> kept;  // holds what outlives the loading of scenes
    bool hasOpenedScene = false;
    std::vector<std::unique_ptr<DataSheet>> sheets;
    std::vector<std::unique_ptr<StageObject>> templates;  // complete but asleep

private:
    void Destroy(StageObject& object);
    // Ends it, and leaves it among its siblings for RemoveGone.
    void EndInPlace(StageObject& object);
    // Takes whatever has ended out of a list of siblings, all at once.
    void RemoveGone(std::vector<std::unique_ptr<StageObject>>& siblings);
    void Destroy(Component& component);
    void Destroy(DataSheet& sheet);
    static void RunDestroyHooks(StageObject& object);
    static void RunDestroyHook(Component& component);
    static void End(StageObject& object);
    void Join(Component& component);
    void Part(Component& component);
    std::vector<Ref<Component>> AllComponents() const;

    std::vector<Ref<Component>> _toStart;
    std::vector<Ref<Object>> _toDestroy;
    std::vector<Ref<StageObject>> _parentsOfGone;
    std::vector<std::unique_ptr<Object>> _gone;
    HookList _fixedStep{0};
    HookList _frame{1};
    HookList _lateFrame{2};
};

}  // namespace Engine
