/*
 * Checks three helpers around the storages: re-encrypting a file that was tied to a device id,
 * keeping a save in the preferences instead of in a file, and loading storages one after another.
 * The storages hold an Options object, and their written text is compared too, so these tests also
 * pin the saved format. SavingTest supplies the folder, the game and the clock, which Frame moves
 * on.
 */
#include "engine/content/Preferences.h"
#include "engine/tests/Patience.h"
#include "engine/types/Type.h"
#include "framework/saving/DataStorageUtils.h"
#include "framework/saving/DevicePrefsPersistenceProvider.h"
#include "framework/saving/JSDataStorage.h"
#include "framework/saving/LoadingUtility.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

class Options : public ASaveObject {
public:
    static void Describe(Engine::TypeBuilder<Options>& type) {
        type.Field<&Options::volume>();
        // JSDataStorage writes the field name volume but JsonDocDataStorage the key v, as the
        // expected texts below show.
        type.Saved("v", &Options::volume);
    }
    void WriteDefaults() override { volume = 5; }
    int volume = 0;
};
const Engine::Described<Options> described;

class StorageHelpers : public SavingTest {};

TEST_F(StorageHelpers, MigrateAFileEncryptedWithTheDeviceIdOnceAndBackItUp) {
    std::filesystem::path file = DataStorageUtils::GetFilePath("old.dat");
    auto migrate = [](std::string_view deviceID) { return DataStorageUtils::TryToMigrateFromDeviceID("old", deviceID, "key", "new", false); };
    EXPECT_FALSE(migrate("phone"));
    const std::string progress = R"({"coins":7})";
    // The password takes letters in turn from the device id and the key: phone and key give
    // pkheoyne.
    DataStorageUtils::SaveData(file, progress, "pkheoyne");
    EXPECT_FALSE(migrate("other"));
    for (bool wasKilled : {false, true}) {
        if (wasKilled) DataStorageUtils::SaveData(file, progress, "pkheoyne");  // killed before the new file was written
        EXPECT_TRUE(migrate("phone"));
        EXPECT_EQ(DataStorageUtils::ReadData(file, "new"), progress);
        EXPECT_EQ(DataStorageUtils::ReadData(DataStorageUtils::GetFilePath("old.dat", "_BKP_OLD_"), "pkheoyne"), progress);
    }
    // The file is now encrypted with new, so the password made from the device id no longer opens
    // it.
    EXPECT_FALSE(migrate("phone"));
    EXPECT_EQ(DataStorageUtils::GetAvailableFiles(file.parent_path()), std::vector<std::string>{"old.dat"});
}

TEST_F(StorageHelpers, ASaveCanBeStoredInThePreferences) {
    JSDataStorage<Options> storage("options", {.provider = std::make_shared<DevicePrefsPersistenceProvider>("options.dat")});
    storage.Data().volume = 7;
    storage.Save();
    EXPECT_EQ(Engine::Preferences::GetString("options.dat"), R"({"volume":7})");
    Engine::Preferences::SetString("options.dat", "damaged");
    storage.Load();
    EXPECT_EQ(storage.Data().volume, 5);
    EXPECT_EQ(Engine::Preferences::GetString("options.bkp"), "damaged");
}

TEST_F(StorageHelpers, LoadStoragesInOrderAndCallEachCallback) {
    JsonDocDataStorage<Options> first("first", {.autoLoad = false}), second("second", {.autoLoad = false});
    std::string received;
    auto notify = [&](std::string name) { return ASaveObject::SavedCallback([&, name](ASaveObject&) { received += name; }); };
    // Starts a load before the helper is asked for the same storage; its callback must still run.
    first.LoadAsync();
    LoadingUtility::Load(first, [&](ASaveObject&) {
        received += "1";
        // An exception from this callback must not keep the second storage from loading.
        throw std::runtime_error("broken");
    });
    Engine::Task<> last = LoadingUtility::Load(second, notify("2"));
    Engine::PlayUntil([&] { return last.IsDone(); }, [&] { Frame(0.01); });
    EXPECT_EQ(received, "12");
    EXPECT_EQ(FileText("second"), R"({"v":5})");
}

}  // namespace
}  // namespace Orvo::Saving
