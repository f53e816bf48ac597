/*
 * Decides which groups and items a boot loads and runs them, in parallel or one by one. Load first
 * checks that all data was read and that groups and items don't wait in circles or for something
 * that isn't loaded, and only then starts work. An item that is already loading can come back
 * through LoadRepresentatives, which adds dependencies and therefore repeats the check for
 * circles. GetAvailableLoadGroups passes null groups on, so each user of that list has to skip or
 * remove them.
 */
#include "framework/core/loader/LoadSetupDefinition.h"

#include "engine/content/AssetReview.h"
#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Loader {

static constexpr const char* DISABLE_PARALLEL_LOAD_PREFS_KEY = "GameLoader.DisableParallelLoad";

bool LoaderUtils::DisableParallelLoad() { return Engine::Preferences::GetInt(DISABLE_PARALLEL_LOAD_PREFS_KEY) != 0; }
void LoaderUtils::SetDisableParallelLoad(bool disable) { Engine::Preferences::SetInt(DISABLE_PARALLEL_LOAD_PREFS_KEY, disable); }

// Adds an item after everything it depends on, depth first: if A needs B and B needs C, the result
// is C, B, A. Marking an item before descending keeps shared dependencies single and ends the
// recursion in a circle. A circle has no valid order, so CheckThatItCanFinish rejects it.
static void Visit(ALoadItemDefinition* item, std::unordered_set<ALoadItemDefinition*>& visited, std::vector<ALoadItemDefinition*>& sorted) {
    if (!item || !visited.insert(item).second) return;
    for (const auto& dependency : item->GetSortingDependencies()) Visit(dependency.Get(), visited, sorted);
    sorted.push_back(item);
}

std::vector<ALoadItemDefinition*> LoaderUtils::SortLoadItems(const std::vector<LoadGroupDefinition*>& groups) {
    std::unordered_set<ALoadItemDefinition*> visited;
    std::vector<ALoadItemDefinition*> sorted;
    // Prepares all groups before the first visit, because a visit can follow dependencies into
    // items of later groups.
    for (LoadGroupDefinition* group : groups) {
        if (group) group->PrepareSorting();
    }
    for (LoadGroupDefinition* group : groups) {
        if (!group) continue;
        // Dependencies are added even if none of the given groups contains them.
        for (const auto& item : group->LoadItems()) Visit(item.Get(), visited, sorted);
    }
    return sorted;
}

std::vector<LoadGroupDefinition*> LoadSetupDefinition::GetAvailableLoadGroups() const {
    std::vector<LoadGroupDefinition*> available;
    std::vector<std::string> defines = Utils::RuntimeDefineUtils::AllDefines(_switches.Get());
    for (const auto& group : _groups) {
        // Keeps null entries, so that GetValidLoadItems can report them.
        if (!group || group->IsAvailable(defines)) available.push_back(group.Get());
    }
    return available;
}

// Keeps the order of the groups and repeats an item that is in several of them. The sorted variant
// holds each item once.
std::vector<ALoadItemDefinition*> LoadSetupDefinition::GetValidLoadItems() const {
    std::vector<ALoadItemDefinition*> valid;
    std::vector<LoadGroupDefinition*> groups = GetAvailableLoadGroups();
    for (std::size_t g = 0; g < groups.size(); ++g) {
        if (!groups[g]) {
            Debug::LogError(fmt::format("Group at index {} is null ", g));
            continue;
        }
        const LoadGroupDefinition::Items& items = groups[g]->LoadItems();
        for (std::size_t i = 0; i < items.size(); ++i) {
            if (!items[i]) {
                Debug::LogError(fmt::format("Load item at index {} in group '{}' is null", i, groups[g]->UniqueID()));
            } else if (items[i]->IsValid()) {
                valid.push_back(items[i].Get());
            }
        }
    }
    return valid;
}

std::vector<ALoadItemDefinition*> LoadSetupDefinition::GetValidLoadItemsSorted() const {
    std::vector<ALoadItemDefinition*> sorted = LoaderUtils::SortLoadItems(GetAvailableLoadGroups());
    // Filters after sorting, so an invalid item still passes its order on: if A needs an invalid B
    // and B needs C, C still comes before A.
    std::erase_if(sorted, [](ALoadItemDefinition* item) { return !item->IsValid(); });
    return sorted;
}

void LoadSetupDefinition::Initialize() {
    for (const auto& group : _groups) {
        if (group) group->Initialize();
    }
}

void LoadSetupDefinition::Terminate() {
    for (const auto& group : _groups) {
        if (group) group->Terminate();
    }
}

void LoadSetupDefinition::CheckThatAllIsRead() const {
    RequireAllData();
    for (const LoadGroupDefinition* group : GetAvailableLoadGroups()) {
        if (!group) continue;
        group->RequireAllData();
        for (const auto& item : group->LoadItems()) {
            if (item) item->RequireAllData();  // also invalid items, because unreadable data may have made them invalid
        }
    }
}

Engine::Task<> LoadSetupDefinition::Load() {
    // Unreadable data is refused first, because it can make items invalid, and the later steps
    // leave invalid items out without an error.
    CheckThatAllIsRead();
    CheckThatItCanFinish();
    if (LoaderUtils::DisableParallelLoad()) co_return co_await LoadInSequence();
    // Gathers the loads of all groups and waits for them together; no order between groups is set
    // here.
    std::vector<Engine::Task<>> loads;
    for (LoadGroupDefinition* group : GetAvailableLoadGroups()) {
        if (group) loads.push_back(group->Load());
    }
    co_await Engine::WhenAll(std::move(loads));
}

