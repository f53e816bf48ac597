/*
 * Finds out whether there is a connection, from the addresses or, without any, from the device,
 * and tells listeners about changes. Every check runs through CheckConnection, which stores the
 * result and dispatches the signal. Two loops repeat it: AskUntilConnected, with a question to the
 * player between attempts, and WatchConnection in the background. Each loop is held in its own
 * task and restarted only when that is done, so problems can be reported repeatedly without
 * starting a second loop.
 */
#include "services/network/NetworkConnectivityManager.h"

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/Debug.h"
#include "services/network/AskToTryAgain.h"
#include "services/web/Http.h"

namespace Orvo::Networking {

using Engine::Task;

Task<> NetworkConnectivityManager::LoadRoutine(Loader::ProgressCallback) {
    if (_requireConnection || !RequiredAddress.empty()) co_await RequireConnection();
    else if (!co_await CheckConnection() || Addresses().empty()) ReportConnectionProblem();
}

void NetworkConnectivityManager::OnApplicationPause(bool paused) {
    if (!paused) ReportConnectionProblem();
}

void NetworkConnectivityManager::ReportConnectionProblem() {
    // The returned task can be dropped here, as _waitForConnection keeps the loop.
    if (_requireConnection) RequireConnection();
    else if (_watchTask.IsDone()) _watchTask = WatchConnection();
}

Task<> NetworkConnectivityManager::RequireConnection() {
    if (_waitForConnection.IsDone()) _waitForConnection = AskUntilConnected();
    return _waitForConnection;
}

Task<> NetworkConnectivityManager::AskUntilConnected() {
    while (!co_await CheckConnection()) {
        if (!Engine::Application::HasPlayer) throw std::runtime_error("There is no connection");  // no player could answer a window
        co_await AskToTryAgain(_errorWindow.Get(), _trouble.Get());
    }
}

// Checks the connection in the background, until one of the addresses answers. If no addresses are set, asks the device every three seconds whether
// it has a network, and never stops, because this costs little.
Task<> NetworkConnectivityManager::WatchConnection() {
    bool asksDevice = Addresses().empty();
    do co_await Engine::UnscaledSeconds(asksDevice ? 3 : 30);
    while (!co_await CheckConnection() || asksDevice);
}

std::vector<std::string> NetworkConnectivityManager::Addresses() const {
    // A required address replaces the configured list and is not added to it.
    return RequiredAddress.empty() ? _urlsToCheckConnectionTo : std::vector{RequiredAddress};
}

Task<bool> NetworkConnectivityManager::CheckConnection() {
    bool isConnected = co_await IsAnyAddressReachable();
    // Only a change passes this line. The first check always does, because nullopt equals neither
    // true nor false, so listeners also hear the first result.
    if (std::exchange(_isConnected, isConnected) == isConnected) co_return isConnected;
    if (!isConnected) Debug::LogWarning("[NetworkConnectivityManager] No internet connection.", this);
    ConnectionChangedSignal.Dispatch(isConnected);
    co_return isConnected;
}

// Returns whether one of the addresses answers. If no addresses are set, returns whether the device has a network.
Task<bool> NetworkConnectivityManager::IsAnyAddressReachable() {
    std::vector<std::string> addresses = Addresses();
    if (addresses.empty()) co_return Utils::IPlatform::Current().HasNetwork();
    // Tries the whole list up to three times, so two dead addresses cost six requests and two
    // pauses of a second before the answer is no.
    for (int attempt = 0; attempt < MAX_AUTOMATIC_CHECK_ATTEMPTS; ++attempt) {
        if (attempt > 0) co_await Engine::UnscaledSeconds(1);
        for (const std::string& url : addresses) {
            if (co_await SendCheckConnectionRequest(url)) co_return true;
        }
    }
    co_return false;
}

// Takes the address by value, so that the coroutine owns it while it is suspended.
Task<bool> NetworkConnectivityManager::SendCheckConnectionRequest(std::string url) {
    double start = Engine::Time::RealSinceStart();
    Utils::HttpAnswer answer = co_await Utils::SendHttp({.Url = std::move(url), .Verb = "HEAD", .Timeout = 10});
    // An answer that arrives but cannot be processed still proves that the address was reached.
    bool hasAnswered = answer.IsSuccess() || answer.Outcome == Utils::WebRequestOutcome::DataProcessingError;
    if (!hasAnswered) {
        Debug::LogWarning(fmt::format("[NetworkConnectivityManager] Connection error occurred ({}) after {:.2f}s. {}",
                                      Engine::EnumText(answer.Outcome), Engine::Time::RealSinceStart() - start, answer.Error),
                          this);
    }
    co_return hasAnswered;
}

void NetworkConnectivityManager::Describe(Engine::TypeBuilder<NetworkConnectivityManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&NetworkConnectivityManager::_requireConnection, &NetworkConnectivityManager::_urlsToCheckConnectionTo>();
    type.Field<&NetworkConnectivityManager::_errorWindow>().Needed();
    type.Field<&NetworkConnectivityManager::_trouble>();
}

}  // namespace Orvo::Networking
