#pragma once

#include <exception>
#include <optional>
#include <string>
#include <string_view>

namespace Orvo::BuildHelper {

// Writes messages for a build server to the standard output.
namespace TeamCityServiceMessages {

enum class ServiceMessageLogType { Normal = 0, Warning = 1, Failure = 2 };
enum class ParameterType { ConfigurationParameter = 0, EnvironmentVariable = 1, SystemProperty = 2 };
using OptionalText = std::optional<std::string_view>;

void MessageLog(std::string_view text, ServiceMessageLogType type);
void MessageException(const std::exception& error, std::string_view stackTrace = "");
void MessageProgressSingle(std::string_view message);
void BeginMessageProgress(std::string_view message);
void EndMessageProgress(std::string_view message);
void BeginMessageBlock(std::string_view name, OptionalText description = {});
void EndMessageBlock(std::string_view name);
void MessageBuildStop(std::string_view comment, bool reAddToQueue);
void MessageBuildProblem(std::string_view description, OptionalText identity = {});
void MessageSetParameter(std::string_view name, std::string_view value, ParameterType type);

// Escapes the characters that have a special meaning in messages for the build server.
std::string ReformatText(std::string_view text);

}  // namespace TeamCityServiceMessages

}  // namespace Orvo::BuildHelper