Engine::Task<> LoadSetupDefinition::LoadInSequence(const ALoadItemDefinition* end) const {
    for (ALoadItemDefinition* item : GetValidLoadItemsSorted()) {
        // A null `end` matches no item, because SortLoadItems drops null entries.
        if (item == end) co_return;
        co_await item->Load();
    }
}

Engine::Task<ServiceTypes> LoadSetupDefinition::LoadRepresentatives(ALoadItemDefinition& item, ServiceTypes types) {
    ServiceTypes loaded;
    for (ALoadItemDefinition* other : GetValidLoadItems()) {
        ServiceTypes represented = other->RepresentedTypes();
        // Keeps only the wanted types: if {A, B} are represented and {B, C} are wanted, {B} is
        // left.
        std::erase_if(represented, [&](std::type_index type) { return !types.contains(type); });
        if (represented.empty() || other == &item) continue;
        item.AddDependency(*other);
        // Checks again before waiting, because the new dependency could close a circle, and the
        // wait would then never end.
        CheckThatItCanFinish();
        // The outer sequence is suspended in the load of `item` and can't reach `other`, so a
        // nested pass loads what comes before `item`. It starts at the first item again, so Load()
        // has to accept repeated calls.
        if (LoaderUtils::DisableParallelLoad()) co_await LoadInSequence(&item);
        co_await other->WhenLoaded();
        loaded.merge(represented);
    }
    co_return loaded;
}

namespace {

// Follows dependencies and throws if they form a cycle.
template <class Node>
class WaitChecker {
public:
    explicit WaitChecker(std::function<std::vector<Engine::Ref<Node>>(const Node&)> waitsFor) : _waitsFor(std::move(waitsFor)) {}

    void Check(const Node& node) {
        // A node in _done was followed to its end without a circle, so dependencies that several
        // nodes share are walked only once.
        if (_done.contains(&node)) return;
        auto before = std::find(_path.begin(), _path.end(), &node);
        if (before != _path.end()) {
            std::string circle;
            // Starts at the earlier visit of the repeated node and leaves out the steps that led
            // to it. If A and B wait for each other, the text is "'A' waits for 'B' waits for
            // 'A'".
            for (auto step = before; step != _path.end(); ++step) circle += fmt::format("'{}' waits for ", (*step)->Name());
            throw std::runtime_error(fmt::format("The game can't load: {}'{}'", circle, node.Name()));
        }
        _path.push_back(&node);
        for (const auto& dependency : _waitsFor(node)) {
            if (dependency) Check(*dependency);
        }
        _path.pop_back();
        _done.insert(&node);
    }

private:
    std::function<std::vector<Engine::Ref<Node>>(const Node&)> _waitsFor;
    // The chain of nodes that is being followed now. Meeting one of them again means a circle.
    std::vector<const Node*> _path;
    std::unordered_set<const Node*> _done;
};

}  // namespace

void LoadSetupDefinition::CheckThatItCanFinish() const {
    std::vector<LoadGroupDefinition*> available = GetAvailableLoadGroups();
    // Null groups have to go, because the steps below dereference each pointer.
    std::erase(available, nullptr);
    std::vector<ALoadItemDefinition*> valid = GetValidLoadItems();
    // Iterates in reverse order, so that an item that belongs to several groups is assigned to the first of them.
    std::for_each(available.rbegin(), available.rend(), [](LoadGroupDefinition* group) { group->PrepareSorting(); });
    WaitChecker<LoadGroupDefinition> groupChecker([](const LoadGroupDefinition& group) { return group.Dependencies(); });
    for (LoadGroupDefinition* group : available) {
        groupChecker.Check(*group);
        for (const auto& dependency : group->Dependencies()) {
            if (dependency && std::find(available.begin(), available.end(), dependency.Get()) == available.end()) {
                throw std::runtime_error(
                    fmt::format("The game can't load: group '{}' waits for group '{}', which isn't available", group->Name(), dependency->Name()));
            }
        }
    }
    // An invalid item isn't loaded, so it counts as waiting for nothing.
    WaitChecker<ALoadItemDefinition> itemChecker(
        [](const ALoadItemDefinition& item) { return item.IsValid() ? item.GetSortingDependencies() : ALoadItemDefinition::Items(); });
    for (ALoadItemDefinition* item : valid) {
        for (const auto& dependency : item->Dependencies()) {
            // Null and invalid dependencies are accepted. Only a valid one that no available group
            // holds is an error.
            if (dependency && dependency->IsValid() && std::find(valid.begin(), valid.end(), dependency.Get()) == valid.end()) {
                throw std::runtime_error(
                    fmt::format("The game can't load: '{}' waits for '{}', which no available group loads", item->Name(), dependency->Name()));
            }
        }
        itemChecker.Check(*item);
    }
}

void LoadSetupDefinition::Describe(Engine::TypeBuilder<LoadSetupDefinition>& type) {
    type.Base<AUniqueDefinition>();
    type.Fields<&LoadSetupDefinition::_applicationRunInBackground, &LoadSetupDefinition::_unloadSceneOnComplete, &LoadSetupDefinition::_finalizer,
                &LoadSetupDefinition::_switches, &LoadSetupDefinition::_groups>();
}
// Applies the same check when a setup asset is reviewed, in addition to the one at boot.
static const Engine::Reviewed<LoadSetupDefinition> reviewed([](const LoadSetupDefinition& setup, Engine::AssetReview&) {
    setup.CheckThatItCanFinish();
});

}  // namespace Orvo::Loader
