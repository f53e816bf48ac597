#pragma once

#include "game/level/view/ui/LevelView.h"
#include "services/Fwd.h"

// Small displays of a level. Each shows one value of the run and updates it.
namespace Entities::Level {

// Shows the current wave and the number of waves.
class WaveProgressDisplay : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WaveProgressDisplay>& type);
    void SetMaxWaveText(std::string text);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    void OnWaveStarted(int waveIndex);

    Engine::Ref<Engine::Text> _currentWaveText;
    Engine::Ref<Engine::Text> _maxWaveText;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _waveStartedAnimation;
};

class CurrentStageNumberDisplay : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentStageNumberDisplay>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    Engine::Ref<Engine::Text> _stageNumberText;
};

enum class AttributeDisplayState { Normal = 0, PositiveChange = 1, NegativeChange = 2, Merge = 3 };

}  // namespace Entities::Level
