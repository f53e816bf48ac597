/*
 * Checks that preferences survive a restart, background writing and damaged files. The preferences
 * are static, so the fixture directs them to a folder of its own and simulates a restart by
 * switching folders. The tests then compare what was saved with what is read.
 */
#include <gtest/gtest.h>

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

class PreferencesTest : public testing::Test {
protected:
    // XDG_DATA_HOME must be set, as a path can't be made from a null pointer.
    PreferencesTest() : folder(fs::path(std::getenv("XDG_DATA_HOME")) / "preferences-test") { Paths::SetPersistentData(folder); }
    ~PreferencesTest() override {
        Reread();
        fs::remove_all(folder);
    }
    // Reads the preferences again, as in the next run of the program.
    void Reread() {
        // Asking for a key while another folder is set makes the preferences forget the values in
        // memory. Setting the folder back then leads to a new read.
        Paths::SetPersistentData({});
        Preferences::Has("");
        Paths::SetPersistentData(folder);
    }
    fs::path folder;
};

TEST_F(PreferencesTest, SavedValuesPersistAfterARestart) {
    Preferences::SetInt("TargetFPS", 60);
    Preferences::SetFloat("Volume", 0.1f);
    Preferences::SetFloat("Whole", 2);
    Preferences::SetString("Name", "Zo\u00eb \"Z\"");
    Preferences::SetInt("Old", 1);
    Preferences::Delete("Old");
    Preferences::Save();
    // Isn't saved, so the restart has to bring back 60.
    Preferences::SetInt("TargetFPS", 30);
    Reread();
    EXPECT_EQ(Preferences::GetInt("TargetFPS"), 60);
    EXPECT_EQ(Preferences::GetFloat("Volume"), 0.1f);
    EXPECT_EQ(Preferences::GetFloat("Whole"), 2);
    // Saved as a float, so it doesn't count as an int even though it is whole, and the given
    // default is returned.
    EXPECT_EQ(Preferences::GetInt("Whole", 7), 7);
    EXPECT_EQ(Preferences::GetString("Name"), "Zo\u00eb \"Z\"");
    EXPECT_FALSE(Preferences::Has("Old"));
    EXPECT_EQ(Preferences::GetString("Old"), "");
}

TEST_F(PreferencesTest, BackgroundWritesKeepTheLatestValue) {
    Preferences::WritesInBackground = true;
    // The saves follow each other quickly, so an older write that finishes late must not replace
    // night 50.
    for (int night = 1; night <= 50; ++night) {
        Preferences::SetInt("Night", night);
        Preferences::Save();
    }
    // The setting is static and would otherwise stay on for the tests that follow.
    Preferences::WritesInBackground = false;
    Reread();
    EXPECT_EQ(Preferences::GetInt("Night"), 50);
}

TEST_F(PreferencesTest, UsesThePreviousFileIfTheLastOneIsDamaged) {
    std::string lists = "{\"TargetFPS\": 20, \"lists\": " + std::string(100'000, '[') + std::string(100'000, ']') + "}";
    // Three kinds of damage: a text that breaks off, lists nested far too deeply, and valid JSON
    // that isn't an object. The second contains a rate of 20, which must not be used.
    for (const std::string& damaged : {std::string("{\"TargetFPS\": 6"), lists, std::string("[]")}) {
        // Saving twice leaves 40 in the previous file and 50 in the current one. Once the latter
        // is overwritten, 40 is the best value left.
        for (int rate : {40, 50}) {
            Preferences::SetInt("TargetFPS", rate);
            Preferences::Save();
        }
        WriteFile(folder / "preferences.json", damaged);
        Reread();
        EXPECT_EQ(Preferences::GetInt("TargetFPS"), 40);
        // Saving must also work after such a recovery, and the new value must win over the
        // previous file.
        Preferences::SetInt("TargetFPS", 60);
        Preferences::Save();
        Reread();
        EXPECT_EQ(Preferences::GetInt("TargetFPS"), 60);
    }
    // With the previous file gone and the current one empty, there is nothing to fall back on but
    // the caller's default.
    fs::remove(folder / "preferences.old");
    WriteFile(folder / "preferences.json", "");
    Reread();
    EXPECT_EQ(Preferences::GetInt("TargetFPS", 30), 30);
}

}  // namespace
}  // namespace Engine
