#pragma once

#include <set>

#include "engine/tasks/Task.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/saving/containers/PersistentSaveTree.h"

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

// Validates codes, and stores who has redeemed them. Both functions throw if the server can't be reached.
class IPromoCodeServer : public Orvo::Core::IService {
public:
    struct ValidateAnswer {
        static void Describe(Engine::TypeBuilder<ValidateAnswer>& type);
        int ReturnCode = ResponseCode::INVALID_CODE;
        std::string Value;  // the serialized PromotionCodeDefinition if ReturnCode is SUCCESS
    };
    virtual Engine::Task<ValidateAnswer> ValidatePromoCode(std::string promoCode) = 0;
    // Claims the code for the player and returns a ResponseCode. request is the ID of the attempt: repeating a call with the same ID returns the same
    // answer. reward is the serialized reward of the code.
    virtual Engine::Task<int> ClaimPromoCode(std::string promoCode, std::string request, std::string reward) = 0;
};

struct ValidateResponse {
    int Code = ResponseCode::INVALID_CODE;
    std::optional<PromotionCodeDefinition> Config;
};

// Saves the rewards of codes that the player hasn't received yet.
class PromoCodesSO : public Orvo::Saving::APersistentSaveRoot {
public:
    struct Grant {
        static void Describe(Engine::TypeBuilder<Grant>& type);
        std::string Code;
        Orvo::Rewards::Reward Reward;
        std::string Request;  // ID of the request, kept until the server has answered
    };
    static void Describe(Engine::TypeBuilder<PromoCodesSO>& type);

    Grant* Find(std::string_view code);
    void Add(Grant grant);
    void Remove(std::string_view code);
    const std::vector<Grant>& Grants() const { return _grants; }

private:
    std::vector<Grant> _grants;
};
class PromoCodesDataVariable : public Orvo::Saving::APersistentTreeVariable<PromoCodesSO> {};

// Redeems codes in three steps: saves the reward, claims the code at the server, and grants the reward. So the player gets the reward exactly once,
// even if the game ends in between.
class PromoCodeManager : public Orvo::Loader::ALoadableServiceManager<PromoCodeManager, Orvo::Currencies::ICurrencyManager> {
public:
    static void Describe(Engine::TypeBuilder<PromoCodeManager>& type);

    Engine::Task<ValidateResponse> ValidatePromoCodeWithServer(std::string code);
    // Returns SUCCESS if the player has received the reward, also if an earlier attempt without an answer is finished now.
    Engine::Task<ValidateResponse> ValidateAndClaimCode(std::string code);
    // Claims the code at the server and grants the reward. Returns a ResponseCode. If the server doesn't answer, the request is repeated when the game
    // starts.
    Engine::Task<int> TryClaimPromoCode(const PromotionCodeDefinition& definition, std::string code);
    static std::optional<PromotionCodeDefinition> DeserializeResponse(std::string_view text);

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;

private:
    void OnServer(IPromoCodeServer&) { FinishSavedGrants(); }
    Engine::Task<> FinishSavedGrants();
    Engine::Task<int> FinishGrant(std::string code);

    Engine::Ref<PromoCodesDataVariable> _data;
    std::set<std::string> _runningRequests;  // codes for which a request is running
};

}  // namespace Entities::PromoCodes
