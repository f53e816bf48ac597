/*
 * Drives the life of objects: creating, enabling, starting, calling them each frame, and
 * destroying them. Refresh compares the state a component should have with its _live flag and runs
 * the hooks for the difference. Newly enabled components wait in _toStart until RunStarts adds
 * them to the hook lists. Destruction runs the hooks first and then moves the objects to
 * _destroyed, where their memory stays until ReleaseDestroyed. Since hooks may change the
 * hierarchy, the loops here work on copies, indices or Refs.
 */
#include "engine/objects/World.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Tween.h"

namespace Engine {

namespace {

// Hands an exception of the hook to ReportGuarded, so that one failing component doesn't keep the
// calling loop from reaching the next.
template <class F>
void RunHook(std::string_view hook, const Object& object, F&& run) {
    try {
        run();
    } catch (...) {
        ReportGuarded(fmt::format("[{}] {} of '{}'", ShortName(typeid(object)), hook, object.Name()), std::current_exception());
    }
}

// A copy of the pointers in a list, because hooks may change the list. The objects exist until the end of the frame, so the pointers stay valid.
template <class T>
class Snapshot {
public:
    explicit Snapshot(const std::vector<std::unique_ptr<T>>& owners) {
        // Up to 16 pointers fit into the snapshot itself, and only longer lists need an
        // allocation.
        if (owners.size() > _few.size()) _begin = _end = (_many = std::make_unique<T*[]>(owners.size())).get();
        for (const auto& owner : owners) *_end++ = owner.get();
    }
    T** begin() const { return _begin; }
    T** end() const { return _end; }

private:
    std::array<T*, 16> _few;
    std::unique_ptr<T*[]> _many;
    // May point into the snapshot itself, so a snapshot must not be moved.
    T** _begin = _few.data();
    T** _end = _few.data();
};

// Searches from the front and keeps the order of the rest. Returns null if the object isn't in the
// list.
template <class T>
std::unique_ptr<T> TakeOut(std::vector<std::unique_ptr<T>>& owners, const T& object) {
    auto found = std::find_if(owners.begin(), owners.end(), [&](const auto& owner) { return owner.get() == &object; });
    if (found == owners.end()) return nullptr;
    std::unique_ptr<T> owned = std::move(*found);
    owners.erase(found);
    return owned;
}

}  // namespace

// Stores the component's index in the component, so that Remove doesn't have to search.
// ExecutionOrder must return the same value in both calls, or Remove would look in the wrong rank.
void HookList::Add(Component& component) {
    Rank& rank = _ranks[component.ExecutionOrder()];
    component._places[_kind] = static_cast<std::int32_t>(rank.components.size());
    rank.components.push_back(&component);
}

void HookList::Remove(Component& component) {
    std::int32_t index = std::exchange(component._places[_kind], -1);
    // The component isn't in this list. UnregisterHooks relies on this, as it calls all three
    // lists without checking.
    if (index < 0) return;
    Rank& rank = _ranks[component.ExecutionOrder()];
    // Erasing the entry would shift the later ones, and a pass that is running would skip a
    // component.
    rank.components[index] = nullptr;
    ++rank.gaps;
}

void HookList::CloseGaps(Rank& rank) const {
    std::erase(rank.components, nullptr);
    for (std::size_t i = 0; i < rank.components.size(); ++i) rank.components[i]->_places[_kind] = static_cast<std::int32_t>(i);
    rank.gaps = 0;
}

template <class Call>
void HookList::Run(Call&& call) {
    for (auto& [order, rank] : _ranks) {
        // With 100 entries, the 26th gap triggers the cleanup. It happens before the first call,
        // because it changes the indices.
        if (rank.gaps > rank.components.size() / 4) CloseGaps(rank);
        // Fixed for all ranks before any hook runs, so components added during the pass wait for
        // the next one. A rank that is created during the pass has a due of 0 and is passed over.
        rank.due = rank.components.size();
    }
    for (auto& [order, rank] : _ranks) {
        for (std::size_t i = 0; i < rank.due; ++i) {
            // Prefetches a later component, because with many objects most of the time is spent waiting for memory.
            if (i + 8 < rank.due) __builtin_prefetch(rank.components[i + 8]);
            if (Component* component = rank.components[i]) call(*component);
        }
    }
}

World& World::Current() {
    static World world;
    return world;
}

void World::Refresh(StageObject& object) {
    auto hasHooksOrTasks = [](const auto& component) { return component->_class->hooks.any || component->_tasks.HasTasks(); };
    // Saves the copy and the calls for objects whose components have neither hooks nor tasks.
    if (std::any_of(object._components.begin(), object._components.end(), hasHooksOrTasks)) {
        for (Component* component : Snapshot(object._components)) Refresh(*component);
    }
    if (object._children.empty()) return;
    for (StageObject* child : Snapshot(object._children)) {
        if (child->_active) Refresh(*child);
    }
}

void World::Refresh(Component& component) {
    auto isActive = [&] { return component._life == Object::Life::Alive && component._object->IsActiveInHierarchy(); };
    bool active = isActive();
    if (active && !component._created) {
        // Set before the hook, so that OnCreate isn't called again if it leads back here.
        component._created = true;
        RunHook("OnCreate", component, [&] { component.OnCreate(); });
        // OnCreate may have deactivated or destroyed the object.
        active = isActive();
    }
    if (!active) component._tasks.CancelLapsing();
    bool isLive = active && component._enabled;
    if (isLive == component._live) return;
    // Also set before the hooks. If OnEnable disables the component, the nested call sees it as
    // live and runs OnDisable.
    component._live = isLive;
    if (isLive) {
        Current().RegisterHooks(component);
        RunHook("OnEnable", component, [&] { component.OnEnable(); });
    } else {
        Current().UnregisterHooks(component);
        component._subscriptions.reset();
        RunHook("OnDisable", component, [&] { component.OnDisable(); });
    }
}

void World::ParentChanged(StageObject& object) {
    // Comes first, so that the hooks below already see the world pose under the new parent.
    object._transform->Changed();
    Refresh(object);
    for (Component* component : Snapshot(object._components)) {
        if (component->_created) RunHook("OnParentChanged", *component, [&] { component->OnParentChanged(); });
    }
}

void World::RegisterHooks(Component& component) {
    // RunStarts calls this method again once _started is set, and then the component enters the
    // lists.
    if (!component._started) {
        _toStart.emplace_back(&component);
        return;
    }
    if (component._class->hooks.fixedStep) _fixedStep.Add(component);
    if (component._class->hooks.frame) _frame.Add(component);
    if (component._class->hooks.lateFrame) _lateFrame.Add(component);
}

void World::UnregisterHooks(Component& component) {
    _fixedStep.Remove(component);
    _frame.Remove(component);
    _lateFrame.Remove(component);
}

void World::RunStarts() {
    // OnStart may activate other components. Their OnStart is called in the same frame.
    for (std::size_t i = 0; i < _toStart.size(); ++i) {
        Component* component = _toStart[i].Get();
        // Skips components that were destroyed, queued twice, or disabled while waiting. The last
        // are queued again when they are next enabled.
        if (!component || component->_started || !component->_live) continue;
        component->_started = true;
        // Must precede OnStart. If OnStart disables the component, UnregisterHooks then finds it
        // in the lists; in the reverse order, a disabled component would be added.
        RegisterHooks(*component);
        RunHook("OnStart", *component, [&] { component->OnStart(); });
    }
    _toStart.clear();
}

void World::RunFixedStep() {
    _fixedStep.Run([](Component& component) { RunHook("OnFixedStep", component, [&] { component.OnFixedStep(); }); });
}

void World::RunFrame() {
    _frame.Run([](Component& component) { RunHook("OnFrame", component, [&] { component.OnFrame(); }); });
}

void World::RunLateFrame() {
    _lateFrame.Run([](Component& component) { RunHook("OnLateFrame", component, [&] { component.OnLateFrame(); }); });
}

void World::DestroyNow(Object& object) {
    // A hook may destroy its own object again while it is ending, which has no effect.
    if (object._life != Object::Life::Alive) return;
    if (auto* stageObject = As<StageObject>(&object)) {
        Destroy(*stageObject);
    } else if (auto* component = As<Component>(&object)) {
        Destroy(*component);
    } else if (auto* sheet = As<DataSheet>(&object)) {
        Destroy(*sheet);
    }
}

void World::Destroy(StageObject& object) {
    EndInPlace(object);
    // An object without a list of siblings is looked up among the templates.
    _destroyed.push_back(object.Siblings() ? object.Detach() : TakeOut(templates, object));
}

// The three steps each cover the whole tree before the next begins, so OnDestroy of one component
// can still use the others.
void World::EndInPlace(StageObject& object) {
    object.SetActive(false);
    RunDestroyHooks(object);
    End(object);
}

// Moves the kept objects forward in one pass, in their order. From A, B, C with B gone, C swaps
// with the emptied second place, and the resize cuts off the empty third.
void World::RemoveDestroyed(std::vector<std::unique_ptr<StageObject>>& siblings) {
    std::size_t keptCount = 0;
    for (auto& object : siblings) {
        if (object->_life != Object::Life::Gone) {
            std::swap(siblings[keptCount++], object);
            continue;
        }
        object->TreeChanged();
        object->SetParentPointers(nullptr);
        object->_scene = nullptr;
        _destroyed.push_back(std::move(object));
    }
    siblings.resize(keptCount);
}

void World::RunDestroyHooks(StageObject& object) {
    object._life = Object::Life::Ending;
    for (Component* component : Snapshot(object._components)) RunDestroyHook(*component);
    for (StageObject* child : Snapshot(object._children)) {
        if (child->_parent == &object) RunDestroyHooks(*child);  // unless a hook has moved it to another parent
    }
}

void World::RunDestroyHook(Component& component) {
    if (component._life != Object::Life::Alive) return;
    component._life = Object::Life::Ending;
    // The component now counts as inactive, so this runs OnDisable if it is still live.
    Refresh(component);  // OnDisable may have enabled it again
    if (component._created) RunHook("OnDestroy", component, [&] { component.OnDestroy(); });
}

void World::End(StageObject& object) {
    for (Component* component : Snapshot(object._components)) component->End();
    for (StageObject* child : Snapshot(object._children)) End(*child);
    object.Object::End();
}

void World::Destroy(Component& component) {
    if (&component == component._object->_transform) {
        Log::Error("The transform of an object can't be destroyed alone", &component);
        return;
    }
    component.SetEnabled(false);
    RunDestroyHook(component);
    component.End();
    component._object->TreeChanged();
    _destroyed.push_back(TakeOut(component._object->_components, component));
}

void World::Destroy(DataSheet& sheet) {
    sheet._life = Object::Life::Ending;
    RunHook("OnDisable", sheet, [&] { sheet.OnDisable(); });
    RunHook("OnDestroy", sheet, [&] { sheet.OnDestroy(); });
    sheet.End();
    _destroyed.push_back(TakeOut(sheets, sheet));
}

// Ends the object without running any hooks.
void World::Discard(std::unique_ptr<Object> object) {
    object->End();
    _destroyed.push_back(std::move(object));
}

DataSheet& World::Adopt(std::unique_ptr<DataSheet> sheet) {
    DataSheet& adopted = *sheet;
    sheets.push_back(std::move(sheet));
    // The reference stays valid even if the hook adds sheets or destroys this one, because the
    // list holds pointers and the memory is released later.
    RunHook("OnCreate", adopted, [&] { adopted.OnCreate(); });
    RunHook("OnEnable", adopted, [&] { adopted.OnEnable(); });
    return adopted;
}

void World::Close(Scene& scene) {
    if (std::exchange(scene._isClosing, true)) return;  // a hook of the scene has closed it again
    // Repeats until no root is left, because OnDestroy may create new ones.
    while (!scene._roots.empty()) {
        // Hooks may add or remove roots, so the loop uses indices.
        for (std::size_t i = 0; i < scene._roots.size(); ++i) {
            if (scene._roots[i]->_life == Object::Life::Alive) EndInPlace(*scene._roots[i]);
        }
        RemoveDestroyed(scene._roots);
    }
    scene._progress = 0;
    scene.EndTracking();
    // The returned owner is dropped at once, so the scene must not be used after this line.
    TakeOut(scenes, scene);
}

void World::DestroyMarked() {
    // Hooks may mark further objects, which are handled in this same loop.
    for (std::size_t i = 0; i < _toDestroy.size(); ++i) {
        Object* object = _toDestroy[i].Get();
        auto* child = As<StageObject>(object);
        if (!child || !child->_parent) {
            if (object) DestroyNow(*object);
        } else if (child->_life == Object::Life::Alive) {
            // Siblings are removed from their parent together, because many often end in the same frame, and searching for each would be slow.
            EndInPlace(*child);
            // Compares with the last entry only. Children of P, P, Q, P give the list P, Q, P, and
            // the second visit to P just finds nothing left to remove.
            if (_parentsOfDestroyed.empty() || _parentsOfDestroyed.back() != child->_parent) _parentsOfDestroyed.emplace_back(child->_parent);
        }
    }
    _toDestroy.clear();
    for (const Ref<StageObject>& parent : _parentsOfDestroyed) {
        // A parent that has itself been destroyed is null here, and its children are released
        // along with it.
        if (parent) RemoveDestroyed(parent->_children);
    }
    _parentsOfDestroyed.clear();
}

void World::ReleaseDestroyed() {
    while (!_destroyed.empty()) {
        // Takes the list away before freeing it, because destructors may add to _destroyed. The
        // outer loop then handles what was added.
        for (const std::unique_ptr<Object>& object : std::exchange(_destroyed, {})) {
            if (auto* stageObject = As<StageObject>(object.get())) End(*stageObject);  // includes components that were added after it was destroyed
        }
    }
}

// Returns Refs rather than pointers, because a hook of one component may destroy another that
// comes later.
std::vector<Ref<Component>> World::AllComponents() const {
    std::vector<Ref<Component>> components;
    for (const auto& scene : scenes) {
        for (const auto& root : scene->Roots())
            root->ForEachInChildren<Component>(false, [&](Component& component) { components.emplace_back(&component); });
    }
    return components;
}

void World::Pause(bool paused) {
    for (const Ref<Component>& component : AllComponents()) {
        if (component && component->_created) RunHook("OnPause", *component, [&] { component->OnPause(paused); });
    }
}

void World::Quit() {
    for (const Ref<Component>& component : AllComponents()) {
        if (component && component->_created) RunHook("OnQuit", *component, [&] { component->OnQuit(); });
    }
}

// Each loop runs until its list is empty, so it also removes what hooks add to that list in the
// meantime.
void World::Clear() {
    while (!scenes.empty()) Close(*scenes.back());
    while (!sheets.empty()) DestroyNow(*sheets.back());
    while (!templates.empty()) DestroyNow(*templates.back());
    Tweens::Clear();  // cleared after all objects were destroyed, so that the callbacks of ended tweens don't reach them
    FrameQueue::Clear();
    DestroyMarked();
    ReleaseDestroyed();
    hasOpenedScene = false;
    _toStart.clear();
}

}  // namespace Engine
