#pragma once

#include "engine/animation/AnimatedPose.h"

namespace Engine {

enum class WrapMode {
    Once = 0,
    Loop = 1,
    ByClip = 2,  // repeats the clip if its file says that it loops
};

// Plays clips by name on its object, one at a time. It has no states or transitions, unlike Animator.
class Animation : public Component {
public:
    static void Describe(TypeBuilder<Animation>& type);

    WrapMode Wrap = WrapMode::ByClip;
    bool IsUnscaled = false;  // if true, the clips also play while the game is paused

    void AddClip(AnimationClip& clip, std::string_view key);
    void SetSpeed(std::string_view key, float speed);

    // Plays the clip from its start. Returns false if there is no clip with this name.
    bool Play(std::string_view key) { return CrossFade(key, 0); }
    bool CrossFade(std::string_view key, float seconds);
    void Stop();
    bool IsPlaying() const { return _playing >= 0; }
    // Returns the playing position: 0 is the start of the clip and 1 its end. Returns nullopt if the clip isn't playing.
    std::optional<double> NormalisedTime(std::string_view key) const;
    // Puts the object into its pose at a time of the clip, in seconds.
    void Sample(std::string_view key, float time);

protected:
    void OnEnable() override;
    void OnLateFrame() override;
    int ExecutionOrder() const override { return -1000; }

private:
    struct Entry {
        std::string key;
        Ref<AnimationClip> clip;
        float speed = 1;
    };
    int Find(std::string_view key) const;
    void Bind();

    Ref<AnimationClip> _clip;  // the clip that plays as soon as the component is enabled
    std::vector<Entry> _entries;
    int _playing = -1;
    ClipProgress _progress;
    AnimatedPose _pose;
    float _fadeLength = 0;
    float _faded = 0;
    bool _isBound = false;
};

}  // namespace Engine
