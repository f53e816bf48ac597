#pragma once

#include "framework/core/loader/ALoadItemDefinition.h"
#include "framework/core/loader/RuntimeDefines.h"

namespace Orvo::Loader {

// A group of items that load in parallel, after all groups that it depends on.
class LoadGroupDefinition : public ALoadPartDefinition {
public:
    using Items = ALoadItemDefinition::Items;
    using Groups = std::vector<Engine::Ref<LoadGroupDefinition>>;
    static void Describe(Engine::TypeBuilder<LoadGroupDefinition>& type);

    const Items& LoadItems() const { return _loadItems; }
    const Groups& Dependencies() const { return _dependencies; }
    // Returns false if designers have disabled the group, or if one of its conditions for switches isn't met. defines contains the switches that are set.
    bool IsAvailable(std::span<const std::string> defines) const {
        return !_disabled && !Utils::RuntimeDefineUtils::ResolveState(_requiredDefines, defines);
    }

    void Initialize() override;
    void Terminate() override;

    // Returns the valid items and logs an error for each invalid one.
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
