/*
 * Scales the shown amount of a reward by a factor that is set in data, while the reward itself
 * passes through ModifyReward untouched.
 */
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"

namespace Orvo::UniversalOffers {

// Multiplies only the displayed amount, not the granted one. For rewards that are multiplied elsewhere.
class FakeRewardMultiplierModifier : public Rewards::ARewardModifier {
public:
    static void Describe(Engine::TypeBuilder<FakeRewardMultiplierModifier>& type) {
        type.Field<&FakeRewardMultiplierModifier::_multiplier>().Between(0, 1000000);
        type.Saved("Mult", &FakeRewardMultiplierModifier::_multiplier);
    }
    std::string ToString() const override { return "Fake Multiplier"; }
    void ModifyReward(const Rewards::Reward&, const Rewards::IRewardGeneratorContext*) const override {}
    bool TryModifyDisplayValue(double& value, const Rewards::IRewardGeneratorContext*) const override {
        // Cuts toward zero, so a multiplier of 1.5 turns a value of 5 into 7, not 7.5 or 8.
        value = std::trunc(_multiplier * value);
        return false;
    }

private:
    double _multiplier = 1;
};

}  // namespace Orvo::UniversalOffers
