/*
 * Checks effects, playlist, volume settings, triggers and audio output on the stage that SoundTest
 * builds. Effect tests start a sound, let time pass with Run and then ask its handle or its source
 * for state and volume. Two tests send the output to a file by way of OutputFile, which has to be
 * called before Audio::Open, and another reads back a recording.
 */
#include "engine/audio/AudioFile.h"
#include "engine/content/Files.h"
#include "engine/tests/Patience.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/sound/MusicChange.h"
#include "framework/core/sound/SoundEffectTrigger.h"
#include "framework/ui/tests/SoundTest.h"

namespace Orvo::Audio {
namespace {

using Engine::Assets;

class Sounds : public SoundTest {};

TEST_F(Sounds, ReuseSourcesAndMergeManyEqualSounds) {
    EXPECT_FALSE(player->PlaySound("HIT"));
    EXPECT_FALSE(player->PlaySound("hit"));
    EXPECT_FALSE(player->PlaySound("unknown"));
    EXPECT_EQ(Sources().size(), 2);
    Run(1.1);
    // These calls all happen without a frame in between, so they are merged instead of getting a
    // source each. The result is louder than the effect's own volume of 0.5.
    for (int i = 0; i < 10000; ++i) player->PlaySound("Hit");
    EXPECT_EQ(Sources().size(), 3);
    EXPECT_GT(std::ranges::max(Sources(), {}, [](auto* source) { return source->Source().Volume(); })->Source().Volume(), 0.7f);
}

TEST_F(Sounds, SingleSoundIsPlayedDespiteManyOthers) {
    // These effects aren't in the registered definitions, so they are played by asset instead of
    // by ID.
    AddEffect("Shot", "song", false);
    AddEffect("Victory", "song", false);
    auto play = [&](const char* effect) { player->PlaySound(Assets::Load<SoundEffectDefinition>(effect)); };
    // Two shots at a time, every 0.1 seconds, make 2 seconds in all. The clip lasts 3, so no shot
    // ends in the meantime, and 40 calls still leave only 24 sources. "Victory" uses the same clip
    // but gets a source of its own, so the limit belongs to the effect and not to the clip.
    for (int i = 0; i < 40; ++i) {
        play("data/Shot");
        if (i % 2 == 1) Run(0.1);
    }
    EXPECT_EQ(Sources().size(), 24);
    play("data/Victory");
    EXPECT_EQ(Sources().size(), 25);
}

TEST_F(Sounds, FadesAndHandlesDoNotAffectLaterSounds) {
    // The clip ends after 1 second, long before its fade of 5. The hum then takes over the same
    // source, and neither the rest of the fade nor the old handle may touch it.
    SoundHandle fading = *player->PlaySound("Hit", 1, Fading(5));
    Run(1.1);
    EXPECT_FALSE(player->IsPlaying(fading));
    SoundHandle hum = *player->PlaySound("Hum");
    EXPECT_EQ(Sources().size(), 1);
    player->StopSound(fading);
    Run(5);
    EXPECT_EQ(player->GetSoundVolume(hum), 0.5f);

    // The second stop cuts the fade short. Two seconds later, the fade must not have lowered or
    // stopped the hum that was started after it.
    player->StopSound(hum, Fading(1));
    player->StopSound(hum);
    SoundHandle next = *player->PlaySound("Hum");
    Run(2);
    EXPECT_TRUE(player->IsPlaying(next));
    EXPECT_EQ(player->GetSoundVolume(next), 0.5f);
}

TEST_F(Sounds, KeepTheirVolumeAfterAPause) {
    SoundHandle hum = *player->PlaySound("Hum");
    player->ChangeSoundVolume(hum, 0.3f);
    // Tries pausing and resuming with and without a fade. Resuming after 0.5 seconds interrupts a
    // fade-out of 1 second halfway, near 0.15, and the volume must still return to 0.3 instead of
    // the value reached by then.
    for (bool fadesOut : {false, true}) {
        for (bool fadesIn : {false, true}) {
            player->PauseSound(hum, fadesOut ? std::optional(Fading(1)) : std::nullopt);
            Run(0.5);
            player->ResumeSound(hum, fadesIn ? std::optional(Fading(1)) : std::nullopt);
            Run(2);
            EXPECT_NEAR(player->GetSoundVolume(hum), 0.3f, 0.001f);
            EXPECT_EQ(Sources().front()->State(), PlaybackState::Playing);
            EXPECT_TRUE(player->IsPlaying(hum));
        }
    }
}

TEST_F(Sounds, LoopPlaysToItsEndBeforeItStopsUnlessCancelled) {
    SoundHandle hum = *player->PlaySound("Hum");
    // The loop lasts 1 second, so at 1.4 it is in its second round, which ends at 2. It is still
    // playing at 1.8 and over at 2.1.
    Run(1.4);
    Engine::Task<> ending = player->StopSoundAfterLoopEnds(hum);
    Run(0.4);
    EXPECT_TRUE(player->IsPlaying(hum));
    Run(0.3);
    EXPECT_FALSE(player->IsPlaying(hum));
    EXPECT_EQ(ending.Status(), Engine::TaskStatus::Succeeded);

    hum = *player->PlaySound("Hum");
    std::stop_source stop;
    ending = player->StopSoundAfterLoopEnds(hum, stop.get_token());
    // Cancelling stops the sound immediately instead of waiting for the round to end, and the task
    // ends as cancelled.
    stop.request_stop();
    EXPECT_FALSE(player->IsPlaying(hum));
    EXPECT_EQ(ending.Status(), Engine::TaskStatus::Cancelled);
}

TEST_F(Sounds, PauseWithTheGameUnlessTheyIgnoreTimescale) {
    player->PlaySound("Hit");
    player->PlaySound("Hit", 1, PlaybackOptions{.IgnoreTimescale = true});
    // The flag belongs to no object, so it has to be reset before later tests run. During the
    // pause, the first sound keeps its state and its remaining time, while the second one plays to
    // its end.
    Engine::Audio::IsPaused = true;
    Run(1.1);
    Engine::Audio::IsPaused = false;
    EXPECT_EQ(Sources()[0]->State(), PlaybackState::Playing);
    EXPECT_EQ(Sources()[1]->State(), PlaybackState::Stopped);
    Run(1.1);
    EXPECT_EQ(Sources()[0]->State(), PlaybackState::Stopped);
}

TEST_F(Sounds, PlaylistPlaysSongsInOrder) {
    auto current = [&] { return music->CurrentPlaylistItem() ? music->CurrentPlaylistItem()->Id() : "none"; };
    // The song starts at 0 and ends at 3, so "Last" is playing at 3.2. That one ends at about 4.5,
    // and at 4.7 the list has wrapped around to "song". "Secret" is left out because it is hidden
    // from autoplay.
    music->PlaySong("SONG", Fading(0.5f));
    Run(1);
    EXPECT_EQ(current(), "song");
    // After the fade, the second of the object's own sources plays at the volume of the list
    // entry.
    EXPECT_EQ(sound->GetComponents<EnhancedAudioSource>()[1]->Source().Volume(), 0.5f);
    Run(2.2);
    EXPECT_EQ(current(), "Last");
    Run(1.5);  // the song "Last" started in the middle, so it ends earlier
    EXPECT_EQ(current(), "song");

    music->Pause(Fading(0.1f));
    EXPECT_EQ(current(), "none");
    // Longer than the song itself, so a pause that let it run on would show.
    Run(5);
    music->Resume();
    EXPECT_EQ(current(), "song");
    // Going back from the first entry wraps to the last. Two steps forward then reach "Secret",
    // because hiding it affects autoplay and not PlayNext.
    music->PlayPrevious();
    EXPECT_EQ(current(), "Last");
    music->PlayNext();
    music->PlayNext();
    EXPECT_EQ(current(), "Secret");
    // An unknown song leaves the current one playing, and so does an empty MusicChange.
    music->PlaySong("unknown");
    EXPECT_EQ(current(), "Secret");

    MusicChange().TryApply();
    EXPECT_EQ(current(), "Secret");
    MusicChange("Last", 0, true).TryApply();
    EXPECT_EQ(current(), "Last");
    music->Stop();
    // Autoplay must not start the list again after a stop.
    Run(5);
    EXPECT_EQ(music->State(), PlaybackState::Stopped);
}

TEST_F(Sounds, VolumeFollowsThePlayersSettings) {
    std::vector<std::pair<VolumeType, float>> received;
    manager->VolumeChangedSignal.AddListener({manager, [&](VolumeType type, float volume) { received.emplace_back(type, volume); }});
    content.Write("templates/volume.json", R"({"name": "Volume", "components": ["RectTransform", "Slider", "ToggleState",
        {"$type": "VolumeController", "volumeType": "Effects", "volumeSlider": "#Volume", "mutedToggle": "#Volume"}]})");
    Engine::StageObject& control = Make("templates/volume");
    auto& slider = *control.GetComponent<Engine::Slider>();
    auto& muted = *control.GetComponent<StateControls::AToggleableBehaviour>();
    EXPECT_EQ(slider.Value(), 1);
    // The slider's value is squared: 0.5 becomes a volume of 0.25.
    slider.SetValue(0.5f);
    EXPECT_EQ(manager->EffectsVolume(), 0.25f);
    // -1 is raised to 0, so setting 0 afterwards changes nothing and sends no second signal. NAN
    // is ignored and leaves the music at 0.1.
    manager->SetEffectsVolume(-1);
    manager->SetEffectsVolume(0);
    EXPECT_EQ(slider.Value(), 0);
    EXPECT_TRUE(muted.State());
    manager->SetMusicVolume(0.1f);
    manager->SetMusicVolume(NAN);
    EXPECT_EQ(received,
              (std::vector<std::pair<VolumeType, float>>{{VolumeType::Effects, 0.25f}, {VolumeType::Effects, 0}, {VolumeType::Music, 0.1f}}));
    auto* mixer = Assets::Load<Engine::AudioMixer>("data/mixer");
    // The mixer works in decibels: 20 * log10(0.1) = -20.
    EXPECT_NEAR(*mixer->GetFloat("_MusicVolume"), -20, 0.01f);
    // The volume of a group is multiplied by that of its parent: 0.1 * 0.1 = 0.01.
    content.Write("data/within.json", R"({"$type": "AudioMixerGroup", "parent": "data/around", "mixer": "data/mixer", "volume": "_MusicVolume"})");
    content.Write("data/around.json", R"({"$type": "AudioMixerGroup", "mixer": "data/mixer", "volume": "_MusicVolume"})");
    EXPECT_NEAR(Assets::Load<Engine::AudioMixerGroup>("data/within")->Volume(), 0.01f, 1e-4f);
    // This group is its own parent. Working out its volume must come to an end anyway.
    content.Write("data/ring.json", R"({"$type": "AudioMixerGroup", "parent": "data/ring", "mixer": "data/mixer", "volume": "_MusicVolume"})");
    EXPECT_LT(Assets::Load<Engine::AudioMixerGroup>("data/ring")->Volume(), 0.01f);
    // A volume of 0 has no finite value in decibels, so a very low number stands for silence.
    EXPECT_LT(*mixer->GetFloat("_SFXVolume"), -700);
}

