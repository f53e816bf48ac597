#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}
namespace Orvo::Currencies {
class ABaseCurrencyDefinition;
}

namespace Entities::Shop {

// Leads to where the shop has a currency, or to its beginning. It can't be seen before there is a shop.
class OpenShopButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenShopButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;
};

}  // namespace Entities::Shop
