/*
 * Joins a list of items and a list of other groups into one load that can be awaited. Once
 * Initialize has prepared the items and the group, Load in the base class calls Run, which waits
 * for the other groups and then starts the valid items together. PrepareSorting links each item to
 * its group for the sorting of items.
 */
#include "framework/core/loader/LoadGroupDefinition.h"

#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Loader {

void LoadGroupDefinition::Initialize() {
    for (const auto& item : _loadItems) {
        if (item) item->Initialize();
    }
    // If one of three items failed, the group failed with it and is prepared again here. Run then
    // calls Load on all three, and the two that are loaded return their finished tasks.
    Prepare();
}

void LoadGroupDefinition::Terminate() {
    // Cancels the group's own task first, so that Run no longer waits for the items when they are
    // cancelled.
    ALoadPartDefinition::Terminate();
    for (const auto& item : _loadItems) {
        if (item) item->Terminate();
    }
}

std::vector<ALoadItemDefinition*> LoadGroupDefinition::GetLoadItems() const {
    std::vector<ALoadItemDefinition*> valid;
    for (std::size_t i = 0; i < _loadItems.size(); ++i) {
        ALoadItemDefinition* item = _loadItems[i].Get();
        if (!item) {
            Debug::LogError(fmt::format("Load item at index {} in group '{}' is null", i, UniqueID()));
        } else if (!item->IsValid()) {
            Debug::LogError(fmt::format("[{}] Load item at index {} '{}' in group '{}' is not valid", Engine::ShortName(typeid(*this)), i,
                                        item->Name(), UniqueID()));
        } else {
            valid.push_back(item);
        }
    }
    return valid;
}

Engine::Task<> LoadGroupDefinition::Run() {
    std::vector<Engine::Task<>> dependencies;
    for (const auto& group : _dependencies) {
        // WhenLoaded doesn't start the other group. It throws if that group isn't prepared, and
        // this group then fails too.
        if (group) dependencies.push_back(group->WhenLoaded());
    }
    co_await Engine::WhenAll(std::move(dependencies));

    std::vector<Engine::Task<>> loads;
    // Load is called on each item before any is awaited, so that an item can wait for one that
    // comes later in the list.
    for (ALoadItemDefinition* item : GetLoadItems()) loads.push_back(item->Load());
    co_await Engine::WhenAll(std::move(loads));
}

void LoadGroupDefinition::PrepareSorting() {
    for (const auto& item : _loadItems) {
        if (item) item->_sortingPreparedGroup = this;
    }
}

void LoadGroupDefinition::Describe(Engine::TypeBuilder<LoadGroupDefinition>& type) {
    type.Base<AUniqueDefinition>();
    type.Fields<&LoadGroupDefinition::_requiredDefines, &LoadGroupDefinition::_loadItems, &LoadGroupDefinition::_dependencies,
                &LoadGroupDefinition::_disabled>();
}

}  // namespace Orvo::Loader
