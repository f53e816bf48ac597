#pragma once

#include "engine/tasks/Task.h"
#include "game/level/ui/OptionalWidgets.h"

namespace Engine {
class CanvasGroup;
class ParticleSystem;
class RectTransform;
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

    Engine::Task<> Roll(std::vector<int> values);
    void SetValuesImmediate(const std::vector<int>& values);

private:
    void ShowFace(std::size_t die, int value);

    std::vector<Engine::Ref<Orvo::StateControls::AMultiStateBehaviour>> _dice;
    Level::TextRef _numberLabel;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _sound;
    float _throwDuration = 0.7f;
};

// A word that comes, and goes by itself. A new one takes the place of the last.
class BoardEventMessage : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardEventMessage>& type);
    void SetValue(std::string value) { Level::SetText(_valueText, std::move(value)); }
    void ShowTimed(float holdSeconds);

protected:
    void OnCreate() override;

private:
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Level::TextRef _valueText;
    float _fadeInDuration = 0.2f;
    float _fadeOutDuration = 0.4f;
};

// Lights that fly to a target on curves, more of them for a greater reward.
class BoardJackpotBolts : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardJackpotBolts>& type);
    void Play(const Engine::Transform& source, int rewardValue);
    int CountFor(int rewardValue) const;

protected:
    void OnDisable() override;

private:
    Engine::StageObject* TakeBolt();
    void Fly(Engine::StageObject& bolt, Engine::Vector3 from, Engine::Vector3 to, float lane, float delay);

    Engine::Ref<Engine::RectTransform> _target;
    Engine::Ref<Engine::RectTransform> _boltTemplate;
    int _boltCount = 3;
    int _rewardPerExtraBolt = 500;
    int _maxBolts = 15;
    float _duration = 1.1f;
    float _stagger = 0.04f;
    float _sidewaysSpread = 220;
    std::vector<Engine::Ref<Engine::StageObject>> _bolts;
};

// A landing that is worth a celebration.
class BoardJackpotFx : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardJackpotFx>& type);
    void Play(const Engine::Transform& source, int rewardValue);

private:
    Engine::Ref<Engine::ParticleSystem> _particle;
    Engine::Ref<BoardJackpotBolts> _bolts;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _sound;
};

}  // namespace Entities::Seasonality
