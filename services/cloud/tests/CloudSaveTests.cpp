#include "engine/Application.h"
#include "engine/content/Paths.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/EGSCloudSaveProvider.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Orvo::CloudSave {
namespace {

using EngineGameServices::BackendError;
using testing::ElementsAre;

class CloudSaveTest : public testing::Test {
protected:
    CloudSaveTest() {
        std::filesystem::remove_all(folder);
        Engine::Paths::SetPersistentData(folder);
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        manager.SetProvider(&provider);
        Core::AGame::RegisterService<EngineGameServices::ABackend>(&backend);
        Finish(backend.SignInAnonymously({}));
    }
    ~CloudSaveTest() override { Engine::Paths::SetPersistentData({}); }

    template <class T>
    T Finish(Engine::Task<T> task) {
        for (int i = 0; i < 100 && !task.IsDone(); ++i) application.Frame(0.5);
        return task.Result();
    }

    std::filesystem::path folder = testing::TempDir() + "cloud-tests";
    Engine::Application application;
    Engine::StageObject& object = Engine::StageObject::Create("Cloud");
    EngineGameServices::DeviceBackend& backend = object.AddComponent<EngineGameServices::DeviceBackend>();
    EngineGameServices::EGSCloudSaveProvider& provider = object.AddComponent<EngineGameServices::EGSCloudSaveProvider>();
    BaseCloudSaveManager& manager = object.AddComponent<BaseCloudSaveManager>();
};

TEST_F(CloudSaveTest, IsThereOnceItHasAProviderThatIsReady) {
    manager.SetProvider(nullptr);
    Engine::Task<> load = manager.Load({});
    EXPECT_THROW(load.Result(), std::runtime_error);
    EXPECT_FALSE(Core::AGame::Service<ICloudSaveData>());
    manager.SetProvider(&provider);
    manager.Load({});
    EXPECT_EQ(Core::AGame::Service<ICloudSaveData>(), &manager);
}

TEST_F(CloudSaveTest, KeepsAndListsItemsByKey) {
    Finish(manager.SaveDataToCloud({{"a", {{"n", 1}}}, {"b", "text"}, {"c", "old"}}));
    Finish(manager.SavePublicDataToCloud({{"name", "Ada"}}));
    EXPECT_TRUE(Finish(manager.DeleteDataOnCloud("c")).Sucessfull);
    EXPECT_EQ(Finish(manager.DeleteDataOnCloud("c")).ErrorCode, BackendError::NotFound);
    EXPECT_THAT(Finish(manager.RetrieveAllKeys()).Value, ElementsAre("a", "b"));
    EXPECT_THAT(Finish(manager.ListPublicKeys()).Value, ElementsAre("name"));
    CloudSaveItems all = Finish(manager.LoadAllDataFromCloud()).Value;
    EXPECT_EQ(all.at("a").value, R"({"n":1})");
    EXPECT_EQ(all.at("b").value, "text");
    EXPECT_TRUE(all.at("b").modified);
    EXPECT_EQ(Finish(manager.LoadDataFromCloud({"b", "x"})).Value.size(), 1u);
    EXPECT_EQ(Finish(manager.LoadPublicPlayerData(backend.PlayerId(), {"name"})).Value.at("name").value, "Ada");
    EXPECT_TRUE(Finish(manager.LoadPublicPlayerData("../somebody", {"name"})).Value.empty());
}

TEST_F(CloudSaveTest, AFailureIsAnAnswer) {
    std::vector<bool> saved;
    Engine::Signal<bool>::Listener listener([&](bool successful) { saved.push_back(successful); });
    manager.SaveDataSavedSignal().AddListener(listener);
    std::array refusals = {BackendError::NoConnection, BackendError::TooMuch, BackendError::Conflict, BackendError::InvalidAccessToken};
    for (int refusal : refusals) {
        backend.Trouble.FailWith = refusal;
        EGSResponse<> response = Finish(manager.SaveDataToCloud({{"a", "1"}}));
        EXPECT_FALSE(response.Sucessfull);
        EXPECT_EQ(response.ErrorCode, refusal);
        EXPECT_FALSE(response.FailureReason.empty());
    }
    EXPECT_EQ(saved, std::vector<bool>(refusals.size(), false));
}

}  // namespace
}  // namespace Orvo::CloudSave
