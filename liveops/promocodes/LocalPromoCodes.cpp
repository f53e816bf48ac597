/*
 * Answers promo code requests from a list of codes in the game's data and a saved list of those
 * already claimed. Check decides about a code for both validation and claim; only a successful
 * claim changes the saved list.
 */
#include "liveops/promocodes/LocalPromoCodes.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Entities::PromoCodes {

// Compares exactly, including upper and lower case. If two entries share a code, the first one
// wins.
const PromotionCodeDefinition* LocalPromoCodes::Find(std::string_view code) const {
    auto found = std::ranges::find(_codes->PromoCodes(), code, &PromotionCodeDefinition::Code);
    return found == _codes->PromoCodes().end() ? nullptr : &*found;
}

int LocalPromoCodes::Check(std::string_view code) const {
    if (code.empty()) return ResponseCode::EMPTY_CODE;
    const PromotionCodeDefinition* definition = Find(code);
    if (!definition) return ResponseCode::INVALID_CODE;
    // Tested before the dates, so a code that was claimed and has since expired reports
    // ALREADY_CLAIMED.
    if (std::ranges::find(_claimed->GetValue()->List, code) != _claimed->GetValue()->List.end()) return ResponseCode::ALREADY_CLAIMED;
    return definition->IsValidAt(Orvo::Timer::TimerUtils::UtcNow()) ? ResponseCode::SUCCESS : ResponseCode::EXPIRED_CODE;
}

Engine::Task<IPromoCodeServer::ValidateAnswer> LocalPromoCodes::ValidatePromoCode(std::string promoCode) {
    int result = Check(promoCode);
    // Find can't return null here, because Check succeeds only for a known code.
    co_return {result, result == ResponseCode::SUCCESS ? Orvo::Saving::SaveSerializer::Global().Write(*Find(promoCode)) : ""};
}

Engine::Task<int> LocalPromoCodes::ClaimPromoCode(std::string promoCode) {
    // Checks again, since the code may have expired or been claimed after its validation.
    int result = Check(promoCode);
    if (result == ResponseCode::SUCCESS) {
        _claimed->GetValue()->List.push_back(promoCode);
        // The list was changed in place, so the variable has to be told that it needs saving.
        _claimed->SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    co_return result;
}

void LocalPromoCodes::Describe(Engine::TypeBuilder<LocalPromoCodes>& type) {
    type.Base<Orvo::Core::ABaseServiceManager>();
    type.Field("codes", &LocalPromoCodes::_codes);
    type.Field("claimed", &LocalPromoCodes::_claimed);
}
static const Engine::Described<LocalPromoCodes> described;

}  // namespace Entities::PromoCodes
