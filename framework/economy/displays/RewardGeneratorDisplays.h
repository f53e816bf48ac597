#pragma once

#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/RewardGenerators.h"

// Displays of reward generators: what a generator can grant, before anything is rolled.
namespace Orvo::Rewards {

class RewardGeneratorDisplayController;
using GeneratorContext = IRewardGeneratorContext;

// Shows a reward preset, which defines a single reward such as an amount of a currency. Derive new displays from ARewardPresetDisplay.
class ABaseRewardPresetDisplay : public Engine::Component {
public:
    virtual bool CanDisplayReward(const ARewardPreset& preset) const = 0;
    virtual void DisplayReward(const std::shared_ptr<ARewardPreset>& preset, const GeneratorContext* context) = 0;

protected:
    static void ReportInvalidPreset(const ARewardPreset& preset);
};

template <class TPreset>
class ARewardPresetDisplay : public ABaseRewardPresetDisplay {
public:
    const std::shared_ptr<TPreset>& RewardPreset() const { return _rewardPreset; }  // the last displayed preset
    bool CanDisplayReward(const ARewardPreset& preset) const override { return Engine::Is<const TPreset>(&preset); }
    void DisplayReward(const std::shared_ptr<ARewardPreset>& preset, const GeneratorContext* context) override {
        auto fitting = std::dynamic_pointer_cast<TPreset>(preset);
        if (!fitting) return ReportInvalidPreset(*preset);
        _rewardPreset = std::move(fitting);
        DisplayRewardInternal(*_rewardPreset, context);
    }

protected:
    virtual void DisplayRewardInternal(const TPreset& preset, const GeneratorContext* context) = 0;

private:
    std::shared_ptr<TPreset> _rewardPreset;
};

// Shows a whole generator as a single item. SimpleCompactRewardGeneratorDisplay looks the same for every generator.
class ACompactRewardGeneratorDisplay : public Engine::Component {
public:
    virtual void DisplayReward(const ARewardGenerator& generator, const GeneratorContext* context) = 0;
};
class SimpleCompactRewardGeneratorDisplay : public ACompactRewardGeneratorDisplay {
public:
    void DisplayReward(const ARewardGenerator&, const GeneratorContext*) override {}
};

// Defines how one type of generator is shown.
class ARewardGeneratorDisplayConfig {
public:
    virtual ~ARewardGeneratorDisplayConfig() = default;
    virtual bool CanBeDisplayed(const ARewardGenerator& generator) const = 0;
    virtual void DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                               const GeneratorContext* context) const = 0;
};

// Shows a bundle, which grants the rewards of all its records. Depending on the display strategy, shows each record or the whole bundle as a single
// item.
class BundleDisplayConfig : public ARewardGeneratorDisplayConfig {
public:
    static void Describe(Engine::TypeBuilder<BundleDisplayConfig>& type);
    bool CanBeDisplayed(const ARewardGenerator& generator) const override { return Engine::Is<const BundleDefinition>(&generator); }
    void DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                       const GeneratorContext* context) const override;

private:
    Engine::Ref<ACompactRewardGeneratorDisplay> _compactDisplay;
    bool _overrideDisplayStrategy = false;
    DisplayStrategyType _overridenStrategyType = DisplayStrategyType::Expanded;
};

// Shows the one record of a tiered bundle that is granted for the tier of the context.
class TieredBundleDisplayConfig : public ARewardGeneratorDisplayConfig {
public:
    bool CanBeDisplayed(const ARewardGenerator& generator) const override { return Engine::Is<const TieredBundleDefinition>(&generator); }
    void DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                       const GeneratorContext* context) const override;
};

class RewardGeneratorDisplayPreset : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayPreset>& type);

    std::vector<Engine::Ref<ABaseRewardPresetDisplay>> GeneratorRecordDisplays;  // templates; the first one that supports a preset is used
    std::vector<std::shared_ptr<ARewardGeneratorDisplayConfig>> GeneratorDisplays;
};

// Creates displays for the possible rewards of generators. If no template supports a preset, one example is rolled and shown. If a generator or a
// record is displayed without a context while a parent view shows or hides its children (see ViewPass), its displays are created at the end of that
// frame.
class RewardGeneratorDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayController>& type);

    void DisplayRewardGenerator(const ARewardGenerator& generator, const GeneratorContext* context = nullptr);
    void DisplayReward(const std::vector<GeneratorRecord>& records, const GeneratorContext* context = nullptr);
    void DisplayReward(const GeneratorRecord& record, const GeneratorContext* context = nullptr);
    void DisplayReward(const ACompactRewardGeneratorDisplay& display, const ARewardGenerator& generator, const GeneratorContext* context = nullptr);

    // Shows a reward that has already been generated. If the same currency or item is already shown, adds to its amount.
    void DisplayRewardInstance(const Reward& reward);

    void CleanDisplay() {
        Forget();
        ARewardDisplay::Clean(_parentTransform.Get());
    }
    void Hide() {
        Forget();
        ARewardDisplay::ReleaseToPool(_parentTransform.Get());
    }

private:
    bool IsDelayed(const GeneratorContext* context, std::function<void()> show);
    Engine::Task<> ShowWaiting();
    RewardList WithModifiers(const Reward& example, const GeneratorContext* context) const;
    bool TryAddToShown(const Reward& example);
    void Forget() {
        _waiting.clear();
        _shownAmounts.clear();
    }

    std::vector<std::function<void()>> _waiting;
    // While a nested generator is shown: the modifiers of the presets that contain this generator.
    std::vector<std::shared_ptr<ARewardModifier>> _modifiers;
    std::vector<std::pair<Reward, Engine::Ref<ABaseRewardInstanceDisplay>>> _shownAmounts;  // copies, whose amounts can grow
    Engine::Ref<RewardGeneratorDisplayPreset> _displays;
    Engine::Ref<AvailableRewardDisplays> _fallbackRewardInstancePreset;
    Engine::Ref<Engine::StageObject> _parentTransform;
};

}  // namespace Orvo::Rewards
