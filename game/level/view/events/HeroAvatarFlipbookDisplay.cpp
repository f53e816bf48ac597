/*
 * Plays the hero's face as a small state machine with three kinds of playback: a looping mood, a
 * transition between moods and a one-time reaction. Mood changes and reactions arrive as signals
 * from the manager, and the frame callback turns the pictures. Whenever a transition or reaction
 * ends, the next clip is chosen from the current and the target mood. The clip being played
 * belongs to the current clip set, so a change of set must replace or stop it. If nothing can be
 * played, the static portrait is shown instead.
 */
#include "game/level/view/events/HeroAvatarFlipbookDisplay.h"

#include "engine/Time.h"
#include "engine/draw/Viewers.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "game/level/fight/units/IEquippedSkins.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void HeroAvatarFlipbookDisplay::OnShow() {
    if (auto* skins = AGame::Service<IEquippedSkins>())
        ListenWhileShown(skins->HeroChangedSignal, {this, &HeroAvatarFlipbookDisplay::RefreshClipSet});
    RefreshClipSet();
    AGame::WhenService<GameplayEventsManager>().Then({this, &HeroAvatarFlipbookDisplay::OnManagerReady});
}

void HeroAvatarFlipbookDisplay::OnManagerReady(GameplayEventsManager& manager) {
    if (!IsVisible()) return;  // the view was hidden before the service was registered
    ListenWhileShown(manager.OnAvatarMoodChanged, {this, &HeroAvatarFlipbookDisplay::SetMood});
    ListenWhileShown(manager.OnAvatarReaction, {this, &HeroAvatarFlipbookDisplay::PlayReaction});
    SetMood(manager.CurrentAvatarMood());
}

void HeroAvatarFlipbookDisplay::OnHide() {
    // The next mood after a hide counts as the first one again, so the face starts directly in it.
    Stop();
    _isMoodSet = false;
}

AvatarClipSet* HeroAvatarFlipbookDisplay::FindClipSet() const {
    auto* skins = AGame::Service<IEquippedSkins>();
    const Engine::DataSheet* hero = skins ? skins->Hero() : nullptr;
    for (const HeroClipSet& entry : _heroClipSets) {
        if (hero && entry.Hero == hero && entry.ClipSet) return entry.ClipSet.Get();
    }
    return _fallbackClipSet.Get();
}

void HeroAvatarFlipbookDisplay::RefreshClipSet() {
    AvatarClipSet* clipSet = FindClipSet();
    // If the view is shown again for the same hero, nothing starts here; the mood from the manager
    // restarts the loop.
    if (_clipSet == clipSet) return;
    _clipSet = clipSet;
    // The reaction points into the old clip set and must not outlive the change. The mood jumps to
    // its target, so the new hero starts without a transition.
    _reaction = nullptr;
    _currentMood = _targetMood;
    StepTowardsTarget();
    if (_clipSet && Engine::HasViewers) _clipSet->Prepare();
}

void HeroAvatarFlipbookDisplay::SetMood(AvatarMood mood) {
    _targetMood = mood;
    if (!std::exchange(_isMoodSet, true)) _currentMood = mood;
    else if (_playing && _kind != PlaybackKind::Loop) return;  // the transition or reaction ends first
    StepTowardsTarget();
}

// Moves one mood at a time. From mood 0 to mood 2 it plays the clip from 0 to 1 and returns;
// Finish then makes 1 the current mood and calls this again for 1 to 2. A step without a clip is
// taken at once.
void HeroAvatarFlipbookDisplay::StepTowardsTarget() {
    if (!_clipSet) return Stop();
    while (_currentMood != _targetMood) {
        _nextMood = static_cast<AvatarMood>(static_cast<int>(_currentMood) + (_targetMood > _currentMood ? 1 : -1));
        if (const TransitionClip* transition = _clipSet->TryGetTransition(_currentMood, _nextMood))
            return Play(*transition, PlaybackKind::Transition);
        _currentMood = _nextMood;
    }
    const MoodClip* clip = _clipSet->TryGetClip(_currentMood);
    clip ? Play(*clip, PlaybackKind::Loop) : Stop();
}

