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

// Opens the shop at the section of a currency or at its start. Hidden until the shop is unlocked. Does nothing in a version of the game without a
// shop.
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
    bool _asScreen = false;  // if true, opens the shop as a screen
};

// Marks the shop button while the shop has a special offer. Each of its behaviours defines when and how.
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
