#include "services/diagnostics/DiscordWebhookChannel.h"

#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/json/Json.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::Utils::Discord {

using Engine::Json;

namespace {

// In letters, of which none is cut.
std::string Shortened(const std::string& text, std::size_t longest) {
    std::size_t end = 0, letters = 0;
    for (; end < text.size(); ++end) {
        bool isNewLetter = (static_cast<unsigned char>(text[end]) & 0xC0) != 0x80;
        if (isNewLetter && ++letters > longest) break;
    }
    return text.substr(0, end);
}

void Add(Json& object, const char* name, const std::string& text, std::size_t longest) {
    if (!text.empty()) object[name] = Shortened(text, longest);
}

// Texts in an object of their own, which is left out when there are none.
using Texts = std::initializer_list<std::pair<const char*, std::string_view>>;
void Add(Json& object, const char* name, Texts texts) {
    for (const auto& [key, text] : texts) Add(object[name], key, std::string(text), 2048);
    if (object[name].empty()) object.erase(name);
}

Json ToJsonObject(const DiscordWebhookChannel::Embed& embed) {
    Json object = Json::object();
    Add(object, "author", {{"name", Shortened(embed.Author.Name, 256)}, {"url", embed.Author.Url}, {"icon_url", embed.Author.IconUrl}});
    Add(object, "title", embed.Title, 256);
    Add(object, "url", embed.Url, 2048);
    Add(object, "description", embed.Description, 4096);
    Add(object, "color", embed.Color, 8);
    Add(object, "image", {{"url", embed.ImageUrl}});
    Add(object, "thumbnail", {{"url", embed.ThumbnailUrl}});
    for (const auto& field : embed.Fields) {
        Json one = Json::object();
        Add(one, "name", field.Name, 256);
        one["value"] = Shortened(field.Value, 1024);
        if (field.Inline) one["inline"] = true;
        object["fields"].push_back(std::move(one));
    }
    Add(object, "footer", {{"text", embed.FooterText}, {"icon_url", embed.FooterIconUrl}});
    return object;
}

Engine::Task<WebRequestOutcome> Keep(std::vector<HttpPart> parts) {
    std::filesystem::path folder = Engine::Paths::PersistentData() / "reports";
    std::string time = DateTime::UtcNow().ToText().substr(0, 23);
    std::ranges::replace(time, ':', '-');
    std::filesystem::create_directories(folder);
    for (const HttpPart& part : parts) {
        std::string name = std::filesystem::path(part.FileName.empty() ? part.Name + ".json" : part.FileName).filename().string();
        Engine::WriteFile(folder / fmt::format("{} {}", time, name), part.Data);
    }
    co_return WebRequestOutcome::Success;
}

}  // namespace

std::string DiscordWebhookChannel::ToJson(const Message& message) {
    Json object = Json::object();
    Add(object, "username", message.UserName, 80);
    Add(object, "avatar_url", message.AvatarUrl, 2048);
    Add(object, "content", message.Content, 2000);
    if (message.IsSilent) object["flags"] = "4096";
    for (const Embed& embed : message.Embeds) object["embeds"].push_back(ToJsonObject(embed));
    object["allowed_mentions"] = {{"parse", Json::array()}};
    return object.dump(-1, ' ', false, Json::error_handler_t::replace);
}

Engine::Task<WebRequestOutcome> DiscordWebhookChannel::Send(Message message, std::vector<TextFile> textFiles) {
    std::string name = UniqueID();
    std::vector<HttpPart> parts{{"payload_json", "application/json", ToJson(message)}};
    for (std::size_t i = 0; i < textFiles.size(); ++i) {
        TextFile& file = textFiles[i];
        if (file.Filename.empty()) {
            Debug::LogError(fmt::format("[{}].Send() - textFile at index {} has null or empty field '_Filename'", name, i));
        } else if (file.Data.empty()) {
            Debug::LogWarning(fmt::format("[{}].Send() - textFile at index {} has null or empty field '_Data'", name, i));
        } else {
            parts.push_back({file.Filename, file.ContentType, std::move(file.Data), file.Filename});
        }
    }
    const char* address = _webHookVariable.empty() ? nullptr : std::getenv(_webHookVariable.c_str());
    if (!address || !*address) co_return co_await Keep(std::move(parts));

    HttpAnswer answer = co_await SendHttp({.Url = address, .Verb = "POST", .Parts = std::move(parts)});
    if (!answer.IsSuccess()) {
        bool isAnswered = answer.Outcome == WebRequestOutcome::ProtocolError;
        Debug::LogError(fmt::format("[{}] {} {} Response: {}", name, isAnswered ? "HTTP Error:" : "Error:", answer.Error, answer.Text));
    }
    co_return answer.Outcome;
}

void DiscordWebhookChannel::Describe(Engine::TypeBuilder<DiscordWebhookChannel>& type) {
    type.Base<AUniqueDefinition>();
    type.Field<&DiscordWebhookChannel::_webHookVariable>();
}
static const Engine::Described<DiscordWebhookChannel> described;
static const Engine::Described<DiscordWebhookChannelProvider> provider;

}  // namespace Orvo::Utils::Discord
