/*
 * Checks and normalizes player names, changes the name on the backend, and queues and shows
 * notifications. AppendNotifications takes a response and fills _notificationsQueue, which
 * ShowNotifications empties one window at a time. Both steps depend on the last read date in
 * Preferences, which decides what is still new and moves forward as windows are answered.
 */
#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <charconv>

#include "engine/content/Preferences.h"
#include "framework/core/text/Debug.h"
#include "services/account/AuthenticationManager.h"

// The limit of 50 counts UTF-8 bytes, not letters: 25 times "é" is 50 bytes and passes, 26 times
// is 52 and fails. An empty name, or one of spaces alone, has no visible letter and fails too.
bool Orvo::Accounts::IsValidName(const std::string& name) {
    icu::UnicodeString letters = icu::UnicodeString::fromUTF8(name);
    bool hasVisibleLetter = false;
    for (int i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
        UChar32 letter = letters.char32At(i);
        if (letter == '#' || u_charType(letter) == U_CONTROL_CHAR || u_hasBinaryProperty(letter, UCHAR_BIDI_CONTROL)) return false;
        hasVisibleLetter = hasVisibleLetter || u_isgraph(letter);
    }
    return hasVisibleLetter && name.size() <= 50;
}

std::string Orvo::Accounts::NormalizedName(const std::string& name) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* normalizer = icu::Normalizer2::getNFKCInstance(error);
    // The root locale makes the result independent of the device's language; Turkish rules would
    // turn "I" into a dotless "ı".
    icu::UnicodeString lower = normalizer->normalize(icu::UnicodeString::fromUTF8(name), error).toLower(icu::Locale::getRoot());
    std::string comparableName;
    // Normalizes again because lower-casing can leave text that isn't normalized. Trimming comes
    // last, since NFKC turns no-break spaces into plain ones, which trim removes.
    return normalizer->normalize(lower, error).trim().toUTF8String(comparableName);
}

// The player's name, and notifications from the game's makers.
namespace Orvo::EngineGameServices {

namespace Preferences = Engine::Preferences;
using Engine::Task;

std::pair<std::string, std::string> AuthenticationManager::SplitNameAndSuffix(const std::string& fullUserName) {
    // Without a "#", rfind returns npos and the minimum is the length, so the suffix is empty.
    // "Ann#0042" gives "Ann" and "#0042".
    std::size_t end = std::min(fullUserName.rfind('#'), fullUserName.size());
    return {fullUserName.substr(0, end), fullUserName.substr(end)};
}

Task<EGSResponse<std::string>> AuthenticationManager::TryChangePlayerName(std::string username) {
    EGSResponse<std::string> response = co_await ToResponse(Client().UpdatePlayerName(username));
    if (response.Sucessfull) {
        _nameChanged.Dispatch(response.Value);
    } else {
        Debug::LogError(LogHeader() + " Error while trying to change username to '" + username + "'", this);
        Debug::LogException(response.Exception, this);
    }
    co_return response;
}

Task<bool> AuthenticationManager::ChangePlayerName(std::string name) { co_return (co_await TryChangePlayerName(std::move(name))).Sucessfull; }

// Notifications

static constexpr const char* LAST_READ_NOTIFICATION_DATE_KEY = "EGS.Authentication.LastReadNotificationDate";

// Text that doesn't start with a number, or whose number overflows, gives 0.
static std::int64_t AsDate(const std::string& text) {
    std::int64_t date = 0;
    std::from_chars(text.data(), text.data() + text.size(), date);
    return date;
}
static std::int64_t LastReadNotificationDate() { return AsDate(Preferences::GetString(LAST_READ_NOTIFICATION_DATE_KEY, "0")); }

// Deletes the date of the last read notification, because it belongs to the previous player.
void AuthenticationManager::HandleSignInToNewAccount() {
    Preferences::Delete(LAST_READ_NOTIFICATION_DATE_KEY);
    Preferences::Save();
}

Task<> AuthenticationManager::AppendNotifications(EGSResponse<> response) {
    const RequestFailedError* requestError = response.RequestError();
    if (requestError) _notificationsQueue.insert(_notificationsQueue.end(), requestError->Notifications.begin(), requestError->Notifications.end());
    if (!response.Sucessfull || !Client().LastNotificationDate()) co_return;
    // Saves a request if the newest notification has already been read.
    if (LastReadNotificationDate() >= AsDate(*Client().LastNotificationDate())) co_return;
    auto notifications = co_await ToResponse(Client().GetNotifications());
    if (!notifications.Sucessfull) Debug::LogException(notifications.Exception, this);
    for (BackendNotification& notification : notifications.Value) {
        if (AsDate(notification.CreatedAt) > LastReadNotificationDate()) _notificationsQueue.push_back(std::move(notification));
    }
}

Task<> AuthenticationManager::ShowNotifications() {
    while (!_notificationsQueue.empty()) {
        // Removed before the wait, so that the queue may grow while the window is open. The loop
        // shows such additions too.
        BackendNotification next = std::move(_notificationsQueue.front());
        _notificationsQueue.pop_front();
        co_await ShowNotification(std::move(next));
    }
}

Task<> AuthenticationManager::ShowNotification(BackendNotification notification) {
    if (notification.Type == BackendNotification::NameTaken) notification.Message = _nameTaken.ToString();
    View::WindowReturnData answer = co_await DisplayWindow(_notificationWindow.Get(), notification);
    // Without an answer the date stays as it is. It also must not move back when an older
    // notification is shown after a newer one.
    if (!answer.windowDefinition || AsDate(notification.CreatedAt) <= LastReadNotificationDate()) co_return;
    Preferences::SetString(LAST_READ_NOTIFICATION_DATE_KEY, notification.CreatedAt);
    Preferences::Save();
}

}  // namespace Orvo::EngineGameServices
