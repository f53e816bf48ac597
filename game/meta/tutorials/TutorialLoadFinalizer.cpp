/*
 * Takes a player whose flag is still open straight from loading into the current stage in Normal
 * mode, and completes the flag when the tutorial reports its end. Nothing is started before the
 * flag, both services and the stage have been checked. A false result leaves the flag as it was.
 */
#include "game/meta/tutorials/TutorialLoadFinalizer.h"

#include "engine/types/Type.h"
#include "framework/economy/deals/Deal.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Tutorials {

using Orvo::Core::AGame;
using Orvo::Tutorials::ATutorialStepList;
using Orvo::Tutorials::TutorialFlag;

TutorialLoadFinalizer::TutorialLoadFinalizer(TutorialFlag* flag, ATutorialStepList* stepList) : _flag(flag), _tutorialStepList(stepList) {}

Engine::Task<bool> TutorialLoadFinalizer::TryFinalizeLoad() {
    auto* levels = AGame::Service<Level::LevelManager>();
    auto* world = AGame::Service<WorldProgress::WorldManager>();
    auto stage = world ? world->GetCurrentStage() : nullptr;
    if (!_flag || _flag->IsCompleted() || !levels || !stage) co_return false;
    auto context = std::make_shared<Level::StageLevelContext>(stage->Definition(), stage->StageIndex(), Level::StageDiffMode::Normal);
    if (co_await Level::LevelManager::PlayAsync(context, levels->MenuScreen()) != Orvo::Currencies::DealResult::Done) co_return false;
    // Completes the flag when the tutorial has ended. If the player closes the game earlier, the next start opens this stage again.
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    // Copies the Ref instead of capturing this, because the tutorial can end long after this
    // coroutine has returned.
    auto complete = [flag = _flag] { flag->SetIsCompleted(true); };
    // Without a manager, a step list or a tutorial that starts, nobody would call complete later,
    // and the flag would stay open.
    if (!tutorials || !_tutorialStepList || !tutorials->TryStartTutorial(_tutorialStepList.Get(), complete)) complete();
    co_return true;
}

void TutorialLoadFinalizer::Describe(Engine::TypeBuilder<TutorialLoadFinalizer>& type) {
    type.Field<&TutorialLoadFinalizer::_flag>().Needed("New players don't begin in the first stage. Set a TutorialFlag.");
    type.Field<&TutorialLoadFinalizer::_tutorialStepList>();
}

}  // namespace Entities::Tutorials
