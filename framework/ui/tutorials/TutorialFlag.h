#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/features/FeatureDefinition.h"

namespace Orvo::Tutorials {

// Remembers in the player's save that he has been through a tutorial. It says no while there is no tutorials manager.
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
