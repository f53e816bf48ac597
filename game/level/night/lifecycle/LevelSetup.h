#pragma once

#include <memory>
#include <vector>

#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"

namespace Entities::Level {

class ASkillInstance;
class LevelScene;
class RunInstance;
class WorldLevelDifficultyScalingPreset;
struct UnfinishedLevel;

// The parameters for opening a level: a new run, maybe with skills from the previous floor, or an unfinished run.
struct LevelBeginning {
    std::shared_ptr<RunInstance> Run;
    std::vector<std::shared_ptr<ASkillInstance>> CarriedSkills;
    float CarriedHealth = 0;  // health of the hero at the end of the previous floor; 0 if this is the first one
    std::shared_ptr<UnfinishedLevel> Unfinished;
    bool IsOver = false;  // the run is decided, and only the result is shown
};

// Prepares the scene of a level for a run, and cleans it up.
class LevelSetup {
public:
    static Engine::Task<> SetUp(LevelScene& scene, LevelBeginning beginning, const WorldLevelDifficultyScalingPreset* difficulty);
    // Removes everything of the run from the current scene. Run and scene continue to exist.
    static void RemoveRun(RunInstance* run);

    // Preloads the windows that the run may open.
    Engine::Task<> PreloadWindows(const RunInstance& run);
    void ReleaseWindows();

private:
    std::vector<Engine::Ref<Orvo::View::WindowDefinition>> _preloadedWindows;
};

}  // namespace Entities::Level
