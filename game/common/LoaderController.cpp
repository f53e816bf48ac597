/*
 * Finishes the boot in two phases. OnLoadEnding records this open in the save, and OnLoadCompleted
 * sets the frame rate, reports the load time and starts the store and the banner ad. Both run the
 * steps of the base class first.
 */
#include "game/common/LoaderController.h"

#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/text/Debug.h"
#include "framework/core/versions/GameVersion.h"
#include "game/common/Game.h"
#include "services/ads/placements/MonetizationManager.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Entities::Global {

using Orvo::Purchasing::IPurchasingManager;
namespace FrameRateSetter = Orvo::Utils::FrameRateSetter;

static const Engine::Described<LoaderController> described;

static void InitializePurchasing(IPurchasingManager& purchasing) { purchasing.InitializePurchasing(); }

Engine::Task<> LoaderController::OnLoadEnding() {
    co_await BaseLoaderController::OnLoadEnding();
    Game& game = *Game::Instance();
    // Must come before the count is raised, because IsFirstOpen compares it with 0.
    if (game.IsFirstOpen()) Orvo::Core::Announce("The game was opened for the first time", EventFirstAppOpen());
    game.SetAppOpenCount(game.AppOpenCount() + 1);
    // Once this is done, IsFirstOpenInCurrentVersion returns false, so code that depends on it has
    // to run earlier in the boot.
    if (auto* version = game.GetGameVersion()) game.TryRegisterPlayedVersion(version->GetVersion());
}

void LoaderController::OnLoadCompleted() {
    BaseLoaderController::OnLoadCompleted();
    FrameRateSetter::SetDefaultFrameRate(60);
    // The fraction is cut off, so 1234.9 is sent as 1234, and a missing load time as 0.
    Orvo::Core::Announce("The game has loaded", EventLoadCompleted{.LoadingTime = Engine::Truncate<int>(LoadTime().value_or(0))});
    StartPurchasing();
    if (auto* adverts = Game::Service<Monetization::MonetizationManager>()) adverts->ShowBannerIfPossible("", Orvo::Adverts::BannerPosition::Bottom);
}

// Connects the game to the store. Called after loading, because the store may report earlier purchases at once, and by then all services that grant
// them exist.
void LoaderController::StartPurchasing() {
    if (!Game::IsServiceRegistered<IPurchasingManager>()) Debug::LogError("[LoaderController]: Initialize purchasing failed");
    Game::WhenService<IPurchasingManager>().Then(&InitializePurchasing);
}

}  // namespace Entities::Global
