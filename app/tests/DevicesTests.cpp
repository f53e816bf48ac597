#include <nlohmann/json.hpp>

#include "app/tests/ContentCopy.h"
#include "app/tests/GameTest.h"
#include "engine/math/Random.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/account/TwoSavesWindow.h"
#include "liveops/offers/OfferDefinitionProvider.h"
#include "liveops/offers/OfferManager.h"
#include "services/ads/WatchVideo.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/purchasing/IPurchasingManager.h"

namespace App {
namespace {

using namespace Engine;
using namespace Orvo::EngineGameServices;
using Orvo::Core::AGame;
using Orvo::Saving::DirtyFlag;
namespace fs = std::filesystem;

// Three devices of one player, who plays an evening on one of them at a time. Each evening adds one bit to the stardust, so the balance shows which
// evenings a save contains.
class SeveralDevices : public GameTest {
protected:
    using Evenings = std::int64_t;

    SeveralDevices() : GameTest("devices") {
        accepted = LogLevel::Exception;  // accepts warnings and errors, because lost connections cause many of them
        // Lets the game begin at Home, also if it restarts by itself.
        content.Write("data/variables/startsAtHome", R"({"$type": "BoolVariable", "initialValue": true})");
        EngineGameServicesManager::Server = device / "world.json";
        passed = {};
        clockWrong = 0;
        Time::SetWallClock([] {
            auto now = std::chrono::duration<double>(Time::UnscaledNow()) + passed + std::chrono::hours(clockWrong);
            return std::chrono::sys_days(std::chrono::January / 13 / 2025) + std::chrono::duration_cast<std::chrono::milliseconds>(now);
        });
        SwitchTo(0);
        Stardust().Set(0, DirtyFlag::OnEndOfFrame);
        Play(5);
    }
    ~SeveralDevices() override { EngineGameServicesManager::Server.clear(); }

    void SwitchTo(int number) {
        application.reset();
        fs::path folder = device / std::to_string(number), first = device / "0/sessions";
        fs::create_directories(folder);
        if (number != 0 && !fs::exists(folder / "sessions")) fs::copy(first, folder / "sessions", fs::copy_options::recursive);
        Paths::SetPersistentData(folder);
        for (const char* question : {"PP&ToSConsent", "LocalConsentAnswer", "PAConsent"}) Preferences::SetInt(question, 1);
        passed += std::chrono::minutes(10);
        Load();
        while (!AGame::HasInstance() || !AGame::IsLoaded()) Play(0.1);
        Answer();
    }
    static Orvo::Currencies::CurrencyPocket& Pocket(const std::string& currency) {
        return *AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
            Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency));
    }
    static Orvo::Currencies::CurrencyPocket& Stardust() { return Pocket("stardust"); }
    static double Gems() { return Pocket("gems").Value(); }
    static Evenings Here() { return static_cast<Evenings>(Stardust().Value()); }
    static Evenings InCloud() {
        DeviceWorld world = DeviceWorld::Read(EngineGameServicesManager::Server);
        Json save = Json::parse(world.Player(AGame::Service<ABackend>()->PlayerId()).PrivateItems["save"].Text);
        return save["values"]["wallets"]["w"]["Global"]["a"].value("stardust", 0.0);
    }
    // Waits for windows, and closes them. If the player must choose between two saves, each must contain an evening that the other lacks, unless the
    // server was restored: then devices can't know which of their changes it has received. The choice is random.
    void Answer() {
        for (double seconds = 0; seconds < 5; seconds += 0.5) {
            Play(0.5);
            auto* top = AGame::IsLoaded() ? AGame::Service<Orvo::View::WindowManager>()->GetTopWindow() : nullptr;
            if (!top || !Is<Entities::CloudSave::TwoSavesWindow>(top->GetWindowController())) continue;
            Evenings here = Here(), there = InCloud();
            EXPECT_TRUE(wasRestored || ((here & ~there) && (there & ~here)))
                << "The game asked which save to keep, although one of them contains all progress: " << here << " or " << there;
            bool goesOnHere = Random::Range(0, 2) == 0;
            fmt::print("He chooses between {:b} here and {:b} there\n", here, there);
            givenUp |= goesOnHere ? there & ~here : here & ~there;
            top->GetWindowController()->CloseWindow(goesOnHere);
            Play(3);
            while (!AGame::HasInstance() || !AGame::IsLoaded()) Play(0.1);
        }
        AGame::Service<Orvo::View::WindowManager>()->CloseAllWindowsImmediately();
    }
    // Ends the game as if its process had been killed, so that unsaved changes are lost.
    void KillGame() {
        fs::path persistentData = Paths::PersistentData(), saved = persistentData.string() + "-saved";
        for (const auto& file : fs::recursive_directory_iterator(persistentData)) {
            fs::path copy = saved / fs::relative(file.path(), persistentData);
            fs::create_directories(copy.parent_path());
            if (file.is_regular_file()) fs::copy_file(file.path(), copy);
        }
        application.reset();
        fs::remove_all(persistentData);
        fs::rename(saved, persistentData);
    }
    void BackUpOrRestore() {
        application.reset();
        if (!backup) {
            backup = DeviceWorld::Read(EngineGameServicesManager::Server);
            return fmt::print("The world is copied\n");
        }
        fmt::print("The world is restored\n");
        wasRestored = true;
        backup->History = Orvo::Utils::StringHelper::GetGloballyUniqueID(8);
        backup->Write(EngineGameServicesManager::Server);
        backup.reset();
    }
    DeviceBackend& Backend() { return *As<DeviceBackend>(AGame::Service<ABackend>()); }

