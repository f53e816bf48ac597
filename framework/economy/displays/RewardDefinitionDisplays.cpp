/*
 * Builds the preview of a reward definition: its amounts and chances, with lists opened up into
 * their parts. A controller either fills one fixed display or calls the static
 * DisplayRewardDefinition, which picks a preset, gets its display and, for lists, is called again
 * for each part through DisplayParts. SetRewardDefinition on a display runs the virtual
 * DisplayRewardDefinition and then sends OnDisplayChanged. The probability components listen to
 * that event on the same object and read the chance back from the display, so the chance must be
 * stored before the event is sent.
 */
#include "framework/economy/displays/RewardDefinitionDisplays.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/core/text/Log.h"
#include "framework/ui/view/OptionalWidgets.h"

namespace Orvo::Rewards {

using Engine::StageObject;
using View::SetToggle;

namespace {

// Formats a percentage with at most two decimals and without trailing zeros.
std::string PercentText(float percent) { return Utils::FormatHelper::FormatPercent(std::round(percent * 100) / 100); }

}  // namespace

void MinMaxDisplay::UpdateDisplay(double min, double max) {
    if (min == max) return UpdateDisplay(min);
    // Needed because an earlier amount of 1 may have hidden the display.
    SetVisibility(true);
    SetToggle(_exactAmountToggle, false);
    ShowRange(min, max);
}

void MinMaxDisplay::UpdateDisplay(double value) {
    // Only an exact 1 can be hidden. A range such as 1 to 3 stays in the other overload, which
    // turns the display on.
    bool isHidden = value == 1 && _hideWhenAmountIsOne;
    SetVisibility(!isHidden);
    if (isHidden) return;
    SetToggle(_exactAmountToggle, true);
    // Without a text for exact amounts, the range texts show the value as both minimum and
    // maximum.
    if (_exactAmountText) Show(_exactAmountText.Get(), _exactAmountFormat, value, value);
    else ShowRange(value, value);
}

void MinMaxDisplay::SetVisibility(bool visible) { SetToggle(_displayToggle, visible); }

void MinMaxDisplay::ShowRange(double first, double second) const {
    // Both formats receive both numbers, so one text can show the whole range: {0}-{1} gives 5-10.
    Show(_firstText.Get(), _firstFormat, first, second);
    Show(_secondText.Get(), _secondFormat, first, second);
}

void MinMaxDisplay::Show(Engine::Text* text, const std::string& format, double first, double second) const {
    if (!text) return;
    text->GetObject().SetActive(true);
    // The format is parsed at run time, and fmt throws if it is malformed. The numbers are already
    // strings here, so a numeric specification such as {0:.2f} throws too.
    text->SetText(fmt::format(fmt::runtime(format), ToText(first), ToText(second), _term2.GetSafeLocalizedString(""),
                              _term3.GetSafeLocalizedString(""), _term4.GetSafeLocalizedString("")));
}

std::string MinMaxDisplay::ToText(double value) const {
    // A number formatter takes precedence, and _useThousandsSeparator then has no effect.
    return _numberFormatter ? _numberFormatter->FormatValue(value) : Utils::FormatHelper::FormatLargeNumber(value, 0, _useThousandsSeparator);
}

void MinMaxDisplay::Describe(Engine::TypeBuilder<MinMaxDisplay>& type) {
    using Self = MinMaxDisplay;
    type.Fields<&Self::_firstText, &Self::_secondText, &Self::_exactAmountText, &Self::_numberFormatter, &Self::_useThousandsSeparator,
                &Self::_hideWhenAmountIsOne>();
    type.Field<&Self::_exactAmountFormat>().Placeholders({"0", "1", "2", "3", "4"});
    type.Field<&Self::_secondFormat>().Placeholders({"0", "1", "2", "3", "4"});
    type.Field<&Self::_firstFormat>().Placeholders({"0", "1", "2", "3", "4"});
    type.Field<&Self::_displayToggle>().FormerName("useMinMaxToggle");
    type.Fields<&Self::_exactAmountToggle, &Self::_term2, &Self::_term3, &Self::_term4>();
}

// Sends the event after the derived class has finished, so listeners read complete values. A
// RandomRewardDefinitionDisplay also sends it earlier, from SetNormalizedProbability, so listeners
// must cope with two calls for one definition.
void ABaseRewardDefinitionDisplay::SetRewardDefinition(const RewardDefinition& definition, float totalWeight) {
    DisplayRewardDefinition(definition, totalWeight);
    OnDisplayChanged.Dispatch(*this);
}

// Passes a new chance to listeners only. The display's own text and toggle are updated in
// DisplayRewardDefinition.
void RandomRewardDefinitionDisplay::SetNormalizedProbability(float probability) {
    _normalizedProbability = probability;
    OnDisplayChanged.Dispatch(*this);
}

void RandomRewardDefinitionDisplay::DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) {
    auto* random = Engine::As<ARandomRewardDefinition>(definition.get());
    if (!random) return;
    // Has to be set before SetNormalizedProbability, whose event makes ProbabilityToggleDisplay
    // read it.
    IsRandomTurnedOff = random->RandomMode == RandomMode::WithoutRandom;
    float probability = 1;
    // Brings the modes to one scale: a percentage of 25, a chance of 0.25 and a weight of 1 in a
    // total of 4 all give 0.25. Without chance it stays 1. A total of 0 gives 0 instead of a
    // division by zero.
    if (random->RandomMode == RandomMode::PercentChance) probability = random->Probability / 100;
    else if (random->RandomMode == RandomMode::ZeroToOneChance) probability = random->Probability;
    else if (random->RandomMode == RandomMode::WeightedChance) probability = totalWeight > 0 ? random->Probability / totalWeight : 0;
    SetNormalizedProbability(probability);
    SetToggle(_probabilityToggle, !IsRandomTurnedOff);
    if (_probabilityText) _probabilityText->SetText(IsRandomTurnedOff ? "" : PercentText(probability * 100));
}

