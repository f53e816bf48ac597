#pragma once

#include "engine/tasks/Task.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "services/web/Http.h"

namespace Orvo::Utils::Discord {

// Posts messages with texts attached to a room of the developers' chat. Its address is a secret, so content only names the variable of
// the environment that holds it. Until that is set, messages wait in the folder "reports" beside the saves.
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
        std::string Url;  // where its title leads
        std::string Description;
        std::string Color;  // a decimal number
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
        bool IsSilent = false;  // nobody's phone rings for it
    };
    struct TextFile {
        std::string Filename;
        std::string Data;
        std::string ContentType = "text/plain";
    };

    static void Describe(Engine::TypeBuilder<DiscordWebhookChannel>& type);

    // InProgress where it waits for an address.
    Engine::Task<WebRequestOutcome> Send(Message message, std::vector<TextFile> textFiles);
    void SendAndForget(Message message, std::vector<TextFile> textFiles) { Send(std::move(message), std::move(textFiles)); }

    // Those that have waited for an address, if there is one now.
    void SendKept();

    // As the chat service takes it: nobody is called by what a player has written, and nothing is longer than it may be.
    static std::string ToJson(const Message& message);

private:
    std::string Address() const;

    std::string _webHookVariable;
};

class DiscordWebhookChannelProvider : public Data::DefinitionsProvider<DiscordWebhookChannel, DiscordWebhookChannelProvider> {};

}  // namespace Orvo::Utils::Discord
