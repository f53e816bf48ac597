#pragma once

#include "services/diagnostics/DiscordWebhookChannel.h"

namespace Orvo::Debugging::Diagnostics {

// Writes down what a player reports, with all that helps to find the reason: the device, the log, and what the game adds.
class DiscordBugReportBuilder {
public:
    using Channel = Utils::Discord::DiscordWebhookChannel;

    std::string UserMessage;
    std::string UserName = "Anonymous";
    std::string UserEmail;
    std::string FilePrefix = "bugreport_";

    void SetAdditionalData(const std::string& key, std::string value);
    // Beside the message, where it is seen at once.
    void SetFieldToReportEmbed(const std::string& key, std::string value, bool isInline = true);
    void AddAttachment(std::string filename, std::string text) { _attachments.push_back({std::move(filename), std::move(text)}); }

    std::string ReportText() const;
    // Whether it arrived.
    Engine::Task<bool> SendToWebhook(Engine::Ref<Channel> channel);
    // It goes as soon as there is an address.
    bool IsKept() const { return _outcome == Utils::WebRequestOutcome::InProgress; }

private:
    std::vector<std::pair<std::string, std::string>> _additionalData;
    std::vector<Channel::Field> _fields;
    std::vector<Channel::TextFile> _attachments;
    std::optional<Utils::WebRequestOutcome> _outcome;
};

}  // namespace Orvo::Debugging::Diagnostics
