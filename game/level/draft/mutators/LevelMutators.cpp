/*
 * Connects mutators to the systems that they change. SkillChoiceMutator and
 * LevelModBehaviourMutator register something with a service in Initialize and take it back in
 * Terminate. ModifierMutator registers nothing itself and instead builds its modifiers whenever a
 * provider asks for them.
 */
#include "game/level/draft/mutators/LevelMutators.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/NumberedID.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/draft/skills/SkillManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Localization::LocalizedString;

void ModifierMutator::PopulateParams(LocalizedString& text) const {
    for (const auto& bonus : _modifiers) {
        if (bonus) bonus->PopulateParams(text);
    }
}

Orvo::Modifiers::ModifierList ModifierMutator::GetModifiers(Orvo::Modifiers::IModifierProvider& provider) const {
    Orvo::Modifiers::ModifierList modifiers;
    for (std::size_t i = 0; i < _modifiers.size(); ++i) {
        // The number is the position in the list, with null entries counted, so [A, null, B] gives
        // 0 and 2. Repeated calls therefore give a bonus the same ID. No extra constraint is
        // passed.
        if (_modifiers[i]) modifiers.push_back(_modifiers[i]->GetModifier(Orvo::Modifiers::NumberedID(UniqueID(), i), nullptr, &provider));
    }
    return modifiers;
}

void SkillChoiceMutator::Initialize() {
    auto* skills = AGame::Service<SkillManager>();
    for (const auto& modifier : _skillGenerationModifiers) {
        if (skills && modifier) skills->AddSkillGenerationModifier(modifier);
    }
}

void SkillChoiceMutator::Terminate() {
    auto* skills = AGame::Service<SkillManager>();
    for (const auto& modifier : _skillGenerationModifiers) {
        // Passes the same shared objects that Initialize added, so the list must not change in
        // between.
        if (skills && modifier) skills->RemoveSkillGenerationModifier(modifier);
    }
}

void LevelModBehaviourMutator::Initialize() {
    auto* rules = AGame::Service<ModBehaviourManager>();
    // The mutator serves as the definition of its own rule, which is why it is passed to
    // GenerateInstance.
    if (rules && _template) rules->Add(_template->GenerateInstance(*this), *this);
}

void LevelModBehaviourMutator::Terminate() {
    // No instance is stored here. The mutator itself tells the manager which rule to remove.
    if (auto* rules = AGame::Service<ModBehaviourManager>()) rules->Remove(*this, *this);
}

void ModifierMutator::Describe(Engine::TypeBuilder<ModifierMutator>& type) {
    type.Base<ALevelMutator>();
    type.Field<&ModifierMutator::_modifiers>();
}
void SkillChoiceMutator::Describe(Engine::TypeBuilder<SkillChoiceMutator>& type) {
    type.Base<ALevelMutator>();
    type.Field<&SkillChoiceMutator::_skillGenerationModifiers>();
}
void LevelModBehaviourMutator::Describe(Engine::TypeBuilder<LevelModBehaviourMutator>& type) {
    type.Base<ALevelMutator>();
    type.Field<&LevelModBehaviourMutator::_template>();
}
static const Engine::Described<VisualOnlyMutator, LevelMutatorsTranslator> described;

}  // namespace Entities::Level
