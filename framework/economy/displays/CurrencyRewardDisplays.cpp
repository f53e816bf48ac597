/*
 * Turns currency rewards, presets and reward definitions into calls on the currency displays that
 * do the actual drawing. Each path casts the general input to a currency type, picks the amount or
 * the range to show, and hands it to displays wired up through Describe. The list controller also
 * keeps a cursor over its slots, which is reset for each reward and moves on with each currency
 * shown. The display preset at the end decides beforehand which definitions may be shown,
 * depending on their currency.
 */
#include "framework/economy/displays/CurrencyRewardDisplays.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/ui/window/VisualInfoBubbles.h"

namespace Orvo::Rewards {

// Any other kind of reward leaves the display untouched. Both displays are optional and are filled
// independently, so an object can show just the icon, just the amount, or both.
void CurrencyRewardInstanceDisplay::DisplayRewardInstance(const Reward& reward) {
    auto* currency = Engine::As<ACurrencyRewardInstance>(reward.get());
    if (!currency) return;
    if (_currencyDefinitionDisplay) _currencyDefinitionDisplay->SetCurrencyDefinition(currency->CurrencyDefinition());
    if (_currencyDisplay) _currencyDisplay->SetAmount(currency->CurrencyAmount());
    // The bubble goes on this object itself. A reward without a currency definition has no visuals
    // to read, so the bubble then stays as it was.
    if (auto* definition = currency->CurrencyDefinition()) InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), {&definition->Visuals()});
}

void CurrencyRewardInstanceDisplay::Describe(Engine::TypeBuilder<CurrencyRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&CurrencyRewardInstanceDisplay::_currencyDefinitionDisplay>();
    type.Field<&CurrencyRewardInstanceDisplay::_currencyDisplay>().FormerName("currencyValueDisplay");
}

// Shows several currencies in slots that are placed by designers. The slots are filled in the order of the rewards.
class CurrencyRIDisplayController : public AListRewardInstanceDisplayController {
public:
    // A place for one currency. All its displays show the same amount.
    struct Slot {
        static void Describe(Engine::TypeBuilder<Slot>& type) { type.Fields<&Slot::RootTransform, &Slot::Displays, &Slot::VisibilityToggle>(); }
        // Empty entries in Displays are skipped.
        void SetCurrencyAmount(const Currencies::CurrencyAmount& amount) const {
            for (const auto& display : Displays) {
                if (display) display->SetAmount(amount);
            }
        }

        Engine::Ref<Engine::StageObject> RootTransform;
        std::vector<Engine::Ref<Currencies::CurrencyDisplay>> Displays;
        Engine::Ref<StateControls::AToggleableBehaviour> VisibilityToggle;
    };
    static void Describe(Engine::TypeBuilder<CurrencyRIDisplayController>& type) { type.Field<&CurrencyRIDisplayController::_rewardDisplays>(); }

    // Relies on the base class passing the currencies to TryDisplayReward during the call.
    // Afterwards _currencyDisplayIndex is both the number of slots used and the index of the first
    // unused one.
    void SetRewardInstance(const Reward& reward) override {
        // Hide deactivates this object, so it has to be activated again for the next reward.
        GetObject().SetActive(true);
        // Must come before the base call. Without the reset, a second reward would go on after the
        // slots of the first and soon find none free.
        _currencyDisplayIndex = 0;
        AListRewardInstanceDisplayController::SetRewardInstance(reward);
        // With five slots and two currencies the index is 2, so slots 2, 3 and 4 are switched off.
        // If all slots are used, nothing is left to drop to and the loop doesn't run.
        for (const Slot& unused : _rewardDisplays | std::views::drop(_currencyDisplayIndex)) {
            if (unused.VisibilityToggle) unused.VisibilityToggle->SetState(false);
        }
    }
    // Shows the amount in the next free slot. Returns false if all slots are used.
    bool DisplayCurrencyReward(const Currencies::CurrencyAmount& amount) {
        // Checked before anything changes, so a refused amount leaves the slots and the index as
        // they are.
        if (_currencyDisplayIndex >= _rewardDisplays.size()) return false;
        const Slot& slot = _rewardDisplays[_currencyDisplayIndex++];
        slot.SetCurrencyAmount(amount);
        if (slot.VisibilityToggle) slot.VisibilityToggle->SetState(true);
        // Puts used slots last in their parent, in the order in which they are filled. If A, B and
        // C share a parent and two currencies are shown, the children end up as C, A, B.
        if (slot.RootTransform) slot.RootTransform->SetAsLastSibling();
        return true;
    }
    void Hide() override { GetObject().SetActive(false); }
    // Nothing to clean, because SetRewardInstance starts again at slot 0 and switches off the
    // slots it doesn't reach.
    void CleanDisplay() override {}

protected:
    // Currencies go to the slots and everything else to the base class. A currency that finds no
    // free slot returns false and isn't offered to the base class.
    bool TryDisplayReward(const Reward& reward) override {
        auto* currency = Engine::As<ACurrencyRewardInstance>(reward.get());
        if (!currency) return AListRewardInstanceDisplayController::TryDisplayReward(reward);
        return DisplayCurrencyReward(currency->CurrencyAmount());
    }

private:
    std::vector<Slot> _rewardDisplays;
    std::size_t _currencyDisplayIndex = 0;  // the next free slot
};

