#pragma once

#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

enum class UsesDisplayMode { Remaining = 0, RemainingAndTotal = 1, TotalAndRemaining = 2 };

// An additional counter of the current offer, such as "3 left" or "3/5 today".
struct OfferCounterPreset {
    static void Describe(Engine::TypeBuilder<OfferCounterPreset>& type);
    void SetUses(const OfferUses& uses) const;

    View::TextRef Text;
    bool ShowTotal = false;
    std::string Prefix, Suffix;
};

// Shows how often a periodic offer can still be bought, and when the next period begins.
class PeriodicOfferController : public OfferController {
public:
    static void Describe(Engine::TypeBuilder<PeriodicOfferController>& type);

protected:
    void RefreshOffer() override;

private:
    std::string UsesText(const OfferUses& uses) const;

    Engine::Ref<Timer::SimpleTimerView> _timerView;
    bool _showVariantUses = false;  // shows the uses of the current variant only
    UsesDisplayMode _usesDisplayMode = UsesDisplayMode::RemainingAndTotal;
    std::string _divider = "/";
    View::TextRef _usesText;
    std::vector<OfferCounterPreset> _counters;
};

}  // namespace Orvo::UniversalOffers
