/*
 * Shows the web shop's button while payment providers are available, and passes clicks on to the
 * purchasing manager. The visibility is set when the view is shown and again when the manager
 * reports a change, such as after WebShop has received its providers.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "services/purchasing/IAPManager.h"

namespace Orvo::Purchasing {

// Opens the game's web shop. Hidden if there is none.
class WebshopButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WebshopButton>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&WebshopButton::_root>();
        type.Field<&WebshopButton::_button>().Needed();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &WebshopButton::OnClicked});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (IAPManager* manager = Manager()) ListenWhileShown(manager->OnStateChange(), {this, &WebshopButton::Refresh});
        // Needed even with the listener, which misses changes that happened before the view was
        // shown.
        Refresh();
    }

private:
    // Null if there is no purchasing service or it is of another class. The button is then hidden
    // and clicks do nothing.
    static IAPManager* Manager() { return Engine::As<IAPManager>(Core::AGame::Service<IPurchasingManager>()); }
    void Refresh() {
        IAPManager* manager = Manager();
        if (_root) _root->SetActive(manager && manager->GetWebShop().D2CAvailable());
    }
    void OnClicked() {
        if (IAPManager* manager = Manager()) manager->RedirectToWebshop();
    }

    Engine::Ref<Engine::StageObject> _root;
    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::Purchasing
