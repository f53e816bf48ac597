/*
 * Tests the helpers around saves: JSON is read with and without exceptions, values are packed and
 * unpacked, and single serializer settings are overridden.
 */
#include "framework/saving/BinaryFormatterUtils.h"
#include "framework/saving/JsonSerializerSettingsOverride.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

class JsonUtils : public SavingTest {};

TEST_F(JsonUtils, ReadValidJsonAndReportInvalidJson) {
    EXPECT_EQ(JsonDocDataStorageUtils::TryDeserialize<int>("42"), 42);
    EXPECT_FALSE(JsonDocDataStorageUtils::TryDeserialize<int>("forty"));
    EXPECT_THROW(JsonDocDataStorageUtils::Deserialize<std::vector<int>>("[1,"), Engine::JsonError);
    // The result is the text "1.2" from the nested list and not the number 1, although both have
    // the key "v".
    EXPECT_EQ(JsonDocDataStorageUtils::PreloadStringValue(R"({"a": {"v": 1, "b": [{"v": "1.2"}]}})", "v"), "1.2");
}

TEST_F(JsonUtils, UnpackPackedValuesAndRejectDamagedData) {
    std::vector<std::string> names(50, "same");
    EXPECT_EQ(BinaryFormatterUtils::TryUnpackWithJson<decltype(names)>(BinaryFormatterUtils::PackWithJson(names)), names);
    BinaryFormatterUtils::Bytes packed = BinaryFormatterUtils::PackWithBinary(names);
    // The names have 200 letters in total, so fewer than 100 bytes show that they were compressed.
    EXPECT_LT(packed.size(), 100u);
    EXPECT_EQ(BinaryFormatterUtils::TryUnpackWithBinary<decltype(names)>(packed), names);
    EXPECT_FALSE(BinaryFormatterUtils::TryUnpackWithBinary<int>(packed));
    // Half of the data is cut off; the result must then be empty, without an exception.
    packed.resize(packed.size() / 2);
    EXPECT_FALSE(BinaryFormatterUtils::TryUnpackWithBinary<decltype(names)>(packed));
    EXPECT_EQ(BinaryFormatterUtils::GetMD5Hash({})[0], 0xd4);
}

TEST_F(JsonUtils, OverrideOnlyEnabledSettings) {
    JsonSerializerSettingsOverride change;
    // The first value switches the override on, the second is the one to use, so ReplaceLists is
    // set to false here and not ignored.
    change.SkipNone = {true, true};
    change.ReplaceLists = {true, false};
    Engine::JsonSettings changed = change.OverrideSettings({});
    EXPECT_TRUE(changed.skipNone);
    EXPECT_FALSE(changed.replaceLists);
}

}  // namespace
}  // namespace Orvo::Saving
