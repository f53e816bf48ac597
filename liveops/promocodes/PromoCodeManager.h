#pragma once

#include <set>

#include "engine/tasks/Task.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "liveops/promocodes/PromotionCodes.h"

namespace Entities::PromoCodes {

// Knows the codes, and who has redeemed them. Both operations throw when it can't be asked.
class IPromoCodeServer : public Orvo::Core::IService {
public:
    struct ValidateAnswer {
        static void Describe(Engine::TypeBuilder<ValidateAnswer>& type);
        int ReturnCode = ResponseCode::INVALID_CODE;
        std::string Value;  // with SUCCESS the text of the definition
    };
    virtual Engine::Task<ValidateAnswer> ValidatePromoCode(std::string promoCode) = 0;
    // The same request gets the same answer, however often it arrives.
    virtual Engine::Task<int> ClaimPromoCode(std::string promoCode, std::string request, std::string brings) = 0;
};

struct ValidateResponse {
    int Code = ResponseCode::INVALID_CODE;
    std::optional<PromotionCodeDefinition> Config;
};

// What codes give and the player doesn't have yet.
class PromoCodesSO : public Orvo::Saving::APersistentSaveRoot {
public:
    struct Grant {
        static void Describe(Engine::TypeBuilder<Grant>& type);
        std::string Code;
        Orvo::Rewards::Reward Reward;
        std::string Request;  // with which the server is asked for it, until there is an answer; none from older games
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

// Redeems codes. A code is claimed at the server before anything is given, and what it gives is written down before that: whatever happens in
// between, the player gets it once.
class PromoCodeManager : public Orvo::Loader::ALoadableServiceManager<PromoCodeManager> {
public:
    static void Describe(Engine::TypeBuilder<PromoCodeManager>& type);

    Engine::Task<ValidateResponse> ValidatePromoCodeWithServer(std::string code);
    // SUCCESS when the player has what it gives, also from an earlier attempt that got no answer.
    Engine::Task<ValidateResponse> ValidateAndClaimCode(std::string code);
    // False also where the server didn't answer. Then it is asked again when the game starts.
    Engine::Task<bool> TryClaimPromoCode(const PromotionCodeDefinition& definition, std::string code);
    static std::optional<PromotionCodeDefinition> DeserializeResponse(std::string_view text);

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void OnServer(IPromoCodeServer&) { FinishAll(); }
    Engine::Task<> FinishAll();
    Engine::Task<bool> Finish(std::string code);

    Engine::Ref<PromoCodesDataVariable> _data;
    std::set<std::string> _asked;  // codes that the server is at work on
};

}  // namespace Entities::PromoCodes
