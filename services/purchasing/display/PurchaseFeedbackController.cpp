/*
 * Turns the events of the purchasing service into dialogs for the player. Bind connects four
 * handlers, for results, deferred purchases, unanswered purchases and unreachable billing, and all
 * of them end in OpenDialog. They share one dialog window, so a message that arrives while it is
 * open is not shown. Failure texts are put together at runtime from a general dialog and a table
 * of reasons, while the other messages use fixed setups. The buy buttons also call
 * TryShowDeferredInfo directly when tapped.
 */
#include "services/purchasing/display/PurchaseFeedbackController.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Purchasing {

using Core::AGame;

namespace {

// The general failure dialog with the texts for one reason.
class RuntimeDialogSetup : public Engine::Tracked, public View::IDialogSetup {
public:
    // Keeps a pointer to the general setup for its buttons but owns the visual, which differs for
    // each failure.
    RuntimeDialogSetup(const View::DialogSetup& generic, VisualPresets::VisualPresetBundle visual) : _generic(&generic), _visual(std::move(visual)) {}
    const VisualPresets::VisualPresetBundle& Visual() const override { return _visual; }
    const std::vector<View::DialogButtonPreset>& ButtonPresets() const override { return _generic->ButtonPresets(); }

private:
    const View::DialogSetup* _generic;  // belongs to a data sheet, so the pointer stays valid
    VisualPresets::VisualPresetBundle _visual;
};

}  // namespace

void PurchaseFeedbackController::OnCreate() {
    AServiceManager::OnCreate();
    // Waits for the purchasing service, so this manager doesn't depend on being created after it.
    AGame::WhenService<IPurchasingManager>().Then({this, &PurchaseFeedbackController::Bind});
}

void PurchaseFeedbackController::Bind(IPurchasingManager& purchasing) {
    purchasing.OnPurchaseResultEvent().AddListener({this, &PurchaseFeedbackController::HandlePurchaseResult});
    purchasing.OnPurchaseDeferredEvent().AddListener({this, &PurchaseFeedbackController::HandlePurchaseDeferred});
    purchasing.OnPurchaseUnansweredEvent().AddListener({this, &PurchaseFeedbackController::HandlePurchaseUnanswered});
    purchasing.OnBillingUnavailableEvent().AddListener({this, &PurchaseFeedbackController::HandleBillingUnavailable});
}

bool PurchaseFeedbackController::OpenDialog(const Core::Param& setup) {
    auto* windows = AGame::Service<View::WindowManager>();
    if (!setup || !_dialogWindow || !windows) return false;
    // An open window is left alone but still counts as success. A second tap on a deferred product
    // therefore doesn't go on to a purchase.
    if (!windows->IsWindowOpened(*_dialogWindow)) windows->OpenWindowOnRoot(_dialogWindow.Get(), setup);
    return true;
}

std::shared_ptr<View::IDialogSetup> PurchaseFeedbackController::BuildFailureDialog(PurchaseFailureReason reason) const {
    // Silenced reasons end here, before a text is looked up, so an entry in _failureTexts has no
    // effect for them.
    bool isSilenced = std::ranges::find(_silencedFailureReasons, reason) != _silencedFailureReasons.end();
    if (isSilenced || !_genericFailureSetup) return nullptr;
    // A copy, because the texts set below must not change the general setup that later failures
    // start from.
    VisualPresets::VisualPresetBundle visual = _genericFailureSetup->Visual();
    auto text = std::ranges::find(_failureTexts, reason, &FailureDialogText::Reason);
    // A reason without its own entry uses the one for Unknown. If that is absent too, the general
    // texts remain.
    if (text == _failureTexts.end()) text = std::ranges::find(_failureTexts, PurchaseFailureReason::Unknown, &FailureDialogText::Reason);
    if (text != _failureTexts.end()) {
        // Title and description are replaced independently. An entry with a title but no
        // description shows its own title above the general description.
        if (!text->Title.IsEmpty()) visual.TrySet(_titleStringId.Get(), text->Title);
        if (!text->Description.IsEmpty()) visual.TrySet(_descriptionStringId.Get(), text->Description);
    }
    return std::make_shared<RuntimeDialogSetup>(*_genericFailureSetup, std::move(visual));
}

