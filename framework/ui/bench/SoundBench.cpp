#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectPlayer.h"

namespace Orvo::Audio {
namespace {

// Measures frames of a battle in which many sounds are requested. The cost should depend on the number of audible sounds, not of requests.
void PlaySounds(benchmark::State& state, int perFrame) {
    Engine::Application application;
    Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
    Engine::StageObject& sounds = Engine::Instantiate(Engine::Assets::GetTemplate("templates/services/sounds"));
    auto& player = *sounds.GetComponent<SoundEffectPlayer>();
    auto* hit = Engine::Assets::Load<SoundEffectDefinition>("data/sounds/hit");
    auto* shot = Engine::Assets::Load<SoundEffectDefinition>("data/sounds/arrow");
    for (auto _ : state) {
        for (int i = 0; i < perFrame; ++i) player.PlaySound(i % 2 ? hit : shot);
        application.Frame(1.0 / 60);
    }
}
void SoundFrame(benchmark::State& state) { PlaySounds(state, 160); }
void SoundFrame_Floor(benchmark::State& state) { PlaySounds(state, 6); }
BENCHMARK(SoundFrame);
BENCHMARK(SoundFrame_Floor);

}  // namespace
}  // namespace Orvo::Audio
