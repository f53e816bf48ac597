#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/meta/equipment/EquipmentItems.h"
#include "game/meta/equipment/ModifierTemplateListDisplay.h"

// Gems as rewards.
namespace Entities::Equipment {

// Grants copies of the gem.
class GemRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IStackableReward, public Orvo::Rewards::IPricedReward {
public:
    static void Describe(Engine::TypeBuilder<GemRewardInstance>& type);
    GemRewardInstance() = default;
    explicit GemRewardInstance(std::shared_ptr<GemInstance> gem, int amount = 1) : _gem(std::move(gem)), _amount(amount) {}

    GemInstance* Gem() const { return _gem.get(); }
    int Amount() const override { return _amount; }
    void SetAmount(int amount) override { _amount = amount; }
    Thing StackedThing() const override { return _gem ? Thing{_gem->BonusDefinition(), _gem->ItemType(), _gem->Rarity()} : Thing(); }
    std::optional<double> Worth() const override { return _gem ? Orvo::Rewards::PriceList::WorthOf(_gem->Rarity(), _amount) : std::nullopt; }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override {
        if (_gem) list.push_back({_gem->AnalyticsID(), _amount});
    }
    // The gem never changes, so copies share it.
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<GemRewardInstance>(*this); }

private:
    std::shared_ptr<GemInstance> _gem;
    int _amount = 1;
};

class GemRewardClaimer : public Orvo::Rewards::ARewardClaimer<GemRewardInstance> {
protected:
    bool CanClaim(const GemRewardInstance& reward) const override;
    bool Claim(GemRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

// Generates gems. Properties that aren't set are chosen randomly.
class GemRewardPreset : public Orvo::Rewards::AModifiedRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<GemRewardPreset>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool simplify, const Orvo::Rewards::IRewardGeneratorContext* context) const override;
    int Amount() const { return _amount; }
    // MinRarity and MaxRarity return the lowest and the highest existing rarity if none is set.
    Orvo::Rewards::RarityDefinition* MinRarity() const;
    Orvo::Rewards::RarityDefinition* MaxRarity() const;
    GemBonusDefinition* SpecificBonusDefinition() const { return _specificBonusDefinition.Get(); }
    bool IsSpecificGem() const { return _specificBonusDefinition && _minRarity && _minRarity == _maxRarity; }

private:
    int _amount = 1;                                                      // the number of gems
    Engine::Ref<Orvo::Rewards::RarityDefinition> _minRarity;              // the lowest rarity; null for no limit
    Engine::Ref<Orvo::Rewards::RarityDefinition> _maxRarity;              // the highest rarity; null for no limit
    Engine::Ref<EquipmentItemTypeDefinition> _specificEquipmentItemType;  // the item that the gems fit; random if null
    Engine::Ref<GemBonusDefinition> _specificBonusDefinition;             // the bonus of the gems; random if null
};

// Shows the amount and the possible rarities before the gems are chosen.
class GemRewardPresetDisplay : public Orvo::Rewards::ARewardPresetDisplay<GemRewardPreset> {
public:
    static void Describe(Engine::TypeBuilder<GemRewardPresetDisplay>& type);

protected:
    void DisplayRewardInternal(const GemRewardPreset& preset, const Orvo::Rewards::GeneratorContext* context) override;

private:
    Orvo::View::TextRef _amountText;
    Orvo::VisualPresets::VisualSwitcherBundle _minRarityDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _maxRarityDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _bonusDisplay;
    ModifierTemplateListDisplay _modifierDisplays;
    Orvo::View::ToggleRef _isSpecificGemToggle;
    Orvo::View::ToggleRef _severalRaritiesToggle;
};

}  // namespace Entities::Equipment