void RandomRewardDefinitionDisplay::Describe(Engine::TypeBuilder<RandomRewardDefinitionDisplay>& type) {
    type.Base<ABaseRewardDefinitionDisplay>();
    type.Fields<&RandomRewardDefinitionDisplay::_probabilityText, &RandomRewardDefinitionDisplay::_probabilityToggle>();
}

void RandomAmountRewardDefinitionDisplay::DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) {
    RandomRewardDefinitionDisplay::DisplayRewardDefinition(definition, totalWeight);
    auto* amount = Engine::As<ARandomAmountRewardDefinition>(definition.get());
    if (!amount) return;
    // In mode One, Min and Max are ignored, and the amount is hidden if _hideWhenAmountIsOne is
    // set.
    if (amount->RandomAmountMode == RandomAmountMode::One) _display.UpdateDisplay(1);
    else _display.UpdateDisplay(amount->Min, amount->Max);
}

void RandomAmountRewardDefinitionDisplay::Describe(Engine::TypeBuilder<RandomAmountRewardDefinitionDisplay>& type) {
    type.Base<RandomRewardDefinitionDisplay>();
    type.Field<&RandomAmountRewardDefinitionDisplay::_display>();
}

bool MultiRewardDefinitionDisplay::DisplayRewardDefinition(const RewardDefinition& definition, StageObject& container,
                                                           const RewardDisplayPresets& displays, float totalWeight) {
    if (!definition) return false;
    // The first matching preset wins, so specific presets must come before general ones.
    auto preset = std::ranges::find_if(displays, [&](const auto& preset) { return preset && preset->CanDisplayRewardDefinition(*definition); });
    if (preset == displays.end()) {
        Debug::LogWarning(fmt::format("[MultiRewardDefinitionDisplay] RewardDefinitionDisplay not found in AvailableDisplays for '{}'",
                                      Engine::Type::NameOf(*definition)));
        return false;
    }
    RewardDisplayPresets nested = (*preset)->GetDisplayPresetsForNestedDisplays(displays);
    auto* multiReward = Engine::As<MultiRewardDefinition>(definition.get());
    // Reads the layout from the prefab, before a display is requested, to find out whether a list
    // needs one of its own. It is null if the preset shows the list with another kind of display,
    // and then the parts aren't opened up.
    auto* layout = multiReward ? Engine::As<MultiRewardDefinitionDisplay>((*preset)->DisplayInPrefab()) : nullptr;
    // A list without containers gets no display: its parts go straight into the caller's
    // container, and the amount and chance of the list itself aren't shown. DisplayParts runs on
    // the prefab here, so it must not change its own object.
    if (layout && !layout->HasContainer()) {
        layout->DisplayParts(*multiReward, container, nested, totalWeight);
        return true;
    }
    auto* display = Engine::As<ABaseRewardDefinitionDisplay>((*preset)->GetDisplay(&container));
    display->SetRewardDefinition(definition, totalWeight);
    // Called on the display in the container and not on the prefab, because the parts belong in
    // that display's own containers.
    if (layout) Engine::As<MultiRewardDefinitionDisplay>(display)->DisplayParts(*multiReward, container, nested, totalWeight);
    return true;
}

