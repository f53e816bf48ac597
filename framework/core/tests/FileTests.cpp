/*
 * Checks standard folders, text files, path comparison and file locks on the real file system. The
 * fixture changes the global product and company names for each test and puts them back
 * afterwards. XDG_DATA_HOME must be set before the tests run, because the fixture builds its data
 * path from it.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/Log.h"
#include "engine/content/Paths.h"
#include "framework/core/files/FileHelper.h"
#include "framework/core/files/StandardPaths.h"

namespace Orvo::Utils {
namespace {

namespace fs = std::filesystem;
namespace Paths = Engine::Paths;

class FilesTest : public testing::Test {
protected:
    FilesTest() {
        // The slash must not split the name into two folders, so the tests expect Sword_Shield.
        Paths::ProductName = "Sword/Shield";
        Paths::CompanyName = "";
    }
    ~FilesTest() override {
        Paths::ProductName = product;
        Paths::CompanyName = company;
        StandardPaths::IncludeCompanyName = false;
    }

    // Members are initialized before the constructor body runs, so these keep the names that the
    // body replaces.
    std::string product = Paths::ProductName;
    std::string company = Paths::CompanyName;
    fs::path data = std::getenv("XDG_DATA_HOME");
};

TEST_F(FilesTest, StandardPathsCreateTheirFolders) {
    EXPECT_EQ(StandardPaths::SaveDataDirectory(), data / "Sword_Shield");
    EXPECT_TRUE(fs::is_directory(data / "Sword_Shield"));

    StandardPaths::IncludeCompanyName = true;
    EXPECT_EQ(StandardPaths::SaveDataDirectory(), data / "Sword_Shield") << "Without a company name there is no company folder";
    Paths::CompanyName = "Orvo";
    EXPECT_EQ(StandardPaths::SaveDataDirectory(), data / "Orvo" / "Sword_Shield");

    setenv("XDG_CONFIG_HOME", (data / "config").c_str(), 1);
    EXPECT_EQ(StandardPaths::ConfigDirectory(), data / "config" / "Orvo" / "Sword_Shield");
}

TEST_F(FilesTest, UsesTheUsersLogFolderIfTheSystemLogsAreNotWritable) {
    std::string home = fs::temp_directory_path() / "user-XXXXXX";
    // mkdtemp writes the final name over the X characters, so it needs the string's own buffer.
    ASSERT_TRUE(mkdtemp(home.data()));
    setenv("XDG_STATE_HOME", home.c_str(), 1);
    constexpr uid_t nobody = 65534;
    uid_t user = geteuid();
    // Root could write to the system logs, so the test continues as a user without rights who owns
    // the new folder. Both calls return 0 or -1, and the sum is 0 only if both succeed.
    if (user == 0) ASSERT_EQ(chown(home.c_str(), nobody, -1) + seteuid(nobody), 0);

    EXPECT_EQ(StandardPaths::LogDirectory(), fs::path(home) / "Sword_Shield");

    // The check above is an EXPECT, which does not leave the test when it fails, so the user is
    // always switched back here.
    ASSERT_EQ(seteuid(user), 0);
    fs::remove_all(home);
}

TEST_F(FilesTest, LoadedTextHasNoByteOrderMark) {
    fs::path path = data / "new folder" / "text.txt";
    EXPECT_EQ(FileHelper::LoadData(path), std::nullopt);
    // Also creates the missing folder. A missing file loads as nullopt, an empty one as an empty
    // string.
    FileHelper::SaveData(path, "\uFEFFGrüße");
    EXPECT_EQ(FileHelper::LoadData(path), "Grüße");
    FileHelper::SaveData(path, "");
    EXPECT_EQ(FileHelper::LoadData(path), "");
}

TEST_F(FilesTest, ComparesPathsIgnoringCaseAndRelativeParts) {
    EXPECT_TRUE(FileHelper::ArePathsEqual("saves/../Ä.txt", fs::current_path() / "ä.TXT"));
    EXPECT_FALSE(FileHelper::ArePathsEqual("a.txt", "b.txt"));
}

TEST_F(FilesTest, DetectsLockedAndMissingFiles) {
    std::vector<std::string> lines;
    int key = Engine::Log::AddListener([&](const Engine::LogEntry& entry) { lines.push_back(entry.text); });
    fs::path path = data / "locked.txt";
    EXPECT_EQ(FileHelper::IsFileLocked(path), std::errc::no_such_file_or_directory);
    EXPECT_EQ(lines, std::vector{"File not found! Filepath: " + path.string()});

    FileHelper::SaveData(path, "");
    EXPECT_FALSE(FileHelper::IsFileLocked(path));
    int writer = open(path.c_str(), O_WRONLY);
    // A flock lock belongs to one opening of the file, so it also blocks a second opening in the
    // same process. That lets the test play the other program; close releases the lock.
    flock(writer, LOCK_EX);
    EXPECT_EQ(FileHelper::IsFileLocked(path), std::errc::operation_would_block);
    close(writer);
    Engine::Log::RemoveListener(key);
}

}  // namespace
}  // namespace Orvo::Utils
