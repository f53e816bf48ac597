/*
 * Declares three displays that pair a type test with a method that fills the currency displays
 * they refer to. The test tells whether a reward, preset or definition suits the display, and the
 * display method casts to the same types again to reach the currency.
 */
#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDefinitionDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/CurrencyRewards.h"

// Displays for currencies in rewards, in generators and in reward definitions.
namespace Orvo::Rewards {

// Accepts every kind of currency reward, since it only needs the currency and the amount that they
// have in common.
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

class CurrencyRewardPresetDisplay : public ABaseRewardPresetDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardPresetDisplay>& type);
    // Ranges are accepted in any case, fixed amounts only while _onlyRanges is off.
    bool CanDisplayReward(const ARewardPreset& preset) const override {
        return Engine::Is<const RangeCurrencyRewardPreset>(&preset) || (!_onlyRanges && Engine::Is<const CurrencyRewardPreset>(&preset));
    }
    void DisplayReward(const std::shared_ptr<ARewardPreset>& preset, const GeneratorContext* context) override;

private:
    Engine::Ref<Currencies::CurrencyDefinitionDisplay> _currencyDisplay;
    MinMaxDisplay _valueDisplay;
    bool _onlyRanges = false;  // leaves fixed amounts to other displays
};

// Adds the currency and its amount or range to what the base class shows for a definition.
class CurrencyRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplay>& type);
    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const ACurrencyRewardDefinition>(&definition); }

protected:
    void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) override;

private:
    void DisplayAmount(const ACurrencyRewardDefinition& definition);

    // The first is required, and its absence is logged as an error. The second may be empty.
    Engine::Ref<Currencies::CurrencyDisplay> _currencyDisplay, _currencyValueDisplay;
    MinMaxDisplay _randomAmountDisplay;
};

}  // namespace Orvo::Rewards
