#pragma once

#include <memory>
#include <vector>

#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"

namespace Orvo::View {
class WindowDefinition;
}

namespace Entities::Level {

class ASkillInstance;
class LevelScene;
class RunInstance;
class WorldLevelDifficultyScalingPreset;
struct UnfinishedLevel;

// Either a new run with the skills that it carries along, or an unfinished one.
struct LevelBeginning {
    std::shared_ptr<RunInstance> Run;
    std::vector<std::shared_ptr<ASkillInstance>> CarriedSkills;
    std::shared_ptr<UnfinishedLevel> Before;
    bool IsOver = false;  // and only to be paid
};

// Makes a level's scene ready for a run, and clears it again.
class LevelSetup {
public:
    static Engine::Task<> SetUp(LevelScene& scene, LevelBeginning beginning, const WorldLevelDifficultyScalingPreset* difficulty);
    // Takes the run out of the current scene, but leaves both.
    static void TakeDown(RunInstance* run);

    // Those that the run may open.
    Engine::Task<> PreloadWindows(const RunInstance& run);
    void ReleaseWindows();

private:
    std::vector<Engine::Ref<Orvo::View::WindowDefinition>> _preloadedWindows;
};

}  // namespace Entities::Level
