#pragma once

#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/core/loader/LoadGroupDefinition.h"

namespace Orvo::Loader {

// Defines everything that is loaded during a boot, and how the first view is opened.
class LoadSetupDefinition : public ABootDefinition {
public:
    using Groups = LoadGroupDefinition::Groups;
    static void Describe(Engine::TypeBuilder<LoadSetupDefinition>& type);

    bool ApplicationRunInBackground() const { return _applicationRunInBackground; }
    bool UnloadSceneOnComplete() const { return _unloadSceneOnComplete; }
    ILoadFinalizer* Finalizer() const { return _finalizer.get(); }

    std::vector<LoadGroupDefinition*> GetAvailableLoadGroups() const;
    std::vector<ALoadItemDefinition*> GetValidLoadItems() const;
    std::vector<ALoadItemDefinition*> GetValidLoadItemsSorted() const;

    void Initialize();
    void Terminate();
    Engine::Task<> Load();
    // Loads the items that stand for any of these types before `item` continues, and returns the types that they stand for. Throws if they wait for
    // `item` themselves.
    Engine::Task<ServiceTypes> LoadRepresentatives(ALoadItemDefinition& item, ServiceTypes types);
    // Throws if a group or an item waits for itself or for something that isn't loaded.
    void CheckThatItCanFinish() const;

private:
    void CheckThatAllIsRead() const;
    // Loads the items one after another, up to `end`. If `end` is null, loads all items.
    Engine::Task<> LoadInSequence(const ALoadItemDefinition* end = nullptr) const;

    bool _applicationRunInBackground = true;
    bool _unloadSceneOnComplete = true;
    std::shared_ptr<ILoadFinalizer> _finalizer;
    Engine::Ref<Utils::IRuntimeDefines> _switches;  // designers' switches for the conditions of the groups
    Groups _groups;
};

namespace LoaderUtils {

// If true, items load one after another, which helps to find items that disturb each other. Stored on the device.
bool DisableParallelLoad();
void SetDisableParallelLoad(bool disable);

// Sorts items so that each comes after its dependencies. Otherwise keeps the order of the groups.
std::vector<ALoadItemDefinition*> SortLoadItems(const std::vector<LoadGroupDefinition*>& groups);

}  // namespace LoaderUtils

}  // namespace Orvo::Loader
