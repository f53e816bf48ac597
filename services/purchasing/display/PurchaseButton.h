#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "services/purchasing/ProductID.h"

namespace Engine {
class Button;
class Text;
}

namespace Orvo::Purchasing {

// Buys a product of the store. It sleeps while there is nothing to buy, or while the player waits for what he has bought.
class PurchaseButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PurchaseButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void OnClicked();
    void Refresh();

    ProductID _product;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Text> _titleText, _descriptionText, _priceText;
};

}  // namespace Orvo::Purchasing
