/*
 * Plays the visual side of a roll: the dice throw, fading messages and the particles of a high
 * reward. The components mark tweens with themselves as the target, so that a later call can stop
 * what an earlier one left running. Roll lets the throw run to its end and then calls
 * SetValuesImmediate for the real result, which a caller can also use alone to jump to the result.
 */
#include "liveops/board/BoardEffects.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Random.h"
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

// A value of 0 or less hides the die. The value as text selects the state, and values above 6 use
// the state "6".
void BoardDiceDisplay::ShowFace(std::size_t die, int value) {
    if (!_dice[die]) return;
    _dice[die]->GetObject().SetActive(value > 0);
    if (value > 0) _dice[die]->ApplyState(std::to_string(std::min(value, 6)));
}

// A roll with golden dice has only one value, the chosen number of steps. This number is split over all dice.
void BoardDiceDisplay::SetValuesImmediate(const std::vector<int>& values) {
    // Must come first, because a throw that is still running would replace the faces set below
    // with random ones.
    Engine::Tweens::KillTarget(this, true);
    int sum = 0, count = static_cast<int>(_dice.size());
    for (int value : values) sum += value;
    Orvo::View::SetNumber(_numberLabel, sum);
    // If there isn't one value for each die, the sum is split as evenly as possible, with the
    // larger parts first. With 3 dice, a sum of 8 gives 10/3, 9/3 and 8/3, which round down to 3,
    // 3 and 2. With 2 dice, a sum of 1 gives 1 and 0, so the second die is hidden.
    bool hasAllValues = std::ssize(values) == count;
    for (int die = 0; die < count; ++die) ShowFace(die, hasAllValues ? values[die] : (sum + count - 1 - die) / count);
}

// Turns the dice and shows random faces, which change more slowly towards the end.
Engine::Tween& BoardDiceDisplay::Throw() {
    for (const auto& die : _dice) {
        if (!die) continue;
        Rotate(die->GetTransform(), {0, 0, 360}, _throwDuration).SetEase(Engine::Ease::OutQuad).SetTarget(this);
        PunchPosition(die->GetTransform(), {0, 90, 0}, _throwDuration, 3, 0.2f).SetTarget(this);
    }
    // Counts from 0 to 9 and draws new faces only when the whole number changes, not in each
    // frame. Because of the easing, the last numbers take longest. The lambda is mutable so that
    // it can remember the last number between calls.
    auto& faces = Engine::Animate(0, 9, _throwDuration, [this, shown = 0](float face) mutable {
        if (static_cast<int>(face) == shown) return;
        shown = static_cast<int>(face);
        for (std::size_t die = 0; die < _dice.size(); ++die) ShowFace(die, Engine::Random::Range(1, 7));
    });
    return faces.SetEase(Engine::Ease::OutQuad).SetTarget(this);
}

// Takes the values as a copy, which stays alive in the coroutine while the throw runs. Without
// values, neither sound nor throw starts.
Engine::Task<> BoardDiceDisplay::Roll(std::vector<int> values, std::stop_token) {
    if (values.empty()) co_return;
    ISoundManager::Play(_sound.Get());
    Orvo::View::SetText(_numberLabel, "");
    Engine::Tween& throwTween = _throwAnimation.Segments.Segments.empty() ? Throw() : _throwAnimation.Play();
    co_await throwTween.Ended();
    // The throw stops on random faces, so the result can only be set after it.
    SetValuesImmediate(values);
    if (_numberLabel) PunchScale(_numberLabel->GetTransform(), Vector3(0.4f), 0.3f, 5, 0.4f).SetTarget(this);
}

void BoardEventMessage::OnCreate() {
    if (!_canvasGroup) _canvasGroup = GetObject().GetComponent<Engine::CanvasGroup>();
    if (!_canvasGroup) return;
    // Starts invisible, and lets clicks pass through to the controls below the message.
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksRaycasts(false);
}

void BoardEventMessage::OnDisable() { Engine::Tweens::KillTarget(this); }

// Stops the previous fade first, so that two sequences never change the transparency at the same
// time.
Engine::Sequence& BoardEventMessage::StartFade() {
    Engine::Tweens::KillTarget(this);
    Engine::Sequence& sequence = Engine::NewSequence();
    sequence.SetUnscaled().SetTarget(this);
    return sequence;
}
// Needs a canvas group, which the callers check.
Engine::Tween& BoardEventMessage::Fade(float alpha, float duration) {
    return Engine::Animate(*_canvasGroup, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, duration);
}

void BoardEventMessage::Show() {
    if (_canvasGroup) StartFade().Append(Fade(1, _fadeInDuration));
}
// With the default fades and a hold of 1.5 seconds, this takes 0.2 + 1.5 + 0.4 = 2.1 seconds.
// Another call during this time starts the hold again.
void BoardEventMessage::ShowTimed(float holdSeconds) {
    if (_canvasGroup) StartFade().Append(Fade(1, _fadeInDuration)).AppendInterval(holdSeconds).Append(Fade(0, _fadeOutDuration));
}
// Also stops a fade-in that hasn't ended. The message then keeps its current transparency during
// the delay.
void BoardEventMessage::Hide(float delaySeconds) {
    if (_canvasGroup) StartFade().AppendInterval(delaySeconds).Append(Fade(0, _fadeOutDuration));
}

static void PlayAt(const Engine::Vector3& position, Engine::ParticleSystem* particles) {
    if (!particles) return;
    particles->GetTransform().SetPosition(position);
    particles->Clear();
    particles->Play();
}

void BoardJackpotFx::Play(const Engine::Transform& source, int rewardValue) {
    // Cancels an eruption that is still pending from an earlier call, which would otherwise start
    // at the old place.
    Engine::Tweens::KillTarget(this);
    ISoundManager::Play(_sound.Get());
    PlayAt(source.Position(), _particle.Get());
    // Copies the position, so that the delayed call doesn't depend on the source tile.
    auto erupt = [this, place = source.Position()] { PlayAt(place, _eruptionParticle.Get()); };
    Engine::DelayedCall(_eruptionDelay, {this, erupt}).SetTarget(this);
    if (_bolts) _bolts->Play(source, rewardValue);
    if (_chunksBurst) _chunksBurst->Play(source, _iconCount, _currency.Get());
}

void BoardDiceDisplay::Describe(Engine::TypeBuilder<BoardDiceDisplay>& type) {
    type.Field<&BoardDiceDisplay::_dice>();
    type.Field("number", &BoardDiceDisplay::_numberLabel);
    type.Field<&BoardDiceDisplay::_sound>();
    type.Field<&BoardDiceDisplay::_throwAnimation>();
    type.Field<&BoardDiceDisplay::_throwDuration>().Between(0.05, 10);
}
void BoardEventMessage::Describe(Engine::TypeBuilder<BoardEventMessage>& type) {
    type.Field<&BoardEventMessage::_canvasGroup>();
    type.Field("value", &BoardEventMessage::_valueText);
    type.Fields<&BoardEventMessage::_fadeInDuration, &BoardEventMessage::_fadeOutDuration>();
}
void BoardJackpotFx::Describe(Engine::TypeBuilder<BoardJackpotFx>& type) {
    using Self = BoardJackpotFx;
    type.Fields<&Self::_particle, &Self::_eruptionParticle>();
    type.Field<&Self::_eruptionDelay>().Between(0, 10);
    type.Fields<&Self::_bolts, &Self::_chunksBurst, &Self::_currency>();
    type.Field<&Self::_iconCount>().Between(0, 1000);
    type.Field<&Self::_sound>();
}

}  // namespace Entities::Seasonality
