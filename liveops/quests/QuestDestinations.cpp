#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/common/NavigationDestinations.h"
#include "game/meta/world/WorldManager.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/skips/SkipitsManager.h"

// Destinations for quests of this game, in addition to screens and windows.
namespace Entities::Quests {

// Selects the highest unlocked stage in Hard mode. The next destination in the list should open the screen with the stages.
class HardStageNavigationDestination : public Global::ANavigationDestination {
public:
    bool IsValid() const override;
    Engine::Task<> Navigate() override;
};

// Shows a video ad.
class VideoNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<VideoNavigationDestination>& type);
    bool IsValid() const override;
    Engine::Task<> Navigate() override;

private:
    std::string _locationID = "quest";  // the place in the game for which the ad is shown; identifies the ad's reward
};

using Level::StageDiffMode;
using Orvo::Core::AGame;
using WorldProgress::WorldManager;

bool HardStageNavigationDestination::IsValid() const {
    auto* world = AGame::Service<WorldManager>();
    return world && world->GetHighestUnlockedStageIndex(StageDiffMode::Hard) >= 0;
}

Engine::Task<> HardStageNavigationDestination::Navigate() {
    CloseWindows();
    auto* world = AGame::Service<WorldManager>();
    if (!IsValid()) co_return;
    world->SetCurrentStage(world->GetStageInstance(world->GetHighestUnlockedStageIndex(StageDiffMode::Hard)), StageDiffMode::Hard);
}

bool VideoNavigationDestination::IsValid() const { return AGame::Service<Orvo::Adverts::IAds>(); }

Engine::Task<> VideoNavigationDestination::Navigate() {
    CloseWindows();
    auto* ads = AGame::Service<Orvo::Adverts::IAds>();
    while (ads && ads->TakeReward(_locationID)) {
    }  // discards the reward of an earlier ad, which would otherwise count for the next one
    auto* skips = AGame::Service<Orvo::Skipits::SkipitsManager>();
    if (!skips || !skips->TrySkipForFree(_locationID)) co_await Orvo::Adverts::WatchVideo(_locationID);
}

void VideoNavigationDestination::Describe(Engine::TypeBuilder<VideoNavigationDestination>& type) {
    type.Base<ANavigationDestination>();
    type.Field<&VideoNavigationDestination::_locationID>().Names("ad placement");
}
static const Engine::Described<HardStageNavigationDestination> hardStage;

}  // namespace Entities::Quests