bool HeroAvatarFlipbookDisplay::PlayReaction(AvatarReaction trigger) {
    if (!_clipSet || !_isMoodSet || (_playing && _kind == PlaybackKind::Transition)) return false;
    const ReactionClip* reaction = _clipSet->TryGetReaction(trigger, _currentMood);
    // A reaction of equal priority doesn't interrupt: while one of priority 2 plays, another 2 is
    // refused and a 3 replaces it.
    if (!reaction || (_reaction && reaction->Priority <= _reaction->Priority)) return false;
    double& readyTime = _readyTimes[static_cast<std::size_t>(trigger)];
    if (readyTime > Engine::Time::UnscaledNow()) return false;
    // A failed roll leaves the ready time alone, so the next trigger may try again without waiting
    // for the cooldown.
    if (reaction->Chance < 1 && Engine::Random::Separately(Engine::Random::Value) > reaction->Chance) return false;
    readyTime = Engine::Time::UnscaledNow() + reaction->Cooldown;
    _reaction = reaction;
    Play(*reaction, PlaybackKind::Reaction);
    return true;
}

float HeroAvatarFlipbookDisplay::DrawIdleTime() const {
    return Engine::Random::Separately([this] { return Engine::Random::Range(_idleInterval.x, _idleInterval.y); });
}

void HeroAvatarFlipbookDisplay::Play(const AFlipbook& book, PlaybackKind kind) {
    _playing = &book;
    _kind = kind;
    _frameTimer = 0;
    // Advance counts up before it draws, so the first picture is step 0 and appears at once.
    _step = -1;
    _idleTime = DrawIdleTime();
    Advance();
}

void HeroAvatarFlipbookDisplay::Stop() {
    _playing = nullptr;
    _kind = PlaybackKind::Loop;
    _reaction = nullptr;
    ShowFlipbook(false);
}

void HeroAvatarFlipbookDisplay::ShowFlipbook(bool visible) {
    if (_flipbook) _flipbook->SetEnabled(visible);
    if (_staticPortrait) _staticPortrait->SetEnabled(!visible);
}

void HeroAvatarFlipbookDisplay::Advance() {
    if (!_playing || !_flipbook || !_playing->SpriteSheet()) return;
    ++_step;
    _flipbook->SetTexture(_playing->SpriteSheet());
    _flipbook->SetUvRect(_playing->GetFrameRect(_playing->GetFrameIndex(_step)));
    ShowFlipbook(true);
}

void HeroAvatarFlipbookDisplay::OnFrame() {
    if (!_playing || !_flipbook) return;
    // The current animation belongs to the clip set and must not be read without it.
    if (!_clipSet) return Stop();
    auto deltaTime = static_cast<float>(_ignoreTimeScale ? Engine::Time::UnscaledDelta() : Engine::Time::Delta());
    if (_kind == PlaybackKind::Loop && (_idleTime -= deltaTime) <= 0) {
        // Drawn before the attempt, so that a refused reaction waits for a whole new interval
        // instead of being tried again in each frame.
        _idleTime = DrawIdleTime();
        if (PlayReaction(AvatarReaction::Idle)) return;
    }
    // Shows one frame at most, so that a long frame of the game skips no picture.
    float frameTime = 1 / _playing->FrameRate();
    _frameTimer += deltaTime;
    if (_frameTimer < frameTime) return;
    // Keeps only the rest: at 10 pictures per second, a timer of 0.25 shows one picture and leaves
    // 0.05.
    _frameTimer = std::fmod(_frameTimer, frameTime);
    _playing->IsFinished(_step) ? Finish() : Advance();
}

void HeroAvatarFlipbookDisplay::Finish() {
    // A reaction leaves the current mood as it was, so the face returns to it or sets off towards
    // a target that changed meanwhile.
    if (_kind == PlaybackKind::Transition) _currentMood = _nextMood;
    _reaction = nullptr;
    StepTowardsTarget();
}

void HeroAvatarFlipbookDisplay::HeroClipSet::Describe(Engine::TypeBuilder<HeroClipSet>& type) {
    type.Fields<&HeroClipSet::Hero, &HeroClipSet::ClipSet>();
}

void HeroAvatarFlipbookDisplay::Describe(Engine::TypeBuilder<HeroAvatarFlipbookDisplay>& type) {
    using Self = HeroAvatarFlipbookDisplay;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_flipbook>().Needed();
    type.Fields<&Self::_staticPortrait, &Self::_fallbackClipSet, &Self::_heroClipSets, &Self::_ignoreTimeScale, &Self::_idleInterval>();
}

}  // namespace Entities::Level
