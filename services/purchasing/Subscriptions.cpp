/*
 * Lets game features follow their subscriptions, and lets players manage them. A manager starts
 * from its cached state, binds to the purchasing service when that is available, and then takes
 * over each status change of its own products. These steps lead to Recompute, which picks the
 * subscription that counts and informs the subclass and the listeners. The button works without a
 * manager: it asks the purchasing service for the status, and the store that has the subscription
 * for the way to manage it.
 */
#include "services/purchasing/Subscriptions.h"

#include "engine/content/Content.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/UriUtils.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "services/purchasing/APurchaseListener.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/ProductCatalog.h"

namespace Orvo::Purchasing::Subscriptions {

using Core::AGame;

// Accepts orders of subscriptions. They grant nothing here, because the store's reports decide whether a subscription is active.
class SubscriptionPurchaseListener : public APurchaseListener {
public:
    // The type comes from the purchasing service, so no ID is accepted while the service or the
    // product is unavailable.
    bool IsListeningToId(const std::string& id) const override {
        auto* purchasing = AGame::Service<IPurchasingManager>();
        StoreProductRef product = purchasing && !id.empty() ? purchasing->GetProduct(id) : nullptr;
        return product && product->Definition.Type == ProductType::Subscription;
    }
    void OnPurchaseInitiated(const std::string&) override {}
    void OnPurchaseFailed(const StoreProduct&, PurchaseFailureReason) override {}
    bool ProcessPurchase(const StoreProduct&, int) override { return true; }
};

// The cache is loaded first, so that reports taken over in Bind replace it. The first Recompute
// makes the cached state count before the service exists. A cached active subscription therefore
// dispatches OnActivated at this point, not OnRenewed.
void ASubscriptionManager::OnCreate() {
    LoadCachedState();
    Recompute();
    AGame::WhenService<IPurchasingManager>().Then({this, &ASubscriptionManager::Bind});
}

void ASubscriptionManager::Bind(IPurchasingManager& purchasing) {
    _purchasing = &purchasing;
    purchasing.OnSubscriptionStatusChanged().AddListener({this, &ASubscriptionManager::HandleStatusChanged});
    // Takes over the states that the store has already reported. For other subscriptions the cached state stays valid.
    for (const std::string& id : ProductIds()) {
        auto status = purchasing.GetSubscriptionStatus(id);
        if (status && status->IsKnown) SetKnownStatus(*status);
    }
    Recompute();
}

bool ASubscriptionManager::HandlesProduct(const std::string& productId) const {
    const std::vector<std::string>& ids = ProductIds();
    return std::find(ids.begin(), ids.end(), productId) != ids.end();
}

SubscriptionStatus ASubscriptionManager::StatusOf(const std::string& productId) const {
    auto found = _statuses.find(productId);
    return found == _statuses.end() ? SubscriptionStatus::Inactive(productId) : found->second;
}

// Ignores products of other features. Doesn't recompute, so the caller has to do that after its
// last change.
void ASubscriptionManager::SetKnownStatus(const SubscriptionStatus& status) {
    if (HandlesProduct(status.ProductId)) _statuses.insert_or_assign(status.ProductId, status);
}

void ASubscriptionManager::HandleStatusChanged(const SubscriptionStatus& status) {
    // Without this check, changes of other features' subscriptions would dispatch OnChanged and
    // perhaps OnRenewed here.
    if (!HandlesProduct(status.ProductId)) return;
    SetKnownStatus(status);
    Recompute();
}

// Returns the last active one in the order of ProductIds, so that the highest plan of a tiered subscription wins.
const SubscriptionStatus* ASubscriptionManager::PickActive() const {
    const SubscriptionStatus* picked = nullptr;
    for (const std::string& id : ProductIds()) {
        auto found = _statuses.find(id);
        if (found != _statuses.end() && found->second.IsActive) picked = &found->second;
    }
    return picked;
}

void ASubscriptionManager::Recompute() {
    // Must be read before _active is replaced, because the choice of event below depends on both
    // states.
    bool wasActive = IsActive();
    const SubscriptionStatus* active = PickActive();
    _active = active ? *active : SubscriptionStatus();
    SubscriptionStatus now = _active;  // a copy, because listeners may change _active
    OnStatusRecomputed(now.IsActive ? &now : nullptr);
    // Saved before the signals, so that the cache is already current when listeners run.
    SaveCachedState();
    OnChanged.Dispatch();
    // Inactive to active is an activation, and active to inactive an expiry. Active to active
    // counts as a renewal, even if only the plan or a flag has changed. If it stays inactive, only
    // OnChanged is dispatched.
    if (now.IsActive) {
        (wasActive ? OnRenewed : OnActivated).Dispatch();
        wasActive ? OnSubscriptionRenewed(now) : OnSubscriptionActivated(now);
    } else if (wasActive) {
        OnExpired.Dispatch();
        OnSubscriptionExpired();
    }
}

const std::vector<std::string>& ASingleSubscriptionManager::ProductIds() const {
    // Filled on first use, because a base constructor can't call the subclass's ProductId. The ID
    // is then kept, so it must not change later.
    if (_ids.empty()) _ids = {ProductId()};
    return _ids;
}

void ASingleSubscriptionManager::Purchase() {
    if (Purchasing()) Purchasing()->InitiatePurchase(ProductId());
}

// Expects the store's own product ID, not the catalogue's. For Google Play, the product "vip" of
// the game "com.example.game" adds "?sku=vip&package=com.example.game". Every other store that
// isn't Apple's gets the general Google page, so callers check HasPage first.
std::string SubscriptionStoreLinks::GetManageSubscriptionsUrl(const std::string& productId, std::string_view store) {
    if (PurchasingUtils::IsAppleStore(store)) return "itms-apps://apps.apple.com/account/subscriptions";
    std::string page = "https://play.google.com/store/account/subscriptions";
    if (store != "GooglePlay" || productId.empty()) return page;
    std::string game = Engine::Content::Settings().value("applicationId", "");
    return page + "?sku=" + Core::UriUtils::Escape(productId) + "&package=" + Core::UriUtils::Escape(game);
}

// Returns null if the service is missing or isn't an IAPManager, or if FindSubscription finds no
// store.
static StoreLink* FindStoreOf(const std::string& productId) {
    auto* purchasing = Engine::As<IAPManager>(AGame::Service<IPurchasingManager>());
    return purchasing ? purchasing->FindSubscription(productId) : nullptr;
}

// Has to name the same stores as GetManageSubscriptionsUrl, or the button would open a page that
// doesn't belong to the store.
static bool HasPage(const IStoreController& store) { return store.StoreName() == "GooglePlay" || PurchasingUtils::IsAppleStore(store.StoreName()); }

// Opens the store's page for managing a subscription while it is active. If the store has no such page, lets the player end the
// subscription in the game.
class ManageSubscriptionButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ManageSubscriptionButton>& type) {
        type.Base<AViewBehaviour>();
        type.Field("productID", &ManageSubscriptionButton::_product).Needed();
        type.Field<&ManageSubscriptionButton::_button>().Needed();
        type.Fields<&ManageSubscriptionButton::_activeToggle, &ManageSubscriptionButton::_goesOnToggle>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &ManageSubscriptionButton::OnClicked});
    }

    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* purchasing = AGame::Service<IPurchasingManager>())
            ListenWhileShown(purchasing->OnSubscriptionStatusChanged(), {this, &ManageSubscriptionButton::Refresh});
        // Sets the initial state, as the listener above only reacts to changes.
        AGame::AddEOFCallback({this, &ManageSubscriptionButton::Refresh});  // views can't be added while others are being shown
    }

