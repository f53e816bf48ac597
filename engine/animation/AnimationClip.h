#pragma once

#include "engine/animation/AnimatedProperty.h"
#include "engine/objects/DataSheet.h"
#include "engine/tween/Ease.h"

namespace Engine {

// Which property a track moves: all of it, "scale", or one of its numbers, "position.y".
struct PropertyName {
    std::string text;
    const AnimatedProperty* property = nullptr;
    int part = -1;  // none for all

    friend void WriteJson(JsonWriter& writer, const PropertyName& name);
    friend void ReadJson(const JsonReader& reader, PropertyName& name);
    bool operator==(const PropertyName&) const = default;
};

// [time, value], or [time, value, ease] for how it gets there. Without an ease it goes through its keys on a smooth curve.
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

    // The object itself for an empty path, else one below it.
    StageObject* FindObject(StageObject& root) const;
    const PropertyName& Property() const { return _property; }
    Vector4 Evaluate(float time) const;
    float End() const { return _keys.empty() ? 0 : _keys.back().time; }

private:
    void Smooth();

    std::string _object;
    PropertyName _property;
    std::vector<AnimationKey> _keys;  // by time
};

// Something that is due in the middle of a clip, such as a shot or the end of a window's opening.
struct AnimationEvent {
    static void Describe(TypeBuilder<AnimationEvent>& type);
    float time = 0;
    std::string name;
};

// Moves an object and what is below it. Goes by the name of its file.
class AnimationClip : public DataSheet {
public:
    static void Describe(TypeBuilder<AnimationClip>& type);

    float Length() const { return _length; }  // never quite 0
    bool Loops() const { return _loops; }
    const std::vector<AnimationTrack>& Tracks() const { return _tracks; }
    const std::vector<AnimationEvent>& Events() const { return _events; }

    // Puts an object into the pose of one moment. Who does so all the time has an Animation do it.
    void Sample(StageObject& object, float time) const;

private:
    void Measure();

    float _length = 0;  // where nothing else is said, that of the longest track
    bool _loops = false;
    std::vector<AnimationTrack> _tracks;
    std::vector<AnimationEvent> _events;
};

}  // namespace Engine