TEST_F(Sounds, LengthIsReadWithoutDecodingTheFile) {
    int count = 0;
    // The path is relative to the working directory. The length must be the same whether the file
    // is read from disk or passed in as bytes.
    for (const auto& entry : std::filesystem::recursive_directory_iterator("content")) {
        if (entry.path().extension() != ".ogg") continue;
        auto packed = std::make_shared<const std::string>(Engine::ReadFile(entry.path()).value());
        float length = Engine::AudioFile(entry.path()).Length();
        EXPECT_EQ(Engine::AudioFile::LengthOf(entry.path(), nullptr), length) << entry.path();
        EXPECT_EQ(Engine::AudioFile::LengthOf(entry.path(), packed), length) << entry.path();
        ++count;
    }
    // Without any file the loop would compare nothing and pass.
    EXPECT_GT(count, 0);
}

TEST_F(Sounds, TriggerPlaysForItsEventsWithAttenuation) {
    content.Write("templates/fire.json", R"({"name": "Fire", "components": ["RectTransform", "Button", {"$type": "SoundEffectTrigger",
        "useAttenuation": true, "minDistance": 0, "attenuationListener": "#Fire/Ear", "soundEffects": [
            {"triggerEvent": "OnEnable", "soundEffect": "data/Hum"}, {"triggerEvent": "OnButtonClick", "soundEffect": "data/Hit"}]}],
        "children": [{"name": "Ear", "position": [5, 0, 0]}]})");
    Engine::StageObject& fire = Make("templates/fire");
    Run(0.1);
    // Stops the test here if there is no source, because the next line uses the first one.
    ASSERT_EQ(Sources().size(), 1);
    // The ear is 5 units away, which halves the effect's volume of 0.5.
    EXPECT_NEAR(Sources()[0]->Source().Volume(), 0.25f, 0.001f);
    fire.GetComponent<Engine::Button>()->Click();
    EXPECT_EQ(Sources().size(), 2);
    // Disabling the object stops the looped hum, but the hit that was already started plays on.
    fire.SetActive(false);
    EXPECT_EQ(Sources()[0]->State(), PlaybackState::Stopped);
    EXPECT_EQ(Sources()[1]->State(), PlaybackState::Playing);
}

