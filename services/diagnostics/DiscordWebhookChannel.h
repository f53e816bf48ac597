#pragma once

#include "engine/tasks/Task.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "services/web/Http.h"

namespace Orvo::Utils::Discord {

// Posts messages with attached text files to a channel of the developers' chat. The address is a secret, so the data only contains the name of the
// environment variable that holds it, when the game runs or when its package is built. Without an address, messages are stored in the folder "reports",
// which is in the folder of the saves.
class DiscordWebhookChannel : public Data::AUniqueDefinition {
public:
    struct Field {
        std::string Name;
        std::string Value;
        bool Inline = false;
    };
    struct Person {
        std::string Name;
        std::string Url;
        std::string IconUrl;
    };
    struct Embed {
        Person Author;
        std::string Title;
        std::string Url;  // opened by a click on the title
        std::string Description;
        std::string Color;  // as a decimal number
        std::string ImageUrl;
        std::string ThumbnailUrl;
        std::vector<Field> Fields;
        std::string FooterText;
        std::string FooterIconUrl;
    };
    struct Message {
        std::string UserName;
        std::string AvatarUrl;
        std::string Content;
        std::vector<Embed> Embeds;
        bool IsSilent = false;  // sends no notification to the members
    };
    struct TextFile {
        std::string Filename;
        std::string Data;
        std::string ContentType = "text/plain";
    };

    static void Describe(Engine::TypeBuilder<DiscordWebhookChannel>& type);

    // Sends a message with attached text files. Returns InProgress if it is stored until an address is configured.
    Engine::Task<WebRequestOutcome> Send(Message message, std::vector<TextFile> textFiles);
    void SendAndForget(Message message, std::vector<TextFile> textFiles) { Send(std::move(message), std::move(textFiles)); }

    // Sends the stored messages if an address is configured now.
    void SendStoredMessages();

    // Deletes the stored messages of all channels.
    static void DeleteStoredMessages();

    // Converts the message to the format of the chat service. Mentions are disabled, and strings are shortened to the allowed length.
    static std::string ToJson(const Message& message);

private:
    std::string Address() const;

    std::string _webHookVariable;
};

class DiscordWebhookChannelProvider : public Data::DefinitionsProvider<DiscordWebhookChannel, DiscordWebhookChannelProvider> {};

}  // namespace Orvo::Utils::Discord
