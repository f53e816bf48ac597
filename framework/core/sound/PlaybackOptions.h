#pragma once

#include <optional>

#include "engine/objects/DataSheet.h"
#include "engine/tween/Ease.h"

namespace Orvo::Audio {

// Defines how a sound fades in and out.
class ITransitionParameters {
public:
    virtual ~ITransitionParameters() = default;
    virtual float Duration() const = 0;
    virtual Engine::Ease InEase() const = 0;   // used while the volume rises
    virtual Engine::Ease OutEase() const = 0;  // used while the volume falls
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
    Engine::Ref<TransitionParametersPreset> _preset;  // if set, its values are used instead of the following members
    float _duration = 0;
    Engine::Ease _inEase = Engine::Ease::Unset;
    Engine::Ease _outEase = Engine::Ease::Unset;
};

// A fade that several sounds share.
class TransitionParametersPreset : public Engine::DataSheet, public ITransitionParameters {
public:
    static void Describe(Engine::TypeBuilder<TransitionParametersPreset>& type);

    float Duration() const override { return _parameters.Duration(); }
    Engine::Ease InEase() const override { return _parameters.InEase(); }
    Engine::Ease OutEase() const override { return _parameters.OutEase(); }

private:
    TransitionParameters _parameters;
};

// Options for playing, stopping, pausing and resuming sounds and songs.
struct PlaybackOptions {
    std::optional<TransitionParameters> TransitionParams;  // if nullopt, the volume changes immediately
    bool ForcePlayFromBeginning = false;                   // if true, a song starts at its beginning instead of at one of its random start points
    bool IgnoreTimescale = false;                          // if true, the sound and its fade continue while the game is paused
};

}  // namespace Orvo::Audio
