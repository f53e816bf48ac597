#pragma once

#include "engine/types/EngineEvent.h"
#include "engine/ui/Button.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::Purchasing {

// What can be said of a product to the player: how the store puts it, or why he can't buy it now.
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
    // How a purchase of this product has ended: whether the store sold it, and the reason if it didn't.
    Engine::EngineEvent<const StoreProduct&, bool, PurchaseFailureReason> OnPurchaseResult;

protected:
    void OnShow() override;
    // The store or the product has changed.
    virtual void OnStateChange() { Show(ProductTexts(GetProductID())); }
    virtual void Show(const ProductTexts& texts);

private:
    void OnResult(const StoreProduct& product, bool isPurchased, bool isGranted, PurchaseFailureReason reason);

    ProductID _product;
    View::TextRef _titleText, _descriptionText, _priceText;
    View::ToggleRef _isKnownToggle;  // on where the store has it
};

// The same with the button that buys it. It sleeps while there is nothing to buy, or while the player waits for what he has bought.
class IAPPurchaseButton : public IAPPurchaseDisplay {
public:
    static void Describe(Engine::TypeBuilder<IAPPurchaseButton>& type);

protected:
    void OnCreate() override;
    void Show(const ProductTexts& texts) override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    bool _uninteractiveWhenPurchasing = true;
};

// Brings back what the player has bought for good, on another device or before he lost his save, and says when that is done. It is seen where
// there is a store.
class RestorePurchasesButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RestorePurchasesButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnClicked() { Restore(_restored, _notRestored); }
    // Also tells who has left the shop meanwhile.
    static Engine::Task<> Restore(Localization::EngineLocalizedString restored, Localization::EngineLocalizedString notRestored);
    void Refresh();

    Engine::Ref<Engine::Button> _button;
    Localization::EngineLocalizedString _restored, _notRestored;
};

}  // namespace Orvo::Purchasing
