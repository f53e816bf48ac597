/*
 * Fills the texts and the timer of an offer view with the state of a periodic offer. On each
 * refresh, the controller asks the selector for its current variant, takes the uses as a pair of
 * remaining count and limit, and hands them to the main text and to the additional counters. A
 * limit of 0 stands for no limit: the main text then stays empty, while the counters show a full
 * count instead.
 */
#include "engine/types/Type.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/PeriodicOfferSelector.h"

namespace Orvo::UniversalOffers {

enum class UsesDisplayMode { Remaining = 0, RemainingAndTotal = 1, TotalAndRemaining = 2 };

// An additional counter of the current offer, such as "3 left" or "3/5 today".
struct OfferCounterPreset {
    static void Describe(Engine::TypeBuilder<OfferCounterPreset>& type) {
        type.Fields<&OfferCounterPreset::Text, &OfferCounterPreset::ShowTotal, &OfferCounterPreset::Prefix, &OfferCounterPreset::Suffix>();
    }
    void SetUses(const OfferUses& uses) const {
        // The slash is fixed here, unlike in the main text, which uses _divider. "Only ", 2 uses
        // and " left" give "Only 2 left".
        std::string total = ShowTotal ? fmt::format("/{}", uses.Limit) : "";
        View::SetText(Text, fmt::format("{}{}{}{}", Prefix, uses.Remaining, total, Suffix));
    }

    View::TextRef Text;
    bool ShowTotal = false;
    std::string Prefix, Suffix;
};

// Shows how often a periodic offer can still be bought, and when the next period begins.
class PeriodicOfferController : public OfferController {
public:
    static void Describe(Engine::TypeBuilder<PeriodicOfferController>& type) {
        using Self = PeriodicOfferController;
        type.Base<OfferController>();
        type.Fields<&Self::_timerView, &Self::_showVariantUses, &Self::_usesDisplayMode, &Self::_divider, &Self::_usesText, &Self::_counters>();
    }

protected:
    void RefreshOffer() override {
        OfferController::RefreshOffer();
        auto* selector = Engine::As<PeriodicOfferSelectorDefinitionProvider>(Choose());
        // A periodic definition without a chosen selector passes this check, so that the code
        // below overwrites the old timer and texts.
        if (!selector && !Engine::Is<PeriodicOfferSelectorDefinitionProvider>(OfferDefinition())) return;
        PeriodicOfferVariant* current = selector ? selector->TryGetCurrentVariant() : nullptr;
        OfferUses currentUses = current ? current->VariantUses() : OfferUses();
        if (_timerView) _timerView->SetTimerID(selector ? selector->ExpirationTimerID() : "");
        // Must run before the limit is replaced below, because UsesText recognizes an endless
        // variant by its limit of 0.
        View::SetText(_usesText, UsesText(_showVariantUses || !selector ? currentUses : selector->TotalUses()));
        if (current && currentUses.Limit == 0)
            currentUses = {current->UsageCountLimit(), current->UsageCountLimit()};  // purchases don't use up an endless variant
        for (const OfferCounterPreset& counter : _counters) counter.SetUses(currentUses);
    }

private:
    std::string UsesText(const OfferUses& uses) const {
        if (uses.Limit == 0) return "";  // no limit
        // With 2 of 5 uses left and the divider "/", the cases give "2", "5/2" and, by default,
        // "2/5".
        switch (_usesDisplayMode) {
            case UsesDisplayMode::Remaining: return std::to_string(uses.Remaining);
            case UsesDisplayMode::TotalAndRemaining: return fmt::format("{}{}{}", uses.Limit, _divider, uses.Remaining);
            default: return fmt::format("{}{}{}", uses.Remaining, _divider, uses.Limit);
        }
    }

    Engine::Ref<Timer::SimpleTimerView> _timerView;
    bool _showVariantUses = false;  // if true, shows the uses of the current variant; otherwise, the sum for all variants
    UsesDisplayMode _usesDisplayMode = UsesDisplayMode::RemainingAndTotal;
    std::string _divider = "/";
    View::TextRef _usesText;
    std::vector<OfferCounterPreset> _counters;
};

}  // namespace Orvo::UniversalOffers
