/*
 * Carries out the sign-in and link steps that the platform adapters share. SignIn and LinkAccount
 * first run RunAuthentication, which keeps the platform's proof in _authData, and then pass that
 * proof to the platform's own SignInWith or LinkWith. Exceptions derived from std::exception end
 * here as invalid responses. DisplayWindow is the common way to ask the player something, and
 * SelectLinkAccountOption uses it to settle a conflict between two accounts.
 */
#include "services/account/AAuthAdapter.h"

#include "engine/callbacks/Busy.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/game/AGame.h"
#include "framework/core/loader/LoaderDisplayHider.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowManager.h"
#include "services/account/AuthenticationManager.h"

namespace Orvo::EngineGameServices {

using ActionProgressOverlay::ActionProgress;
using Core::AGame;
using Engine::Task;

Task<View::WindowReturnData> DisplayWindow(View::WindowDefinition* windowDefinition, Core::Param context) {
    auto* windows = AGame::Service<View::WindowManager>();
    View::WindowDetail* window = windows && windowDefinition ? windows->OpenWindowOnRoot(windowDefinition, context) : nullptr;
    if (!window) co_return View::WindowReturnData{};
    // The hider is optional: without one, the window still opens and only the hiding is skipped.
    Engine::Ref<Loader::LoaderDisplayHider> loading = AGame::Service<Loader::LoaderDisplayHider>();
    if (loading) loading->SetVisible(false, false);
    View::WindowReturnData answer = co_await View::AnswerOf(window);
    if (loading) loading->SetVisible(true, false);
    co_return answer;
}

std::string AccountProgressText(std::string_view key) { return Localization::EngineLocalizedString("Account", std::string(key)).ToString(); }

ActionProgressOverlay::AActionProgressOverlayMediator* AAuthAdapterBase::Overlay() {
    auto* manager = AGame::Service<AuthenticationManager>();
    return manager ? manager->ActionProgressOverlay() : nullptr;
}

// A missing backend and a missing link both give nullopt, so callers can't tell them apart. The
// answer is only as fresh as the last player info.
std::optional<std::string> AAuthAdapterBase::LinkedIdentity(std::string_view platform) {
    auto* backend = AGame::Service<ABackend>();
    return backend ? backend->LastPlayerInfo().FindIdentity(platform) : std::nullopt;
}

std::string AAuthAdapterBase::LogHeader() const { return "[" + Core::TypeExtensions::GetTypeName(this) + "]"; }

Task<bool> AAuthAdapterBase::RunAuthentication() {
    std::optional<ActionProgress> progress;
    if (!AsksPlayer()) progress.emplace(Overlay(), "Auth_" + AdapterName(), AccountProgressText("Authenticating"));
    // Null or a refusal also replaces the earlier answer, so IsAuthenticated() turns false after
    // such an attempt. If ObtainAuthData throws, the earlier answer stays.
    _authData = co_await ObtainAuthData(false);
    co_return _authData && _authData->IsAuthenticated();
}

Task<EGSResponse<>> AAuthAdapterBase::SignIn(SignInOptions signInOptions) {
    try {
        if (!co_await RunAuthentication()) co_return EGSResponse<>::GetInvalidResponse("Player Auth Failed");
        // Created only after RunAuthentication has returned, so its own progress entry has ended
        // before this one starts.
        ActionProgress progress(Overlay(), "SignIn_" + AdapterName(), AccountProgressText("SigningIn"));
        co_await SignInWith(_authData, signInOptions);
        co_return EGSResponse<>::GetValidResponse();
    } catch (const std::exception&) {
        co_return EGSResponse<>::GetInvalidResponse(std::current_exception());
    }
}

Task<EGSResponse<>> AAuthAdapterBase::LinkAccount(LinkOptions linkOptions) {
    // This test must come before Busy takes the flag, or each request would refuse itself. The
    // flag is held across the waits below, so a second request made meanwhile ends here.
    if (IsCurrentlyLinking) {
        Debug::LogWarning(LogHeader() + " Already linking account, new request will be ignored.", this);
        co_return EGSResponse<>::GetInvalidResponse("Link already in progress");
    }
    Engine::Busy linking(IsCurrentlyLinking);
    try {
        if (!co_await RunAuthentication()) co_return EGSResponse<>::GetInvalidResponse("Player Auth Failed");
        ActionProgress progress(Overlay(), "Link_" + AdapterName(), AccountProgressText("LinkingTo"));
        co_await LinkWith(_authData, linkOptions);
        co_return EGSResponse<>::GetValidResponse();
    } catch (const std::exception&) {
        co_return EGSResponse<>::GetInvalidResponse(std::current_exception());
    }
}

Task<AccountChoice> AAuthAdapterBase::SelectLinkAccountOption() {
    View::WindowReturnData answer = co_await DisplayWindow(_dialogWindow.Get(), _alreadyLinkedDialogSetup.Get());
    const int* result = answer.TryCastResult<int>();
    if (!result) Debug::LogError(LogHeader() + " Invalid dialog result type: " + Engine::ReadableName(answer.result.Type()), this);
    // The result is the number of the chosen answer: 0 gives SwitchPlayer and 1 gives TakeOver.
    // Numbers such as -1 or 2 count as no choice, and so does a window that couldn't be opened,
    // because its empty result holds no int.
    if (!result || *result < 0 || *result > 1) co_return AccountChoice::None;
    co_return *result == 0 ? AccountChoice::SwitchPlayer : AccountChoice::TakeOver;
}

void AAuthAdapter::Describe(Engine::TypeBuilder<AAuthAdapter>& type) { type.Field<&AAuthAdapter::_allowUnlinking>(); }
void AAuthAdapterBase::Describe(Engine::TypeBuilder<AAuthAdapterBase>& type) {
    type.Base<AAuthAdapter>();
    type.Field<&AAuthAdapterBase::_dialogWindow>().Needed();
    type.Field<&AAuthAdapterBase::_alreadyLinkedDialogSetup>().Needed();
    type.Field<&AAuthAdapterBase::_adapterVisualPreset>();
}

}  // namespace Orvo::EngineGameServices
