#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/tasks/Task.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::Utils {

enum class WebRequestOutcome {
    InProgress = 0,
    Success = 1,
    ConnectionError = 2,      // nobody was reached, or too late
    ProtocolError = 3,        // the server answered with an HTTP error
    DataProcessingError = 4,  // an answer came that can't be used, such as one without end
};

// One part of a form.
struct HttpPart {
    std::string Name;
    std::string ContentType;
    std::string Data;
    std::string FileName;  // empty for what is no file
};

// What is asked of a server. Only http and https are spoken, no answer may be endless in time or size, and what comes is never run.
struct HttpRequest {
    std::string Url;
    std::string Verb = "GET";
    std::vector<std::string> Headers;  // "Name: value". With any of them no other address is followed, since they may hold a secret
    std::string Body;
    std::vector<HttpPart> Parts;  // a form in place of the body
    float Timeout = 30;           // seconds
};

struct HttpAnswer {
    WebRequestOutcome Outcome = WebRequestOutcome::InProgress;
    int Status = 0;
    std::string Text;
    std::string Error;  // for the log
    std::optional<DateTime> Time;  // by the clock of who answered

    bool IsSuccess() const { return Outcome == WebRequestOutcome::Success; }
};

constexpr std::size_t LargestHttpAnswer = 16 << 20;

// For a game that runs faster than time does: thousands of frames would go by before an answer comes, so the one that asks waits for it.
inline bool AnswersWithinFrame = false;

// Counts the requests that have reached their server and have no answer yet.
inline int AnswersOnTheirWay = 0;

// Moved on by the frames of the game. Whatever goes wrong is in the answer.
Engine::Task<HttpAnswer> SendHttp(HttpRequest request);

// Whether an address begins with http or https.
bool IsWebAddress(std::string_view url);

}  // namespace Orvo::Utils