    // Time that was added to the clock. Static, because the game reads the clock until after this object was destroyed.
    static inline std::chrono::duration<double> passed{};
    static inline int clockWrong = 0;  // hours by which the device's clock is wrong
    ContentCopy content;
    std::optional<DeviceWorld> backup;
    bool wasRestored = false;
    Evenings givenUp = 0;
};

TEST_F(SeveralDevices, LoseNoProgressWithoutThePlayersChoice) {
    constexpr int evenings = 15;
    for (int evening = 0; evening < evenings; ++evening) {
        SCOPED_TRACE(evening);
        if (Random::Range(0, 4) == 0) BackUpOrRestore();
        clockWrong = std::array{0, 24, -24}[Random::Range(0, 3)];
        SwitchTo(Random::Range(0, 3));
        bool isInTunnel = Random::Range(0, 3) == 0;
        fmt::print("Evening {} begins on {} with {:b}{}\n", evening, Paths::PersistentData().filename().string(), Here(),
                   isInTunnel ? " in a tunnel" : "");
        if (isInTunnel) Backend().Trouble = {.FailWith = BackendError::NoConnection};
        else if (Random::Range(0, 4) == 0) Backend().Trouble = {.LosesAnswers = true};
        Play(Random::Range(0, 3));
        Stardust().Add(std::int64_t(1) << evening, DirtyFlag::OnEndOfFrame);
        Play(1);
        switch (Random::Range(0, 4)) {
            case 0: KillGame(); break;
            case 1:
                Application::Pause(true);
                passed += std::chrono::hours(Random::Range(0, 30));  // the device sleeps, possibly over midnight
                Application::Pause(false);
                Play(3);
                break;
            case 2: Application::Pause(true); break;
            default: Play(130);
        }
    }
    clockWrong = 0;
    for (int round = 0; round < 2; ++round) {
        for (int number : {0, 1, 2}) {
            SwitchTo(number);
            Play(130);
        }
    }
    EXPECT_EQ(Here() | givenUp, (Evenings(1) << evenings) - 1);
    EXPECT_EQ(Here(), InCloud());
    fmt::print("He has {:b} and has given up {:b}\n", Here(), givenUp);
}

