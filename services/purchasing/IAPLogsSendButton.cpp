/*
 * Sends the text of a saved variable as a file to a Discord channel when the button is clicked,
 * and shows the outcome as a toast. OnClicked decides whether a send may start and passes on
 * everything that Send needs, so the coroutine never touches the component. The running flag and
 * the time of the last send are static, which makes all these buttons share one cooldown.
 */
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/content/AssetReview.h"
#include "engine/content/Paths.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"
#include "services/account/IPlayerAccount.h"
#include "services/diagnostics/DiscordWebhookChannel.h"

namespace Orvo::Purchasing {

// Sends the purchase log to the support team.
class IAPLogsSendButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<IAPLogsSendButton>& type) {
        using Self = IAPLogsSendButton;
        type.Field<&Self::_webhookChannel>().Needed();
        type.Field<&Self::_iapLogsVariable>().Needed();
        type.Field<&Self::_sendCooldown>().AtLeast(0);
        type.Fields<&Self::_sent, &Self::_kept, &Self::_notSent>();
    }

protected:
    void OnCreate() override {
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &IAPLogsSendButton::OnClicked});
    }

private:
    using Channel = Utils::Discord::DiscordWebhookChannel;
    using Words = Localization::EngineLocalizedString;

    void OnClicked() {
        // Before the first send _lastSent is empty, so nothing is too early. With a cooldown of 30
        // and a send at 100, a click at 120 is ignored and one at 130 is accepted.
        bool isTooEarly = _lastSent && Engine::Time::RealSinceStart() - *_lastSent < _sendCooldown;
        if (!isTooEarly && !_isSending && _webhookChannel && _iapLogsVariable)
            Send(_webhookChannel, _iapLogsVariable->GetValue(), _sent, _kept, _notSent);
    }

    // Static, so that the result is also shown if the player has left the shop.
    static Engine::Task<> Send(Engine::Ref<Channel> channel, std::string log, Words sent, Words kept, Words notSent) {
        // Lives in the coroutine's frame, so it lasts across the co_await and ends with the
        // coroutine, also after a failure.
        Engine::Busy sending(_isSending);
        // Set before the request, so the cooldown runs from the start of the attempt, and a failed
        // attempt counts too.
        _lastSent = Engine::Time::RealSinceStart();
        auto* account = Core::AGame::Service<Accounts::IPlayerAccount>();
        Channel::Message message{.UserName = Engine::Paths::ProductName, .Content = account ? account->PlayerId() : "", .IsSilent = true};
        std::vector<Channel::TextFile> files;
        files.push_back({"IAPLogs.txt", std::move(log)});
        using enum Utils::WebRequestOutcome;
        // Keeps this value if the send throws, so that the toast below shows _notSent.
        auto outcome = DataProcessingError;
        try {
            outcome = co_await channel->Send(std::move(message), std::move(files));
        } catch (const std::exception& error) {
            Engine::Log::Error(fmt::format("The purchase log wasn't sent: {}", error.what()));
        }
        CustomUI::InGameNotifications::ShowToast(outcome == Success ? sent : outcome == InProgress ? kept : notSent);
    }

    Engine::Ref<Channel> _webhookChannel;
    Engine::Ref<Saving::PersistentStringVariable> _iapLogsVariable;
    float _sendCooldown = 30;  // in seconds, shared by all such buttons
    Words _sent, _kept, _notSent;

    static inline bool _isSending = false;
    static inline std::optional<double> _lastSent;
};
const Engine::NeedsComponent<IAPLogsSendButton, Engine::Button> logsNeedButton;

}  // namespace Orvo::Purchasing
