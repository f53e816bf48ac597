#include "liveops/board/BoardEffects.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Random.h"
#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"

namespace Entities::Seasonality {

using Engine::Vector3;
using Orvo::Audio::ISoundManager;

// Dice

// A golden die takes the player further than it has faces. The number beside it says how far.
void BoardDiceDisplay::ShowFace(std::size_t die, int value) {
    if (_dice[die]) _dice[die]->ApplyState(std::to_string(std::clamp(value, 1, 6)));
}

void BoardDiceDisplay::SetValuesImmediate(const std::vector<int>& values) {
    Engine::Tweens::KillTarget(this, true);
    int sum = 0;
    for (int value : values) sum += value;
    Level::SetNumber(_numberLabel, sum);
    for (std::size_t die = 0; die < std::min(_dice.size(), values.size()); ++die) ShowFace(die, values[die]);
}

Engine::Task<> BoardDiceDisplay::Roll(std::vector<int> values) {
    if (values.empty()) co_return;
    ISoundManager::Play(_sound.Get());
    Level::SetText(_numberLabel, "");
    for (const auto& die : _dice) {
        if (!die) continue;
        Rotate(die->GetTransform(), {0, 0, 360}, _throwDuration).SetEase(Engine::Ease::OutQuad).SetTarget(this);
        PunchPosition(die->GetTransform(), {0, 90, 0}, _throwDuration, 3, 0.2f).SetTarget(this);
    }
    // Another face, now and then, more slowly towards the end.
    int shown = 0;
    auto& faces = Engine::Animate(0, 9, _throwDuration, [this, &shown](float face) {
        if (static_cast<int>(face) == shown) return;
        shown = static_cast<int>(face);
        for (std::size_t die = 0; die < _dice.size(); ++die) ShowFace(die, Engine::Random::Range(1, 7));
    });
    faces.SetEase(Engine::Ease::OutQuad).SetTarget(this);
    co_await faces.Ended();
    SetValuesImmediate(values);
    if (_numberLabel) PunchScale(_numberLabel->GetTransform(), Vector3(0.4f), 0.3f, 5, 0.4f).SetTarget(this);
}

// Messages

void BoardEventMessage::OnCreate() {
    if (!_canvasGroup) _canvasGroup = GetObject().GetComponent<Engine::CanvasGroup>();
    if (!_canvasGroup) return;
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksRaycasts(false);
}

void BoardEventMessage::ShowTimed(float holdSeconds) {
    if (!_canvasGroup) return;
    Engine::Tweens::KillTarget(this);
    auto fade = [&](float alpha, float duration) -> Engine::Tween& {
        return Engine::Animate(*_canvasGroup, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, duration);
    };
    Engine::NewSequence().Append(fade(1, _fadeInDuration)).AppendInterval(holdSeconds).Append(fade(0, _fadeOutDuration)).SetUnscaled().SetTarget(this);
}

// Bolts

int BoardJackpotBolts::CountFor(int rewardValue) const {
    if (rewardValue <= 0 || _rewardPerExtraBolt <= 0) return _boltCount;
    return std::clamp(_boltCount + rewardValue / _rewardPerExtraBolt, _boltCount, std::max(_maxBolts, _boltCount));
}

Engine::StageObject* BoardJackpotBolts::TakeBolt() {
    auto idle = std::ranges::find_if(_bolts, [](const auto& bolt) { return bolt && !bolt->IsActive(); });
    if (idle == _bolts.end()) idle = _bolts.insert(idle, &Engine::Instantiate(*_boltTemplate, &GetObject()).GetObject());
    (*idle)->SetActive(true);
    return idle->Get();
}

void BoardJackpotBolts::Play(const Engine::Transform& source, int rewardValue) {
    if (!_target || !_boltTemplate || !IsActiveAndEnabled()) return;
    Vector3 from = GetTransform().InverseTransformPoint(source.Position()), to = GetTransform().InverseTransformPoint(_target->Position());
    int count = CountFor(rewardValue);
    for (int i = 0; i < count; ++i) {
        float lane = count == 1 ? 0 : static_cast<float>(i) / static_cast<float>(count - 1) * 2 - 1;
        Fly(*TakeBolt(), from, to, lane + Engine::Random::Range(-0.25f, 0.25f), _stagger * static_cast<float>(i));
    }
}

void BoardJackpotBolts::Fly(Engine::StageObject& bolt, Vector3 from, Vector3 to, float lane, float delay) {
    Vector3 way = to - from, side = glm::length(way) > 0 ? glm::normalize(Vector3(-way.y, way.x, 0)) * (lane * _sidewaysSpread) : Vector3(0);
    Engine::Ref<Engine::StageObject> flying(&bolt);
    bolt.GetTransform().SetLocalScale(Vector3(0));
    float duration = _duration * Engine::Random::Range(0.85f, 1.15f);
    Engine::Animate(0, 1, duration,
                    [flying, from, way, side](float part) {
                        if (!flying) return;
                        float bow = std::sin(std::numbers::pi_v<float> * part);
                        flying->GetTransform().SetLocalPosition(from + way * part + side * bow);
                        flying->GetTransform().SetLocalScale(Vector3(std::max(bow, 0.0f)));
                    })
        .SetEase(Engine::Ease::InQuad)
        .SetDelay(delay)
        .SetUnscaled()
        .SetTarget(this)
        .OnKill([flying] {
            if (flying) flying->SetActive(false);
        });
}

void BoardJackpotBolts::OnDisable() { Engine::Tweens::KillTarget(this); }

void BoardJackpotFx::Play(const Engine::Transform& source, int rewardValue) {
    ISoundManager::Play(_sound.Get());
    if (_particle) {
        _particle->GetTransform().SetPosition(source.Position());
        _particle->Clear();
        _particle->Play();
    }
    if (_bolts) _bolts->Play(source, rewardValue);
}

void BoardDiceDisplay::Describe(Engine::TypeBuilder<BoardDiceDisplay>& type) {
    type.Field("dice", &BoardDiceDisplay::_dice);
    type.Field("number", &BoardDiceDisplay::_numberLabel);
    type.Field("sound", &BoardDiceDisplay::_sound);
    type.Field("throwDuration", &BoardDiceDisplay::_throwDuration).Between(0.05, 10);
}
void BoardEventMessage::Describe(Engine::TypeBuilder<BoardEventMessage>& type) {
    type.Field("canvasGroup", &BoardEventMessage::_canvasGroup);
    type.Field("value", &BoardEventMessage::_valueText);
    type.Field("fadeInDuration", &BoardEventMessage::_fadeInDuration);
    type.Field("fadeOutDuration", &BoardEventMessage::_fadeOutDuration);
}
void BoardJackpotBolts::Describe(Engine::TypeBuilder<BoardJackpotBolts>& type) {
    type.Field("target", &BoardJackpotBolts::_target);
    type.Field("bolt", &BoardJackpotBolts::_boltTemplate);
    type.Field("boltCount", &BoardJackpotBolts::_boltCount).Between(0, 100);
    type.Field("rewardPerExtraBolt", &BoardJackpotBolts::_rewardPerExtraBolt);
    type.Field("maxBolts", &BoardJackpotBolts::_maxBolts).Between(0, 100);
    type.Field("duration", &BoardJackpotBolts::_duration).Between(0.05, 10);
    type.Field("stagger", &BoardJackpotBolts::_stagger).Between(0, 10);
    type.Field("sidewaysSpread", &BoardJackpotBolts::_sidewaysSpread);
}
void BoardJackpotFx::Describe(Engine::TypeBuilder<BoardJackpotFx>& type) {
    type.Field("particle", &BoardJackpotFx::_particle);
    type.Field("bolts", &BoardJackpotFx::_bolts);
    type.Field("sound", &BoardJackpotFx::_sound);
}
static const Engine::Described<BoardDiceDisplay> dice;
static const Engine::Described<BoardEventMessage> message;
static const Engine::Described<BoardJackpotBolts> bolts;
static const Engine::Described<BoardJackpotFx> jackpot;

}  // namespace Entities::Seasonality
