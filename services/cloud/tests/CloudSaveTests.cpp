#include "engine/Application.h"
#include "engine/content/Paths.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "services/cloud/BaseCloudSaveManager.h"
#include "services/cloud/LocalCloudSaveProvider.h"

namespace Orvo::CloudSave {
namespace {

using testing::ElementsAre;

class CloudSaveTest : public testing::Test {
protected:
    CloudSaveTest() {
        std::filesystem::remove_all(folder);
        Engine::Paths::SetPersistentData(folder);
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        manager.SetProvider(&provider);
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
    LocalCloudSaveProvider& provider = object.AddComponent<LocalCloudSaveProvider>();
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
    EXPECT_TRUE(Finish(manager.DeleteDataOnCloud("c")).successful);
    EXPECT_EQ(Finish(manager.DeleteDataOnCloud("c")).errorType, CloudSaveErrorType::NotFound);
    EXPECT_THAT(Finish(manager.RetrieveAllKeys()).value, ElementsAre("a", "b"));
    EXPECT_THAT(Finish(manager.ListPublicKeys()).value, ElementsAre("name"));
    CloudSaveItems all = Finish(manager.LoadAllDataFromCloud()).value;
    EXPECT_EQ(all.at("a").value, R"({"n":1})");
    EXPECT_EQ(all.at("b").value, "text");
    EXPECT_TRUE(all.at("b").modified);
    EXPECT_EQ(Finish(manager.LoadDataFromCloud({"b", "x"})).value.size(), 1u);
    EXPECT_EQ(Finish(manager.LoadPublicPlayerData("local", {"name"})).value.at("name").value, "Ada");
    EXPECT_TRUE(Finish(manager.LoadPublicPlayerData("../somebody", {"name"})).value.empty());
}

TEST_F(CloudSaveTest, AFailureIsAnAnswer) {
    std::vector<bool> saved;
    Engine::Signal<bool>::Listener listener([&](bool successful) { saved.push_back(successful); });
    manager.SaveDataSavedSignal().AddListener(listener);
    struct {
        CloudTrouble trouble;
        CloudSaveErrorType type;
        int code;
    } cases[] = {{CloudTrouble::Offline, CloudSaveErrorType::Network, 0},
                 {CloudTrouble::Timeout, CloudSaveErrorType::Network, 408},
                 {CloudTrouble::Refused, CloudSaveErrorType::Unauthorized, 401},
                 {CloudTrouble::Conflict, CloudSaveErrorType::Conflict, 409}};
    for (const auto& [trouble, type, code] : cases) {
        provider.SetTrouble(trouble);
        CloudSaveResponse<> response = Finish(manager.SaveDataToCloud({{"a", "1"}}));
        EXPECT_FALSE(response.successful);
        EXPECT_EQ(response.errorType, type);
        EXPECT_EQ(response.errorCode, code);
        EXPECT_FALSE(response.failureReason.empty());
    }
    EXPECT_THAT(saved, ElementsAre(false, false, false, false));
    provider.SetTrouble(CloudTrouble::BrokenText);
    Finish(manager.SaveDataToCloud({{"a", "1234"}}));
    EXPECT_EQ(Finish(manager.LoadAllDataFromCloud()).value.at("a").value, "12");
}

}  // namespace
}  // namespace Orvo::CloudSave
