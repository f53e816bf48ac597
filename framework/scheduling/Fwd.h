#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "framework/saving/Fwd.h"

namespace Orvo::SequenceActions {
class ASequenceAction;
class FluentSequenceAction;
class Sequencer;
}  // namespace Orvo::SequenceActions

namespace Orvo::TaskQueue {
class TaskQueueDefinition;
}  // namespace Orvo::TaskQueue

namespace Orvo::Timer {
class ITimerManager;
class MomentTimer;
}  // namespace Orvo::Timer

namespace Orvo::Tutorials {
class ATutorialStepList;
}  // namespace Orvo::Tutorials
