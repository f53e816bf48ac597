#pragma once

#include "engine/objects/Component.h"
#include "engine/physics/Collider.h"

// Triggers for the sound middleware Echolane, which isn't part of this build. They keep designers' data and report mistakes in it, but
// don't play anything.
namespace Orvo::Sounds {

class AnimatorTriggerSounds : public Engine::Component {
public:
    struct SoundPreset {
        static void Describe(Engine::TypeBuilder<SoundPreset>& type);

        std::string groupName, variationName;
        float volume = 1;
        bool overridePitch = false;
        float pitch = 1;
    };
    static void Describe(Engine::TypeBuilder<AnimatorTriggerSounds>& type);

    // Logs an error if _sounds has no entry with this index. Plays nothing, because Echolane isn't part of this build. Animations call this function
    // at the moment when the sound should start.
    void PlaySound(int index);

private:
    std::vector<SoundPreset> _sounds;
};

class PlaySoundEcholane : public Engine::Component {
public:
    enum class SoundVariationType { PlaySpecific = 0, PlayRandom = 1 };
    static void Describe(Engine::TypeBuilder<PlaySoundEcholane>& type);

    void PlaySoundAndForget() {}

private:
    std::string _groupName, _variationName;
    SoundVariationType _variationType = SoundVariationType::PlayRandom;
    float _volume = 1;
    float _pitch = 1;
    float _delay = 0;
};

class ButtonSound : public PlaySoundEcholane {};

class PlaySoundOnCollision : public Engine::Component, public Engine::IContactListener {
public:
    static void Describe(Engine::TypeBuilder<PlaySoundOnCollision>& type);
    void OnCollisionEnter(Engine::Collider& ownCollider, Engine::Collider& other) override;

protected:
    virtual void TriggerEvent() {}
    virtual bool Filter(Engine::Collider& other) { return true; }

private:
    std::string _groupName;
};

}  // namespace Orvo::Sounds
