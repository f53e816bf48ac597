#include <nlohmann/json.hpp>

#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/cloud/GrantLedger.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Orvo::CloudSave {
namespace {

using EngineGameServices::BackendError;
using Rewards::Grant;

// Two devices of one player. Each has its own save.
class Grants : public Currencies::EconomyTest {
protected:
    Grants() {
        Write("data/grants", R"({"$type": "GrantsVariable", "saveID": "grants", "dataContainerDefinition": "data/progress"})");
        Write("data/newGrants", R"({"$type": "NewGrantsVariable", "saveID": "newGrants", "dataContainerDefinition": "data/progress"})");
        Write("templates/ledger", R"({"components": [{"$type": "GrantLedger", "grants": "data/grants", "newGrants": "data/newGrants"}]})");
        PlayOn("phone");
    }
    void PlayOn(const std::string& device) {
        application.reset();
        std::filesystem::path first = folder / "phone/sessions", deviceFolder = folder / device;
        std::filesystem::create_directories(deviceFolder);
        if (device != "phone" && !exists(deviceFolder / "sessions"))
            std::filesystem::copy(first, deviceFolder / "sessions", std::filesystem::copy_options::recursive);
        Engine::Paths::SetPersistentData(deviceFolder);
        Restart();
        backend = &Engine::StageObject::Create("Backend").AddComponent<EngineGameServices::DeviceBackend>();
        backend->SetFile(folder / "cloud.json");
        Core::AGame::RegisterService<EngineGameServices::ABackend>(backend.Get());
        Finish(backend->SignInAnonymously({}));
        Finish(Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/ledger")).GetComponent<GrantLedger>()->Load({}));
    }
    static Rewards::IGrantLedger& Ledger() { return *Core::AGame::Service<Rewards::IGrantLedger>(); }
    bool Synchronize() { return Finish(Ledger().Synchronize()); }
    void Give(const std::string& id, int amount) {
        Grant grant(id);
        if (grant.IsNew()) Claimer().TryClaim(std::make_shared<Rewards::CurrencyIntRewardInstance>(Currencies::CurrencyAmount(coins, amount)));
    }

    Engine::Ref<EngineGameServices::DeviceBackend> backend;
};

TEST_F(Grants, AreAddedOnceToEachSave) {
    Give("order:1", 80);
    Give(Grant::NewVideo(), 5);
    EXPECT_TRUE(Synchronize());
    PlayOn("tablet");
    Give("order:1", 80);  // the store reports the same order on the second device
    Give("code:LANTERN", 200);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(Synchronize());
        EXPECT_EQ(Balance(coins), 285);
    }
    PlayOn("phone");
    EXPECT_EQ(Balance(coins), 85);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(Synchronize());
        EXPECT_EQ(Balance(coins), 285);
        PlayOn("phone");
    }
}

TEST_F(Grants, AreCompletedWhenUnknownPartsAreKnown) {
    auto& waiting = Engine::Assets::Load<GrantsVariable>("data/grants")->GetValue()->Waiting;
    waiting["code:A"] = R"({"$type":"multiRew","rews":[{"$type":"crcIRew","UID":"coins","V":5},{"$type":"Later","UID":"coins","V":7}]})";
    for (int expected : {5, 5, 12, 12}) {
        bool isUpdated = expected == 12;
        if (isUpdated && !waiting.empty()) waiting["code:A"].replace(waiting["code:A"].find("Later"), 5, "crcIRew");
        EXPECT_TRUE(Synchronize());
        EXPECT_EQ(Balance(coins), expected);
        EXPECT_EQ(waiting.empty(), isUpdated);
    }
}

TEST_F(Grants, AreSentAgainIfTheBackendDidNotAnswer) {
    Give(Grant::NewVideo(), 5);
    backend->Trouble = {.FailWith = BackendError::NoConnection};
    EXPECT_FALSE(Synchronize());
    PlayOn("phone");
    backend->Trouble = {.LosesAnswers = true};
    EXPECT_FALSE(Synchronize());
    EXPECT_FALSE(Ledger().IsAllKnown());
    backend->Trouble = {};
    EXPECT_TRUE(Synchronize());
    EXPECT_TRUE(Ledger().IsAllKnown());
    EXPECT_EQ(Balance(coins), 5);
    PlayOn("tablet");
    Synchronize();
    EXPECT_EQ(Balance(coins), 5);
}

// Some grants can't be given, for example because a season is over, or because this version of the game doesn't know the reward. They are kept for
// later.
TEST_F(Grants, KeepRewardsThatCannotBeGrantedYet) {
    std::string track = R"({"$type": "BoughtProdRew", "prod": "track"})", money = R"({"$type": "crcIRew", "UID": "coins", "V": 5})";
    std::string text = fmt::format(R"({{"$type": "multiRew", "rews": [{}, {}]}})", track, money);
    Finish(backend->Call("grants", {{"add", {{{"id", "order:1"}, {"text", text}}, {{"id", "order:2"}, {"text", "{of another time"}}}}}));
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(Synchronize());
        EXPECT_EQ(Balance(coins), 5);
        PlayOn("phone");
    }
    auto* waiting = Engine::As<GrantsVariable>(Engine::Assets::Load<Engine::DataSheet>("data/grants"));
    EXPECT_THAT(waiting->GetValue()->Waiting, testing::SizeIs(2));
}

