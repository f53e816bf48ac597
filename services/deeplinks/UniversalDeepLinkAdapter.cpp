/*
 * Brings in links from two sources: the one that started the game, and those that LinkSocket
 * receives while it runs. Both pass through Receive, which ignores text without the game's scheme
 * and dispatches the decoded parameters.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/platform/IPlatform.h"
#include "services/deeplinks/ADeepLinkAdapter.h"
#include "services/deeplinks/LinkSocket.h"

namespace Orvo::DeepLinking {

// Receives links that are opened on the device.
class UniversalDeepLinkAdapter : public ADeepLinkAdapter {
public:
    std::string_view DisplayName() const override { return "Universal Deep Link"; }
    void Initialize() override {
        _listening = Listen(Engine::Ref(this));
        // Clears FirstLink, so that initializing again in the same process doesn't follow it
        // twice. An empty text isn't a link and is ignored.
        Receive(std::exchange(LinkSocket::FirstLink, ""));
    }
    void Terminate() override { _listening.Cancel(); }

private:
    static Engine::Task<> Listen(Engine::Ref<UniversalDeepLinkAdapter> self) {
        std::shared_ptr<LinkSocket> links = LinkSocket::Open();
        while (self) {
            // Checks self before each link, because following the previous one may have destroyed
            // the adapter.
            while (auto link = self ? links->Take() : std::nullopt) {
                self->Receive(*link);
                Utils::IPlatform::ReopenRequested().Dispatch();
            }
            co_await Engine::UnscaledSeconds(0.2);
        }
    }
    void Receive(const std::string& link) {
        if (LinkSocket::IsLink(link)) DeepLinkReceived.Dispatch(Core::UriUtils::DecodeParameters(link));
    }

    Engine::Task<> _listening;
};
static const Engine::Described<UniversalDeepLinkAdapter> described;

}  // namespace Orvo::DeepLinking
