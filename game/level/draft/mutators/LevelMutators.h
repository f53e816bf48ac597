#pragma once

#include "framework/stats/Fwd.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

class ISkillGenerationModifier;

// Grants bonuses for the whole run.
class ModifierMutator : public ALevelMutator {
public:
    static void Describe(Engine::TypeBuilder<ModifierMutator>& type);
    void PopulateParams(Orvo::Localization::LocalizedString& text) const override;
    using Templates = std::vector<std::shared_ptr<Orvo::Modifiers::ISimpleModifierTemplate>>;
    const Templates& ModifierTemplates() const { return _modifiers; }
    // Returns the bonuses. Each call creates new modifier objects.
    Orvo::Modifiers::ModifierList GetModifiers(Orvo::Modifiers::IModifierProvider& provider) const;

private:
    Templates _modifiers;  // the bonuses that the run gets
};

// Changes which skills are offered.
class SkillChoiceMutator : public ALevelMutator {
public:
    static void Describe(Engine::TypeBuilder<SkillChoiceMutator>& type);
    void Initialize() override;
    void Terminate() override;

private:
    std::vector<std::shared_ptr<ISkillGenerationModifier>> _skillGenerationModifiers;  // change which cards are offered
};

class LevelModBehaviourMutator : public ALevelMutator, public IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<LevelModBehaviourMutator>& type);
    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }
    const IModBehaviourTemplate* Template() const { return _template.get(); }
    void Initialize() override;
    void Terminate() override;

private:
    std::shared_ptr<IModBehaviourTemplate> _template;  // the special rule that is active during the run
};

// A mutator without an effect. It only shows information to the player, for example about the stage.
class VisualOnlyMutator : public ALevelMutator {};

class LevelMutatorsTranslator : public Orvo::Saving::DefinitionsTranslator<ALevelMutator, LevelMutatorsTranslator, VisualOnlyMutator> {};

}  // namespace Entities::Level
