#pragma once

#include <exception>
#include <optional>
#include <string>
#include <string_view>

namespace Orvo::BuildHelper {

// Writes messages for a build server to the standard output.
class TeamCityServiceMessages {
public:
    enum class ServiceMessageLogType { Normal = 0, Warning = 1, Failure = 2 };
    enum class ParameterType { ConfigurationParameter = 0, EnvironmentVariable = 1, SystemProperty = 2 };
    using OptionalText = std::optional<std::string_view>;

    static void MessageLog(std::string_view text, ServiceMessageLogType type);
    static void MessageException(const std::exception& error, std::string_view stackTrace = "");
    static void MessageProgressSingle(std::string_view message);
    static void BeginMessageProgress(std::string_view message);
    static void EndMessageProgress(std::string_view message);
    static void BeginMessageBlock(std::string_view name, OptionalText description = {});
    static void EndMessageBlock(std::string_view name);
    static void MessageBuildStop(std::string_view comment, bool reAddToQueue);
    static void MessageBuildProblem(std::string_view description, OptionalText identity = {});
    static void MessageSetParameter(std::string_view name, std::string_view value, ParameterType type);

    // Escapes the characters that have a special meaning in messages for the build server.
    static std::string ReformatText(std::string_view text);
};

}  // namespace Orvo::BuildHelper
