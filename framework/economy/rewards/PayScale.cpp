#include "framework/economy/rewards/PayScale.h"

#include <cmath>

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"

namespace Orvo::Rewards {

using Currencies::CurrencyAmount;

int PayScale::Night() {
    if (_nightOverride > 0) return _nightOverride;
    auto* provider = Core::AGame::Service<IRewardGeneratorContextProvider>();
    auto* tierContext = provider ? Engine::As<const TieredBundleGeneratorContext>(provider->GetContext()) : nullptr;
    return tierContext ? std::max(tierContext->Tier, 1) : 1;
}

CurrencyAmount PayScale::PayOfNight() {
    CurrencyAmount sum;
    if (!HasInstance()) return sum;
    for (const auto& part : Instance()->_wonNight) {
        if (!part) continue;
        CurrencyAmount pay = part->GetPrice(Night() - 1);
        sum = sum.IsDefined() ? sum.Add(pay) : pay;
    }
    return sum;
}

// Returns the step to which `value` is rounded, so that players see simple numbers: 1 up to 20, 5 up to 1,000, 50 up to 10,000 and so on.
static double StepAt(double value) {
    if (value < 20) return 1;
    return value < 1000 ? 5 : 5 * std::pow(10, std::floor(std::log10(value)) - 2);
}

static CurrencyAmount Rounded(double nights, bool isUp) {
    CurrencyAmount night = PayScale::PayOfNight();
    if (!(nights > 0)) return night.CopyWithValue(0);
    double exact = night.ExactValue() * nights, step = StepAt(exact);
    constexpr double tolerance = 1e-6;  // the part of a step that is ignored as a rounding error, so that 15.0000001 isn't rounded up to 16
    double steps = isUp ? std::ceil(exact / step - tolerance) : std::floor(exact / step + tolerance);
    return night.CopyWithValue(std::max(steps * step, 1.0));
}

CurrencyAmount PayScale::RewardFor(double nights) { return Rounded(nights, true); }
CurrencyAmount PayScale::PriceFor(double nights) { return Rounded(nights, false); }

void PayScale::Describe(Engine::TypeBuilder<PayScale>& type) { type.Field<&PayScale::_wonNight>(); }

}  // namespace Orvo::Rewards
