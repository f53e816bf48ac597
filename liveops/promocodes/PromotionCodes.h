#pragma once

#include "framework/economy/rewards/RewardGenerators.h"

namespace Entities::PromoCodes {

// Answers of the server about a code. Every other number means that the code was rejected, too.
namespace ResponseCode {
constexpr int EMPTY_CODE = 0;
constexpr int SUCCESS = 1;
constexpr int INVALID_CODE = -100;
constexpr int ALREADY_CLAIMED = -101;
constexpr int CLAIM_LIMIT_REACHED = -102;
constexpr int EXPIRED_CODE = -104;
constexpr int NO_ANSWER = -1;  // never sent by the server: its answer didn't arrive
}  // namespace ResponseCode

// A reward of a code for the player who redeems it.
class APromoCodeAction {
public:
    virtual ~APromoCodeAction() = default;
    // Returns the reward, or null if this version of the game can't grant it.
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

// The definition of a valid code, as the backend returns it.
class PromotionCodeDefinition {
public:
    static void Describe(Engine::TypeBuilder<PromotionCodeDefinition>& type);

    const std::string& Code() const { return _code; }
    // Returns all rewards of the code as one, or null if one of them can't be granted.
    Orvo::Rewards::Reward TryGetReward() const;

private:
    std::string _code;
    std::vector<std::shared_ptr<APromoCodeAction>> _actions;
};

}  // namespace Entities::PromoCodes
