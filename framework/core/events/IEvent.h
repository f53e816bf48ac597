#pragma once

namespace Orvo::Core {

// Base of all game events. Most are small structs:
//
//     struct WaveCompletedEvent : IEvent { int wave; };
//     aggregator.Trigger(WaveCompletedEvent{.wave = 3});
struct IEvent {};

}  // namespace Orvo::Core
