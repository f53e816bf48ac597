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
    ConnectionError = 2,      // no server was reached in time
    ProtocolError = 3,        // the server answered with an HTTP error
    DataProcessingError = 4,  // the answer can't be used, for example because it is too large
};

// One part of a multipart form.
struct HttpPart {
    std::string Name;
    std::string ContentType;
    std::string Data;
    std::string FileName;  // empty if the part isn't a file
};

// A request to a web server. Only http and https are allowed, and the answer is limited in time and size.
struct HttpRequest {
    std::string Url;
    std::string Verb = "GET";
    std::vector<std::string> Headers;  // "Name: value". With headers redirects aren't followed, because headers may contain a secret
    std::string Body;
    std::vector<HttpPart> Parts;  // a multipart form, used instead of the body
    float Timeout = 30;           // in seconds
};

struct HttpAnswer {
    WebRequestOutcome Outcome = WebRequestOutcome::InProgress;
    int Status = 0;
    std::string Text;
    std::string Error;             // only for the log
    std::optional<DateTime> Time;  // the server's time

    bool IsSuccess() const { return Outcome == WebRequestOutcome::Success; }
};

constexpr std::size_t LargestHttpAnswer = 16 << 20;

// Makes requests block until the answer arrives. Used if the game runs faster than real time, because thousands of frames would pass
// otherwise.
inline bool BlocksUntilAnswered = false;

// The number of requests that have reached their server and wait for an answer.
inline int PendingAnswers = 0;

// Sends a request without blocking the game. All errors are reported in the answer. If the server closes a used connection at the same moment, the request
// is sent again, so it may arrive twice.
Engine::Task<HttpAnswer> SendHttp(HttpRequest request);

// Returns whether the URL starts with http:// or https://.
bool IsWebAddress(std::string_view url);

}  // namespace Orvo::Utils
