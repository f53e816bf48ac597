#pragma once

#include "framework/economy/rewards/RewardGenerators.h"

namespace Entities::PromoCodes {

// What the server says of a code. Any other number is a refusal too.
namespace ResponseCode {
constexpr int EMPTY_CODE = 0;
constexpr int SUCCESS = 1;
constexpr int INVALID_CODE = -100;
constexpr int ALREADY_CLAIMED = -101;
constexpr int CLAIM_LIMIT_REACHED = -102;
constexpr int EXPIRED_CODE = -104;
constexpr int NO_ANSWER = -1;  // never the server's: nobody heard what it said, if it was reached at all
}  // namespace ResponseCode

// Something that a code does for who redeems it.
class APromoCodeAction {
public:
    virtual ~APromoCodeAction() = default;
    // None where this version of the game can't give it.
    virtual Orvo::Rewards::Reward TryGetReward() const = 0;
};

class RewardPresetPromoCodeAction : public APromoCodeAction {
public:
    static void Describe(Engine::TypeBuilder<RewardPresetPromoCodeAction>& type);
    Orvo::Rewards::Reward TryGetReward() const override;

private:
    std::vector<Orvo::Rewards::GeneratorRecord> _rewardPresets;
};

class RewardPromoCodeAction : public APromoCodeAction {
public:
    static void Describe(Engine::TypeBuilder<RewardPromoCodeAction>& type);
    Orvo::Rewards::Reward TryGetReward() const override { return _rewardInstance ? _rewardInstance->GetCopy() : nullptr; }

private:
    Orvo::Rewards::Reward _rewardInstance;
};

// What the backend says of a code that is good.
class PromotionCodeDefinition {
public:
    static void Describe(Engine::TypeBuilder<PromotionCodeDefinition>& type);

    const std::string& Code() const { return _code; }
    // All that it gives at once; none when a part of it can't be given.
    Orvo::Rewards::Reward TryGetReward() const;

private:
    std::string _code;
    std::vector<std::shared_ptr<APromoCodeAction>> _actions;
};

}  // namespace Entities::PromoCodes
