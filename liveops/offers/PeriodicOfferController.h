#pragma once

#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

enum class UsesDisplayMode { Remaining = 0, RemainingAndTotal = 1, TotalAndRemaining = 2 };

// A further counter of the offer that is sold now: "3 left", "3/5 today".
struct OfferCounterPreset {
    static void Describe(Engine::TypeBuilder<OfferCounterPreset>& type);
    void SetUses(const OfferUses& uses) const;

    View::TextRef Text;
    bool ShowTotal = false;
    std::string Prefix, Suffix;
};

// Shows beside an offer that comes again how often it can still be bought, and when it begins anew.
class PeriodicOfferController : public OfferController {
public:
    static void Describe(Engine::TypeBuilder<PeriodicOfferController>& type);

protected:
    void RefreshOffer() override;

private:
    std::string UsesText(const OfferUses& uses) const;

    Engine::Ref<Timer::SimpleTimerView> _timerView;
    bool _showVariantUses = false;  // those of the current step alone
    UsesDisplayMode _usesDisplayMode = UsesDisplayMode::RemainingAndTotal;
    std::string _divider = "/";
    View::TextRef _usesText;
    std::vector<OfferCounterPreset> _counters;
};

}  // namespace Orvo::UniversalOffers
