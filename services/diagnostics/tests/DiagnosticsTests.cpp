/*
 * Tests the console log, the circular buffer, the device information and the way of a bug report
 * from a builder or a window to a webhook. Reports travel over HTTP to a local server, whose
 * address the channel finds through the variable TEST_REPORTS, so a test chooses between success,
 * refusal and storage by setting or unsetting it. Sending needs frames: the tests advance the
 * application until the task, the overlay, the console or the storage folder shows the end. The
 * environment outlives a test, so each one that sets the variable also unsets it.
 */
#include <gmock/gmock.h>

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/tests/Patience.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/overlay/TweenActionOverlay.h"
#include "services/diagnostics/ABugReportWindowController.h"
#include "services/diagnostics/ConsoleLoggingManager.h"
#include "services/diagnostics/DiscordBugReportBuilder.h"
#include "services/diagnostics/SystemInformationService.h"
#include "services/web/tests/LocalServer.h"

namespace Orvo::Debugging::Diagnostics {
namespace {

using Engine::Log;
using testing::HasSubstr;

class Diagnostics : public TemplateTest {
protected:
    Diagnostics() {
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        // The small limit of four entries lets a test overflow the console with a few lines.
        auto& object = Make(R"({"components": [{"$type": "ConsoleLoggingManager", "maximumConsoleEntries": 4}]})");
        console = object.GetComponent<ConsoleLoggingManager>();
        // Drops what was logged during the setup, so that the tests start from an empty console.
        console->Clear();
    }
    std::string Printed() const {
        std::string text;
        console->PrintToConsole(text, "");
        return text;
    }
    ConsoleLoggingManager* console;
};

TEST_F(Diagnostics, KeepTheNewestLinesOfAllThreads) {
    EXPECT_EQ(Printed(), "No console entries available.\n");
    // The join ends the other thread before the next line is logged, so the order of the two
    // entries is certain.
    std::thread other([] { Log::Warning("first"); });
    other.join();
    Log::Error("second");
    EXPECT_EQ(Printed(), "\n[Warning] first\n\n[Error] second\n");
    // Five lines meet a limit of four: "first" falls out and takes its warning count with it,
    // while "second" becomes the oldest entry at the front.
    for (int i = 0; i < 3; ++i) Log::Info("again");
    EXPECT_EQ(console->WarningCount(), 0);
    EXPECT_EQ(console->ErrorCount(), 1);
    EXPECT_EQ(console->InfoCount(), 3);
    EXPECT_EQ(console->AllEntries().front().Message, "second");
    console->Clear();
    EXPECT_EQ(console->InfoCount(), 0);
    // Clear resets the counts, but AllEntries still returns the four lines.
    EXPECT_EQ(console->AllEntries().size(), 4u);
}

TEST(CircularBuffer, AddsAndRemovesItemsAtBothEnds) {
    CircularBuffer<int> buffer(3, {1, 2, 3});
    // The buffer is full, so an insertion at one end drops the item at the other: 0 pushes out the
    // 3, then the 3 pushes out the 0.
    buffer.PushFront(0);
    EXPECT_EQ(buffer.ToVector(), (std::vector{0, 1, 2}));
    buffer.PushBack(3);
    EXPECT_EQ(buffer.ToVector(), (std::vector{1, 2, 3}));
    buffer.PopBack();
    buffer.PopFront();
    EXPECT_EQ(buffer.ToVector(), (std::vector{2}));
    buffer.PopBack();
    EXPECT_THROW(buffer.PopBack(), std::out_of_range);
    // In an empty buffer the new item is the front and the back at once. This also shows that the
    // buffer still works after the exception.
    buffer.PushFront(4);
    EXPECT_EQ(buffer.Back(), 4);
    // More initial items than the capacity are an error and are not cut off.
    EXPECT_THROW(CircularBuffer<int>(1, {1, 2}), std::invalid_argument);
}

TEST_F(Diagnostics, FormatMemorySizesAndOmitTheDeviceName) {
    // Units are steps of 1024, and decimals are cut after the third, not rounded: 1073741823 bytes
    // are 1023.999999 MB, which rounding would turn into "1024 MB". Trailing zeros vanish, as in
    // "1.5 KB", and a negative size gets its unit by its magnitude.
    std::pair<std::int64_t, const char*> cases[] = {{(1 << 30) - 1, "1023.999 MB"}, {1023, "1023 B"}, {1024, "1 KB"}, {1536, "1.5 KB"},
                                                    {3'892'314'112, "3.625 GB"},    {-2048, "-2 KB"}};
    for (auto [bytes, text] : cases) EXPECT_EQ(SystemInformationService::GetBytesReadable(bytes), text);
    auto titles = [](bool includePrivate) {
        std::string all;
        auto report = SystemInformationService::CreateReport(includePrivate);
        // Looks only at the first category, which is where the device name is expected.
        for (const auto& [title, value] : report.front().second) all += title + ";";
        return all;
    };
    EXPECT_THAT(titles(true), HasSubstr("Device Name"));
    EXPECT_THAT(titles(false), testing::Not(HasSubstr("Device Name")));
}

TEST(DiscordWebhookChannel, OmitsEmptyFields) {
    using Channel = Utils::Discord::DiscordWebhookChannel;
    // Only some fields are set, and the exact comparison shows that the others leave no key
    // behind. The empty list of allowed mentions is written even though the message does not ask
    // for it.
    Channel::Message message{.AvatarUrl = "a", .Embeds = {{.Author = {.Name = "b"}, .Url = "c", .ImageUrl = "d", .FooterText = "e"}}};
    EXPECT_EQ(Channel::ToJson(message), R"({"avatar_url":"a","embeds":[{"author":{"name":"b"},"url":"c","image":{"url":"d"},"footer":{"text":"e"}}],)"
                                        R"("allowed_mentions":{"parse":[]}})");
    EXPECT_THAT(Channel::ToJson({.UserName = "Ada"}), HasSubstr(R"("username":"Ada")"));
    // Discord refuses webhook names that contain "Clyde", so such a name is left out and the
    // message is sent without it.
    EXPECT_THAT(Channel::ToJson({.UserName = "Clyde B"}), testing::Not(HasSubstr("username"))) << "The service would refuse the whole message";
}

// Mentions in the player's text, such as @everyone, must notify nobody. A long text must arrive completely.
TEST_F(Diagnostics, SendAReportToTheDevelopers) {
    // The handler of the server holds references to both strings. They are declared before the
    // server and so outlive it.
    std::string received, refusal;
    Utils::LocalServer server([&](const Utils::LocalServer::Request& request) {
        received = request.Body();
        // While refusal is empty the server accepts the request, otherwise it answers with that
        // status, such as "404 Not Found".
        return refusal.empty() ? Utils::LocalServer::Ok("") : fmt::format("HTTP/1.0 {}\r\nContent-Length: 0\r\n\r\n", refusal);
    });
    content.Write("data/reports.json", R"({"$type": "DiscordWebhookChannel", "uniqueID": "reports", "webHookVariable": "TEST_REPORTS"})");
    Engine::Ref<DiscordBugReportBuilder::Channel> channel = Engine::Assets::Load<DiscordBugReportBuilder::Channel>("data/reports");
    Log::Error("the bridge fell");
    DiscordBugReportBuilder report;
    // These 3018 characters exceed the 2000 that Discord accepts as the content of a message, so
    // the end of the text has to travel in another part of the request.
    report.UserMessage = "@everyone " + std::string(3000, 'a') + " the end";
    report.SetFieldToReportEmbed("Wave", "3");
    report.SetAdditionalData("a", "1");
    report.SetAdditionalData("abc", "2");
    // Starts a new sending of the same report and runs frames until it is done. The result is read
    // only after that, because && stops at a false left side.
    auto send = [&] {
        Engine::Task<bool> sent = report.SendToWebhook(channel);
        return Engine::PlayUntil([&] { return sent.IsDone(); }, [&] { application.Frame(0.02); }) && sent.Result();
    };
    setenv("TEST_REPORTS", server.url.c_str(), 1);
    EXPECT_TRUE(send());
    // JSON would escape a line feed, so the real one after "the end" shows that the whole text
    // arrives as plain text. The keys of the additional data are padded to a common width, here
    // seven characters, which aligns the values.
    EXPECT_THAT(received, testing::AllOf(HasSubstr(R"("allowed_mentions":{"parse":[]})"), HasSubstr("the bridge fell"), HasSubstr(" the end\n"),
                                         HasSubstr("a      - 1\nabc    - 2\n"), HasSubstr(R"("name":"Wave","value":"3")")));
    // Nothing is expected to listen on port 1 of this machine, so the connection fails at once.
    setenv("TEST_REPORTS", "http://127.0.0.1:1/", 1);
    EXPECT_FALSE(send());
    unsetenv("TEST_REPORTS");  // the report is stored until there is an address again
    report.UserMessage = "The lantern is out";
    EXPECT_FALSE(send());
    EXPECT_TRUE(report.IsStored());
    // Forgets the earlier request, so that the checks below can only be met by the stored report.
    received.clear();
    content.Write("addresses/TEST_REPORTS", server.url);  // as in the package of a released game
    channel->SendStoredMessages();
    std::filesystem::path kept = Engine::Paths::PersistentData() / "reports/reports";
    // The folder becomes empty only when the stored report has been delivered and its file
    // removed.
    EXPECT_TRUE(Engine::PlayUntil([&] { return std::filesystem::is_empty(kept); }, [&] { application.Frame(0.02); }));
    // A stored report goes out as a form with the JSON in the part "payload_json" and the details
    // as an attached file.
    EXPECT_THAT(received, testing::AllOf(HasSubstr("name=\"payload_json\""), HasSubstr("The lantern is out"), HasSubstr("filename=\"bugreport_")));

    content.Write("addresses/TEST_REPORTS", "");
    // The result does not matter here. The call leaves a stored report for the loop below, so the
    // variable may only be set afterwards.
    send();
    setenv("TEST_REPORTS", server.url.c_str(), 1);
    // After 404 and 503 the report is kept, since a later attempt may succeed. A 400 refuses the
    // content itself, so the report is removed. It has to come last, because nothing is left to
    // send after it.
    for (auto [answer, isOver] : {std::pair("404 Not Found", false), {"503 Service Unavailable", false}, {"400 Bad Request", true}}) {
        refusal = answer;
        // Resets the error count, so that the wait below ends with the error of this round and not
        // of the one before.
        console->Clear();
        channel->SendStoredMessages();
        EXPECT_TRUE(Engine::PlayUntil([&] { return console->ErrorCount() > 0; }, [&] { application.Frame(0.02); }));
        EXPECT_EQ(std::filesystem::is_empty(kept), isOver) << answer;
    }
    unsetenv("TEST_REPORTS");
}

// A minimal report window that counts how often the error text is requested, which tells the tests
// how many failures were shown. The counter is static because GetErrorMessage is const and the
// windows come from JSON; it therefore keeps its value from one window to the next.
class TestReportWindow : public ABugReportWindowController {
public:
    static void Describe(Engine::TypeBuilder<TestReportWindow>& type) { type.Base<ABugReportWindowController>(); }
    static inline int troubles = 0;
    using ABugReportWindowController::PrepareToOpenWindow;

protected:
    std::string GetUserName() const override { return "Ada"; }
    std::string GetErrorMessage() const override { return ++troubles, "It is still here"; }
    void UpdateReport(DiscordBugReportBuilder&) const override {}
};
// Created before the tests run, so that their JSON can name the type.
const Engine::Described<TestReportWindow> describedWindow;

TEST_F(Diagnostics, AReportCanHaveFurtherEmbedsAndLeaveOutTheVersion) {
    std::string received;
    Utils::LocalServer server([&](const Utils::LocalServer::Request& request) {
        received = request.Body();
        return Utils::LocalServer::Ok("");
    });
    content.Write("data/reports.json", R"({"$type": "DiscordWebhookChannel", "uniqueID": "reports", "webHookVariable": "TEST_REPORTS"})");
    setenv("TEST_REPORTS", server.url.c_str(), 1);
    DiscordBugReportBuilder report;
    report.UserMessage = "Help";
    report.IncludesVersionAndProductName = false;
    report.AddEmbed({.Title = "The inventory"});
    Engine::Task<bool> sent = report.SendToWebhook(Engine::Assets::Load<DiscordBugReportBuilder::Channel>("data/reports"));
    EXPECT_TRUE(Engine::PlayUntil([&] { return sent.IsDone(); }, [&] { application.Frame(0.02); }));
    unsetenv("TEST_REPORTS");
    // The closing quote directly after "Help" shows that neither version nor product name follows.
    // The further embed stands beside the usual "Bug Report" and does not replace it.
    EXPECT_THAT(received, testing::AllOf(HasSubstr(R"("content":"`Message:` Help")"), HasSubstr(R"("title":"Bug Report")"),
                                         HasSubstr(R"("title":"The inventory")")));
}

TEST_F(Diagnostics, ShowTheProgressOfSendingAReport) {
    auto& overlay = Get<ActionProgressOverlay::TweenActionOverlay>(Make(R"({"components": ["RectTransform", "CanvasGroup", "TweenActionOverlay"]})"));
    content.Write("data/reports.json", R"({"$type": "DiscordWebhookChannel", "uniqueID": "reports", "webHookVariable": "TEST_REPORTS"})");
    setenv("TEST_REPORTS", "http://127.0.0.1:1/", 1);
    // Button, input field and controller share one object, so "#Report" serves for both
    // references. The input stays empty, which requireDescription has to permit.
    Engine::StageObject& window = Make(R"({"name": "Report", "components": ["RectTransform", "Button", "InputField", {"$type": "TestReportWindow",
        "submitButton": "#Report", "descInputField": "#Report", "webhookChannel": "data/reports", "requireDescription": false,
        "actionProgressOverlay": {"$type": "TweenActionOverlayMediator"}}]})");
    Get<Engine::Button>(window).Clicked.Dispatch();
    // The entry exists right after the click, before any frame has run.
    EXPECT_EQ(overlay.Entries().size(), 1u);
    EXPECT_TRUE(Engine::PlayUntil([&] { return overlay.Entries().empty(); }, [&] { application.Frame(0.02); }));
    EXPECT_EQ(TestReportWindow::troubles, 1);
    unsetenv("TEST_REPORTS");  // without an address the report must be stored, but the disk is full
    std::filesystem::remove_all(Engine::Paths::PersistentData() / "reports");
    // A plain file where the folder should be makes storing fail, just as a full disk would.
    Engine::WriteFile(Engine::Paths::PersistentData() / "reports", "");
    Get<Engine::Button>(window).Clicked.Dispatch();
    // No frame runs between the click and this check, so a failure to store is shown immediately.
    EXPECT_EQ(TestReportWindow::troubles, 2);
    // Clears the way for the folder again, which later reports need.
    std::filesystem::remove(Engine::Paths::PersistentData() / "reports");

