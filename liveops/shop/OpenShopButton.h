#pragma once

#include "framework/stats/unlockables/InlineBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}
namespace Orvo::Currencies {
class ABaseCurrencyDefinition;
}

namespace Entities::Shop {

// Leads to where the shop has a currency, or to its beginning. It can't be seen before there is a shop, and does nothing in a version of the game
// that sells nothing.
class OpenShopButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OpenShopButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;
    bool _asScreen = false;  // then it is a place of its own
};

// Shows on a button that there is something special in the shop just now: each of its behaviours says when, and how that looks.
class GemCoreShopButtonController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GemCoreShopButtonController>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    std::vector<std::unique_ptr<Entities::InspectorScripting::InlineBehaviour>> _offerSwitchBehaviours;
};

}  // namespace Entities::Shop
