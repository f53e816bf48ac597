#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

using SkillInstances = std::vector<std::shared_ptr<ASkillInstance>>;

enum class SkillDefinitionType { SpawnNewTower = 0, UpgradeTower = 1, PassiveModifier = 2, InstantAction = 3 };
enum class SkillVariant { Default = 0, New = 1, Upgrade = 2, Action = 3, NewForAd = 4, UpgradeForAd = 5, ActionForAd = 6, EpicUpgrade = 7 };

// A group of skills of which a run can own only some.
class SkillExclusiveGroup : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SkillExclusiveGroup>& type);
    int MaxPicks = 1;  // number of skills of the group that a run can own
};

// A skill that the player chooses from cards during a level. Subclasses are in SkillKinds.h.
class ASkillDefinition : public Orvo::Saving::SavedDefinition, public IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<ASkillDefinition>& type);

    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }
    virtual SkillDefinitionType Type() const = 0;
    virtual bool IsUnique() const { return true; }
    // Called by each tower with this skill when the loadout is loaded. Only upgrades of towers use it.
    virtual void AddSupportedTower(const ATowerDefinition&) {}
    virtual bool IsSupportedBy(const ATowerDefinition&) const { return true; }
    int MaxIdenticalInstances() const { return _maxIdenticalInstances; }
    SkillExclusiveGroup* ExclusiveGroup() const { return _exclusiveGroup.Get(); }

    // Returns whether the run can own this skill in addition to the owned skills and the other offered cards. Checks the skill's condition, its
    // group, and that a unique skill is only offered once. Doesn't check MaxIdenticalInstances.
    bool CanJoin(const SkillInstances& owned, const SkillInstances& offered) const;
    // Returns the weight of the skill in the random choice for this card, or nullopt if the card can't show the skill.
    virtual std::optional<float> CanGenerate(const SkillGenerationContext& context, int columnIndex) const = 0;
    // Creates the card with this skill. Must only be called if CanGenerate has returned a weight.
    virtual std::shared_ptr<ASkillInstance> GenerateSkillInstance(const SkillGenerationContext& context, int columnIndex) = 0;
    // Creates a card that is only shown, for example in a list of skills.
    virtual std::shared_ptr<ASkillInstance> TryGenerateSkillInstance(ATowerDefinition* tower) = 0;

    // Returns an amount without a currency if the skill is free.
    Orvo::Currencies::CurrencyAmount GetPrice(int level) const;

    using Visuals = std::vector<const Orvo::VisualPresets::VisualPresetBundle*>;
    Visuals GetVisuals() const { return {&_visual}; }
    bool HasComplexDescription() const { return _hasComplexDescription; }
    Visuals GetComplexVisuals() const { return _hasComplexDescription ? Visuals{&_complexVisuals} : Visuals{}; }
    // Sets the numbers in the description.
    virtual void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const {}

private:
    int _maxIdenticalInstances = 3;                                       // number of times that a run can own the skill
    std::shared_ptr<Orvo::Conditions::ICondition> _canGenerateCondition;  // must be true for the skill to be offered
    Engine::Ref<SkillExclusiveGroup> _exclusiveGroup;                     // group of skills of which a run can own only some
    Engine::Ref<Orvo::Currencies::ALevelPricingDefinition> _pricing;      // price of the card; if null, the card is free
    Orvo::VisualPresets::VisualPresetDefinedBundle _visual;               // name, description and icon
    bool _hasComplexDescription = false;                                  // if true, the card also shows complexVisuals
    Orvo::VisualPresets::VisualPresetDefinedBundle _complexVisuals;       // an additional explanation in the bubble of the card
};

// A skill on a card, and in the run after the player has chosen it.
class ASkillInstance : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ASkillInstance>& type);
    using Templates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;

    ASkillDefinition* Definition() const { return _definition.Get(); }
    // Returns the rarity of the card. If the rarity isn't set, returns the most common one.
    Orvo::Rewards::RarityDefinition* Rarity() const;
    int RarityNumber() const;
    int InstanceID() const { return _instanceID; }
    virtual Level::SkillVariant SkillVariant() const { return Level::SkillVariant::Default; }
    bool RequiresAd() const;
    void OverrideAdRequirement(bool requireAd) { _requiresAd = requireAd; }
    Orvo::Currencies::CurrencyAmount GetPrice() const;
    // Returns false if this version of the game doesn't know the skill or its tower.
    virtual bool IsValid() const { return _definition && _definition->IsValid(); }

    // Called when the player has chosen the skill. Terminate undoes it at the end of the run.
    virtual void Initialize(int instanceID) { _instanceID = instanceID; }
    virtual void OnAdded() {}
    virtual void Terminate() {}

    virtual Orvo::Modifiers::ModifierList GetModifiers() const { return {}; }
    virtual const Templates& GetModifierTemplates() const;
    // Returns whether both are the same skill. The rarity is ignored.
    virtual bool IsCompatible(const ASkillInstance& other) const;
    virtual ASkillDefinition::Visuals GetVisuals() const;
    void PopulateParams(Orvo::Localization::LocalizedString& description) const;
    // Returns the tower that the skill adds or improves, or null.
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

// A skill that can start a special rule, such as "enemies killed by this tower explode".
class ISkillInstanceWithModBehaviour {
public:
    virtual ~ISkillInstanceWithModBehaviour() = default;
    virtual IModBehaviourInstance* ModBehaviourInstance() const = 0;
    virtual const IModBehaviourTemplate* ModBehaviourTemplate() const = 0;
};

}  // namespace Entities::Level
