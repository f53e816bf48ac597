#pragma once

#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/core/loader/LoadGroupDefinition.h"

namespace Orvo::Loader {

// Everything that a boot loads, and what it opens then.
class LoadSetupDefinition : public Data::AUniqueDefinition {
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
    // Fails, and says why, when something waits for itself or for what isn't loaded.
    void CheckThatItCanFinish() const;

private:
    bool _applicationRunInBackground = true;
    bool _unloadSceneOnComplete = true;
    std::shared_ptr<ILoadFinalizer> _finalizer;
    Groups _groups;
};

class LoaderUtils {
public:
    // Loads one item after another; for finding out who disturbs whom. Kept on the device.
    static bool DisableParallelLoad();
    static void SetDisableParallelLoad(bool disable);

    // Each item after all that it depends on, otherwise in the order of the groups.
    static std::vector<ALoadItemDefinition*> SortLoadItems(const std::vector<LoadGroupDefinition*>& groups);
};

}  // namespace Orvo::Loader
