#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/displays/RewardDisplays.h"

namespace Engine {
class Text;
}
namespace Orvo::Localization {
class ABaseNumberFormatterDefinition;
class LocalizeStringEvent;
}  // namespace Orvo::Localization

// What a reward may be, before anything is rolled.
namespace Orvo::Rewards {

// Shows an amount, or from where to where it may lie.
class MinMaxDisplay {
public:
    static void Describe(Engine::TypeBuilder<MinMaxDisplay>& type);

    void UpdateDisplay(double min, double max);
    void UpdateDisplay(double value);
    void SetVisibility(bool visible);

private:
    std::string ToText(double value) const;
    // {0} and {1} are the values, {2} to {4} the terms.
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
    // The weight is that of all who compete with it.
    void SetRewardDefinition(const RewardDefinition& definition, float totalWeight = 0);

protected:
    virtual void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) = 0;
};

// Shows the chance of a definition.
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
    bool CanDisplay(const ARewardDefinition& definition) const override {
        return Engine::Is<const ARandomAmountRewardDefinition>(&definition);
    }

protected:
    void DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) override;

private:
    MinMaxDisplay _display;
};

// Lays out the definitions of a list, those that compete apart from the others.
class MultiRewardDefinitionDisplay : public RandomAmountRewardDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinitionDisplay>& type);

    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const MultiRewardDefinition>(&definition); }
    void ReleaseToPool() override;

    // Adds displays for a definition and those in it. False when nothing can show it.
    static bool DisplayRewardDefinition(const RewardDefinition& definition, Engine::StageObject& container,
                                        const RewardDisplayPresets& displays, float totalWeight);

protected:
    using RandomAmountRewardDefinitionDisplay::DisplayRewardDefinition;

private:
    bool HasContainer() const { return _customMainTransform || _customWeightedTransform; }
    void DisplayParts(const MultiRewardDefinition& definition, Engine::StageObject& parent, const RewardDisplayPresets& displays,
                      float totalWeight) const;

    Engine::Ref<Engine::StageObject> _customMainTransform, _customWeightedTransform;
    Engine::Ref<StateControls::AToggleableBehaviour> _weightedContainerToggle;
    bool _useNestedWeights = false;  // the chances of the parts are those within the whole list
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

// Shows definitions in one display that designers have placed.
class SingleRDDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SingleRDDisplayController>& type);
    void SetRewardDefinition(const RewardDefinition& definition);
    void Hide();

private:
    Engine::Ref<ABaseRewardDefinitionDisplay> _rewardDefinitionDisplay;
};

// Stand beside a display of a definition and show its chance in their own way.
class AProbabilityDisplay : public View::AViewBehaviour {
protected:
    void OnShow() override;
    virtual void UpdateDisplay(const RandomRewardDefinitionDisplay& display) = 0;

private:
    void OnDisplayChanged(ARewardDisplay& display);
};

class ProbabilityNumericDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityNumericDisplay>& type);
    void SetNormalizedProbability(float probability);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& display) override { SetNormalizedProbability(display.NormalizedProbability()); }

private:
    Engine::Ref<Engine::Text> _probabilityText;
};

// On while there is any luck in it.
class ProbabilityToggleDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityToggleDisplay>& type);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& display) override;

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _probabilityToggle;
};

// Words for chances. The first interval that reaches up to the chance counts.
class ProbabilityIntervalTranslator : public Core::EnhancedDataSheet {
public:
    struct ProbabilityInterval {
        static void Describe(Engine::TypeBuilder<ProbabilityInterval>& type);
        float ProbabilityCeil = 1;
        Localization::EngineLocalizedString LocalizationTerm;
    };
    static void Describe(Engine::TypeBuilder<ProbabilityIntervalTranslator>& type);

    const Localization::EngineLocalizedString& GetTermForProbability(float normalizedProbability) const;
    std::string GetTranslationForProbability(float normalizedProbability) const {
        return GetTermForProbability(normalizedProbability).GetSafeLocalizedString();
    }

private:
    Localization::EngineLocalizedString _defaultTerm;
    std::vector<ProbabilityInterval> _probabilityIntervals{{}};
};

class ProbabilityVerbalDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityVerbalDisplay>& type);
    void SetNormalizedProbability(float probability);

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& display) override { SetNormalizedProbability(display.NormalizedProbability()); }

private:
    Engine::Ref<Localization::LocalizeStringEvent> _localizedProbability;
    Engine::Ref<ProbabilityIntervalTranslator> _probabilityTranslator;
};

}  // namespace Orvo::Rewards