// Lets the sound library write to a file instead of playing. Returns the path, which may link to a device. The library reads these settings only once.
std::filesystem::path OutputFile() {
    // The process ID keeps test runs at the same time apart. The path stays the same within a
    // process, because the library wouldn't notice a new one.
    static const std::filesystem::path file = std::filesystem::temp_directory_path() / fmt::format("loudspeakers-{}.wav", getpid());
    std::filesystem::path settings = file.string() + ".conf";
    Engine::WriteFile(settings, fmt::format("[wave]\nfile = {}\n", file.string()));
    setenv("ALSOFT_CONF", settings.c_str(), 1);
    setenv("ALSOFT_DRIVERS", "wave", 1);
    setenv("ALSOFT_LOGLEVEL", "0", 1);
    // Removes a file or link from an earlier test, as creating a link over it would fail. For a
    // link, this removes the link and not the device.
    std::filesystem::remove(file);
    return file;
}

TEST_F(Sounds, OutputDevicePlaysUntilTheClipIsDestroyed) {
    std::filesystem::create_symlink("/dev/null", OutputFile());
    AddClip("long", 8);
    Engine::Audio::Open();
    auto& source = sound->AddComponent<Engine::AudioSource>();
    for (std::string_view clip : {"clips/long", "clips/hit"}) {
        source.SetClip(Assets::Load<Engine::AudioClip>(clip));
        source.SetLoop(true);
        source.Play();
        Run(0.5);
        // Moves to 0.5 and pauses there, so the time has to stand still. Half a second after
        // resuming, the long clip is at 1, and the looped one of 1 second is back at 0.
        source.SetTime(0.5f);
        source.Pause();
        Run(0.5);
        EXPECT_EQ(source.Time(), 0.5f);
        source.Resume();
        Run(0.5);
        EXPECT_NEAR(source.Time(), clip == "clips/hit" ? 0 : 1, 0.001f);
        // Destroying a clip while it plays has to stop its source.
        Engine::DestroyNow(source.Clip());
        Run(0.2);
        EXPECT_FALSE(source.IsPlaying());
    }
    // "Hum" plays the clip that was just destroyed. Nothing is compared here; the test passes if
    // it gets through.
    for (int i = 0; i < 100; ++i) player->PlaySound("Hum");
    Run(0.2);
}

