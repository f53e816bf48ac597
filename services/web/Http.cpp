/*
 * Sends HTTP requests with libcurl while the game keeps running. SendHttp checks the address and
 * creates a Transfer, whose constructor sets all options. It then calls Step once per frame until
 * the transfer has ended, or waits on the sockets if BlocksUntilAnswered is set. TakeAnswer
 * finally turns libcurl's result, the status and the received text into an HttpAnswer, so failures
 * are returned as an outcome.
 */
#include "services/web/Http.h"

#include <curl/curl.h>

#include "engine/tasks/FrameWaits.h"

namespace Orvo::Utils {

namespace {

// Returns the open connections. All requests share them, because opening one takes several round trips to the server.
CURLSH* Connections() {
    // No lock functions are set for this handle, so all transfers have to run on the same thread.
    static CURLSH* connections = [] {
        CURLSH* created = curl_share_init();
        curl_share_setopt(created, CURLSHOPT_SHARE, CURL_LOCK_DATA_CONNECT);
        return created;
    }();
    return connections;
}

class Transfer {
public:
    explicit Transfer(const HttpRequest& request) {
        // Initialized once, and a failure is remembered. Without handles the constructor returns
        // early, Step reports the end at once, and TakeAnswer returns a connection error.
        static const CURLcode isReady = curl_global_init(CURL_GLOBAL_DEFAULT);
        _request = isReady == CURLE_OK ? curl_easy_init() : nullptr;
        _transfers = curl_multi_init();
        if (!_request || !_transfers) return;
        Set(CURLOPT_URL, request.Url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        // A redirect could otherwise lead to another protocol that libcurl follows, such as ftp.
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_FOLLOWLOCATION, request.Headers.empty() ? 1L : 0L);
        Set(CURLOPT_MAXREDIRS, 5L);
        Set(CURLOPT_CONNECTTIMEOUT, 10L);
        // After a longer pause, the phone may have changed its network. The request would then wait for an answer that can't arrive.
        constexpr long LongestPause = 20;  // in seconds; nginx.conf keeps connections open a little longer
        Set(CURLOPT_SHARE, Connections());
        Set(CURLOPT_MAXAGE_CONN, LongestPause);
        // Zero would mean no limit for libcurl, so it becomes 0.1 seconds, which are 100
        // milliseconds. The default of 30 becomes 30000.
        Set(CURLOPT_TIMEOUT_MS, static_cast<long>(std::clamp(request.Timeout, 0.1f, 600.0f) * 1000));
        Set(CURLOPT_ACCEPT_ENCODING, "");
        Set(CURLOPT_NOSIGNAL, 1L);
        // Cleaning up doesn't wait for a name lookup that still runs in its own thread.
        Set(CURLOPT_QUICK_EXIT, 1L);
        Set(CURLOPT_WRITEDATA, &_answer);
        Set(CURLOPT_WRITEFUNCTION, &Transfer::Receive);
        // libcurl doesn't copy this list, so it's kept in a member and freed only after the
        // request.
        for (const std::string& header : request.Headers) _headers = curl_slist_append(_headers, header.c_str());
        Set(CURLOPT_HTTPHEADER, _headers);
        SetBody(request);
        curl_multi_add_handle(_transfers, _request);
    }
    ~Transfer() {
        // Also runs if the request is dropped halfway, so the count goes down only if Step has
        // raised it. The request is detached before both handles are freed, and the form and
        // headers come last because the request refers to them.
        if (_hasArrived) --PendingAnswers;
        if (_request && _transfers) curl_multi_remove_handle(_transfers, _request);
        curl_easy_cleanup(_request);
        curl_multi_cleanup(_transfers);
        curl_mime_free(_form);
        curl_slist_free_all(_headers);
    }
    // libcurl holds the address of _answer, and each handle may be freed only once.
    Transfer(const Transfer&) = delete;

    // Returns true when the transfer has ended.
    bool Step() {
        // Stays 0 without handles, which ends the loop in SendHttp.
        int running = 0;
        if (_request && _transfers) curl_multi_perform(_transfers, &running);
        curl_off_t connected = 0;
        // This time is 0 until the connection is ready for the request to be sent. Once counted,
        // it isn't read again, so a request raises PendingAnswers only once.
        if (_request && !_hasArrived) curl_easy_getinfo(_request, CURLINFO_PRETRANSFER_TIME_T, &connected);
        if (connected > 0) {
            _hasArrived = true;
            ++PendingAnswers;
        }
        return running == 0;
    }

    void Wait() {
        constexpr int milliseconds = 100;
        // Returns early when data arrives. Step has returned false before, so the handles exist.
        curl_multi_poll(_transfers, nullptr, 0, milliseconds, nullptr);
    }

