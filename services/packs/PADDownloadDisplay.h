#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "framework/ui/window/WindowController.h"
#include "services/packs/PlayAssetDeliveryManager.h"

namespace Orvo::FetchableAssets {

// Shows the progress of a download. All of its widgets are optional.
class PADDownloadDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PADDownloadDisplay>& type);

protected:
    void OnCreate() override;

private:
    void HandleManagerFound(PlayAssetDeliveryManager& manager);
    void RefreshAll(PlayAssetDeliveryManager& manager);
    std::string ProgressText(const PlayAssetDeliveryManager& manager);
    void ApplyPerPackVisibility();

    Engine::Ref<Engine::StageObject> _visibleWhileActiveRoot;
    Engine::Ref<Engine::Slider> _progressSlider;
    Engine::Ref<Engine::Text> _progressLabel;
    Localization::EngineLocalizedString _progressFormat{"WaitingForWifi", "Progress"};  // parameters: DOWNLOADED, TOTAL, REMAINING, PERCENT
    Localization::EngineLocalizedString _waitingFormat{"WaitingForWifi", "Text"};       // while the game waits for Wi-Fi; parameters: COUNT, SIZE
    Engine::Ref<Engine::Text> _perPackLabel;
    bool _hidePerPackWhenEmpty = true;  // hides the label while it has no text, even if _perPackToggle is on
    Engine::Ref<Engine::Toggle> _perPackToggle;
};

// Asks whether a download that waits for Wi-Fi may use mobile data.
class PADWaitingForWifiWindowController : public View::WindowController<PADWaitingForWifiContext> {
public:
    static void Describe(Engine::TypeBuilder<PADWaitingForWifiWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const PADWaitingForWifiContext& context) override;

private:
    void OnUseMobileData();
    void OnWait() { CloseWindow(); }

    Engine::Ref<Engine::Text> _messageText;
    Localization::EngineLocalizedString _messageFormat{"WaitingForWifi", "Text"};  // parameters: COUNT, SIZE
    Engine::Ref<Engine::Button> _useMobileDataButton;
    Engine::Ref<Engine::Button> _waitForWifiButton;
};

// Informs the player that a download has failed. Retries continue regardless of the answer.
class PADConnectionErrorWindowController : public View::WindowController<PADConnectionErrorContext> {
public:
    static void Describe(Engine::TypeBuilder<PADConnectionErrorWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const PADConnectionErrorContext& context) override;

private:
    void OnRetry();
    void OnClose() { CloseWindow(); }

    Engine::Ref<Engine::Text> _messageText;
    Engine::Ref<Engine::Text> _detailsText;
    Localization::EngineLocalizedString _message{"WaitingForWifi", "Trouble"};
    Engine::Ref<Engine::Button> _retryButton;
    Engine::Ref<Engine::Button> _closeButton;
    bool _closeOnRetry = true;
};

}  // namespace Orvo::FetchableAssets
