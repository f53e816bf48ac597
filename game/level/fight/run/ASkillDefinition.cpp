/*
 * Decides whether a skill may be offered in a run, and answers questions about a single skill
 * instance. An instance combines its definition with a rarity: the rarity's number selects the
 * price and the numbers in the description. Both may be missing, so the methods fall back to
 * default values.
 */
#include "game/level/fight/run/ASkillDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Entities::Level {

using Orvo::Rewards::RarityDefinition;

// Skills already offered count like owned ones, so one offer can't break the limits by itself. The
// condition is evaluated last, after the cheaper checks.
bool ASkillDefinition::CanJoin(const SkillInstances& owned, const SkillInstances& offered) const {
    auto isThis = [this](const auto& skill) { return skill->Definition() == this; };
    if (IsUnique() && (std::ranges::any_of(offered, isThis) || std::ranges::any_of(owned, isThis))) return false;

    if (_exclusiveGroup) {
        auto isInGroup = [this](const auto& skill) { return skill->Definition() && skill->Definition()->ExclusiveGroup() == _exclusiveGroup.Get(); };
        // With MaxPicks = 2, one owned and one offered skill of the group already exclude a third.
        auto picks = std::ranges::count_if(owned, isInGroup) + std::ranges::count_if(offered, isInGroup);
        if (picks >= _exclusiveGroup->MaxPicks) return false;
    }
    return Orvo::Conditions::ConditionExtensions::TryEvaluate(_canGenerateCondition);
}

Orvo::Currencies::CurrencyAmount ASkillDefinition::GetPrice(int level) const {
    return _pricing ? _pricing->GetPrice(level) : Orvo::Currencies::CurrencyAmount();
}

// Without a rarity, takes the first definition and keeps it for later calls. Returns null if there
// are no definitions yet, and the next call tries again.
RarityDefinition* ASkillInstance::Rarity() const {
    auto* rarities = _rarity ? nullptr : Orvo::Rewards::RarityDefinitionsTranslator::Instance();
    if (rarities && !rarities->GetDefinitions().empty()) _rarity = rarities->GetDefinitions().front();
    return _rarity.Get();
}

int ASkillInstance::RarityNumber() const {
    RarityDefinition* rarity = Rarity();
    return rarity ? rarity->RarityNumber() : 1;
}

bool ASkillInstance::RequiresAd() const {
    RarityDefinition* rarity = Rarity();
    // A value set on the instance takes precedence over the rarity, even if it is false.
    return _requiresAd.value_or(rarity && rarity->RequireAdForSkill());
}

Orvo::Currencies::CurrencyAmount ASkillInstance::GetPrice() const {
    return _definition ? _definition->GetPrice(RarityNumber()) : Orvo::Currencies::CurrencyAmount();
}

const ASkillInstance::Templates& ASkillInstance::GetModifierTemplates() const {
    // Static, because the method returns a reference that must outlive the call.
    static const Templates empty;
    return empty;
}

// The exact types must match too, so a subclass isn't compatible with its base even if both share
// a definition.
bool ASkillInstance::IsCompatible(const ASkillInstance& other) const { return typeid(*this) == typeid(other) && Definition() == other.Definition(); }

ASkillDefinition::Visuals ASkillInstance::GetVisuals() const {
    ASkillDefinition::Visuals visuals;
    // The rarity's visuals come first, before those of the definition.
    if (RarityDefinition* rarity = Rarity()) visuals.push_back(&rarity->GetVisuals());
    if (_definition) std::ranges::copy(_definition->GetVisuals(), std::back_inserter(visuals));
    return visuals;
}

void ASkillInstance::PopulateParams(Orvo::Localization::LocalizedString& description) const {
    if (_definition) _definition->PopulateParams(description, RarityNumber());
}

void SkillExclusiveGroup::Describe(Engine::TypeBuilder<SkillExclusiveGroup>& type) { type.Field<&SkillExclusiveGroup::MaxPicks>().AtLeast(1); }

void ASkillDefinition::Describe(Engine::TypeBuilder<ASkillDefinition>& type) {
    using Self = ASkillDefinition;
    type.Base<SavedDefinition>();
    type.Both("maxInstances", &Self::_maxIdenticalInstances);
    type.Both("condition", &Self::_canGenerateCondition);
    type.Field<&Self::_exclusiveGroup>();
    type.Both<&Self::_pricing>();
    type.Field<&Self::_visual>().Placeholders({"VALUE", "COOLDOWN", "HEAL_PER_SECOND", "HEAL_PER_INTERVAL"});
    type.Both<&Self::_hasComplexDescription>();
    type.Field<&Self::_complexVisuals>();
}

void ASkillInstance::Describe(Engine::TypeBuilder<ASkillInstance>& type) {
    type.Fields<&ASkillInstance::_definition, &ASkillInstance::_rarity>();
    type.Saved("Def", &ASkillInstance::_definition);
    type.Saved("Rrt", &ASkillInstance::_rarity);
}

}  // namespace Entities::Level
