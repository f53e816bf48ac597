/*
 * Connects the inherited toast manager to the game's sequencer and event aggregator, then
 * publishes a greeting through that same aggregator from the second app open on.
 */
#include "game/startup/Toasts.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "game/startup/Game.h"

namespace Entities::Global {

using Orvo::CustomUI::InGameNotifications::CustomLocalizedNotificationEvent;

static const Engine::Described<Toasts> described;

void Toasts::Describe(Engine::TypeBuilder<Toasts>& type) { type.Base<InGameNotificationManager>(); }

void Toasts::OnStart() {
    InGameNotificationManager::OnStart();
    auto* sequencer = Game::Service<Orvo::SequenceActions::IGlobalSequencer>();
    if (!sequencer) return;
    Initialize(*sequencer);
    // Has to come before the greeting is triggered below, which would otherwise be published
    // before this object listens.
    RegisterListeners(&Game::GlobalEventAggregator());
    if (Game::Instance()->AppOpenCount() < 2) return;
    CustomLocalizedNotificationEvent greeting;
    greeting.InfoText = "Home/WelcomeBack";
    Game::GlobalEventAggregator().Trigger(greeting);
}

}  // namespace Entities::Global