// Shows the unweighted parts at once but only collects the weighted ones, because their chances
// need the sum of all weights. Weights of 1 and 3 give a total of 4, so 25% and 75%.
void MultiRewardDefinitionDisplay::DisplayParts(const MultiRewardDefinition& definition, StageObject& parent, const RewardDisplayPresets& displays,
                                                float totalWeight) const {
    StageObject& main = _customMainTransform ? *_customMainTransform : parent;
    StageObject& competing = _customWeightedTransform ? *_customWeightedTransform : parent;
    RewardDefinitionList weighted;
    float total = 0;
    for (const RewardDefinition& part : definition.RewardDefinitions) {
        auto* random = Engine::As<ARandomRewardDefinition>(part.get());
        if (!random || random->RandomMode != RandomMode::WeightedChance) {
            DisplayRewardDefinition(part, main, displays, 0);
        } else if (random->HasWeight()) {
            // A weighted part for which HasWeight is false is left out and doesn't count towards
            // the total.
            weighted.push_back(part);
            total += random->Probability;
        }
    }
    // Without containers this object may be the prefab, whose toggle must stay untouched.
    if (HasContainer()) SetToggle(_weightedContainerToggle, !weighted.empty());
    // Scales the total so that dividing a part's weight by it gives the part's chance times the
    // chance of the list. If the list has weight 1 of 4 and its parts weigh 1 and 3, the total of
    // 4 becomes 4 * 4 / 1 = 16. The second part then shows 3/16, which is 3/4 * 1/4.
    if (_useNestedWeights && definition.HasWeight()) total *= totalWeight / definition.Probability;
    for (std::size_t i = 0; i < weighted.size(); ++i) {
        if (i > 0 && _weightedDivider) Engine::Instantiate(*_weightedDivider, &competing);
        DisplayRewardDefinition(weighted[i], competing, displays, total);
    }
}

// Empties the containers first, so that the next list shown by this object doesn't appear beside
// the old parts.
void MultiRewardDefinitionDisplay::ReleaseToPool() {
    Clean(_customMainTransform.Get());
    Clean(_customWeightedTransform.Get());
    RandomAmountRewardDefinitionDisplay::ReleaseToPool();
}

void MultiRewardDefinitionDisplay::Describe(Engine::TypeBuilder<MultiRewardDefinitionDisplay>& type) {
    using Self = MultiRewardDefinitionDisplay;
    type.Base<RandomAmountRewardDefinitionDisplay>();
    type.Fields<&Self::_customMainTransform, &Self::_customWeightedTransform, &Self::_weightedContainerToggle, &Self::_useNestedWeights,
                &Self::_weightedDivider>();
}

// Adds displays without removing earlier ones, so callers run CleanDisplay first. The total weight
// is 0 because the definition isn't part of a surrounding draw.
void RewardDefinitionDisplayController::SetRewardDefinition(const RewardDefinition& definition) {
    if (!_parentTransform || !_availableDisplays) return;
    MultiRewardDefinitionDisplay::DisplayRewardDefinition(definition, *_parentTransform, _availableDisplays->Displays, 0);
}

void RewardDefinitionDisplayController::Describe(Engine::TypeBuilder<RewardDefinitionDisplayController>& type) {
    type.Field<&RewardDefinitionDisplayController::_availableDisplays>().Needed();
    type.Field<&RewardDefinitionDisplayController::_parentTransform>().Needed();
}

void SingleRDDisplayController::SetRewardDefinition(const RewardDefinition& definition) {
    if (!_rewardDefinitionDisplay) return Debug::LogError(Core::Log::I(this) + "RewardDefinitionDisplay is null");
    // No preset lookup has matched this display to the definition, so the type is checked here. On
    // failure the display keeps its previous content and visibility.
    if (!definition || !_rewardDefinitionDisplay->CanDisplay(*definition)) {
        return Debug::LogError(fmt::format("{}RewardDefinitionDisplay '{}' cannot display reward '{}'", Core::Log::I(this),
                                           Engine::Type::NameOf(*_rewardDefinitionDisplay), definition ? Engine::Type::NameOf(*definition) : "null"));
    }
    // Filled before it is activated, so that components which read the display when they are shown
    // find the new definition.
    _rewardDefinitionDisplay->SetRewardDefinition(definition);
    _rewardDefinitionDisplay->GetObject().SetActive(true);
}

void SingleRDDisplayController::Hide() {
    if (_rewardDefinitionDisplay) _rewardDefinitionDisplay->GetObject().SetActive(false);
}

void SingleRDDisplayController::Describe(Engine::TypeBuilder<SingleRDDisplayController>& type) {
    type.Field<&SingleRDDisplayController::_rewardDefinitionDisplay>().Needed();
}

