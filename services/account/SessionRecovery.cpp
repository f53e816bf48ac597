/*
 * Signs the same player in again after the session has expired, or ends in a restart.
 * OnClientExpired starts RecoverSession, which calls RestoreSessionWithRetries, which makes each
 * attempt through TryRestoreSession. The outcome decides what follows: Restored ends the recovery,
 * Refused and WrongPlayer show a message and restart, and Failed shows a message and begins
 * another round unless the client is authorized by then.
 */
#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/PlatformUtils.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowManager.h"
#include "services/account/AuthenticationManager.h"

// Restores the session if the backend ends it while the game runs. If that fails, the player is informed. The game never continues with
// another player's account.
namespace Orvo::EngineGameServices {

using Engine::Task;
using Engine::UnscaledSeconds;

static constexpr int SESSION_RECOVERY_MAX_ATTEMPTS = 3;
static constexpr int SESSION_RECOVERY_RETRY_SECONDS[] = {2, 10};
static constexpr int SESSION_RECOVERY_UNATTENDED_RETRY_SECONDS = 30;

void AuthenticationManager::OnClientExpired() {
    Debug::LogWarning(LogHeader() + " Session expired - attempting to restore it", this);
    // A failed attempt can report an expiry of its own. The flag keeps that from starting a second
    // recovery beside the first.
    if (!_recoveringSession) RecoverSession();
}

Task<> AuthenticationManager::RecoverSession() {
    Engine::Busy recovering(_recoveringSession);
    // Read before the first attempt, because signing out and in again can change PlayerId, and the
    // result is compared with this ID.
    std::string expected = PlayerId();
    for (;;) {
        // Stays in force if there is no session token: nothing can be restored then, so the player
        // gets the message and the game restarts.
        SessionRecoveryOutcome outcome = SessionRecoveryOutcome::WrongPlayer;
        if (SessionTokenExists()) {
            outcome = co_await RestoreSessionWithRetries(expected);
        } else {
            Debug::LogError(LogHeader() + " Session expired with no session token to restore it - restarting into the sign-in flow", this);
        }
        if (outcome == SessionRecoveryOutcome::Restored) co_return;
        OnSessionRecoveryFailed.Dispatch();
        if (outcome == SessionRecoveryOutcome::Refused) {
            co_await ShowSessionLost(_sessionRefusedMessage.GetSafeLocalizedString("You can't go on here. The game starts anew and tells you why."));
            co_return Utils::PlatformUtils::QuitAndTryRestartApplication();
        }
        constexpr std::string_view defaultMessage = "Connection lost. Check your internet connection and try again.";
        bool wasShown = co_await ShowSessionLost(_sessionLostErrorMessage.GetSafeLocalizedString(defaultMessage));
        if (outcome == SessionRecoveryOutcome::WrongPlayer) co_return co_await RestartApplication();
        // A window that was shown has already held up the loop until the player answered. Without
        // one, this wait keeps the rounds from following each other at once.
        if (!wasShown) co_await UnscaledSeconds(SESSION_RECOVERY_UNATTENDED_RETRY_SECONDS);
        if (Client().IsAuthorized()) co_return;
    }
}

Task<AuthenticationManager::SessionRecoveryOutcome> AuthenticationManager::RestoreSessionWithRetries(std::string playerID) {
    for (int attempt = 1;; ++attempt) {
        SessionRecoveryOutcome outcome = co_await TryRestoreSession(playerID);
        if (outcome != SessionRecoveryOutcome::Failed) co_return outcome;
        if (attempt == SESSION_RECOVERY_MAX_ATTEMPTS) break;
        // The first failure waits 2 seconds, the second 10, and the third ends the loop. The
        // minimum reuses the last wait if the number of attempts is raised above the length of the
        // array.
        int wait = SESSION_RECOVERY_RETRY_SECONDS[std::min<std::size_t>(attempt - 1, std::size(SESSION_RECOVERY_RETRY_SECONDS) - 1)];
        Debug::LogWarning(fmt::format("{} Session restore attempt {} failed - retrying in {}s", LogHeader(), attempt, wait), this);
        co_await UnscaledSeconds(wait);
        // The session may have come back during the wait. Another attempt would begin by signing
        // it out.
        if (Client().IsAuthorized()) co_return SessionRecoveryOutcome::Restored;
    }
    Debug::LogError(fmt::format("{} Could not restore the session after {} attempts - asking the player to reconnect", LogHeader(),
                                SESSION_RECOVERY_MAX_ATTEMPTS),
                    this);
    co_return SessionRecoveryOutcome::Failed;
}

Task<AuthenticationManager::SessionRecoveryOutcome> AuthenticationManager::TryRestoreSession(std::string playerID) {
    if (IsSignedIn()) Client().SignOut();
    // With CreateAccount false, a lost account is reported as an error instead of being replaced
    // by a new, empty player.
    EGSResponse<> response = co_await ToResponse(Client().SignInAnonymously({.CreateAccount = false}));
    if (!response.Sucessfull) {
        Debug::LogWarning(LogHeader() + " Session restore attempt raised " + response.FailureReason, this);
        switch (response.ErrorCode) {
            case BackendError::InvalidSessionToken:
                // Both outcomes restart the game, but a linked account gets the refusal message,
                // and an unlinked one goes through RestartApplication.
                co_return Client().IsLinked() ? SessionRecoveryOutcome::Refused : SessionRecoveryOutcome::WrongPlayer;
            case BackendError::Banned:
            case BackendError::SignedOut:
            case BackendError::SignedOutCanUndo:
            case BackendError::EndedBySupport:
            case BackendError::AccountDeleted: co_return SessionRecoveryOutcome::Refused;
            // Other errors, such as a lost connection, may pass, so they lead to a retry.
            default: co_return SessionRecoveryOutcome::Failed;
        }
    }
    if (PlayerId() == playerID) {
        co_await ToResponse(Client().GetPlayerInfo());  // updates the linked platforms
        // The new session may have expired as well. This must not be missed, because the backend reports the end of each session only once.
        co_return Client().IsAuthorized() ? SessionRecoveryOutcome::Restored : SessionRecoveryOutcome::Failed;
    }
    Debug::LogError(fmt::format("{} Session restore answered with a different player ({} -> {}) - signing out rather than continuing as them",
                                LogHeader(), playerID, PlayerId()),
                    this);
    // Ends the other player's session before the caller shows its message, so that nothing is done
    // in that account meanwhile.
    Client().SignOut();
    co_return SessionRecoveryOutcome::WrongPlayer;
}

// Returns whether a window was answered. RecoverSession relies on false to know that it must wait
// by itself.
Task<bool> AuthenticationManager::ShowSessionLost(std::string message) {
    auto* windows = Core::AGame::Service<View::WindowManager>();
    if (!windows) Debug::LogError(LogHeader() + " No WindowManager - the lost session cannot be shown to the player", this);
    View::WindowDetail* window = windows ? windows->OpenErrorWindow(message) : nullptr;
    co_return (co_await View::AnswerOf(window)).windowDefinition != nullptr;
}

}  // namespace Orvo::EngineGameServices
