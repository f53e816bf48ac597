#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/widgets/toasts/InGameNotificationManager.h"
#include "game/common/Game.h"

namespace Entities::Global {

using Orvo::CustomUI::InGameNotifications::CustomLocalizedNotificationEvent;

// Shows the toasts that features publish, and a greeting if the player returns to the game.
class Toasts : public Orvo::CustomUI::InGameNotifications::InGameNotificationManager {
public:
    static void Describe(Engine::TypeBuilder<Toasts>& type);

protected:
    void OnStart() override;

private:
    Engine::Task<> Begin();

    std::shared_ptr<Orvo::Conditions::ICondition> _greetingCondition;  // if it isn't met two seconds after the start, there is no greeting
};

void Toasts::OnStart() { Begin(); }

Engine::Task<> Toasts::Begin() {
    RegisterListeners(&Game::GlobalEventAggregator());
    co_await Engine::Until(Game::IsLoaded);
    Initialize(co_await Game::WaitForService<Orvo::SequenceActions::IGlobalSequencer>());
    if (Game::Instance()->AppOpenCount() < 2) co_return;
    co_await Engine::UnscaledSeconds(2);  // other windows may open automatically in this time
    if (!Orvo::Conditions::ConditionExtensions::TryEvaluate(_greetingCondition)) co_return;
    CustomLocalizedNotificationEvent greeting;
    greeting.InfoText = "Home/WelcomeBack";
    Game::GlobalEventAggregator().Trigger(greeting);
}

void Toasts::Describe(Engine::TypeBuilder<Toasts>& type) {
    type.Base<InGameNotificationManager>();
    type.Field<&Toasts::_greetingCondition>();
}

}  // namespace Entities::Global