void PurchaseFeedbackController::HandlePurchaseResult(const StoreProduct&, bool isPurchased, bool, PurchaseFailureReason reason) {
    if (isPurchased) return;
    // Null means that this reason needs no dialog or that no general setup exists, so nothing
    // opens.
    if (auto dialog = BuildFailureDialog(reason)) OpenDialog(dialog);
}

bool PurchaseFeedbackController::TryShowDeferredInfo(const std::string& productId) {
    auto* purchasing = AGame::Service<IPurchasingManager>();
    // OpenDialog comes last because it is the only step with an effect; it runs only once the
    // product is known to be deferred. False can also mean that the dialog couldn't be shown.
    return !productId.empty() && purchasing && purchasing->IsProductDeferred(productId) && OpenDialog(_deferredInfoSetup.Get());
}

// Informs the player that the store can't be reached, at most every five minutes, because the error is reported again with each attempt. During a
// purchase, HandlePurchaseUnanswered does so instead, because the player may have paid already and must not pay again.
void PurchaseFeedbackController::HandleBillingUnavailable(const std::string&) {
    auto* purchasing = AGame::Service<IPurchasingManager>();
    // Uses purchasing without a check, so it may only run behind the null test in the condition
    // below.
    auto isAwaited = [&](const std::string& id) { return purchasing->IsPurchaseInProgress(id) && !purchasing->IsProductDeferred(id); };
    // A deferred product isn't counted, so a purchase that waits for approval doesn't hold back
    // this message. Returning here leaves the cooldown untouched.
    if (purchasing && std::ranges::any_of(purchasing->GetProductIDs(), isAwaited)) return;
    constexpr double cooldown = 300;
    double now = Engine::Time::RealSinceStart();
    // After a message at second 100, a report at 399 is dropped, since 299 < 300, and one at 400
    // passes. The optional is empty at first, so the first report isn't held back, however early
    // it comes.
    if (_lastBillingUnavailableAt && now - *_lastBillingUnavailableAt < cooldown) return;
    // Set only for reports that pass, so dropped ones don't extend the pause. It is set even if
    // the dialog then can't be opened.
    _lastBillingUnavailableAt = now;
    OpenDialog(_billingUnavailableSetup.Get());
}

void FailureDialogText::Describe(Engine::TypeBuilder<FailureDialogText>& type) {
    type.Fields<&FailureDialogText::Reason, &FailureDialogText::Title, &FailureDialogText::Description>();
}
void PurchaseFeedbackController::Describe(Engine::TypeBuilder<PurchaseFeedbackController>& type) {
    using Self = PurchaseFeedbackController;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_dialogWindow>().Needed();
    type.Field<&Self::_genericFailureSetup>().Needed("Players don't learn why a purchase has failed. Set a DialogSetup.");
    type.Fields<&Self::_deferredAnnouncementSetup, &Self::_deferredInfoSetup, &Self::_unansweredSetup, &Self::_billingUnavailableSetup,
                &Self::_silencedFailureReasons, &Self::_titleStringId, &Self::_descriptionStringId, &Self::_failureTexts>();
    type.Check([](const Self& controller) {
        // Reports only if both IDs are unset, since one alone still lets part of the text be
        // replaced. A missing general setup is left to the message of its own field above.
        bool isGeneric = controller._genericFailureSetup && !controller._titleStringId && !controller._descriptionStringId;
        return isGeneric ? "[PurchaseFeedbackController] Title/Description String IDs are not assigned - cannot inject localized failure text; "
                           "showing the generic dialog text."
                         : "";
    });
}

}  // namespace Orvo::Purchasing