    // To be called once, after Step has returned true, because it moves the text out.
    HttpAnswer TakeAnswer() {
        int messagesLeft = 0;
        const CURLMsg* message = _request && _transfers ? curl_multi_info_read(_transfers, &messagesLeft) : nullptr;
        CURLcode result = message ? message->data.result : CURLE_FAILED_INIT;
        long status = 0;
        if (_request) curl_easy_getinfo(_request, CURLINFO_RESPONSE_CODE, &status);

        HttpAnswer answer{.Outcome = WebRequestOutcome::Success, .Status = static_cast<int>(status)};
        // Checked before the result, because Receive has stopped the download and libcurl reports
        // that merely as a write error.
        if (_answer.size() > LargestHttpAnswer) {
            answer.Outcome = WebRequestOutcome::DataProcessingError;
            answer.Error = "The answer is too large";
            return answer;
        }
        // Text and time are kept for errors as well, so a caller can read the body of a 404.
        answer.Text = std::move(_answer);
        answer.Time = TimeOfAnswer();
        if (result != CURLE_OK) {
            bool isUnreadable = result == CURLE_BAD_CONTENT_ENCODING || result == CURLE_WRITE_ERROR;
            answer.Outcome = isUnreadable ? WebRequestOutcome::DataProcessingError : WebRequestOutcome::ConnectionError;
            answer.Error = curl_easy_strerror(result);
        } else if (status >= 400) {
            // For libcurl, an answer with an HTTP error is a completed transfer. A 302 that isn't
            // followed remains a success with Status 302.
            answer.Outcome = WebRequestOutcome::ProtocolError;
            answer.Error = fmt::format("HTTP {}", status);
        }
        return answer;
    }

private:
    template <class Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(_request, option, value);
    }

    // Parts win over the body, and HEAD ignores the body. A GET without a body needs no option,
    // since it's libcurl's default.
    void SetBody(const HttpRequest& request) {
        if (!request.Parts.empty()) {
            _form = curl_mime_init(_request);
            for (const HttpPart& part : request.Parts) {
                curl_mimepart* added = curl_mime_addpart(_form);
                curl_mime_name(added, part.Name.c_str());
                curl_mime_type(added, part.ContentType.c_str());
                curl_mime_data(added, part.Data.data(), part.Data.size());
                if (!part.FileName.empty()) curl_mime_filename(added, part.FileName.c_str());
            }
            Set(CURLOPT_MIMEPOST, _form);
        } else if (request.Verb == "HEAD") {
            Set(CURLOPT_FRESH_CONNECT, 1L);  // because this request checks whether the server can be reached
            return Set(CURLOPT_NOBODY, 1L);
        } else if (request.Verb != "GET" || !request.Body.empty()) {
            // The size has to be set before the body is copied. Otherwise the copy would end at
            // the first zero byte.
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.Body.size()));
            Set(CURLOPT_COPYPOSTFIELDS, request.Body.c_str());
        } else {
            return;
        }
        // A GET with a body or parts is sent as POST, while PUT or DELETE keep their names.
        Set(CURLOPT_CUSTOMREQUEST, request.Verb == "GET" ? "POST" : request.Verb.c_str());
    }

    std::optional<DateTime> TimeOfAnswer() const {
        curl_header* date = nullptr;
        // -1 selects the last answer, which matters after redirects.
        if (!_request || curl_easy_header(_request, "Date", 0, CURLH_HEADER, -1, &date) != CURLHE_OK) return std::nullopt;
        std::time_t seconds = curl_getdate(date->value, nullptr);
        if (seconds < 0) return std::nullopt;
        // libcurl counts from 1970, DateTime from the year one.
        return DateTime(std::chrono::sys_seconds(std::chrono::seconds(seconds)) - DateTime::YearOne, DateTimeKind::Utc);
    }

    // Called by the HTTP library for each received piece of the answer. Returning another number than `size` stops the download, so answers that are
    // too large are refused.
    static std::size_t Receive(const char* data, std::size_t, std::size_t size, std::string* answer) {
        // The piece that exceeds the limit is still appended, which lets TakeAnswer recognize the
        // case.
        answer->append(data, size);
        return answer->size() > LargestHttpAnswer ? 0 : size;
    }

    CURL* _request = nullptr;
    bool _hasArrived = false;
    CURLM* _transfers = nullptr;
    curl_slist* _headers = nullptr;
    curl_mime* _form = nullptr;
    std::string _answer;
};

}  // namespace

bool IsWebAddress(std::string_view url) {
    std::string start(url.substr(0, 8));
    std::ranges::transform(start, start.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return start.starts_with("http://") || start.starts_with("https://");
}

Engine::Task<HttpAnswer> SendHttp(HttpRequest request) {
    if (!IsWebAddress(request.Url)) {
        co_return HttpAnswer{.Outcome = WebRequestOutcome::ConnectionError, .Error = "Only addresses that begin with http or https are supported"};
    }
    // Lives in the coroutine, so destroying that one early also ends the transfer.
    Transfer transfer(request);
    while (!transfer.Step()) {
        if (BlocksUntilAnswered) transfer.Wait();
        else co_await Engine::NextFrame();
    }
    co_return transfer.TakeAnswer();
}

}  // namespace Orvo::Utils
