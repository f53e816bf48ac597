/*
 * Defines an attachment whose action adds boost time to the level's BoostAbilityController and
 * shows the gain as a number. It does nothing if the level has no such controller.
 */
#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/fight/attachments/UtilityAttachments.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/units/VitalNumbers.h"

namespace Entities::Level {

// Refills part of the boost time. In auto play, uses the boost immediately, because nobody presses the button.
class BoostAbilityRefillAttachmentController : public UtilityAttachmentWith<BoostAbilityRefillAttachmentConfig> {
protected:
    void ExecuteAction() override;
};

void BoostAbilityRefillAttachmentController::ExecuteAction() {
    BoostAbilityController* boost = CurrentLevel::Get<BoostAbilityController>();
    if (!boost) return;
    // Limits the refill to what fits, so that the number shown is the real gain. With 8 of 10
    // seconds left and a TimeRefill of 5, it is 2.
    float refill = std::min(Config().TimeRefill, boost->TotalDuration() - boost->RemainingDuration());
    boost->AddDuration(refill);
    auto* autoPlay = Orvo::Core::AGame::Service<AutoPlayManager>();
    // Comes after the refill so that the new time is used too. If a boost is already running,
    // UseUp does nothing and the added time prolongs it.
    if (autoPlay && autoPlay->IsAutoPlayActiveForCurrentRun()) boost->UseUp();
    // The cast drops the fraction, so 2.7 seconds appear as 2.
    VitalNumberSpawnerService::Show(static_cast<int>(refill), GetTransform().Position(), VitalNumberType::BoostAbilityTime, false);
}
static const Engine::Described<BoostAbilityRefillAttachmentController> described;

}  // namespace Entities::Level
