#pragma once

#include <set>

#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/DialogWindow.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// What a player is told when the store didn't sell him something. What is empty stands as in the dialog for all reasons.
struct FailureDialogText {
    static void Describe(Engine::TypeBuilder<FailureDialogText>& type);
    PurchaseFailureReason Reason = PurchaseFailureReason::Unknown;
    Localization::EngineLocalizedString Title;
    Localization::EngineLocalizedString Description;
};

// Tells the player how his purchase ends where that isn't what he hoped for: it failed, somebody has to approve it first, or nobody knows yet.
class PurchaseFeedbackController : public Core::AServiceManager<PurchaseFeedbackController> {
public:
    static void Describe(Engine::TypeBuilder<PurchaseFeedbackController>& type);

    // For who taps on a product whose purchase waits for approval. False where it doesn't.
    bool TryShowDeferredInfo(const std::string& productId);
    // None for a reason that needs no words.
    std::shared_ptr<View::IDialogSetup> BuildFailureDialog(PurchaseFailureReason reason) const;

protected:
    void OnCreate() override;

private:
    void Bind(IPurchasingManager& purchasing);
    // An open dialog stays as it is, and nothing waits behind it.
    bool OpenDialog(const Core::Param& setup);
    void HandlePurchaseResult(const StoreProduct& product, bool isPurchased, bool isGranted, PurchaseFailureReason reason);
    void HandlePurchaseDeferred(const StoreProduct& product);
    void HandlePurchaseUnanswered(const StoreProduct&) { OpenDialog(_unansweredSetup.Get()); }
    void HandleBillingUnavailable(const std::string& reason);

    Engine::Ref<View::WindowDefinition> _dialogWindow;
    Engine::Ref<View::DialogSetup> _genericFailureSetup, _deferredAnnouncementSetup, _deferredInfoSetup, _unansweredSetup, _billingUnavailableSetup;
    std::vector<PurchaseFailureReason> _silencedFailureReasons{PurchaseFailureReason::UserCancelled, PurchaseFailureReason::PurchasingUnavailable,
                                                               PurchaseFailureReason::OrderStateChanged};
    Engine::Ref<VisualPresets::StringVisualID> _titleStringId, _descriptionStringId;
    std::vector<FailureDialogText> _failureTexts;

    std::set<std::string> _deferredAnnounced;
    std::optional<double> _lastBillingUnavailableAt;  // seconds since the start
};

}  // namespace Orvo::Purchasing
