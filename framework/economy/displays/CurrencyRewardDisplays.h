#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDefinitionDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/CurrencyRewards.h"

// Displays for currencies in rewards, in generators and in reward definitions.
namespace Orvo::Rewards {

class CurrencyRewardInstanceDisplay : public ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardInstanceDisplay>& type);
    bool CanDisplay(const IRewardInstance& reward) const override { return Engine::Is<const ACurrencyRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Reward& reward) override;

private:
    Engine::Ref<Currencies::CurrencyDefinitionDisplay> _currencyDefinitionDisplay;
    Engine::Ref<Currencies::CurrencyDisplay> _currencyDisplay;
};

// Shows several currencies in slots that are placed by designers. The slots are filled in the order of the rewards.
class CurrencyRIDisplayController : public AListRewardInstanceDisplayController {
public:
    // A place for one currency. All its displays show the same amount.
    struct Slot {
        static void Describe(Engine::TypeBuilder<Slot>& type);
        void SetCurrencyAmount(const Currencies::CurrencyAmount& amount) const;

        Engine::Ref<Engine::StageObject> RootTransform;
        std::vector<Engine::Ref<Currencies::CurrencyDisplay>> Displays;
        Engine::Ref<StateControls::AToggleableBehaviour> VisibilityToggle;
    };
    static void Describe(Engine::TypeBuilder<CurrencyRIDisplayController>& type);

    void SetRewardInstance(const Reward& reward) override;
    // Shows the amount in the next free slot. Returns false if all slots are used.
    bool DisplayCurrencyReward(const Currencies::CurrencyAmount& amount);
    void Hide() override { GetObject().SetActive(false); }
    void CleanDisplay() override {}

protected:
    bool TryDisplayReward(const Reward& reward) override;

private:
    std::vector<Slot> _rewardDisplays;
    std::size_t _currencyDisplayIndex = 0;  // the next free slot
};

class CurrencyRewardPresetDisplay : public ABaseRewardPresetDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardPresetDisplay>& type);
    bool CanDisplayReward(const ARewardPreset& preset) const override {
        return Engine::Is<const RangeCurrencyRewardPreset>(&preset) || (!_onlyRanges && Engine::Is<const CurrencyRewardPreset>(&preset));
    }
    void DisplayReward(const std::shared_ptr<ARewardPreset>& preset, const GeneratorContext* context) override;

private:
    Engine::Ref<Currencies::CurrencyDefinitionDisplay> _currencyDisplay;
    MinMaxDisplay _valueDisplay;
    bool _onlyRanges = false;  // leaves fixed amounts to other displays
};

class CurrencyRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplay>& type);
    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const ACurrencyRewardDefinition>(&definition); }

protected:
    void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) override;

private:
    void DisplayAmount(const ACurrencyRewardDefinition& definition);

    Engine::Ref<Currencies::CurrencyDisplay> _currencyDisplay, _currencyValueDisplay;
    MinMaxDisplay _randomAmountDisplay;
};

// Restricts the display to the listed currencies (Whitelist), or to all currencies that aren't listed (Blacklist).
class CurrencyRewardDefinitionDisplayPreset : public RewardDisplayPreset {
public:
    enum class CurrencyFilterMode { NoFilter = 0, Whitelist = 1, Blacklist = 2 };
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplayPreset>& type);
    bool CanDisplayRewardDefinition(const ARewardDefinition& definition) const override;

private:
    CurrencyFilterMode _filterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> _currencies;
};

// Shows the probability of a reward whose currency is drawn at random. Shows no currency, because it isn't drawn yet.
class RandomMultiCurrencyRewDefDisplay : public RandomRewardDefinitionDisplay {
public:
    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const RandomMultiCurrencyRewardDefinition>(&definition); }
};

}  // namespace Orvo::Rewards
