#pragma once

#include "engine/tasks/Task.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/board/BoardBolts.h"
#include "liveops/board/BoardCurrencyBurst.h"

namespace Engine {
class CanvasGroup;
class ParticleSystem;
class Sequence;
}  // namespace Engine
namespace Orvo::Audio {
class SoundEffectDefinition;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

// What moves on the dice board, and changes nothing.
namespace Entities::Seasonality {

// Throws the dice, and shows what they add up to.
class BoardDiceDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardDiceDisplay>& type);

    Engine::Task<> Roll(std::vector<int> values, std::stop_token cancellation);
    void SetValuesImmediate(const std::vector<int>& values);

private:
    void ShowFace(std::size_t die, int value);

    std::vector<Engine::Ref<Orvo::StateControls::AMultiStateBehaviour>> _dice;
    Orvo::View::TextRef _numberLabel;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _sound;
    float _throwDuration = 0.7f;
};

// A word that comes and goes. What it is told last counts, from wherever it has come to.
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
    Engine::Sequence& Begin();
    Engine::Tween& Fade(float alpha, float duration);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Orvo::View::TextRef _valueText;
    float _fadeInDuration = 0.2f;
    float _fadeOutDuration = 0.4f;
};

// A landing that is worth a celebration.
class BoardJackpotFx : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardJackpotFx>& type);
    void Play(const Engine::Transform& source, int rewardValue);

protected:
    void OnDisable() override { Engine::Tweens::KillTarget(this); }

private:
    Engine::Ref<Engine::ParticleSystem> _particle, _eruptionParticle;  // the second one comes after a delay
    float _eruptionDelay = 0.6f;
    Engine::Ref<BoardJackpotBolts> _bolts;
    Engine::Ref<BoardCurrencyBurst> _chunksBurst;
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currency;  // of the pieces that burst out
    int _iconCount = 10;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _sound;
};

}  // namespace Entities::Seasonality
