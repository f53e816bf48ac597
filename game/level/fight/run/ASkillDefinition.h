#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Orvo::Conditions {
class ICondition;
}
namespace Orvo::Modifiers {
class ILevelableModifierTemplate;
}

namespace Entities::Level {

class ASkillInstance;
class ATowerDefinition;
struct SkillGenerationContext;
using SkillInstances = std::vector<std::shared_ptr<ASkillInstance>>;

enum class SkillDefinitionType { SpawnNewTower = 0, UpgradeTower = 1, PassiveModifier = 2, InstantAction = 3 };
enum class SkillVariant { Default = 0, New = 1, Upgrade = 2, Action = 3, NewForAd = 4, UpgradeForAd = 5, ActionForAd = 6, EpicUpgrade = 7 };

// Skills of which a run may own only some.
class SkillExclusiveGroup : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SkillExclusiveGroup>& type);
    int MaxPicks = 1;
};

// A perk that the player drafts from cards during a level. SkillKinds.h has the kinds.
class ASkillDefinition : public Orvo::Saving::SavedDefinition, public IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<ASkillDefinition>& type);

    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }
    virtual SkillDefinitionType Type() const = 0;
    virtual bool IsUnique() const { return true; }
    // Towers say which skills are theirs when the loadout loads. Only upgrades of towers care.
    virtual void AddSupportedTower(const ATowerDefinition&) {}
    virtual bool IsSupportedBy(const ATowerDefinition&) const { return true; }
    int MaxIdenticalInstances() const { return _maxIdenticalInstances; }
    SkillExclusiveGroup* ExclusiveGroup() const { return _exclusiveGroup.Get(); }

    // Whether it may come now, beside the skills that the run owns and the other cards of the offer.
    bool CanJoin(const SkillInstances& owned, const SkillInstances& offered) const;
    // The weight with which it may be drawn for this card; none when it may not.
    virtual std::optional<float> CanGenerate(const SkillGenerationContext& context, int columnIndex) const = 0;
    // Only after CanGenerate has allowed it.
    virtual std::shared_ptr<ASkillInstance> GenerateSkillInstance(const SkillGenerationContext& context, int columnIndex) = 0;
    // A card to look at, outside any choice.
    virtual std::shared_ptr<ASkillInstance> TryGenerateSkillInstance(ATowerDefinition* tower) = 0;

    // One without a currency where it costs nothing.
    Orvo::Currencies::CurrencyAmount GetPrice(int level) const;

    using Visuals = std::vector<const Orvo::VisualPresets::VisualPresetBundle*>;
    Visuals GetVisuals() const { return {&_visual}; }
    bool HasComplexDescription() const { return _hasComplexDescription; }
    Visuals GetComplexVisuals() const { return _hasComplexDescription ? Visuals{&_complexVisuals} : Visuals{}; }
    // Fills the numbers of its description.
    virtual void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const {}

private:
    int _maxIdenticalInstances = 3;
    std::shared_ptr<Orvo::Conditions::ICondition> _canGenerateCondition;
    Engine::Ref<SkillExclusiveGroup> _exclusiveGroup;
    Engine::Ref<Orvo::Currencies::ALevelPricingDefinition> _pricing;
    Orvo::VisualPresets::VisualPresetDefinedBundle _visual;
    bool _hasComplexDescription = false;
    Orvo::VisualPresets::VisualPresetDefinedBundle _complexVisuals;
};

// One card of a skill, and what the run owns once it is taken.
class ASkillInstance : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ASkillInstance>& type);
    using Templates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;

    ASkillDefinition* Definition() const { return _definition.Get(); }
    // The most common one for a card that was given none.
    Orvo::Rewards::RarityDefinition* Rarity() const;
    int RarityNumber() const;
    int InstanceID() const { return _instanceID; }
    virtual Level::SkillVariant SkillVariant() const { return Level::SkillVariant::Default; }
    bool RequiresAd() const;
    void OverrideAdRequirement(bool requireAd) { _requiresAd = requireAd; }
    Orvo::Currencies::CurrencyAmount GetPrice() const;
    // False for a skill, or its tower, that this version doesn't know.
    virtual bool IsValid() const { return _definition && _definition->IsValid(); }

    // Once it is taken; undone by Terminate at the end of the run.
    virtual void Initialize(int instanceID) { _instanceID = instanceID; }
    virtual void OnAdded() {}
    virtual void Terminate() {}

    virtual Orvo::Modifiers::ModifierList GetModifiers() const { return {}; }
    virtual const Templates& GetModifierTemplates() const;
    // The same skill, whatever its rarity.
    virtual bool IsCompatible(const ASkillInstance& other) const;
    virtual ASkillDefinition::Visuals GetVisuals() const;
    void PopulateParams(Orvo::Localization::LocalizedString& description) const;
    // The tower that it brings or improves, where it does.
    virtual ATowerDefinition* Tower() const { return nullptr; }

protected:
    ASkillInstance() = default;
    ASkillInstance(ASkillDefinition* definition, Orvo::Rewards::RarityDefinition* rarity) : _definition(definition), _rarity(rarity) {}

private:
    Engine::Ref<ASkillDefinition> _definition;
    mutable Engine::Ref<Orvo::Rewards::RarityDefinition> _rarity;
    int _instanceID = 0;
    std::optional<bool> _requiresAd;
};

// A skill that may bring a rule with it.
class ISkillInstanceWithModBehaviour {
public:
    virtual ~ISkillInstanceWithModBehaviour() = default;
    virtual IModBehaviourInstance* ModBehaviourInstance() const = 0;
    virtual const IModBehaviourTemplate* ModBehaviourTemplate() const = 0;
};

}  // namespace Entities::Level
