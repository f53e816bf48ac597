/*
 * Turns a message into JSON and posts it with its text files as a multipart request. Send looks up
 * the address each time: with one, it posts at once, and without one, it writes the same parts as
 * files into a folder for the message. At the start of the game, the component at the end asks
 * each channel to read its folders back, post them and delete those that are finished. A post that
 * fails in Send is not stored, so its caller has to react to the outcome.
 */
#include "services/diagnostics/DiscordWebhookChannel.h"

#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/json/Json.h"
#include "engine/objects/Component.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::Utils::Discord {

using Engine::Json;
namespace fs = std::filesystem;

namespace {

// Limits the text to a number of characters, without cutting one of them.
std::string Shortened(const std::string& text, std::size_t longest) {
    std::size_t end = 0, letters = 0;
    for (; end < text.size(); ++end) {
        // In UTF-8, bytes of the form 10xxxxxx continue a character, so only the others are
        // counted. For "né" (3 bytes) and a limit of 1, the loop stops at the first byte of "é"
        // and returns "n". With a limit of 2, all 3 bytes are kept.
        bool isNewLetter = (static_cast<unsigned char>(text[end]) & 0xC0) != 0x80;
        if (isNewLetter && ++letters > longest) break;
    }
    return text.substr(0, end);
}

void Add(Json& object, const char* name, const std::string& text, std::size_t longest) {
    if (!text.empty()) object[name] = Shortened(text, longest);
}

// Adds an object with the given name and these members. Empty strings are left out. If all are empty, no object is added.
using Texts = std::initializer_list<std::pair<const char*, std::string_view>>;
void Add(Json& object, const char* name, Texts texts) {
    // object[name] creates a null member, which becomes an object when the first text is added. If
    // it is still null at the end, it counts as empty and is erased below.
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
        Json entry = Json::object();
        Add(entry, "name", field.Name, 256);
        // Written even if it is empty, unlike the other strings, so that each field has a value.
        entry["value"] = Shortened(field.Value, 1024);
        if (field.Inline) entry["inline"] = true;
        // push_back turns the missing member into an array, so an embed without fields gets no
        // "fields" at all.
        object["fields"].push_back(std::move(entry));
    }
    Add(object, "footer", {{"text", embed.FooterText}, {"icon_url", embed.FooterIconUrl}});
    return object;
}

// Returns false if the name contains a word that the chat service forbids in the names of senders. It would refuse the whole message.
bool IsNameAllowed(const std::string& name) {
    return std::ranges::none_of(std::array{"clyde", "discord"}, [&](const char* word) {
        return Core::StringExtensions::Contains(name, word, Core::StringComparison::OrdinalIgnoreCase);
    });
}

// Names the JSON part in the request and also its file in a stored message. ReadStoredMessage
// recognizes the file by it, so messages stored under another name would be sent as plain
// attachments.
constexpr const char* MessagePart = "payload_json";

HttpPart MessageAsPart(std::string json) { return {MessagePart, "application/json", std::move(json)}; }
HttpPart FileAsPart(const std::string& name, const std::string& contentType, std::string data) { return {name, contentType, std::move(data), name}; }

fs::path AllStoredMessages() { return Engine::Paths::PersistentData() / "reports"; }
// Returns the folder of a channel's stored messages. Each message has a subfolder, with readable files.
fs::path StoredMessages(const std::string& channel) { return AllStoredMessages() / Engine::Paths::AsFolder(channel); }

void StoreMessage(const fs::path& messages, const std::vector<HttpPart>& parts) {
    std::string time = DateTime::UtcNow().ToText().substr(0, 23);
    std::ranges::replace(time, ':', '-');
    // The time includes milliseconds and names the message's subfolder. filename() drops any
    // folders in a part's name, so the file lies directly in that subfolder, where
    // ReadStoredMessage looks.
    for (const HttpPart& part : parts) Engine::WriteFile(messages / time / fs::path(part.Name).filename(), part.Data);
}

std::vector<HttpPart> ReadStoredMessage(const fs::path& message) {
    std::vector<HttpPart> parts;
    for (const auto& file : fs::directory_iterator(message)) {
        std::string name = file.path().filename(), data = Engine::ReadFile(file).value_or("");
        // The content type isn't stored, so attachments are sent as plain text, whatever type they
        // had before.
        parts.push_back(name == MessagePart ? MessageAsPart(std::move(data)) : FileAsPart(name, "text/plain", std::move(data)));
    }
    return parts;
}

// Takes its arguments by value, because the coroutine can outlive the caller's variables while it
// waits.
Engine::Task<HttpAnswer> Post(std::string channel, std::string address, std::vector<HttpPart> parts) {
    std::string message;
    for (const HttpPart& part : parts) {
        // Copied before the parts are moved into the request, so that the error below can show the
        // JSON.
        if (part.Name == MessagePart) message = part.Data;
    }
    HttpAnswer answer = co_await SendHttp({.Url = std::move(address), .Verb = "POST", .Parts = std::move(parts)});
    if (!answer.IsSuccess()) {
        bool isAnswered = answer.Outcome == WebRequestOutcome::ProtocolError;
        Debug::LogError(fmt::format("[{}] {} {} Response: {} Json: vvvvv\n{}", channel, isAnswered ? "HTTP Error:" : "Error:", answer.Error,
                                    answer.Text, message));
    }
    co_return answer;
}

