/*
 * Sets up a complete sound service for tests from files written on the spot. The constructor
 * writes clips, effects, variables and a template, then instantiates the template and keeps
 * pointers to its components. Tests start sounds through player, music or manager, move time on
 * with Run and look at the result through Sources.
 */
#pragma once

#include "engine/audio/Audio.h"
#include "framework/core/sound/PlaylistController.h"
#include "framework/saving/variables/Variables.h"
#include "framework/ui/sound/SoundManager.h"
#include "framework/ui/tests/WindowTest.h"

namespace Orvo::Audio {

// Runs a sound service with a short effect, a looped one and three songs.
class SoundTest : public testing::Test {
protected:
    SoundTest() {
        for (auto [name, seconds] : {std::pair("hit", 1), {"song", 3}, {"other", 3}}) AddClip(name, seconds);
        AddEffect("Hit", "hit", false);
        AddEffect("Hum", "hit", true);
        content.Write("GlobalData.json", R"({"$type": "GlobalData", "registeredDataSheets": [
            {"type": "SoundEffectDefinitionsTranslator", "asset": "data/sounds"}]})");
        content.Write("data/sounds.json", R"({"$type": "SoundEffectDefinitionsTranslator", "definitions": ["data/Hit", "data/Hum"]})");
        content.Write("data/mixer.json", R"({"$type": "AudioMixer", "parameters": {"_MusicVolume": 0, "_SFXVolume": 0, "_LowPass": 22000}})");
        for (std::string name : {"music", "effects"}) {
            content.Write("data/" + name + ".json", R"({"$type": "FloatVariable", "initialValue": 1})");
        }
        // All components sit on one object, hence "#Sound" everywhere. The first song has no ID
        // and is known by its clip's name, "song". "Last" starts at 1.5 of its 3 seconds, so it
        // plays for only 1.5.
        content.Write("templates/sound.json", R"({"name": "Sound", "components": ["SoundEffectPlayer",
            {"$type": "PlaylistController", "autoplay": true, "wrapAround": true, "playlist": [
                {"audioClips": ["clips/song"], "volume": 0.5}, {"id": "Secret", "audioClip": "clips/song", "hideFromAutoplay": true},
                {"id": "Last", "audioClip": "clips/other", "randomizeStartPoints": true, "randomStartPoints": [1.5]}]},
            {"$type": "SoundManager", "musicVolumeVariable": "data/music", "effectsVolumeVariable": "data/effects", "audioMixer": "data/mixer",
             "playlistController": "#Sound", "soundEffectPlayer": "#Sound"}]})");
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        sound = &Make("templates/sound");
        manager = sound->GetComponent<SoundManager>();
        player = manager->GetSoundEffectPlayer();
        music = manager->GetPlaylistController();
    }

    // Writes a WAV file of silence with one channel and one unsigned byte per sample, where 0x80
    // is the middle. Two 16-bit fields share a number: 0x10001 is PCM with one channel, 0x80001 is
    // a block of 1 byte with 8 bits. Three seconds give 3000 sample bytes and a RIFF size of 3036.
    void AddClip(const std::string& name, int seconds) {
        constexpr int Rate = 1000;
        // Copies the bytes in memory order, which fits WAV on little-endian machines.
        auto number = [](std::uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
        std::uint32_t size = seconds * Rate;
        content.Write("clips/" + name + ".wav", "RIFF" + number(size + 36) + "WAVEfmt " + number(16) + number(0x10001) + number(Rate) + number(Rate) +
                                                    number(0x80001) + "data" + number(size) + std::string(size, '\x80'));
    }
    void AddEffect(const std::string& name, const std::string& clip, bool loop) {
        content.Write("data/" + name + ".json", fmt::format(R"({{"$type": "SoundEffectDefinition", "uniqueID": "{}", "volume": 0.5,
            "variations": [{{"clip": "clips/{}", "loop": {}}}]}})",
                                                            name, clip, loop));
    }
    static Engine::StageObject& Make(const std::string& id) { return Engine::Instantiate(Engine::Assets::GetTemplate(id)); }
    // Advances in frames of 0.05 seconds. The small margin prevents an extra frame when the summed
    // steps end up slightly below the target.
    void Run(double seconds) {
        for (double time = 0; time < seconds - 0.001; time += 0.05) application.Frame(0.05);
    }
    // Lists the effect sources, which are children of the sound object and stay there for reuse.
    // The playlist's sources are components of the object itself and aren't included.
    std::vector<EnhancedAudioSource*> Sources() const {
        std::vector<EnhancedAudioSource*> sources;
        for (const auto& child : sound->Children()) sources.push_back(child->GetComponent<EnhancedAudioSource>());
        return sources;
    }
    static PlaybackOptions Fading(float seconds) { return {.TransitionParams = TransitionParameters(seconds, Engine::Ease::Linear)}; }

    // Members are built in this order and destroyed in reverse, so the folder exists for as long
    // as the application does.
    Engine::ContentFolder content;
    Engine::Application application;
    Engine::StageObject* sound;
    SoundManager* manager;
    SoundEffectPlayer* player;
    PlaylistController* music;
};

}  // namespace Orvo::Audio
