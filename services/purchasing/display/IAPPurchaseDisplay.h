#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// The texts of a product: those of the store, or the reason why it can't be bought now.
struct ProductTexts {
    enum class ProductState { Unavailable, Missing, Deferred, InProgress, ForSale };
    explicit ProductTexts(const std::string& productID);

    ProductState State = ProductState::Unavailable;
    std::string Title, Description, Price;
};

// Shows a product of the store.
class IAPPurchaseDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<IAPPurchaseDisplay>& type);

    std::string GetProductID() const { return _product.ID(); }
    void SetProductID(ProductID product);
    // Dispatched when a purchase of this product ends: whether it was sold, and the reason if it wasn't.
    Engine::EngineEvent<const StoreProduct&, bool, PurchaseFailureReason> OnPurchaseResult;

protected:
    void OnShow() override;
    // Updates the view. Called when the state of the store or the product has changed.
    virtual void OnStateChange() { Show(ProductTexts(GetProductID())); }
    virtual void Show(const ProductTexts& texts);

private:
    void OnResult(const StoreProduct& product, bool isPurchased, bool isGranted, PurchaseFailureReason reason);

    ProductID _product;
    View::TextRef _titleText, _descriptionText, _priceText;
    View::ToggleRef _isKnownToggle;  // on if the store has the product
};

// Shows a product with a button that buys it. The button is disabled if the product isn't available or a purchase is in progress.
class IAPPurchaseButton : public IAPPurchaseDisplay {
public:
    static void Describe(Engine::TypeBuilder<IAPPurchaseButton>& type);
    // Returns the button that was set, or else the one on the same object.
    Engine::Button* GetButton() const { return _button ? _button.Get() : GetComponent<Engine::Button>(); }

protected:
    void OnCreate() override;
    void Show(const ProductTexts& texts) override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    bool _uninteractiveWhenPurchasing = true;
};

// Restores the player's permanent purchases from another device or a lost save, and shows a message at the end. Hidden if there is no
// store.
class RestorePurchasesButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RestorePurchasesButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    using Text = Localization::EngineLocalizedString;
    void OnClicked() { Restore(_restored, _notRestored, _stillOpen); }
    // Static, so that the message is also shown if the player has left the shop.
    static Engine::Task<> Restore(Text restored, Text notRestored, Text stillOpen);
    void Refresh();

    Engine::Ref<Engine::Button> _button;
    Text _restored, _notRestored;
    Text _stillOpen;  // a purchase has no result yet, needs an approval, or can't be granted now
};

}  // namespace Orvo::Purchasing
