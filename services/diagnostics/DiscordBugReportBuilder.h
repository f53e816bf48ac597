#pragma once

#include <filesystem>

#include "services/diagnostics/DiscordWebhookChannel.h"

namespace Orvo::Debugging::Diagnostics {

// Builds a bug report from the player's message, the device, the log and information from the game. Create it with std::make_shared if its owner can
// be destroyed before the report is sent.
class DiscordBugReportBuilder : public std::enable_shared_from_this<DiscordBugReportBuilder> {
public:
    using Channel = Utils::Discord::DiscordWebhookChannel;

    std::string UserMessage;
    std::string UserName = "Anonymous";
    std::string UserEmail;
    std::string FilePrefix = "bugreport_";
    bool IncludesVersionAndProductName = true;  // begins the message with them

    void SetAdditionalData(const std::string& key, std::string value);
    // Adds a field that is visible in the message itself.
    void SetFieldToReportEmbed(const std::string& key, std::string value, bool isInline = true);
    // Adds a part to the message, after the report's own.
    void AddEmbed(Channel::Embed embed) { _embeds.push_back(std::move(embed)); }
    void AddAttachment(std::string filename, std::string text) { _attachments.push_back({std::move(filename), std::move(text)}); }
    // Attaches the content of a file, if it exists. Deletes the file when the report is sent or stored, so that no later report contains it.
    void MoveAttachment(std::string filename, const std::filesystem::path& file);

    std::string ReportText() const;
    // Returns whether the report was sent.
    Engine::Task<bool> SendToWebhook(Engine::Ref<Channel> channel);
    // Returns whether the report is stored until an address is configured.
    bool IsStored() const { return _outcome == Utils::WebRequestOutcome::InProgress; }

private:
    std::vector<std::pair<std::string, std::string>> _additionalData;
    std::vector<Channel::Field> _fields;
    std::vector<Channel::Embed> _embeds;
    std::vector<Channel::TextFile> _attachments;
    std::vector<std::filesystem::path> _movedFiles;
    std::optional<Utils::WebRequestOutcome> _outcome;
};

}  // namespace Orvo::Debugging::Diagnostics