    setenv("TEST_REPORTS", "http://127.0.0.1:1/", 1);
    Engine::StageObject& quick = Make(R"({"name": "Quick", "components": ["RectTransform", "Button", "InputField", {"$type": "TestReportWindow",
        "submitButton": "#Quick", "descInputField": "#Quick", "webhookChannel": "data/reports", "waitForSendCompletion": false, "closeOnSubmit": false,
        "actionProgressOverlay": {"$type": "TweenActionOverlayMediator"}}]})");
    Get<Engine::InputField>(quick).SetTextWithoutNotify("It hangs");
    Get<Engine::Button>(quick).Clicked.Dispatch();
    EXPECT_TRUE(overlay.Entries().empty()) << "The window must not wait for the report";
    EXPECT_EQ(Get<Engine::InputField>(quick).GetText(), "") << "The text is cleared for the next report";
    EXPECT_EQ(TestReportWindow::troubles, 2);
    unsetenv("TEST_REPORTS");
}

TEST_F(Diagnostics, SendAReportWhoseWindowIsClosedMeanwhile) {
    // Atomic, because the test changes it while the server may be answering.
    std::atomic<bool> isBroken = true;
    std::string received;
    Utils::LocalServer server([&](const Utils::LocalServer::Request& request) {
        received = request.Body();
        return isBroken ? "HTTP/1.0 500 Broken\r\nContent-Length: 0\r\n\r\n" : Utils::LocalServer::Ok("");
    });
    content.Write("data/reports.json", R"({"$type": "DiscordWebhookChannel", "uniqueID": "reports", "webHookVariable": "TEST_REPORTS"})");
    setenv("TEST_REPORTS", server.url.c_str(), 1);
    // Builds a new window each time and prepares it as if it were being opened, which is when the
    // text of a failed report is put back.
    auto open = [&]() -> Engine::StageObject& {
        auto& window = Make(R"({"name": "Report", "components": ["RectTransform", "Button", "InputField", {"$type": "TestReportWindow",
            "submitButton": "#Report", "descInputField": "#Report", "webhookChannel": "data/reports"}]})");
        Get<TestReportWindow>(window).PrepareToOpenWindow();
        return window;
    };
    Engine::StageObject* window = &open();
    Get<Engine::InputField>(*window).SetText("The lantern is out");
    Get<Engine::Button>(*window).Clicked.Dispatch();
    // The window goes while the request is under way. Sending must continue without it, and its
    // failure can then only be seen in the console.
    Engine::DestroyNow(window);
    auto hasEnded = [&] { return Printed().find("Failed to send bug report") != std::string::npos; };
    EXPECT_TRUE(Engine::PlayUntil(hasEnded, [&] { application.Frame(0.02); }));
    EXPECT_THAT(received, HasSubstr("The lantern is out"));

    isBroken = false;
    window = &open();
    EXPECT_EQ(Get<Engine::InputField>(*window).GetText(), "The lantern is out") << "The player can try again";
    Get<Engine::Button>(*window).Clicked.Dispatch();
    Engine::DestroyNow(window);
    // Opens a fresh window for each look, since the kept text is only filled in on opening. It
    // stays empty once the server has accepted the report.
    auto isForgotten = [&] { return Get<Engine::InputField>(open()).GetText().empty(); };
    EXPECT_TRUE(Engine::PlayUntil(isForgotten, [&] { application.Frame(0.02); }));
    unsetenv("TEST_REPORTS");
}

}  // namespace
}  // namespace Orvo::Debugging::Diagnostics