// ShownAmount gets the generator context, so the number on display can differ from the one stored
// in the preset. For a range, both ends are converted separately.
void CurrencyRewardPresetDisplay::DisplayReward(const std::shared_ptr<ARewardPreset>& preset, const GeneratorContext* context) {
    if (auto* fixed = Engine::As<CurrencyRewardPreset>(preset.get())) {
        if (_currencyDisplay) _currencyDisplay->SetCurrencyDefinition(fixed->Currency());
        _valueDisplay.UpdateDisplay(fixed->ShownAmount(fixed->Amount(), context));
    } else if (auto* range = Engine::As<RangeCurrencyRewardPreset>(preset.get())) {
        if (_currencyDisplay) _currencyDisplay->SetCurrencyDefinition(range->Currency());
        _valueDisplay.UpdateDisplay(range->ShownAmount(range->MinAmount(), context), range->ShownAmount(range->MaxAmount(), context));
    }
    // Reading the currency back from the display lets both kinds of preset share this step.
    // Without a _currencyDisplay the bubble isn't set, even if the preset has a currency.
    auto* currency = _currencyDisplay ? _currencyDisplay->CurrencyDefinition() : nullptr;
    if (currency) InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), {&currency->Visuals()});
}

void CurrencyRewardPresetDisplay::Describe(Engine::TypeBuilder<CurrencyRewardPresetDisplay>& type) {
    type.Base<ABaseRewardPresetDisplay>();
    type.Fields<&CurrencyRewardPresetDisplay::_currencyDisplay, &CurrencyRewardPresetDisplay::_valueDisplay,
                &CurrencyRewardPresetDisplay::_onlyRanges>();
}

// The base class is called in every case, also after DisplayAmount has given up with an error, so
// what it shows for the definition and totalWeight doesn't depend on the currency displays.
void CurrencyRewardDefinitionDisplay::DisplayRewardDefinition(const RewardDefinition& definition, float totalWeight) {
    if (auto* currency = Engine::As<ACurrencyRewardDefinition>(definition.get())) DisplayAmount(*currency);
    RandomRewardDefinitionDisplay::DisplayRewardDefinition(definition, totalWeight);
}

// _currencyDisplay is required: without it an error is logged and no amount is shown at all.
// _currencyValueDisplay is an optional second place for the same amount.
void CurrencyRewardDefinitionDisplay::DisplayAmount(const ACurrencyRewardDefinition& definition) {
    if (!_currencyDisplay) {
        return Debug::LogError(fmt::format("{}CurrencyDisplay is null (from preset '{}')", Core::Log::I(this), Preset() ? Preset()->Name() : ""));
    }
    if (_currencyValueDisplay) _currencyValueDisplay->SetAmount(definition.CompareCurrencyAmount());
    _currencyDisplay->SetAmount(definition.CompareCurrencyAmount());
    // Random definitions show both bounds, so a minimum of 10 and a maximum of 20 are passed as
    // the pair 10, 20. Whole and fractional ranges are separate types and need a cast each. Other
    // definitions pass one exact value.
    if (auto* range = Engine::As<const RandomCurrencyIntRewardDefinition>(&definition)) {
        _randomAmountDisplay.UpdateDisplay(range->GetMin(), range->GetMax());
    } else if (auto* exact = Engine::As<const RandomCurrencyDoubleRewardDefinition>(&definition)) {
        _randomAmountDisplay.UpdateDisplay(exact->GetMin(), exact->GetMax());
    } else {
        _randomAmountDisplay.UpdateDisplay(definition.CompareCurrencyAmount().ExactValue());
    }
}

void CurrencyRewardDefinitionDisplay::Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplay>& type) {
    type.Base<RandomRewardDefinitionDisplay>();
    type.Field<&CurrencyRewardDefinitionDisplay::_currencyDisplay>().FormerName("currencyDefinitionDisplay");
    type.Field<&CurrencyRewardDefinitionDisplay::_currencyValueDisplay>();
    type.Field<&CurrencyRewardDefinitionDisplay::_randomAmountDisplay>().FormerName("display");
}

// Restricts the display to the listed currencies (Whitelist), or to all currencies that aren't listed (Blacklist).
class CurrencyRewardDefinitionDisplayPreset : public RewardDisplayPreset {
public:
    enum class CurrencyFilterMode { NoFilter = 0, Whitelist = 1, Blacklist = 2 };
    static void Describe(Engine::TypeBuilder<CurrencyRewardDefinitionDisplayPreset>& type) {
        type.Base<RewardDisplayPreset>();
        type.Fields<&CurrencyRewardDefinitionDisplayPreset::_filterMode, &CurrencyRewardDefinitionDisplayPreset::_currencies>();
    }
    // A definition passes the filter if being listed matches what the mode asks for. A listed
    // currency gives true == true with Whitelist and true == false with Blacklist. Rewards that
    // aren't currencies count as not listed, so Whitelist rejects them and Blacklist lets them
    // through. An empty Whitelist therefore rejects everything. The base class can still refuse
    // what passes here.
    bool CanDisplayRewardDefinition(const ARewardDefinition& definition) const override {
        auto* currency = Engine::As<const ACurrencyRewardDefinition>(&definition);
        bool isListed = currency && std::ranges::find(_currencies, currency->CurrencyDefinition()) != _currencies.end();
        bool passes = _filterMode == CurrencyFilterMode::NoFilter || isListed == (_filterMode == CurrencyFilterMode::Whitelist);
        return passes && RewardDisplayPreset::CanDisplayRewardDefinition(definition);
    }

private:
    CurrencyFilterMode _filterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> _currencies;
};

// Shows the probability of a reward whose currency is drawn at random. Shows no currency, because it isn't drawn yet.
class RandomMultiCurrencyRewDefDisplay : public RandomRewardDefinitionDisplay {
public:
    bool CanDisplay(const ARewardDefinition& definition) const override { return Engine::Is<const RandomMultiCurrencyRewardDefinition>(&definition); }
};

// The class is defined in this file and has neither fields nor a Describe of its own, so this
// object is the one place here that mentions it.
static const Engine::Described<RandomMultiCurrencyRewDefDisplay> described;

}  // namespace Orvo::Rewards
