#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/widgets/toasts/InGameNotificationManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Game.h"

namespace Entities::Global {

using Orvo::CustomUI::InGameNotifications::CustomLocalizedNotificationEvent;

// Shows the toasts that features publish, and a greeting if the player returns to the game.
class Toasts : public Orvo::CustomUI::InGameNotifications::InGameNotificationManager {
protected:
    void OnStart() override;

private:
    Engine::Task<> Begin();
};

static const Engine::Described<Toasts> described;

void Toasts::OnStart() {
    InGameNotificationManager::OnStart();
    Begin();
}

Engine::Task<> Toasts::Begin() {
    RegisterListeners(&Game::GlobalEventAggregator());
    co_await Engine::Until(Game::IsLoaded);
    Initialize(co_await Game::WaitForService<Orvo::SequenceActions::IGlobalSequencer>());
    if (Game::Instance()->AppOpenCount() < 2) co_return;
    // Waits until other windows had time to open automatically. If one is open then, shows no greeting.
    co_await Engine::UnscaledSeconds(2);
    auto* windows = Game::Service<Orvo::View::WindowManager>();
    if (windows && windows->GetTopWindow()) co_return;
    CustomLocalizedNotificationEvent greeting;
    greeting.InfoText = "Home/WelcomeBack";
    Game::GlobalEventAggregator().Trigger(greeting);
}

}  // namespace Entities::Global
