#pragma once

#include "liveops/promocodes/PromoCodeManager.h"

namespace Entities::PromoCodes {

// Validates and claims codes at the backend.
class BackendPromoCodes : public Orvo::Core::AServiceManager<IPromoCodeServer>, public IPromoCodeServer {
public:
    Engine::Task<ValidateAnswer> ValidatePromoCode(std::string promoCode) override;
    Engine::Task<int> ClaimPromoCode(std::string promoCode, std::string request, std::string brings) override;
};

}  // namespace Entities::PromoCodes
