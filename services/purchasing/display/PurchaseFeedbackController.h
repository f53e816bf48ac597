#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/DialogWindow.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// The texts for a failed purchase. Empty texts are replaced by those of the general dialog.
struct FailureDialogText {
    static void Describe(Engine::TypeBuilder<FailureDialogText>& type);
    PurchaseFailureReason Reason = PurchaseFailureReason::Unknown;
    Localization::EngineLocalizedString Title;
    Localization::EngineLocalizedString Description;
};

// Informs the player if a purchase fails, needs approval or has no answer yet.
class PurchaseFeedbackController : public Core::AServiceManager<PurchaseFeedbackController> {
public:
    static void Describe(Engine::TypeBuilder<PurchaseFeedbackController>& type);

    // Shows an explanation if the purchase of this product needs approval. Returns false if it doesn't.
    bool TryShowDeferredInfo(const std::string& productId);
    // Returns a dialog that explains why a purchase has failed. Returns null if the player needs no explanation for this reason.
    std::shared_ptr<View::IDialogSetup> BuildFailureDialog(PurchaseFailureReason reason) const;

protected:
    void OnCreate() override;

private:
    void Bind(IPurchasingManager& purchasing);
    // Opens the dialog with these texts. If it is already open, leaves it as it is. Returns false if no dialog can be shown.
    bool OpenDialog(const Core::Param& setup);
    void HandlePurchaseResult(const StoreProduct& product, bool isPurchased, bool isGranted, PurchaseFailureReason reason);
    void HandlePurchaseDeferred(const StoreProduct&) { OpenDialog(_deferredAnnouncementSetup.Get()); }
    void HandlePurchaseUnanswered(const StoreProduct&) { OpenDialog(_unansweredSetup.Get()); }
    void HandleBillingUnavailable(const std::string& reason);

    Engine::Ref<View::WindowDefinition> _dialogWindow;
    Engine::Ref<View::DialogSetup> _genericFailureSetup, _deferredAnnouncementSetup, _deferredInfoSetup, _unansweredSetup, _billingUnavailableSetup;
    std::vector<PurchaseFailureReason> _silencedFailureReasons{PurchaseFailureReason::UserCancelled, PurchaseFailureReason::PurchasingUnavailable,
                                                               PurchaseFailureReason::OrderStateChanged};
    Engine::Ref<VisualPresets::StringVisualID> _titleStringId, _descriptionStringId;
    std::vector<FailureDialogText> _failureTexts;

    std::optional<double> _lastBillingUnavailableAt;  // seconds since the start of the game
};

}  // namespace Orvo::Purchasing