// The base of components that show a chance, for example as a number or as a word. The chance is read from the RandomRewardDefinitionDisplay on the
// same object.
class AProbabilityDisplay : public View::AViewBehaviour {
protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        auto* display = GetComponent<RandomRewardDefinitionDisplay>();
        if (!display) return;
        ListenWhileShown(display->OnDisplayChanged, {this, &AProbabilityDisplay::OnDisplayChanged});
        // Events sent before this component was shown were missed, so the current state is read
        // once here.
        UpdateDisplay(*display);
    }
    virtual void UpdateDisplay(const RandomRewardDefinitionDisplay& display) = 0;

private:
    void OnDisplayChanged(ARewardDisplay& display) {
        if (auto* random = Engine::As<RandomRewardDefinitionDisplay>(&display)) UpdateDisplay(*random);
    }
};

class ProbabilityNumericDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityNumericDisplay>& type) {
        type.Base<AProbabilityDisplay>();
        type.Field<&ProbabilityNumericDisplay::_probabilityText>();
    }
    // A reward without chance has a probability of 1 and shows as 100% here, whereas the text of
    // RandomRewardDefinitionDisplay is left empty.
    void SetNormalizedProbability(float probability) {
        if (_probabilityText) _probabilityText->SetText(PercentText(probability * 100));
    }

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& display) override { SetNormalizedProbability(display.NormalizedProbability()); }

private:
    Engine::Ref<Engine::Text> _probabilityText;
};

// Turns its toggle on if the reward depends on chance.
class ProbabilityToggleDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityToggleDisplay>& type) {
        type.Base<AProbabilityDisplay>();
        type.Field<&ProbabilityToggleDisplay::_probabilityToggle>();
    }

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& display) override { SetToggle(_probabilityToggle, !display.IsRandomTurnedOff); }

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _probabilityToggle;
};

// Maps probabilities to localized terms such as "rare". The first interval whose upper bound isn't below the probability is used.
class ProbabilityIntervalTranslator : public Core::EnhancedDataSheet {
public:
    struct ProbabilityInterval {
        static void Describe(Engine::TypeBuilder<ProbabilityInterval>& type) {
            type.Fields<&ProbabilityInterval::ProbabilityCeil, &ProbabilityInterval::LocalizationTerm>();
        }
        float ProbabilityCeil = 1;
        Localization::EngineLocalizedString LocalizationTerm;
    };
    static void Describe(Engine::TypeBuilder<ProbabilityIntervalTranslator>& type) {
        type.Fields<&ProbabilityIntervalTranslator::_defaultTerm, &ProbabilityIntervalTranslator::_probabilityIntervals>();
    }

    // The intervals must be sorted by rising ProbabilityCeil, because the search stops at the
    // first match. With bounds of 0.1, 0.5 and 1, a chance of 0.1 gets the first term and 0.3 the
    // second. A chance above the last bound gets _defaultTerm. The result refers to a field of
    // this sheet and is valid only as long as that field exists.
    const Localization::EngineLocalizedString& GetTermForProbability(float normalizedProbability) const {
        auto interval =
            std::ranges::find_if(_probabilityIntervals, [&](const auto& interval) { return interval.ProbabilityCeil >= normalizedProbability; });
        return interval == _probabilityIntervals.end() ? _defaultTerm : interval->LocalizationTerm;
    }
    std::string GetTranslationForProbability(float normalizedProbability) const {
        return GetTermForProbability(normalizedProbability).GetSafeLocalizedString();
    }

private:
    Localization::EngineLocalizedString _defaultTerm;
    // Starts with one interval up to 1, which covers the whole range of chances, so _defaultTerm
    // isn't used until the intervals are changed.
    std::vector<ProbabilityInterval> _probabilityIntervals{{}};
};

class ProbabilityVerbalDisplay : public AProbabilityDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProbabilityVerbalDisplay>& type) {
        type.Base<AProbabilityDisplay>();
        type.Fields<&ProbabilityVerbalDisplay::_localizedProbability, &ProbabilityVerbalDisplay::_probabilityTranslator>();
    }
    // Without a translator the previous term stays in place.
    void SetNormalizedProbability(float probability) {
        if (_localizedProbability && _probabilityTranslator)
            _localizedProbability->SetTerm(_probabilityTranslator->GetTermForProbability(probability));
    }

protected:
    void UpdateDisplay(const RandomRewardDefinitionDisplay& display) override { SetNormalizedProbability(display.NormalizedProbability()); }

private:
    Engine::Ref<Localization::LocalizeStringEvent> _localizedProbability;
    Engine::Ref<ProbabilityIntervalTranslator> _probabilityTranslator;
};

}  // namespace Orvo::Rewards