private:
    void OnClicked() {
        // Looked up at each click instead of being kept, so that it is the store that has the
        // subscription now.
        StoreLink* link = FindStoreOf(_product.ID());
        StoreProductRef product = link ? link->FindProduct(_product.ID()) : nullptr;
        if (!product) return;
        IStoreController& store = link->Store();
        // Without a page, the store itself ends the subscription. Refresh shows the button for
        // such a store only if CanEndSubscription allows it.
        if (!HasPage(store)) return store.EndSubscription(product);
        Utils::IPlatform::Current().OpenUrl(
            SubscriptionStoreLinks::GetManageSubscriptionsUrl(product->Definition.StoreSpecificId, store.StoreName()));
    }

    void Refresh() {
        auto* purchasing = AGame::Service<IPurchasingManager>();
        StoreLink* link = FindStoreOf(_product.ID());
        // Without a service or a status, a default one is used, which turns both toggles off and
        // hides the button.
        SubscriptionStatus status =
            purchasing ? purchasing->GetSubscriptionStatus(_product.ID()).value_or(SubscriptionStatus()) : SubscriptionStatus();
        bool isActive = status.IsActive;
        View::SetToggle(_activeToggle, isActive);
        View::SetToggle(_goesOnToggle, status.WillRenew());
        // Stricter than the toggle: a subscription can be active while no store is found here that
        // could manage it. The link is tested first, because the checks after it use the store.
        if (_button) _button->GetObject().SetActive(isActive && link && (HasPage(link->Store()) || link->Store().CanEndSubscription(_product.ID())));
    }

    ProductID _product;
    Engine::Ref<Engine::Button> _button;
    View::ToggleRef _activeToggle;  // on while the subscription is active, in any store
    View::ToggleRef _goesOnToggle;  // on while the player continues to pay for it
};

static const Engine::Described<SubscriptionPurchaseListener> described;

}  // namespace Orvo::Purchasing::Subscriptions
