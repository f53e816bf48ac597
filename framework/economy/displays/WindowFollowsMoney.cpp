#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowBehaviours.h"

namespace Orvo::Currencies {

// Updates the window on its object whenever the player's balance changes. Add it to windows that show what the player can afford.
class WindowFollowsMoney : public View::AWindowAttachedBehaviour {
protected:
    void OnShow() override {
        auto* currencies = Core::AGame::Service<ICurrencyManager>();
        if (currencies) ListenWhileShown(currencies->SignalOnCurrencyChange(), {this, &WindowFollowsMoney::OnWalletChanged});
    }

private:
    void OnWalletChanged(CurrencyPocket&, const CurrencyChange&) { WindowController()->ShowAgain(); }
};
static const Engine::Described<WindowFollowsMoney> described;

}  // namespace Orvo::Currencies
