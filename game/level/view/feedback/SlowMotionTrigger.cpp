#include "engine/objects/Component.h"
#include "engine/types/Type.h"
#include "game/level/fight/pace/TimeScaleManager.h"

namespace Entities::Level {

// Slows the battle down when its object appears, for example the explosion of a giant.
class SlowMotionTrigger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SlowMotionTrigger>& type) {
        type.Field<&SlowMotionTrigger::_scale>().Between(0.01f, 1);
        type.Field<&SlowMotionTrigger::_duration>().AtLeast(0);
    }

protected:
    void OnEnable() override {
        if (auto* time = Orvo::Core::AGame::Service<TimeScaleManager>()) time->SlowDown(_scale, _duration);
    }

private:
    float _scale = 0.15f;
    float _duration = 0.7f;  // duration of the slow motion, in seconds of real time
};

}  // namespace Entities::Level
