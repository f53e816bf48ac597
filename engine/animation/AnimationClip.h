#pragma once

#include "engine/animation/AnimatedProperty.h"
#include "engine/objects/DataSheet.h"
#include "engine/tween/Ease.h"

namespace Engine {

// The property that a track animates: all of it, as "scale", or one of its numbers, as "position.y".
struct PropertyName {
    std::string text;
    const AnimatedProperty* property = nullptr;
    int part = -1;  // the index of the number, or -1 for all

    friend void WriteJson(JsonWriter& writer, const PropertyName& name);
    friend void ReadJson(const JsonReader& reader, PropertyName& name);
    bool operator==(const PropertyName&) const = default;
};

// A value of a property at a time. In files, it is written as [time, value] or [time, value, ease]. Without an ease, the value follows a smooth curve
// through all keys.
struct AnimationKey {
    float time = 0;
    Vector4 value{0, 0, 0, 0};
    Ease ease = Ease::Unset;
    Vector4 slope{0, 0, 0, 0};

    friend void WriteJson(JsonWriter& writer, const AnimationKey& key);
    friend void ReadJson(const JsonReader& reader, AnimationKey& key);
    bool operator==(const AnimationKey&) const = default;
};

class AnimationTrack {
public:
    static void Describe(TypeBuilder<AnimationTrack>& type);

    // Returns the descendant of root that the track animates, or root if the path is empty. Returns null if there is no such object.
    StageObject* FindObject(StageObject& root) const;
    const PropertyName& Property() const { return _property; }
    Vector4 Evaluate(float time) const;
    float End() const { return _keys.empty() ? 0 : _keys.back().time; }

private:
    void Smooth();

    std::string _object;
    PropertyName _property;
    std::vector<AnimationKey> _keys;  // sorted by time
};

// An event at a time of a clip, such as a shot or the end of a window's opening.
struct AnimationEvent {
    static void Describe(TypeBuilder<AnimationEvent>& type);
    float time = 0;
    std::string name;
};

// Animates an object and its descendants. A clip has the same name as its file.
class AnimationClip : public DataSheet {
public:
    static void Describe(TypeBuilder<AnimationClip>& type);

    float Length() const { return _length; }  // in seconds, always above 0
    bool Loops() const { return _loops; }
    const std::vector<AnimationTrack>& Tracks() const { return _tracks; }
    const std::vector<AnimationEvent>& Events() const { return _events; }

    // Puts an object into its pose at a time of the clip, in seconds. Use an Animation component to do so in every frame, because it caches the
    // objects.
    void Sample(StageObject& object, float time) const;

private:
    void Measure();

    float _length = 0;  // in seconds; if the file doesn't set it, the time of the last key or event
    bool _loops = false;
    std::vector<AnimationTrack> _tracks;
    std::vector<AnimationEvent> _events;
};

}  // namespace Engine
