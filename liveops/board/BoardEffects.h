#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/Fwd.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/board/BoardBolts.h"
#include "liveops/board/BoardCurrencyBurst.h"

// Animations of the dice board. They don't change the game's state.
namespace Entities::Seasonality {

// Animates the dice, and shows their sum.
class BoardDiceDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardDiceDisplay>& type);

    Engine::Task<> Roll(std::vector<int> values, std::stop_token cancellation);
    void SetValuesImmediate(const std::vector<int>& values);

private:
    void ShowFace(std::size_t die, int value);
    Engine::Tween& Throw();

    std::vector<Engine::Ref<Orvo::StateControls::AMultiStateBehaviour>> _dice;
    Orvo::View::TextRef _numberLabel;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _sound;
    Orvo::Tweening::TweenAnimationField _throwAnimation;  // replaces the default animation, which lasts _throwDuration
    float _throwDuration = 0.7f;
};

// A message that fades in and out. If it is shown or hidden during a fade, continues from the current transparency.
class BoardEventMessage : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardEventMessage>& type);
    void SetValue(std::string value) { Orvo::View::SetText(_valueText, std::move(value)); }
    void Show();
    void ShowTimed(float holdSeconds);
    void Hide(float delaySeconds);

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    Engine::Sequence& StartFade();
    Engine::Tween& Fade(float alpha, float duration);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Orvo::View::TextRef _valueText;
    float _fadeInDuration = 0.2f;
    float _fadeOutDuration = 0.4f;
};

// The effects for a landing with a high reward.
class BoardJackpotFx : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardJackpotFx>& type);
    void Play(const Engine::Transform& source, int rewardValue);

protected:
    void OnDisable() override { Engine::Tweens::KillTarget(this); }

private:
    Engine::Ref<Engine::ParticleSystem> _particle, _eruptionParticle;  // _eruptionParticle starts after _eruptionDelay
    float _eruptionDelay = 0.6f;
    Engine::Ref<BoardJackpotBolts> _bolts;
    Engine::Ref<BoardCurrencyBurst> _chunksBurst;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;  // the currency of the pieces that fly out
    int _iconCount = 10;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _sound;
};

}  // namespace Entities::Seasonality
