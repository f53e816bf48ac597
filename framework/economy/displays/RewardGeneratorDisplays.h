#pragma once

#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/RewardGenerators.h"

// What a generator can give, before it is rolled.
namespace Orvo::Rewards {

class RewardGeneratorDisplayController;
using GeneratorContext = IRewardGeneratorContext;

// Shows a preset, such as an amount of a currency. A kind of its own derives from ARewardPresetDisplay.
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
    const std::shared_ptr<TPreset>& RewardPreset() const { return _rewardPreset; }  // the last one shown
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

// A whole generator as one thing. The simple one is shown as designers have made it.
class ACompactRewardGeneratorDisplay : public Engine::Component {
public:
    virtual void DisplayReward(const ARewardGenerator& generator, const GeneratorContext* context) = 0;
};
class SimpleCompactRewardGeneratorDisplay : public ACompactRewardGeneratorDisplay {
public:
    void DisplayReward(const ARewardGenerator&, const GeneratorContext*) override {}
};

// How one kind of generator is shown.
class ARewardGeneratorDisplayConfig {
public:
    virtual ~ARewardGeneratorDisplayConfig() = default;
    virtual bool CanBeDisplayed(const ARewardGenerator& generator) const = 0;
    virtual void DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                               const GeneratorContext* context) const = 0;
};

// Record by record, or compact.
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

// What there is for the tier of the context.
class TieredBundleDisplayConfig : public ARewardGeneratorDisplayConfig {
public:
    bool CanBeDisplayed(const ARewardGenerator& generator) const override { return Engine::Is<const TieredBundleDefinition>(&generator); }
    void DisplayReward(const ARewardGenerator& generator, RewardGeneratorDisplayController& controller,
                       const GeneratorContext* context) const override;
};

class RewardGeneratorDisplayPreset : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayPreset>& type);

    std::vector<Engine::Ref<ABaseRewardPresetDisplay>> GeneratorRecordDisplays;  // templates; the first that fits
    std::vector<std::shared_ptr<ARewardGeneratorDisplayConfig>> GeneratorDisplays;
};

// Adds displays of what generators can give. What no template knows is rolled once, as an example. Asked while a view comes up, and without
// a context, it does so at the end of that frame.
class RewardGeneratorDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardGeneratorDisplayController>& type);

    void DisplayRewardGenerator(const ARewardGenerator& generator, const GeneratorContext* context = nullptr);
    void DisplayReward(const std::vector<GeneratorRecord>& records, const GeneratorContext* context = nullptr);
    void DisplayReward(const GeneratorRecord& record, const GeneratorContext* context = nullptr);
    void DisplayReward(const ACompactRewardGeneratorDisplay& display, const ARewardGenerator& generator,
                       const GeneratorContext* context = nullptr);

    void CleanDisplay() {
        Forget();
        ARewardDisplay::Clean(_parentTransform.Get());
    }
    void Hide() {
        Forget();
        ARewardDisplay::ReleaseToPool(_parentTransform.Get());
    }

private:
    bool IsPutOff(const GeneratorContext* context, std::function<void()> show);
    Engine::Task<> ShowWaiting();
    RewardList WithModifiers(const Reward& example, const GeneratorContext* context) const;
    void ShowExample(const Reward& example);
    bool TryAddToShown(const Reward& example);
    void Forget() {
        _waiting.clear();
        _shownCurrencies.clear();
    }

    std::vector<std::function<void()>> _waiting;
    std::vector<std::shared_ptr<ARewardModifier>> _modifiers;  // of the presets around the one that is being shown
    std::vector<std::pair<Reward, Engine::Ref<ABaseRewardInstanceDisplay>>> _shownCurrencies;
    Engine::Ref<RewardGeneratorDisplayPreset> _displays;
    Engine::Ref<AvailableRewardDisplays> _fallbackRewardInstancePreset;
    Engine::Ref<Engine::StageObject> _parentTransform;
};

}  // namespace Orvo::Rewards
