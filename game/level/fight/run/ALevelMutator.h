#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Localization {
class LocalizedString;
}

namespace Entities::Level {

// A rule that a level brings into its run, such as those of a season's challenges. LevelMutators.h has the kinds. The asset is shared: what it
// starts lives in the services that it asks.
class ALevelMutator : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ALevelMutator>& type);

    virtual void Initialize() {}
    virtual void Terminate() {}
    virtual void PopulateParams(Orvo::Localization::LocalizedString& text) const {}
    // Its texts say the numbers.
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals() const;

private:
    Orvo::VisualPresets::VisualPresetBundle _visualBundle;
};

}  // namespace Entities::Level
