/*
 * Prints messages for TeamCity to the standard output, one per line, from which the build server
 * reads them. The public methods only choose a message name and its attributes; Write puts the
 * line together and passes each value through ReformatText, so callers hand over plain text.
 */
#include "devtools/TeamCityServiceMessages.h"

#include <fmt/format.h>

namespace Orvo::BuildHelper {

using Text = std::string_view;

// Writes a line such as "##teamcity[message text='…' status='NORMAL']". Attributes without a value are left out.
static void Write(Text message, std::initializer_list<std::pair<Text, TeamCityServiceMessages::OptionalText>> attributes) {
    std::string line = fmt::format("##teamcity[{}", message);
    for (const auto& [name, value] : attributes) {
        // The names bring their own "=", so that an empty name gives a bare value, as in
        // ##teamcity[progressMessage 'Tests'].
        if (value) line += fmt::format(" {}'{}'", name, TeamCityServiceMessages::ReformatText(*value));
    }
    fmt::print("{}]\n", line);
}

std::string TeamCityServiceMessages::ReformatText(Text text) {
    std::string escaped;
    for (char letter : text) {
        // Quotes and brackets would end the value or the message early, and a line break would
        // split it. "it's [1]" becomes "it|'s |[1|]", and a line break becomes "|n".
        if (Text("|'[]\n\r").find(letter) != Text::npos) escaped += '|';
        escaped += letter == '\n' ? 'n' : letter == '\r' ? 'r' : letter;
    }
    return escaped;
}

void TeamCityServiceMessages::MessageLog(Text text, ServiceMessageLogType type) {
    // Indexed by the value of the enum, so the order must match its declaration. The same goes for
    // the prefixes in MessageSetParameter.
    static constexpr Text names[] = {"NORMAL", "WARNING", "FAILURE"};
    Write("message", {{"text=", text}, {"status=", names[static_cast<int>(type)]}});
}
void TeamCityServiceMessages::MessageException(const std::exception& error, Text stackTrace) {
    Write("message", {{"text=", error.what()}, {"errorDetails=", stackTrace}, {"status=", "ERROR"}});
}
void TeamCityServiceMessages::MessageProgressSingle(Text message) { Write("progressMessage", {{"", message}}); }
void TeamCityServiceMessages::BeginMessageProgress(Text message) { Write("progressStart", {{"", message}}); }
void TeamCityServiceMessages::EndMessageProgress(Text message) { Write("progressFinish", {{"", message}}); }
void TeamCityServiceMessages::BeginMessageBlock(Text name, OptionalText description) {
    Write("blockOpened", {{"name=", name}, {"description=", description}});
}
void TeamCityServiceMessages::EndMessageBlock(Text name) { Write("blockClosed", {{"name=", name}}); }
void TeamCityServiceMessages::MessageBuildStop(Text comment, bool reAddToQueue) {
    Write("buildStop", {{"comment=", comment}, {"readdToQueue=", reAddToQueue ? "true" : "false"}});
}
void TeamCityServiceMessages::MessageBuildProblem(Text description, OptionalText identity) {
    Write("buildProblem", {{"description=", description}, {"identity=", identity}});
}
void TeamCityServiceMessages::MessageSetParameter(Text name, Text value, ParameterType type) {
    static constexpr Text prefixes[] = {"", "env.", "system."};
    // The joined name is a temporary that Write only views. It lives until the call has returned,
    // which is long enough. With the second prefix, "MODE" becomes "env.MODE".
    Write("setParameter", {{"name=", std::string(prefixes[static_cast<int>(type)]) + std::string(name)}, {"value=", value}});
}

}  // namespace Orvo::BuildHelper
