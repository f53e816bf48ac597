/*
 * Checks that content reads the same from a folder and from a tar package, and that writing keeps
 * pipes and links in place. The fixture writes the files anew for each test. A test then opens the
 * folder or the package and calls ReadsAll, which holds the expectations common to both.
 */
#include "engine/content/ContentFiles.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>

#include "engine/content/AssetCatalogue.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/tests/ContentFolder.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

class ContentFilesTest : public testing::Test {
protected:
    ContentFilesTest() {
        fs::remove_all(folder);
        WriteFile(folder / "settings.json", R"({"firstScene": "Dawn"})");
        WriteFile(folder / "data/sword.json", R"({"$guid": "one", "damage": 7})");
        WriteFile(folder / ("data/" + deep + "/axe.json"), R"({"damage": 9})");
        WriteFile(folder / "data/hit.ogg", "no sound");
    }
    ~ContentFilesTest() override {
        // Content must leave the test folder before the folder is deleted.
        Content::Open("content");
        fs::remove_all(folder);
        fs::remove(package);
    }
    void ReadsAll() {
        EXPECT_EQ(Content::FirstScene(), "Dawn");
        EXPECT_EQ(Content::Read("data/sword")["damage"], 7);
        EXPECT_EQ(Content::Read("data/" + deep + "/axe")["damage"], 9);
        EXPECT_EQ(Content::Find("data/hit").extension(), ".ogg");
        EXPECT_TRUE(Content::Find("data/bow").empty());
        EXPECT_EQ(AssetCatalogue::Current().IdOfGuid("one"), "data/sword");
        // Counts sword, axe and hit through all nested folders; settings.json lies outside data.
        EXPECT_EQ(ContentFiles::In(Content::Root() / "data").size(), 3u);
    }
    // With "data/" in front and the file name behind, this exceeds the 100 bytes of a ustar name,
    // so tar must split the path into prefix and name.
    std::string deep = std::string(90, 'd') + "/" + std::string(60, 'e');
    fs::path folder = fs::path(testing::TempDir()) / "content-files", package = fs::path(testing::TempDir()) / "content-files.tar";
};

TEST_F(ContentFilesTest, ReadsAFolderOnlyOnce) {
    Content::Open(folder);
    ContentFiles::ReadAhead();
    ContentFiles::FinishReading();
    // ReadsAll still expects a damage of 7, so the value must come from what was read ahead.
    WriteFile(folder / "data/sword.json", "{}");
    ReadsAll();
}

TEST_F(ContentFilesTest, ReadsAllFilesFromAPackage) {
    ASSERT_EQ(std::system(fmt::format("tar --format=ustar -cf {} -C {} .", package.string(), folder.string()).c_str()), 0);
    // From here on only the package can supply the files.
    fs::remove_all(folder);
    Content::Open(package);
    ReadsAll();
    EXPECT_EQ(*ContentFiles::ReadPacked(Content::Find("data/hit")), "no sound");

    const std::string whole = *ReadFile(package);
    for (std::size_t length : {1400, 1900}) {  // the package ends once inside a file and once between two files
        WriteFile(package, whole.substr(0, length));
        EXPECT_THROW(Content::Open(package), std::runtime_error) << length;
    }
}

TEST_F(ContentFilesTest, WritesToPipesAndLinksWithoutReplacingThem) {
    fs::path pipe = folder / "pipe", link = folder / "link";
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    std::fstream reader(pipe);  // opened for both directions, so that it doesn't wait for a writer
    WriteFile(pipe, "night\n");
    // Must stop the test on failure: if the pipe had been replaced, getline below would wait
    // forever.
    ASSERT_TRUE(fs::is_fifo(pipe));
    std::string text;
    std::getline(reader, text);
    EXPECT_EQ(text, "night");

    fs::create_symlink(folder / "data/hit.ogg", link);
    WriteFile(link, "a sound");
    EXPECT_TRUE(fs::is_symlink(link));
    EXPECT_EQ(ReadFile(folder / "data/hit.ogg"), "a sound");
}

}  // namespace
}  // namespace Engine