// The purchase is stored with the account, so both saves contain it. The player needn't choose between the saves.
TEST_F(SeveralDevices, DoNotAskWhichSaveToKeepAfterAPurchase) {
    Json purchasing = ContentCopy::Read("templates/services/purchasing");
    for (Json& component : purchasing["components"]) {
        if (component.is_object() && component["$type"] == "LocalStore") component.erase("dialog");
    }
    content.Write("templates/services/purchasing", purchasing.dump());
    SwitchTo(1);
    Play(5);
    double before = Gems();
    SwitchTo(0);
    Backend().Trouble = {.FailWith = BackendError::NoConnection};
    Stardust().Add(1, DirtyFlag::OnEndOfFrame);
    Play(5);
    SwitchTo(1);
    for (const char* product : {"gems_handful", "circle_month"}) {  // the second one includes coins and a chest
        AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase(product);
        Play(15);
    }
    EXPECT_EQ(Gems(), before + 80);
    SwitchTo(0);
    Play(5);
    EXPECT_EQ(Here(), 1);
    EXPECT_EQ(InCloud(), 1) << "The game waits for an answer";
    EXPECT_EQ(Gems(), before + 80);
    EXPECT_EQ(givenUp, 0);
}

// A full device can send its save, but not store it. When there is room again, the player continues the sent save without a question.
TEST_F(SeveralDevices, ContinueTheSentSaveAfterTheDeviceWasFull) {
    fs::path inTheWay = Orvo::Saving::AJsonDocDataStorage::GetFilePath("progress").string() + ".new";
    Stardust().Add(1, DirtyFlag::OnEndOfFrame);
    Play(1);
    fs::create_directories(inTheWay / "photos");
    Stardust().Add(2, DirtyFlag::OnEndOfFrame);
    Play(130);
    application.reset();
    Application::ExitStatus = 0;
    fs::remove_all(inTheWay);
    SwitchTo(0);
    EXPECT_EQ(Here(), 3);
}

TEST_F(SeveralDevices, KeepTheFirstOfSeveralVideoAdsThatAnOfferCosts) {
    auto offers = [] { return AGame::Service<Orvo::UniversalOffers::OfferManager>(); };
    offers()->CountVideos("deals_chestForVideos", 1);
    SwitchTo(1);
    Stardust().Add(1, DirtyFlag::OnEndOfFrame);
    Play(130);
    SwitchTo(0);
    EXPECT_EQ(Here(), 1);
    EXPECT_EQ(offers()->WatchedVideos("deals_chestForVideos"), 1);
}

TEST_F(SeveralDevices, PayForAVideoAdDuringWhichANewerSaveIsFound) {
    using namespace Orvo::UniversalOffers;
    auto replaceSave = [player = AGame::Service<ABackend>()->PlayerId()](auto items) {
        DeviceWorld world = DeviceWorld::Read(EngineGameServicesManager::Server);
        std::swap(world.Player(player).PrivateItems, items);
        world.Write(EngineGameServicesManager::Server);
        return items;
    };
    auto older = DeviceWorld::Read(EngineGameServicesManager::Server).Player(AGame::Service<ABackend>()->PlayerId()).PrivateItems;
    SwitchTo(1);
    Stardust().Add(1, DirtyFlag::OnEndOfFrame);
    Play(130);
    auto newer = replaceSave(older);
    SwitchTo(0);
    EXPECT_EQ(Here(), 0);
    auto* gift = Assets::Load<ABaseOfferDefinitionProvider>("data/shop/gifts/gemsForVideo")->GetCurrentBaseOffer();
    double before = Gems();
    PurchaseOffer(*gift, "shop");
    Play(1);
    ASSERT_TRUE(Orvo::Adverts::IsVideoRunning());
    replaceSave(newer);
    As<Orvo::CloudSave::SyncCloudSaveManager>(AGame::Service<Orvo::CloudSave::ICloudSaveData>())->SyncDataWithServer(true);
    Play(10);
    Answer();
    EXPECT_EQ(Here(), 1);
    EXPECT_GT(Gems(), before);
}

}  // namespace
}  // namespace App
