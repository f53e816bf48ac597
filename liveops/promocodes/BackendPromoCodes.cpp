/*
 * Sends the validation and the claim of promo codes to the cloud code module "PromoCodes". Both
 * methods only pack their arguments into JSON; CallServer makes the request and unpacks the
 * answer.
 */
#include <nlohmann/json.hpp>

#include "engine/types/Type.h"
#include "liveops/promocodes/PromoCodeManager.h"
#include "services/cloud/CloudCodeManager.h"

namespace Entities::PromoCodes {

// Validates and claims codes at the backend.
class BackendPromoCodes : public Orvo::Core::AServiceManager<IPromoCodeServer>, public IPromoCodeServer {
public:
    Engine::Task<ValidateAnswer> ValidatePromoCode(std::string promoCode) override;
    Engine::Task<int> ClaimPromoCode(std::string promoCode, std::string request, std::string reward) override;
};

// Reports every failure as an exception, whether the service is missing or the call failed, so a
// returned value is always an answer of the backend. PromoCodeManager catches these and reports
// NO_ANSWER.
template <class T>
static Engine::Task<T> CallServer(std::string function, Engine::Json arguments) {
    auto* cloudCode = Orvo::Core::AGame::Service<Orvo::EngineGameServices::CloudCodeManager>();
    if (!cloudCode) throw std::runtime_error("There is no backend");
    auto answer = co_await cloudCode->CallModuleEndpoint<T>("PromoCodes", std::move(function), std::move(arguments));
    if (!answer.Sucessfull) throw std::runtime_error(answer.FailureReason);
    co_return answer.Value;
}

Engine::Task<IPromoCodeServer::ValidateAnswer> BackendPromoCodes::ValidatePromoCode(std::string promoCode) {
    return CallServer<ValidateAnswer>("ValidatePromoCode", {{"promoCode", std::move(promoCode)}});
}
Engine::Task<int> BackendPromoCodes::ClaimPromoCode(std::string promoCode, std::string request, std::string reward) {
    // The keys are part of the agreement with the module. The reward travels as serialized text.
    return CallServer<int>("ClaimPromoCode", {{"promoCode", std::move(promoCode)}, {"request", std::move(request)}, {"brings", std::move(reward)}});
}

// These names must match the answer of the backend, or the members can't be filled from it.
void IPromoCodeServer::ValidateAnswer::Describe(Engine::TypeBuilder<ValidateAnswer>& type) {
    type.Saved("ReturnCode", &ValidateAnswer::ReturnCode);
    type.Saved("Value", &ValidateAnswer::Value);
}
static const Engine::Described<BackendPromoCodes> described;

}  // namespace Entities::PromoCodes
