/*
 * Plays one clip at a time from a list of named entries. CrossFade selects an entry and restarts
 * the shared progress; OnLateFrame then advances that progress, shows the pose and sends the
 * events. The pose is bound to the clips lazily, by the first CrossFade or Sample after the list
 * has changed.
 */
#include "engine/animation/Animation.h"

#include "engine/Time.h"
#include "engine/types/Type.h"

namespace Engine {

void Animation::Describe(TypeBuilder<Animation>& type) {
    type.Fields<&Animation::_clip, &Animation::Wrap>();
    type.Field("unscaled", &Animation::IsUnscaled);
}

void Animation::OnEnable() {
    // A clip that was still playing when the component was disabled continues instead of
    // restarting.
    if (!_clip || IsPlaying()) return;
    if (Find(_clip->Name()) < 0) AddClip(*_clip, _clip->Name());
    Play(_clip->Name());
}

int Animation::Find(std::string_view key) const {
    auto found = std::ranges::find(_entries, key, &Entry::key);
    return found == _entries.end() ? -1 : static_cast<int>(found - _entries.begin());
}

void Animation::AddClip(AnimationClip& clip, std::string_view key) {
    int index = Find(key);
    if (index < 0) _entries.push_back({std::string(key), &clip});
    else _entries[index].clip = &clip;
    // An existing entry keeps its speed when its clip is replaced, but the pose has to be bound
    // again.
    _isBound = false;
}

void Animation::SetSpeed(std::string_view key, float speed) {
    if (int index = Find(key); index >= 0) _entries[index].speed = speed;
}

// Finds the properties that the clips animate. This is done when they are first needed, because clips are usually added one after another.
void Animation::Bind() {
    if (std::exchange(_isBound, true)) return;
    std::vector<Ref<AnimationClip>> clips;
    for (const Entry& entry : _entries) clips.push_back(entry.clip);
    _pose.Bind(GetObject(), std::move(clips));
}

bool Animation::CrossFade(std::string_view key, float seconds) {
    int index = Find(key);
    if (index < 0) return false;
    Bind();
    if (seconds > 0) _pose.BeginFade();
    _fadeLength = seconds;
    _faded = 0;
    _playing = index;
    const AnimationClip* clip = _entries[index].clip.Get();
    _progress.Begin(clip, Wrap == WrapMode::ByClip ? clip && clip->Loops() : Wrap == WrapMode::Loop);
    return true;
}

void Animation::Stop() { _playing = -1; }

std::optional<double> Animation::NormalisedTime(std::string_view key) const {
    // IsPlaying must be tested too: an unknown key gives -1, which would equal _playing while
    // nothing plays.
    return IsPlaying() && Find(key) == _playing ? std::optional(_progress.NormalisedTime()) : std::nullopt;
}

void Animation::Sample(std::string_view key, float time) {
    int index = Find(key);
    if (index < 0) return;
    Bind();
    _pose.Show(_entries[index].clip.Get(), time);
}

void Animation::OnLateFrame() {
    if (!IsPlaying()) return;
    auto seconds = static_cast<float>(IsUnscaled ? Time::UnscaledDelta() : Time::Delta());
    _progress.Advance(seconds * _entries[_playing].speed);
    // The fade ignores the speed of the entry: a fade of 0.4 seconds is at 0.25 after 0.1 seconds,
    // even if the clip runs at double speed.
    _faded += seconds;
    _pose.Show(_progress.Clip(), _progress.TimeInClip(), _faded < _fadeLength ? _faded / _fadeLength : 1);
    // Stopping comes after Show, so that the last pose is applied, and before SendEvents, so that
    // a clip started by an event handler isn't stopped again.
    if (!_progress.Loops() && _progress.NormalisedTime() >= 1) Stop();
    _progress.SendEvents(*this);
}

}  // namespace Engine
