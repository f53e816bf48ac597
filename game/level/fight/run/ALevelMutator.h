#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

// A special rule of a level, such as those of challenges. Subclasses are in LevelMutators.h. The asset is shared by all runs, so it must keep its
// state in services.
class ALevelMutator : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ALevelMutator>& type);

    virtual void Initialize() {}
    virtual void Terminate() {}
    virtual void PopulateParams(Orvo::Localization::LocalizedString& text) const {}
    // Returns the name and the description. Their texts contain the numbers of the rule.
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals() const;

private:
    Orvo::VisualPresets::VisualPresetBundle _visualBundle;  // name, description and icon
};

}  // namespace Entities::Level
