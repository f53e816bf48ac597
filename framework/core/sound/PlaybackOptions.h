#pragma once

#include <optional>

#include "engine/objects/DataSheet.h"
#include "engine/tween/Ease.h"

namespace Orvo::Audio {

// How a sound fades in and out.
class ITransitionParameters {
public:
    virtual ~ITransitionParameters() = default;
    virtual float Duration() const = 0;
    virtual Engine::Ease InEase() const = 0;   // towards a louder sound
    virtual Engine::Ease OutEase() const = 0;  // towards silence
};

class TransitionParametersPreset;

class TransitionParameters : public ITransitionParameters {
public:
    static void Describe(Engine::TypeBuilder<TransitionParameters>& type);

    TransitionParameters() = default;
    TransitionParameters(float duration, Engine::Ease inEase, Engine::Ease outEase) : _duration(duration), _inEase(inEase), _outEase(outEase) {}
    TransitionParameters(float duration, Engine::Ease ease) : TransitionParameters(duration, ease, ease) {}
    TransitionParameters(const ITransitionParameters& other) : TransitionParameters(other.Duration(), other.InEase(), other.OutEase()) {}

    float Duration() const override;
    Engine::Ease InEase() const override;
    Engine::Ease OutEase() const override;

private:
    Engine::Ref<TransitionParametersPreset> _preset;  // stands for all that is said here
    float _duration = 0;
    Engine::Ease _inEase = Engine::Ease::Unset;
    Engine::Ease _outEase = Engine::Ease::Unset;
};

// The same fade for all who refer to it.
class TransitionParametersPreset : public Engine::DataSheet, public ITransitionParameters {
public:
    static void Describe(Engine::TypeBuilder<TransitionParametersPreset>& type);

    float Duration() const override { return _parameters.Duration(); }
    Engine::Ease InEase() const override { return _parameters.InEase(); }
    Engine::Ease OutEase() const override { return _parameters.OutEase(); }

private:
    TransitionParameters _parameters;
};

// What a sound or a song may be played, stopped, paused and resumed with.
struct PlaybackOptions {
    std::optional<TransitionParameters> TransitionParams;  // none for a change at once
    bool ForcePlayFromBeginning = false;                   // a song, even if it usually starts anywhere
    bool IgnoreTimescale = false;                          // it goes on while the game is paused
};

}  // namespace Orvo::Audio
