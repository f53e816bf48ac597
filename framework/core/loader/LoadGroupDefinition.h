#pragma once

#include "framework/core/loader/ALoadItemDefinition.h"
#include "framework/core/loader/RuntimeDefines.h"

namespace Orvo::Loader {

// Items that load together, after all items of the groups that this one depends on.
class LoadGroupDefinition : public ALoadPartDefinition {
public:
    using Items = ALoadItemDefinition::Items;
    using Groups = std::vector<Engine::Ref<LoadGroupDefinition>>;
    static void Describe(Engine::TypeBuilder<LoadGroupDefinition>& type);

    const Items& LoadItems() const { return _loadItems; }
    const Groups& Dependencies() const { return _dependencies; }
    // Not where designers have switched it off, or the build lacks what it requires.
    bool IsAvailable() const { return !_disabled && !Utils::RuntimeDefineUtils::ResolveState(_requiredDefines, Utils::RuntimeDefineUtils::BuildDefines()); }

    void Initialize() override;
    void Terminate() override;

    // The valid ones; the others are reported.
    std::vector<ALoadItemDefinition*> GetLoadItems() const;
    void PrepareSorting();

private:
    Engine::Task<> Run() override;

    std::vector<ScriptingDefineCondition> _requiredDefines;
    Items _loadItems;
    Groups _dependencies;
    bool _disabled = false;
};

}  // namespace Orvo::Loader
