#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowBehaviours.h"

namespace Orvo::Currencies {

// Beside the controller of a window that says what the player can pay for, by which it is shown anew as he gets and spends.
class WindowFollowsMoney : public View::AWindowAttachedBehaviour {
protected:
    void OnShow() override {
        auto* currencies = Core::AGame::Service<ICurrencyManager>();
        if (currencies) HearWhileShown(currencies->SignalOnCurrencyChange(), {this, &WindowFollowsMoney::OnWalletChanged});
    }

private:
    void OnWalletChanged(CurrencyPocket&, const CurrencyChange&) { WindowController()->ShowAnew(); }
};
static const Engine::Described<WindowFollowsMoney> described;

}  // namespace Orvo::Currencies
