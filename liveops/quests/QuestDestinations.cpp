#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/common/NavigationDestinations.h"
#include "game/meta/world/WorldManager.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/skips/SkipitsManager.h"

// Destinations for quests of this game, in addition to screens and windows.
namespace Entities::Quests {

using Level::StageDiffMode;
using Orvo::Core::AGame;
using WorldProgress::WorldManager;

// Selects the highest unlocked stage in Hard mode. The next destination in the list should open the screen with the stages.
class HardStageNavigationDestination : public Global::ANavigationDestination {
public:
    bool IsValid() const override {
        auto* world = AGame::Service<WorldManager>();
        return world && world->GetHighestUnlockedStageIndex(StageDiffMode::Hard) >= 0;
    }
    Engine::Task<> Navigate() override {
        CloseWindows();
        auto* world = AGame::Service<WorldManager>();
        if (!IsValid()) co_return;
        world->SetCurrentStage(world->GetStageInstance(world->GetHighestUnlockedStageIndex(StageDiffMode::Hard)), StageDiffMode::Hard);
    }
};

// Shows a video ad.
class VideoNavigationDestination : public Global::ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<VideoNavigationDestination>& type) {
        type.Base<ANavigationDestination>();
        type.Field<&VideoNavigationDestination::_locationID>().Names("ad placement");
    }
    bool IsValid() const override { return AGame::Service<Orvo::Adverts::IAds>(); }
    Engine::Task<> Navigate() override {
        CloseWindows();
        auto* ads = AGame::Service<Orvo::Adverts::IAds>();
        while (ads && ads->TakeReward(_locationID)) {
        }  // discards the reward of an earlier ad, which would otherwise count for the next one
        auto* skips = AGame::Service<Orvo::Skipits::SkipitsManager>();
        if (!skips || !skips->TrySkipForFree(_locationID)) co_await Orvo::Adverts::WatchVideo(_locationID);
    }

private:
    std::string _locationID = "quest";  // the place in the game for which the ad is shown; identifies the ad's reward
};

static const Engine::Described<HardStageNavigationDestination> described;

}  // namespace Entities::Quests
