#pragma once

#include "engine/animation/AnimationClip.h"

namespace Engine {

// The properties that the clips of one component animate, on its object and its children. Properties that the current clip doesn't animate have the
// values from designers' data. Code may change a property while no clip animates it.
class AnimatedPose {
public:
    // Finds all properties that these clips animate. Properties that were found before keep the designers' value that was read then.
    void Bind(StageObject& root, std::vector<Ref<AnimationClip>> clips);

    // Shows a clip, or the designers' pose if clip is null. faded is the progress of the fade from the previous pose, from 0 to 1.
    void Show(const AnimationClip* clip, float time, float faded = 1);
    void BeginFade();

    // Returns the memory that Show reads first, so that it can be prefetched.
    std::array<std::span<const std::byte>, 2> MemoryToPrefetch() const { return {std::as_bytes(std::span(_targets)), std::as_bytes(_shownIndices)}; }

private:
    struct Target {
        Ref<Object> owner;
        const AnimatedProperty* property = nullptr;
        std::array<bool, 4> isAnimated{};  // true for each number of the property that a clip animates
        Vector4 designersValue{0, 0, 0, 0};
        Vector4 shown{0, 0, 0, 0};
        Vector4 fadedFrom{0, 0, 0, 0};
        Vector4 next{0, 0, 0, 0};
    };
    int FindOrAdd(Object& owner, const PropertyName& name, const std::vector<Target>& previousTargets);
    void Write(std::size_t index);

    std::vector<Ref<AnimationClip>> _clips;
    std::vector<std::vector<int>> _targetIndices;  // for each clip, the index of each track's target, or -1 if it was not found
    std::vector<Target> _targets;
    // The last shown clip and its entry in _targetIndices. They are cached, because the same clip is usually shown again.
    ObjectId _shownClip;
    std::span<const int> _shownIndices;
};

// Implemented by components that are notified of the events of clips on their object.
class IAnimationListener {
public:
    virtual ~IAnimationListener() = default;
    virtual void OnAnimationEvent(std::string_view name) = 0;
};

// The playing position in a clip.
class ClipProgress {
public:
    void Begin(const AnimationClip* clip, bool loops, double normalisedTime = 0);
    void Advance(double seconds) { _time += seconds; }
    const AnimationClip* Clip() const { return _clip.Get(); }
    bool Loops() const { return _loops; }
    float TimeInClip() const;
    double NormalisedTime() const { return _time / Length(); }  // 0 at the start of the clip, 1 at its end; continues to increase after that

    // Notifies all listeners on the object of the events that the clip has passed since the last call.
    void SendEvents(const Component& animator);

private:
    double Length() const { return _clip ? _clip->Length() : 1; }

    Ref<const AnimationClip> _clip;
    bool _loops = false;
    double _time = 0;
    double _sentUntil = 0;
    // The listeners on the object; only filled during SendEvents, but a member so that its memory is reused.
    std::vector<Ref<IAnimationListener>> _listeners;
};

}  // namespace Engine
