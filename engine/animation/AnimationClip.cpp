/*
 * Loads clips from JSON and applies them to objects. Reading resolves the property names and the
 * short forms of key values; after loading, Smooth prepares the curves of a track and Measure
 * settles the length of the clip. Sample then goes through the tracks, finds the target of each,
 * evaluates the curve and sets the property. Evaluate and End both rely on the order of keys that
 * Smooth establishes.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Engine {

void WriteJson(JsonWriter& writer, const PropertyName& name) { writer.Text(name.text); }

void ReadJson(const JsonReader& reader, PropertyName& name) {
    std::string text = reader.Text();
    // The whole text is tried first, because names such as "CanvasGroup.alpha" contain a point
    // themselves.
    name = {text, AnimatedProperty::Find(text)};
    if (name.property) return;
    std::size_t point = text.rfind('.');
    // Accepts a point followed by exactly one letter. The test for npos is needed because npos + 2
    // wraps around to 1, which would match a text of one letter.
    if (point != std::string::npos && point + 2 == text.size()) {
        std::size_t part = std::string_view("xyzwrgba").find(text.back());
        name.property = AnimatedProperty::Find(std::string_view(text).substr(0, point));
        // Both xyzw and rgba map to 0 to 3: in "Graphic.color.a", the letter is at 7, and 7 % 4 is
        // 3. An unknown letter gives npos, which also becomes 3, so the next line has to test part
        // itself.
        name.part = static_cast<int>(part % 4);
        if (name.property && part != std::string::npos && name.part < name.property->Width()) return;
    }
    reader.Fail(fmt::format("Clips can't change '{}'.", text));
}

void WriteJson(JsonWriter& writer, const AnimationKey& key) {
    writer.BeginArray();
    writer.Number(key.time);
    writer.BeginArray();
    for (int i = 0; i < 4; ++i) writer.Number(key.value[i]);
    writer.EndArray();
    // The slope isn't written, since Smooth calculates it again after loading. A missing ease is
    // read back as Unset.
    if (key.ease != Ease::Unset) writer.Write(key.ease);
    writer.EndArray();
}

// Reads the value of a key. A single number is used for all numbers of the property, so that "scale" can be 1.2.
static Vector4 ReadValue(const JsonReader& reader) {
    const Json& json = reader.Value();
    if (json.is_string()) return Numbers<Color>::From(reader.Read<Color>());
    if (json.is_boolean()) return Vector4(json.get<bool>() ? 1.0f : 0.0f);
    if (!json.is_array()) return Vector4(reader.Read<float>());
    if (json.size() > 4) reader.Fail("Expected up to four numbers.");
    // Numbers missing from an array stay 0. A track for "position.y" reads the number at index 1,
    // so its key can be 3 or [0, 3], whereas [3] would give 0.
    Vector4 value(0, 0, 0, 0);
    for (std::size_t i = 0; i < json.size(); ++i) value[static_cast<int>(i)] = reader.Element(i, json[i]).Read<float>();
    return value;
}

void ReadJson(const JsonReader& reader, AnimationKey& key) {
    const Json& json = reader.Value();
    if (!json.is_array() || json.size() < 2 || json.size() > 3) reader.Fail("Expected [time, value] or [time, value, ease].");
    key.time = reader.Element(0, json[0]).Read<float>();
    key.value = ReadValue(reader.Element(1, json[1]));
    key.ease = json.size() == 3 ? reader.Element(2, json[2]).Read<Ease>() : Ease::Unset;
}

void AnimationTrack::Describe(TypeBuilder<AnimationTrack>& type) {
    type.Fields<&AnimationTrack::_object, &AnimationTrack::_property, &AnimationTrack::_keys>();
    type.AfterLoad(&AnimationTrack::Smooth);
}

StageObject* AnimationTrack::FindObject(StageObject& root) const {
    StageObject* object = &root;
    std::string_view path = _object;
    while (object && !path.empty()) {
        std::size_t end = std::min(path.find('/'), path.size());
        object = object->FindChild(path.substr(0, end));
        // The last name has no slash behind it, so the step is limited to what is left.
        // "Window/Icon" first drops 7 characters, then the remaining 4, and the empty path ends
        // the loop.
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return object;
}

// Calculates the slopes of the curve at its keys. The curve is level at each turning point, so that it never leaves the range of its keys.
void AnimationTrack::Smooth() {
    // The stable sort keeps keys with equal times in the order of the file, so two of them can
    // describe a jump from the first value to the second.
    std::ranges::stable_sort(_keys, {}, &AnimationKey::time);
    for (std::size_t i = 1; i + 1 < _keys.size(); ++i) {
        const AnimationKey &before = _keys[i - 1], &after = _keys[i + 1];
        AnimationKey& key = _keys[i];
        float in = key.time - before.time, out = after.time - key.time;
        for (int part = 0; part < 4; ++part) {
            float rise = in > 0 ? (key.value[part] - before.value[part]) / in : 0;
            float next = out > 0 ? (after.value[part] - key.value[part]) / out : 0;
            // The harmonic mean stays below twice the flatter of the two slopes: 1 and 3 give 2 *
            // 1 * 3 / 4 = 1.5. Opposite signs or a flat side give 0. The loop leaves out the first
            // and last key, whose slopes stay 0 as well.
            key.slope[part] = rise * next > 0 ? 2 * rise * next / (rise + next) : 0;
        }
    }
}

Vector4 AnimationTrack::Evaluate(float time) const {
    if (_keys.empty()) return Vector4(0, 0, 0, 0);
    // Finds the first key after the time, so a.time <= time < b.time holds below and width can't
    // be 0, even if keys share a time. Before the first key and after the last one, the value is
    // held.
    auto next = std::ranges::upper_bound(_keys, time, {}, &AnimationKey::time);
    if (next == _keys.begin()) return next->value;
    const AnimationKey& a = *std::prev(next);
    if (next == _keys.end()) return a.value;
    const AnimationKey& b = *next;
    float width = b.time - a.time;
    float t = (time - a.time) / width;
    // The ease belongs to the key at the end of the section and replaces the curve there, slopes
    // included.
    if (b.ease != Ease::Unset) return a.value + (b.value - a.value) * Engine::Evaluate(b.ease, t);
    float t2 = t * t, t3 = t2 * t;
    // This is a cubic Hermite curve. Slopes are per second while t runs from 0 to 1, hence the
    // factor width. With level slopes, t = 0.5 gives 3 * 0.25 - 2 * 0.125 = 0.5, half of the way.
    return a.value + (b.value - a.value) * (3 * t2 - 2 * t3) + (a.slope * (t3 - 2 * t2 + t) + b.slope * (t3 - t2)) * width;
}

void AnimationEvent::Describe(TypeBuilder<AnimationEvent>& type) { type.Fields<&AnimationEvent::time, &AnimationEvent::name>(); }

void AnimationClip::Describe(TypeBuilder<AnimationClip>& type) {
    using Self = AnimationClip;
    type.Fields<&Self::_length, &Self::_loops, &Self::_tracks, &Self::_events>();
    type.AfterLoad(&Self::Measure);
}

void AnimationClip::Measure() {
    if (_length <= 0) {
        for (const AnimationTrack& track : _tracks) _length = std::max(_length, track.End());
        for (const AnimationEvent& event : _events) _length = std::max(_length, event.time);
    }
    // Keeps the length above 0 for a clip that has no keys or events, or has them only at time 0.
    _length = std::max(_length, 0.001f);
}

void AnimationClip::Sample(StageObject& object, float time) const {
    for (std::size_t i = 0; i < _tracks.size(); ++i) {
        const AnimationTrack& track = _tracks[i];
        const auto& [_, property, part] = track.Property();
        StageObject* target = track.FindObject(object);
        Object* owner = target && property ? property->FindOwner(*target) : nullptr;
        if (!owner) continue;
        Vector4 value = track.Evaluate(time);
        if (part >= 0) {
            // The setter takes the whole value, so the other numbers are read from the owner
            // first. Separate tracks for "position.x" and "position.y" therefore add up instead of
            // overwriting each other.
            Vector4 fullValue = property->Get(*owner);
            fullValue[part] = value[part];
            value = fullValue;
        }
        property->Set(*owner, value);
    }
}

}  // namespace Engine
