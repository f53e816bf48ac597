#include <gmock/gmock.h>

#include "engine/objects/Object.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"

namespace Orvo::Core {
namespace {

using Engine::LogEntry;
using Engine::LogLevel;
using testing::HasSubstr;

class DebugTest : public testing::Test {
protected:
    // The listener captures this, so it has to go before lines is destroyed.
    ~DebugTest() override { Engine::Log::RemoveListener(key); }

    std::vector<LogEntry> lines;
    // Declared after lines, so that the vector exists before an entry can arrive.
    int key = Engine::Log::AddListener([this](const LogEntry& entry) { lines.push_back(entry); });
};

TEST_F(DebugTest, EntriesHaveLevelContextAndSourceLocation) {
    struct Shop : Engine::Tracked {
    } shop;
    Debug::LogWarning("Sold out", &shop);
    // The entry text is made of the exception's type name and its message.
    Debug::LogException(std::out_of_range("No such offer"));
    DebugLite::LogError(HT::Bold("Closed"));

    ASSERT_EQ(lines.size(), 3);
    EXPECT_EQ(lines[0].level, LogLevel::Warning);
    EXPECT_EQ(lines[0].text, "Sold out");
    EXPECT_EQ(lines[0].context, &shop);
    EXPECT_THAT(lines[0].trace, HasSubstr("LogTests.cpp"));
    EXPECT_EQ(lines[1].level, LogLevel::Exception);
    EXPECT_EQ(lines[1].text, "std::out_of_range: No such offer");
    EXPECT_EQ(lines[2].text, "<b>Closed</b>");
    // DebugLite leaves the trace empty, unlike Debug.
    EXPECT_EQ(lines[2].trace, "");
}

TEST_F(DebugTest, LogsAnyValue) {
    const char* absent = nullptr;
    DebugLite::LogError(absent);
    DebugLite::LogError(nullptr);
    DebugLite::LogWarning(1.5);
    // A single string is logged as it stands; its braces are not format placeholders.
    DebugLite::LogError("{0} stays {as it is}");
    std::vector<std::string> texts;
    for (const LogEntry& line : lines) texts.push_back(line.text);
    EXPECT_THAT(texts, testing::ElementsAre("Null", "Null", "1.5", "{0} stays {as it is}"));
}

TEST(RichText, TagsAddedLaterEncloseEarlierOnes) {
    // The operator works from left to right, so bold is applied first and ends up inside. With
    // nested calls the innermost call is applied first.
    EXPECT_EQ(("a" / RichText::BOLD / RichText::RED).ToString(), "<color=#ff0000ff><b>a</b></color>");
    EXPECT_EQ(HT::Bold(HT::Red("a")).ToString(), "<b><color=#ff0000ff>a</color></b>");
    EXPECT_EQ(HT::Space(HT::Bold("a")).ToString(), "<b>a</b> ");
    EXPECT_EQ(HT::Bold(RichText("a")).ToString(), "<b>a</b>");
    EXPECT_EQ((HT::Bold("a") + HT::Italic("b")).ToString(), "<b>a</b><i>b</i>");
    // Text added to a bare pair of tags goes between them, whereas adding two finished texts joins
    // them.
    EXPECT_EQ((RichText("<b>", "</b>") + "x").ToString(), "<b>x</b>");
    EXPECT_EQ(("a " + HT::Bold("b") + " c").ToString(), "a <b>b</b> c");
    EXPECT_EQ(RichText(RichText::EMPTY).ToString() + RichText().ToString(), "");
}

TEST(RichText, AddingATagChangesTheLeftOperand) {
    RichText line = HT::Bold("a");
    // The result is dropped on purpose: the operator has already changed line itself.
    line / RichText::ITALIC;
    EXPECT_EQ(line.ToString(), "<i><b>a</b></i>");
}

TEST(RichText, FormatsColoursSizesAndSprites) {
    EXPECT_EQ(HT::Color("a", glm::vec4(1, 0, 0, 1)).ToString(), "<color=#FF0000FF>a</color>");
    // Components are limited to 0 to 1 before conversion: -1 gives 00, 0.5 gives 80, 2 gives FF,
    // and NaN gives 00.
    EXPECT_EQ(HT::Color("a", glm::vec4(-1, 0.5, 2, NAN)).ToString(), "<color=#0080FF00>a</color>");
    EXPECT_EQ(HT::Color("a", "#12345678").ToString(), "<color=#12345678>a</color>");
    EXPECT_EQ(HT::Size("a").ToString(), "<size=12>a</size>");
    EXPECT_EQ(HT::Size("a", "50%").ToString(), "<size=50%>a</size>");
    // The default size here is 25, not the 12 of HT::Size.
    EXPECT_EQ(RichText::Size().Prefix(), "<size=25>");
    EXPECT_EQ(fmt::format("{}", HT::GlyphtextSprite("5", "gem", "red")), "5<sprite name=\"gem\" color=red>");
}

TEST(LogPrefix, ContainsTheCallerInAFixedWidth) {
    // The virtual destructor makes the type polymorphic, so the prefix can name GameRoot although
    // the pointer is to Caller.
    struct Caller {
        virtual ~Caller() = default;
    };
    struct GameRoot : Caller {
    } root;
    const Caller* caller = &root;
    EXPECT_EQ(Log::I(caller), "[GameRoot] ");
    EXPECT_EQ(Log::I(caller, "Load"), "[GameRoot] Load ");
    EXPECT_EQ(Log::I("AGame"), "[AGame] ");
    // The width includes both brackets but not the space after them. Width 6 leaves four
    // characters: Storage is cut to Sto and a plus, Ab is padded, and Abcd just fits.
    EXPECT_EQ(Log::I("Storage", 6), "[Sto+] ");
    EXPECT_EQ(Log::I("Ab", 6), "[Ab  ] ");
    EXPECT_EQ(Log::I("Abcd", 6), "[Abcd] ");
    // Width 2 is used up by the brackets.
    EXPECT_THROW(Log::I("Abcd", 2), std::out_of_range);
}

}  // namespace
}  // namespace Orvo::Core
