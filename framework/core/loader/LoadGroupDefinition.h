#pragma once

#include "framework/core/loader/ALoadItemDefinition.h"

namespace Orvo::Loader {

// A build switch, or its absence. Evaluated by the tools that author the data.
struct ScriptingDefineCondition {
    static void Describe(Engine::TypeBuilder<ScriptingDefineCondition>& type);
    std::string define;
    bool invert = false;
};

// Items that load together, after all items of the groups that this one depends on.
class LoadGroupDefinition : public ALoadPartDefinition {
public:
    using Items = ALoadItemDefinition::Items;
    using Groups = std::vector<Engine::Ref<LoadGroupDefinition>>;
    static void Describe(Engine::TypeBuilder<LoadGroupDefinition>& type);

    const Items& LoadItems() const { return _loadItems; }
    const Groups& Dependencies() const { return _dependencies; }
    bool IsAvailable() const { return !_disabled && !_isCurrentlyDisabledByDefines; }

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
    bool _isCurrentlyDisabledByDefines = false;
};

}  // namespace Orvo::Loader
