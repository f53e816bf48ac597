#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/features/FeatureDefinition.h"

namespace Orvo::Tutorials {

// Stores in the player's save whether a tutorial was completed. Without a TutorialsManager, IsCompleted returns false.
class TutorialFlag : public Saving::SavedDefinition, public Entities::Features::ITutorialFlag {
public:
    static void Describe(Engine::TypeBuilder<TutorialFlag>& type);

    const std::string& Identifier() const { return SaveID(); }
    bool IsCompleted() const override;
    void SetIsCompleted(bool completed) override;
};

// All flags of the game.
class TutorialFlagsTranslator : public Saving::DefinitionsTranslator<TutorialFlag, TutorialFlagsTranslator> {};

}  // namespace Orvo::Tutorials
