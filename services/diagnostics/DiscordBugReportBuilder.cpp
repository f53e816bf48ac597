/*
 * Collects the parts of a bug report and sends them as one chat message with text files. The
 * setters only fill lists. SendToWebhook then builds a short visible message from them, attaches
 * the long ReportText and the other files, and hands everything to the channel. The outcome is
 * kept in the builder, because its bool result can't tell a stored report from a failed one. Files
 * that were taken over are deleted only after that outcome is known.
 */
#include "services/diagnostics/DiscordBugReportBuilder.h"

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/types/EnumNames.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/time/DateTime.h"
#include "framework/core/versions/GameVersion.h"
#include "services/diagnostics/ConsoleLoggingManager.h"
#include "services/diagnostics/SystemInformationService.h"

namespace Orvo::Debugging::Diagnostics {

using Core::AGame;

void DiscordBugReportBuilder::SetAdditionalData(const std::string& key, std::string value) {
    if (key.empty()) return Debug::LogError("Key for additional data cannot be null or empty.");
    // A repeated key replaces the value but keeps its first position, so the report lists entries
    // in the order in which they were first set.
    auto found = std::ranges::find(_additionalData, key, &std::pair<std::string, std::string>::first);
    if (found == _additionalData.end()) _additionalData.emplace_back(key, std::move(value));
    else found->second = std::move(value);
}

void DiscordBugReportBuilder::SetFieldToReportEmbed(const std::string& key, std::string value, bool isInline) {
    auto found = std::ranges::find(_fields, key, &Channel::Field::Name);
    // insert returns the position of the new element, so the lines below handle new and existing
    // fields alike.
    if (found == _fields.end()) found = _fields.insert(found, Channel::Field{key});
    found->Value = std::move(value);
    found->Inline = isInline;
}

void DiscordBugReportBuilder::MoveAttachment(std::string filename, const std::filesystem::path& file) {
    // The content is read now, but the file stays on disk until SendToWebhook has succeeded or
    // stored the report. A file that can't be read is skipped without an error.
    std::optional<std::string> text = Engine::ReadFile(file);
    if (!text) return;
    AddAttachment(std::move(filename), std::move(*text));
    _movedFiles.push_back(file);
}

namespace {

const std::string Rule = std::string(44, '-') + "\n";

// Writes each entry as a line "title - value". Titles are padded with spaces, so that the dashes of all lines form a column. Only very long titles
// break it.
std::string Aligned(const SystemInformationService::Lines& lines) {
    std::size_t longest = 0;
    // Titles count for at most 20 characters, so the column is at most 23 wide. With "DPI" and
    // "Resolution", longest is 10 and both are padded to 13. A title of 41 characters pushes its
    // own dash to the right but doesn't widen the other lines.
    for (const auto& [title, value] : lines) longest = std::max(longest, std::min<std::size_t>(title.size(), 20));
    std::string text;
    for (const auto& [title, value] : lines) text += fmt::format("{:<{}} - {}\n", title, longest + 3, value);
    return text;
}

std::optional<DiscordBugReportBuilder::Channel::Embed> LastError(const IConsoleLoggingManager& console) {
    std::vector<ConsoleEntry> entries = console.AllEntries();
    // Searches from the newest entry backwards. It uses all stored entries, so an error from
    // before the last Clear is found too.
    auto last = std::find_if(entries.rbegin(), entries.rend(), [](const ConsoleEntry& entry) { return IsError(entry.LogType); });
    if (last == entries.rend()) return std::nullopt;
    return DiscordBugReportBuilder::Channel::Embed{
        .Title = "Last error",
        .Description = fmt::format("[{}] {}\n{}", Engine::EnumText(last->LogType), last->Message, last->StackTracePreview()),
        .Color = "15548997"};
}

}  // namespace

std::string DiscordBugReportBuilder::ReportText() const {
    std::string text = "ReportMessage\n" + Rule + UserMessage + "\n\n\n";
    text += "Report info:\n" + Rule + "Email               - \n" + UserEmail + "\n";
    text += "Time                - \n" + DateTime::UtcNow().ToInvariantText() + "\n\n";
    text += "AdditionalData\n" + Rule + Aligned(_additionalData) + "System info:\n" + Rule;
    // Passing false leaves out private entries, such as the device's name.
    for (const auto& [category, lines] : SystemInformationService::CreateReport(false)) text += category + "\n" + Rule + Aligned(lines) + "\n";
    text += "\n";
    if (auto* console = AGame::Service<IConsoleLoggingManager>()) {
        text += "\n" + std::string(44, '=') + "\nConsole:\n";
        console->PrintToConsole(text, "");
    }
    return text;
}

Engine::Task<bool> DiscordBugReportBuilder::SendToWebhook(Engine::Ref<Channel> channel) {
    if (!channel) {
        Debug::LogError("Discord webhook channel is null.");
        co_return false;
    }
    auto* game = AGame::HasInstance() ? AGame::Instance() : nullptr;
    auto* version = game ? game->GetGameVersion() : nullptr;
    Channel::Message message{.UserName = UserName};
    if (IncludesVersionAndProductName)
        message.Content = fmt::format("[{} {}]\n", version ? version->GetVersion().GetString(3, "", "003") : "", Engine::Paths::ProductName);
    // The channel shortens the content to 2000 characters. The attached report text still has the
    // whole message.
    message.Content += "`Message:` " + UserMessage;
    message.Embeds.push_back({.Title = "Bug Report", .Fields = _fields});
    std::ranges::copy(_embeds, std::back_inserter(message.Embeds));
    auto* console = AGame::Service<IConsoleLoggingManager>();
    if (auto error = console ? LastError(*console) : std::nullopt) message.Embeds.push_back(std::move(*error));

    std::string time = DateTime::UtcNow().ToText().substr(0, 19);
    // Makes a time like 2030-01-02T03:04:05 into "2030-01-02 03-04-05" for the file name.
    std::ranges::replace(time, 'T', ' ');
    std::ranges::replace(time, ':', '-');
    std::vector<Channel::TextFile> files{{fmt::format("{}{}.txt", FilePrefix, time), ReportText()}};
    std::ranges::copy(_attachments, std::back_inserter(files));
    // Members are used again after this wait, so the builder must still exist when the answer
    // comes.
    _outcome = co_await channel->Send(std::move(message), std::move(files));
    bool hasArrived = _outcome == Utils::WebRequestOutcome::Success;
    // After a failure the files stay, so that a later report can attach them again.
    if (hasArrived || IsStored()) {
        for (std::error_code ignored; const auto& file : _movedFiles) std::filesystem::remove(file, ignored);
    } else {
        Debug::LogError(fmt::format("Failed to send bug report to Discord webhook. Result: {}", Engine::EnumText(*_outcome)));
    }
    co_return hasArrived;
}

}  // namespace Orvo::Debugging::Diagnostics