// Returns whether the server will never accept this message, because the fault is in the message itself.
bool IsPermanentError(int status) { return status == 400 || status == 413 || status == 415 || status == 422; }

Engine::Task<> PostStoredMessages(std::string channel, std::string address) {
    std::error_code ignored;
    std::vector<fs::path> messages;
    // The list is completed first, because the loop below deletes folders and waits between
    // messages. If the channel has no folder, the error code is set instead of an exception, and
    // the list stays empty.
    for (const auto& message : fs::directory_iterator(StoredMessages(channel), ignored)) messages.push_back(message.path());
    for (const fs::path& message : messages) {
        HttpAnswer answer = co_await Post(channel, address, ReadStoredMessage(message));
        // A 422 deletes the message, since sending it again can't help. A 503 keeps it for the
        // next start and goes on with the next message. A 429 keeps it and ends the loop.
        if (answer.IsSuccess() || IsPermanentError(answer.Status)) fs::remove_all(message, ignored);
        else if (answer.Status < 500) co_return;  // the network, the address or the rate limit is the cause, so the other messages would fail too
    }
}

}  // namespace

std::string DiscordWebhookChannel::ToJson(const Message& message) {
    Json object = Json::object();
    // A name that isn't allowed is left out, and the message is sent without it.
    if (IsNameAllowed(message.UserName)) Add(object, "username", message.UserName, 80);
    Add(object, "avatar_url", message.AvatarUrl, 2048);
    Add(object, "content", message.Content, 2000);
    if (message.IsSilent) object["flags"] = "4096";
    for (const Embed& embed : message.Embeds) object["embeds"].push_back(ToJsonObject(embed));
    object["allowed_mentions"] = {{"parse", Json::array()}};
    // Invalid UTF-8 is replaced instead of throwing, so a damaged log line or player text can't
    // prevent the report.
    return object.dump(-1, ' ', false, Json::error_handler_t::replace);
}

Engine::Task<WebRequestOutcome> DiscordWebhookChannel::Send(Message message, std::vector<TextFile> textFiles) {
    std::string name = UniqueID();
    std::vector<HttpPart> parts{MessageAsPart(ToJson(message))};
    // A file without a name or content is logged and skipped. The message and the other files are
    // still sent.
    for (std::size_t i = 0; i < textFiles.size(); ++i) {
        TextFile& file = textFiles[i];
        if (file.Filename.empty()) {
            Debug::LogError(fmt::format("[{}].Send() - textFile at index {} has null or empty field '_Filename'", name, i));
        } else if (file.Data.empty()) {
            Debug::LogWarning(fmt::format("[{}].Send() - textFile at index {} has null or empty field '_Data'", name, i));
        } else {
            parts.push_back(FileAsPart(file.Filename, file.ContentType, std::move(file.Data)));
        }
    }
    std::string address = Address();
    // Only the outcome is returned. Post has already logged the details of an error.
    if (!address.empty()) co_return (co_await Post(name, std::move(address), std::move(parts))).Outcome;
    StoreMessage(StoredMessages(name), parts);
    co_return WebRequestOutcome::InProgress;
}

void DiscordWebhookChannel::SendStoredMessages() {
    std::string address = Address();
    // Nobody waits for this task, so failures only appear in the log. The messages concerned keep
    // their folders unless the error is permanent.
    if (!address.empty()) PostStoredMessages(UniqueID(), std::move(address));
}

void DiscordWebhookChannel::DeleteStoredMessages() {
    std::error_code ignored;
    fs::remove_all(AllStoredMessages(), ignored);
}

// Returns the address from the environment, or the one that was added to the package of a released game when it was built.
std::string DiscordWebhookChannel::Address() const {
    if (_webHookVariable.empty()) return "";
    // A variable that is set but empty also counts: the packaged address isn't read then, and
    // messages are stored.
    if (const char* address = std::getenv(_webHookVariable.c_str())) return address;
    return Engine::ContentFiles::Read(Engine::Content::Root() / "addresses" / _webHookVariable).value_or("");
}

void DiscordWebhookChannel::Describe(Engine::TypeBuilder<DiscordWebhookChannel>& type) {
    type.Base<AUniqueDefinition>();
    type.Field<&DiscordWebhookChannel::_webHookVariable>().Needed(
        "Messages are stored, but never sent. Name the environment variable with the address.");
}

// Sends stored messages at the start of the game, if an address has been configured since.
class KeptReportsSender : public Engine::Component {
protected:
    void OnStart() override {
        for (const auto& channel : DiscordWebhookChannelProvider::Instance()->GetDefinitions()) channel->SendStoredMessages();
    }
};
static const Engine::Described<DiscordWebhookChannelProvider, KeptReportsSender> described;

}  // namespace Orvo::Utils::Discord
