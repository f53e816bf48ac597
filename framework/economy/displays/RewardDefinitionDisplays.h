#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/displays/RewardDisplays.h"

// Displays of reward definitions: possible rewards with their amounts and chances, before anything is rolled.
namespace Orvo::Rewards {

// Shows an amount, or a range from a minimum to a maximum.
class MinMaxDisplay {
public:
    static void Describe(Engine::TypeBuilder<MinMaxDisplay>& type);

    void UpdateDisplay(double min, double max);
    void UpdateDisplay(double value);
    void SetVisibility(bool visible);

private:
    std::string ToText(double value) const;
    // Shows `format` with its placeholders replaced: {0} by `first`, {1} by `second`, and {2} to {4} by the localized terms _term2 to _term4.
    void Show(Engine::Text* text, const std::string& format, double first, double second) const;
    void ShowRange(double first, double second) const;

    Engine::Ref<Engine::Text> _firstText, _secondText, _exactAmountText;
    std::string _firstFormat = "{2} {0}", _secondFormat = "{3} {1}", _exactAmountFormat = "{0} x";
    Engine::Ref<Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    bool _useThousandsSeparator = true;
    bool _hideWhenAmountIsOne = false;
    Engine::Ref<StateControls::AToggleableBehaviour> _displayToggle;
    Engine::Ref<StateControls::AToggleableBehaviour> _exactAmountToggle;
    Localization::EngineLocalizedString _term2, _term3, _term4;
};

class ABaseRewardDefinitionDisplay : public ARewardDisplay {
public:
    virtual bool CanDisplay(const ARewardDefinition& definition) const = 0;
    // Shows the definition and its chance. totalWeight is the sum of the weights of all rewards in the same draw. The chance of a reward with a
    // weight is calculated from it.
    void SetRewardDefinition(const RewardDefinition& definition, float totalWeight = 0);

protected:
    virtual void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) = 0;
};

// Shows the chance of the reward that a definition describes.
class RandomRewardDefinitionDisplay : public ABaseRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<RandomRewardDefinitionDisplay>& type);

    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const ARandomRewardDefinition>(&definition); }
    float NormalizedProbability() const { return _normalizedProbability; }  // from 0 to 1
    void SetNormalizedProbability(float probability);
    bool IsRandomTurnedOff = false;

protected:
    void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) override;

    Engine::Ref<StateControls::AToggleableBehaviour> _probabilityToggle;

private:
    Engine::Ref<Engine::Text> _probabilityText;
    float _normalizedProbability = 1;
};

class RandomAmountRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<RandomAmountRewardDefinitionDisplay>& type);
    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const ARandomAmountRewardDefinition>(&definition); }

protected:
    void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) override;

private:
    MinMaxDisplay _display;
};

// Shows all reward definitions of a list. Definitions with weights, of which only one is drawn, are shown in a separate group.
class MultiRewardDefinitionDisplay : public RandomAmountRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinitionDisplay>& type);

    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const MultiRewardDefinition>(&definition); }
    void ReleaseToPool() override;

    // Creates displays for a definition and its parts. Returns false if no preset in `displays` supports the definition.
    static bool DisplayRewardDefinition(const RewardDefinition& definition, Engine::StageObject& container, const RewardDisplayPresets& displays,
                                        float totalWeight);

protected:
    using RandomAmountRewardDefinitionDisplay::DisplayRewardDefinition;

private:
    bool HasContainer() const { return _customMainTransform || _customWeightedTransform; }
    void DisplayParts(const MultiRewardDefinition& definition, Engine::StageObject& parent, const RewardDisplayPresets& displays,
                      float totalWeight) const;

    Engine::Ref<Engine::StageObject> _customMainTransform, _customWeightedTransform;
    Engine::Ref<StateControls::AToggleableBehaviour> _weightedContainerToggle;
    bool _useNestedWeights = false;  // if true, the shown chance of each part is multiplied by the chance of the whole list
    Engine::Ref<Engine::StageObject> _weightedDivider;
};

class RewardDefinitionDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayController>& type);

    void SetRewardDefinition(const RewardDefinition& definition);
    void Hide() { CleanDisplay(); }
    void CleanDisplay() { ARewardDisplay::Clean(_parentTransform.Get()); }

private:
    Engine::Ref<AvailableRewardDisplays> _availableDisplays;
    Engine::Ref<Engine::StageObject> _parentTransform;
};

// Shows one reward definition at a time. Uses a display that designers have placed in the scene, and creates no others.
class SingleRDDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SingleRDDisplayController>& type);
    void SetRewardDefinition(const RewardDefinition& definition);
    void Hide();

private:
    Engine::Ref<ABaseRewardDefinitionDisplay> _rewardDefinitionDisplay;
};

}  // namespace Orvo::Rewards
