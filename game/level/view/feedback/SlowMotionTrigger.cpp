#include "game/level/view/feedback/SlowMotionTrigger.h"

#include "engine/types/Type.h"
#include "game/level/fight/pace/TimeScaleManager.h"

namespace Entities::Level {

void SlowMotionTrigger::OnEnable() {
    if (auto* time = Orvo::Core::AGame::Service<TimeScaleManager>()) time->SlowDown(_scale, _duration);
}

void SlowMotionTrigger::Describe(Engine::TypeBuilder<SlowMotionTrigger>& type) {
    type.Field<&SlowMotionTrigger::_scale>().Between(0.01f, 1);
    type.Field<&SlowMotionTrigger::_duration>().AtLeast(0);
}
static const Engine::Described<SlowMotionTrigger> described;

}  // namespace Entities::Level
