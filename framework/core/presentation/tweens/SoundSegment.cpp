// Plays a sound at a given time of an animation:
//
//     {"$type": "SoundTweenSegment", "sound": "SFX_Upgrade"}
#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/TweenSequence.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Orvo::Tweening {

class SoundTweenSegment : public ACallbackTweenSegment {
public:
    static void Describe(Engine::TypeBuilder<SoundTweenSegment>& type) {
        type.Base<ATweenSegment>();
        type.Field<&SoundTweenSegment::_sound>().Needed();
    }

private:
    Engine::Action<> GetCallbackAction() const override { return {this, &SoundTweenSegment::Play}; }
    void Play() const { Audio::ISoundManager::Play(_sound.Get()); }

    Engine::Ref<Audio::SoundEffectDefinition> _sound;
};

}  // namespace Orvo::Tweening
