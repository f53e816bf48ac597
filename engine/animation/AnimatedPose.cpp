/*
 * Moves properties of objects along the curves of clips and reports the events that a clip passes.
 * Bind resolves the tracks of all clips to indices into one list of targets. Show then works out
 * the next value of each target and passes it to Write, which sets the property if an animated
 * number has changed. BeginFade records the pose from which later calls of Show with faded below 1
 * blend. ClipProgress keeps the playing time apart from this.
 */
#include "engine/animation/AnimatedPose.h"

#include "engine/Log.h"
#include "engine/objects/Fetch.h"

namespace Engine {

void AnimatedPose::Bind(StageObject& root, std::vector<Ref<AnimationClip>> clips) {
    _clips = std::move(clips);
    // Set aside for FindOrAdd, which takes the designers' values from the old targets.
    std::vector<Target> previousTargets = std::exchange(_targets, {});
    _targetIndices.assign(_clips.size(), {});
    // The cached span points into _targetIndices, whose contents were just replaced, so Show has
    // to look it up again.
    _shownClip = {};
    _shownIndices = {};
    for (std::size_t i = 0; i < _clips.size(); ++i) {
        if (!_clips[i]) continue;
        for (const AnimationTrack& track : _clips[i]->Tracks()) {
            StageObject* object = track.FindObject(root);
            const PropertyName& name = track.Property();
            Object* owner = object && name.property ? name.property->FindOwner(*object) : nullptr;
            if (!owner) Log::Warning(fmt::format("{} finds no '{}' to move on {}", _clips[i]->Name(), name.text, root.Path()), &root);
            // A missing target also gets an entry, so that index i here stays the index of the
            // track in Show.
            _targetIndices[i].push_back(owner ? FindOrAdd(*owner, name, previousTargets) : -1);
        }
    }
}

int AnimatedPose::FindOrAdd(Object& owner, const PropertyName& name, const std::vector<Target>& previousTargets) {
    auto isSame = [&](const Target& target) { return target.owner == &owner && target.property == name.property; };
    auto found = std::ranges::find_if(_targets, isSame);
    if (found == _targets.end()) {
        auto previous = std::ranges::find_if(previousTargets, isSame);
        Vector4 now = name.property->Get(owner);
        // On a second Bind the property may hold an animated value. If designers set 0 and a clip
        // has moved it to 5, now is 5 but 0 is kept.
        Vector4 designersValue = previous == previousTargets.end() ? now : previous->designersValue;
        _targets.push_back({.owner = &owner, .property = name.property, .designersValue = designersValue, .shown = now});
        found = std::prev(_targets.end());
    }
    // A negative part means the whole property. Tracks for parts 0 and 2 share one target and
    // leave part 1 unmarked.
    for (int part = 0; part < name.property->Width(); ++part) found->isAnimated[part] |= name.part < 0 || name.part == part;
    return static_cast<int>(found - _targets.begin());
}

void AnimatedPose::BeginFade() {
    // Starts from what was last shown, so a fade that interrupts another continues from the
    // half-blended pose.
    for (Target& target : _targets) target.fadedFrom = target.shown;
}

// Returns the angles that are equal to `to` and nearest to `from`, so that the turn between them is the shorter one.
static Vector4 NearestAngles(const Vector4& from, const Vector4& to) { return from + (to - from - 360.0f * glm::round((to - from) / 360.0f)); }

void AnimatedPose::Show(const AnimationClip* clip, float time, float faded) {
    for (Target& target : _targets) {
        target.next = target.designersValue;
        PrefetchToMove(target.owner.Get());  // prefetches the object, so that it is in the CPU's cache after the curves were evaluated
    }
    if (ObjectId id = clip ? clip->Id() : ObjectId(); id != _shownClip) {
        auto found = std::ranges::find(_clips, id, &Ref<AnimationClip>::Id);
        _shownClip = id;
        // A clip that wasn't bound gets no indices, so the designers' pose is shown.
        _shownIndices = clip && found != _clips.end() ? std::span<const int>(_targetIndices[found - _clips.begin()]) : std::span<const int>();
    }
    for (std::size_t i = 0; i < _shownIndices.size(); ++i) {
        if (_shownIndices[i] < 0) continue;
        const AnimationTrack& track = clip->Tracks()[i];
        Vector4 value = track.Evaluate(time);
        Vector4& next = _targets[_shownIndices[i]].next;
        int part = track.Property().part;
        if (part < 0) next = value;
        else next[part] = value[part];
    }
    // The loop uses an index, because setting a property may run other code, which may call Bind again and change the list.
    for (std::size_t i = 0; i < _targets.size(); ++i) {
        Target& target = _targets[i];
        if (faded < 1) {
            // From 350 to 10 degrees, the goal becomes 370: the turn is 20 forwards instead of 340
            // back, and passes 360 halfway.
            Vector4 to = target.property->IsAngle() ? NearestAngles(target.fadedFrom, target.next) : target.next;
            target.next = target.fadedFrom + (to - target.fadedFrom) * faded;
        }
        Write(i);
    }
}

void AnimatedPose::Write(std::size_t index) {
    Target& target = _targets[index];
    bool hasChanged = false;
    // Compares with the last shown value, not with the property itself, so a value set by other
    // code stays until the clip's own value changes.
    for (int part = 0; part < 4; ++part) hasChanged |= target.isAnimated[part] && target.next[part] != target.shown[part];
    Object* owner = target.owner.Get();
    if (!hasChanged || !owner) return;
    // Must come before Set, which may run code that calls Bind and replaces the list that target
    // points into.
    target.shown = target.next;
    Vector4 value = target.next;
    // Numbers of the property that no clip animates, such as its y, keep their current value.
    auto end = target.isAnimated.begin() + target.property->Width();
    // Parts beyond the width are never marked as animated, so searching all four would force a
    // needless Get for narrower properties.
    if (std::find(target.isAnimated.begin(), end, false) != end) {
        Vector4 now = target.property->Get(*owner);
        for (int part = 0; part < 4; ++part) {
            if (!target.isAnimated[part]) value[part] = now[part];
        }
    }
    target.property->Set(*owner, value);
}

void ClipProgress::Begin(const AnimationClip* clip, bool loops, double normalisedTime) {
    _clip = clip;
    _loops = loops;
    _time = normalisedTime * Length();
    // Just before the start, so that an event at exactly the start time counts as passed by the
    // first SendEvents.
    _sentUntil = std::nextafter(_time, -1);
}

float ClipProgress::TimeInClip() const {
    double length = Length();
    // With a length of 2, time 5 gives 1 in a looping clip and 2, the end, in any other.
    return static_cast<float>(_loops ? _time - std::floor(_time / length) * length : std::min(_time, length));
}

// Returns how often the event has been due by the given time.
static int Count(const AnimationEvent& event, double time, double length, bool loops) {
    if (time < event.time) return 0;
    // An event at 0.5 in a loop of length 2 is due at 0.5, 2.5 and 4.5, so time 4.6 gives 1 + 2 =
    // 3.
    return loops ? 1 + static_cast<int>((time - event.time) / length) : 1;
}

void ClipProgress::SendEvents(const Component& animator) {
    double from = std::exchange(_sentUntil, _time);
    if (!_clip || _clip->Events().empty()) return;
    // A listener may start another clip or destroy the animator, so the current state is copied first.
    Ref<const Component> self = &animator;
    Ref<const AnimationClip> clip = _clip;
    double until = _time, length = Length();
    bool loops = _loops;
    // Moved into a local, so that a nested call from a listener can't change the list being
    // walked.
    auto listeners = std::exchange(_listeners, {});
    for (std::size_t i = 0; clip && i < clip->Events().size(); ++i) {
        const AnimationEvent& event = clip->Events()[i];
        // An event that came due several times since the last call, as after a long frame, is sent
        // once.
        if (Count(event, until, length, loops) <= Count(event, from, length, loops)) continue;
        // Collected anew for each event, because listeners of the previous one may have changed
        // the components.
        listeners.clear();
        for (const auto& component : animator.GetObject().Components()) {
            if (auto* listener = As<IAnimationListener>(component.get())) listeners.emplace_back(listener);
        }
        for (const auto& reference : listeners) {
            // Is null if an earlier listener has destroyed this one.
            IAnimationListener* listener = reference.Get();
            if (listener) Guarded("A listener of the animation event " + event.name, [&] { listener->OnAnimationEvent(event.name); });
        }
        if (!self) break;
    }
    _listeners = std::move(listeners);
}

}  // namespace Engine
