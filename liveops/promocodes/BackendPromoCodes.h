#pragma once

#include "liveops/promocodes/PromoCodeManager.h"

namespace Entities::PromoCodes {

// Asks the backend.
class BackendPromoCodes : public Orvo::Core::ABaseServiceManager, public IPromoCodeServer {
public:
    static void Describe(Engine::TypeBuilder<BackendPromoCodes>& type);

    Engine::Task<ValidateAnswer> ValidatePromoCode(std::string promoCode) override;
    Engine::Task<int> ClaimPromoCode(std::string promoCode) override;

protected:
    void RegisterService() override { RegisterAs<IPromoCodeServer>(); }
    void UnregisterService() override { UnregisterAs<IPromoCodeServer>(); }
};

}  // namespace Entities::PromoCodes
