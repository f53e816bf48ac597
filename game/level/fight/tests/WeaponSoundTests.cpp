/*
 * Starts and stops weapon sounds and reads back which audio sources are playing, as a short sorted
 * string. Start and end share one short sound and the loop uses another, so "hl" means one short
 * sound plus the loop. The tests cover repeated calls, a loop held beyond Stop, and destruction
 * while sounds are playing.
 */
#include "framework/ui/tests/SoundTest.h"
#include "game/level/fight/attachments/WeaponSounds.h"

namespace Entities::Level {
namespace {

class WeaponSound : public Orvo::Audio::SoundTest {
protected:
    WeaponSound() {
        config.ShootingStartSound = config.ShootingEndSound = Engine::Assets::Load<Orvo::Audio::SoundEffectDefinition>("data/Hit");
        config.ShootingLoopSound = Engine::Assets::Load<Orvo::Audio::SoundEffectDefinition>("data/Hum");
    }
    // Returns "h" for each playing short sound and "l" for each playing loop.
    std::string Received() const {
        std::string received;
        for (auto* source : Sources()) {
            if (source->State() == Orvo::Audio::PlaybackState::Playing) received += source->Source().Loop() ? 'l' : 'h';
        }
        std::ranges::sort(received);
        return received;
    }

    WeaponSoundConfig config;
    std::unique_ptr<WeaponSounds> sounds = std::make_unique<WeaponSounds>();
};

TEST_F(WeaponSound, LoopsWhileTheWeaponShoots) {
    sounds->Initialize(config);
    sounds->Start();
    // A repeated Start must not add a second loop or start sound, and likewise for Stop below.
    sounds->Start();
    EXPECT_EQ(Received(), "hl");
    Run(1.2);
    EXPECT_EQ(Received(), "l");
    sounds->Stop();
    sounds->Stop();
    EXPECT_EQ(Received(), "h");
    Run(1.2);
    sounds->Start();
    // Destruction ends the loop but lets the short sound finish.
    sounds = nullptr;
    EXPECT_EQ(Received(), "h");
}

TEST_F(WeaponSound, HoldsTheLoopForTheNumberOfShots) {
    config.HoldLoopForShotCount = true;
    sounds->Initialize(config, 0.5f);
    for (int shot = 0; shot < 5; ++shot) sounds->Start();
    Run(1.2);
    sounds->Stop();
    // The loop outlives the Stop at 1.2 seconds: it still plays at 1.8 and has given way to the
    // end sound at 2.1.
    Run(0.6);
    EXPECT_EQ(Received(), "l");
    Run(0.3);
    EXPECT_EQ(Received(), "h");
    Run(1.2);

    sounds->Start();
    sounds->Start();
    sounds->Stop();
    sounds = nullptr;  // cancels the sound that is played when the weapon stops
    // An end sound on top of the start sound would give "hh".
    EXPECT_EQ(Received(), "h");
}

}  // namespace
}  // namespace Entities::Level