// The samples of the song are positive in its first second, and negative afterwards.
TEST_F(Sounds, ContinueAtTheirTimeAfterTheOutputDeviceWasLost) {
    constexpr int Rate = 1000, Seconds = 1000;
    AddClip("long", Seconds);
    std::string song = *Engine::ReadFile(Engine::Content::Root() / "clips/long.wav");
    // The samples are the last bytes of the file, so counting from the end leaves the header
    // alone. Samples are unsigned with 0x80 as zero, which makes 0x40 negative and 0xc0 positive.
    // The song is long enough not to end while the test waits.
    std::fill(song.end() - Rate * Seconds, song.end(), '\x40');
    std::fill_n(song.end() - Rate * Seconds, Rate, '\xc0');
    content.Write("clips/long.wav", song);
    std::filesystem::path output = OutputFile();
    std::filesystem::create_symlink("/dev/full", output);  // the device is lost when the first samples are written
    Engine::Audio::Open();
    auto& source = sound->AddComponent<Engine::AudioSource>();
    source.SetClip(Assets::Load<Engine::AudioClip>("clips/long"));
    source.Play();
    Run(0.05);
    std::filesystem::remove(output);  // the next device is a new file

    auto firstSample = [&] {  // the first one that isn't silent, or 0
        std::string written = std::filesystem::exists(output) ? *Engine::ReadFile(output) : "";
        constexpr std::size_t Header = 68;
        float sample = 0;
        // Reads whole samples only, since the file may still be growing.
        for (std::size_t at = Header; at + sizeof sample <= written.size() && sample == 0; at += sizeof sample)
            std::memcpy(&sample, written.data() + at, sizeof sample);
        return sample;
    };
    EXPECT_TRUE(Engine::PlayUntil([&] { return firstSample() != 0; }, [this] { Run(0.05); }));
    // A song that started again from the beginning would be heard with a positive sample first.
    EXPECT_LT(firstSample(), 0);
}

TEST_F(Sounds, StartSilentlyDuringAnAd) {
    AddClip("loud", 1);
    std::string loud = *Engine::ReadFile(Engine::Content::Root() / "clips/loud.wav");
    // Anything but 0x80 can be heard, so silence in the recording can come only from muting.
    std::fill(loud.end() - 1000, loud.end(), '\xc0');
    content.Write("clips/loud.wav", loud);
    auto& source = sound->AddComponent<Engine::AudioSource>();
    source.SetClip(Assets::Load<Engine::AudioClip>("clips/loud"));
    std::filesystem::path recording = Engine::Content::Root() / "recording.wav";
    constexpr std::size_t Header = 88;
    for (bool isMuted : {true, false}) {
        Engine::Audio::Record(recording);
        Engine::Audio::IsMuted = isMuted;
        source.Play();
        Run(0.2);
        // Closing comes before reading, so that the recording is complete. The round without
        // muting is the last one, which leaves the flag off for later tests.
        Engine::Audio::Close();
        std::string samples = Engine::ReadFile(recording)->substr(Header);
        EXPECT_EQ(samples.find_first_not_of('\0') == std::string::npos, isMuted);
    }
}

}  // namespace
}  // namespace Orvo::Audio
