#pragma once

namespace Orvo::Core {

// What happened in the game and others may want to hear of. Mostly a small record:
//
//     struct WaveCompletedEvent : IEvent { int wave; };
//     aggregator.Trigger(WaveCompletedEvent{.wave = 3});
struct IEvent {};

}  // namespace Orvo::Core