// Granting a claim can cause further rewards, such as the welcome gift of a membership. If they are added to the grant of the claim, the player's
// other devices get them with it. Otherwise, each device grants them separately.
TEST_F(Grants, ContainOnlyRewardsThatBelongToTheClaim) {
    for (bool belongs : {false, true}) {
        auto welcome = [&] {
            Core::AGame::Service<Currencies::ICurrencyManager>()->GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
                [&](Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) {
                    if (belongs && Grant::IsRestoring()) return;
                    std::optional<Grant::Unpacking> part;
                    if (belongs) part.emplace();
                    Claimer().TryClaim(std::make_shared<Rewards::CurrencyIntRewardInstance>(Currencies::CurrencyAmount(gems, 3)));
                });
        };
        PlayOn("phone");
        welcome();
        Give(belongs ? "order:2" : "order:1", 80);
        EXPECT_TRUE(Synchronize());
        PlayOn("tablet");
        welcome();
        EXPECT_TRUE(Synchronize());
        EXPECT_EQ(Balance(coins), belongs ? 160 : 80);
        EXPECT_EQ(Balance(gems), belongs ? 6 : 3);
    }
}

TEST_F(Grants, AreSentAgainAfterTheServerWasRestored) {
    Give("order:1", 80);
    Give(Grant::NewVideo(), 5);
    EXPECT_TRUE(Synchronize());
    std::filesystem::copy(folder / "cloud.json", folder / "backup.json");
    Give("order:2", 100);
    EXPECT_TRUE(Synchronize());
    application.reset();
    std::filesystem::rename(folder / "backup.json", folder / "cloud.json");
    PlayOn("phone");
    Ledger().ReportAgain();
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Balance(coins), 185);
    Give("order:2", 100);
    EXPECT_EQ(Balance(coins), 185);
}

// The second device must get the content that the first one has drawn from the chest, and not draw it again.
TEST_F(Grants, ContainTheDrawnContentOfAChest) {
    Write("data/content",
          R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 4}}]})");
    Write("data/chest", R"({"$type": "ChestDefinition", "rewardGenerator": "data/content"})");
    {
        Grant order("order:chest");
        Claimer().TryClaim(std::make_shared<Rewards::ChestRewardInstance>(Engine::Assets::Load<Rewards::ChestDefinition>("data/chest")));
    }
    EXPECT_EQ(Balance(coins), 4);
    EXPECT_TRUE(Synchronize());
    PlayOn("tablet");
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Balance(coins), 4);
}

// Stores may use long IDs for orders, and designers may create large chests. Grants must support both.
TEST_F(Grants, SupportLongIDsAndManyRewards) {
    std::string order = "order:" + std::string(200, 'x');
    Give(order + "1", 80);
    Give(order + "2", 3);
    {
        Grant chest("order:chest");
        Rewards::RewardList parts;
        for (int i = 0; i < 500; ++i) parts.push_back(std::make_shared<Rewards::CurrencyIntRewardInstance>(Currencies::CurrencyAmount(coins, 1)));
        Claimer().TryClaim(Rewards::RewardUtils::FromList(std::move(parts)));
    }
    EXPECT_TRUE(Synchronize());
    PlayOn("tablet");
    Give(order + "1", 80);
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Balance(coins), 583);
}

// Answers with grants, but without the revision that belongs to them.
class ConfusedBackend : public EngineGameServices::DeviceBackend {
    Engine::Task<std::string> RequestCall(std::string, Engine::Json) override {
        co_return R"({"isAll": false, "grants": [{"id": "film:1", "text": "{\"$type\": \"crcIRew\", \"UID\": \"coins\", \"V\": 5}"}]})";
    }
};
TEST_F(Grants, AreIgnoredInAnInvalidAnswer) {
    auto& confused = Engine::StageObject::Create("Confused").AddComponent<ConfusedBackend>();
    confused.SetFile(folder / "cloud.json");
    Finish(confused.SignInAnonymously({}));
    Core::AGame::UnregisterService<EngineGameServices::ABackend>();
    Core::AGame::RegisterService<EngineGameServices::ABackend>(&confused);
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(Synchronize());
    EXPECT_EQ(Balance(coins), 0);
}

// A save can get a new account, because the backend has deleted the player, or the player has deleted the session and kept the save. The new account
// must know the grants of the save.
TEST_F(Grants, AreSentToANewAccountOfTheSameSave) {
    Give("code:LANTERN", 200);
    Synchronize();
    backend->SignOut(true);
    Finish(backend->SignInAnonymously({}));
    EXPECT_TRUE(Synchronize());
    EXPECT_EQ(Balance(coins), 200);
    EXPECT_THAT(Finish(backend->Call("grants", {{"after", 0}})), testing::HasSubstr("code:LANTERN"));
}

// Grants that aren't recorded with the account yet stay on the device, and are added to the next save.
TEST_F(Grants, ArePreservedIfTheSaveIsReplaced) {
    std::vector<std::pair<Saving::IPersistentDataContainer*, std::string>> before;
    for (const char* variable : {"data/wallets", "data/grants"}) {
        auto* container = Engine::As<Saving::IPersistentDataContainer>(Engine::Assets::Load<Engine::DataSheet>(variable));
        before.emplace_back(container, container->TrySerializeData().value());
    }
    Give("order:1", 80);
    Give(Grant::NewVideo(), 5);
    for (const auto& [container, text] : before) container->TryLoadDataFromExternalString(text, DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(Balance(coins), 0);
    Synchronize();
    EXPECT_EQ(Balance(coins), 85);
}

}  // namespace
}  // namespace Orvo::CloudSave
