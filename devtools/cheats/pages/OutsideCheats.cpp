/*
 * Imitates what reaches the game from outside: an update from the store, trouble with adverts, and
 * deep links. Typed and listed links both go through OpenLink, and the entries for sound and
 * trouble collect their networks through AdNetworks whenever they are used, so no state is kept
 * here.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/EngineCheats.h"
#include "devtools/cheats/pages/Need.h"
#include "services/ads/IAds.h"
#include "services/ads/networks/ApplovinMaxAdverts.h"
#include "services/ads/networks/SimulatedAdNetwork.h"
#include "services/clientupdates/ClientUpdateManager.h"
#include "services/deeplinks/BaseDeepLinkManager.h"

namespace Orvo::Debugging::Cheats {

using Adverts::IAdNetwork;
using Adverts::IAds;
using Adverts::SimulatedAdNetwork;
using ClientUpdates::ClientUpdateManager;
using ClientUpdates::UpdateState;
using DeepLinking::BaseDeepLinkManager;

static void OpenLink(const std::string& link) {
    Need<EngineCheats>().Close();
    Need<BaseDeepLinkManager>().OnDeepLinkReceived(Core::UriUtils::DecodeParameters(link));
}

// Collects the components of type T from the advert objects and skips objects without one, so the
// result can be empty. With IAdNetwork as T it covers networks of other kinds than the simulated
// one.
template <class T = SimulatedAdNetwork>
static std::vector<T*> AdNetworks() {
    std::vector<T*> networks;
    for (Adverts::AAdverts* adverts : Need<IAds>().GetAdverts()) {
        if (auto* network = adverts->GetComponent<T>()) networks.push_back(network);
    }
    return networks;
}

static void ListNetworks(CheatList& list) {
    list.Bool("From fewer networks", &Adverts::ApplovinMaxAdverts::HasReducedNetworks, &Adverts::ApplovinMaxAdverts::SetHasReducedNetworks);
    // Reads on if at least one network is muted, but sets them all: with one of three muted,
    // switching this off leaves none muted.
    list.Bool(
        "Without sound", [] { return std::ranges::any_of(AdNetworks<IAdNetwork>(), &IAdNetwork::IsMuted); },
        [](bool isMuted) {
            for (IAdNetwork* network : AdNetworks<IAdNetwork>()) network->SetMuted(isMuted);
        });
    // Held as a Ref because the advert object may be gone when the entry is chosen, which the
    // lambda checks.
    for (Engine::Ref<Adverts::AAdverts> adverts : Need<IAds>().GetAdverts()) {
        if (!adverts->GetComponent<IAdNetwork>()) continue;
        list.Method("Test window of " + adverts->Name(), [adverts] {
            Need<EngineCheats>().Close();
            if (adverts) adverts->GetComponent<IAdNetwork>()->ShowTestWindow();
        });
    }
}

// Lists events from outside that reach the running game, such as a new version.
static void ListOutside(CheatList& list) {
    auto updates = []() -> ClientUpdateManager& { return Need<ClientUpdateManager>(); };
    list.Box("A new version");
    // The labels are matched to UpdateState by position, so their order has to follow the enum.
    // This entry and the next share one setter, and each passes on the other's current value
    // unchanged.
    list.Enum(
        "The store", {"has none", "brings one", "has brought one"}, [updates] { return static_cast<int>(updates().DownloadState()); },
        [updates](int state) { updates().SetDownload(static_cast<UpdateState>(state), updates().UpdateProgress()); });
    list.Number(
            "How much has come", [updates] { return updates().UpdateProgress(); },
            [updates](double fraction) { updates().SetDownload(updates().DownloadState(), static_cast<float>(fraction)); })
        .Between(0, 1)
        .By(0.1);
    list.Box("Adverts");
    // Here too the position stands for the enum value. It is read from the first simulated network
    // but written to all of them; without any, the entry shows "work", the label at 0.
    list.Enum(
        "Their networks", {"work", "are absent", "have none", "fail to show them", "never show them", "pay twice", "pay late", "close them early"},
        [] { return AdNetworks().empty() ? 0 : static_cast<int>(AdNetworks().front()->Trouble()); },
        [](int trouble) {
            for (SimulatedAdNetwork* network : AdNetworks()) network->SetTrouble(static_cast<Adverts::AdTrouble>(trouble));
        });
    list.Bool("Those for developers", [] { return Need<IAds>().IsDeveloper(); }, [](bool isDeveloper) { Need<IAds>().SetIsDeveloper(isDeveloper); });
    ListNetworks(list);
    list.Box("Links lead to");
    // The getter gives the beginning of a link and not the last one followed, so the text starts
    // afresh.
    list.String("Follow one", [] { return "act="; }, &OpenLink);
    for (const auto& action : DeepLinking::DeepLinkActionsProvider::Instance()->GetDefinitions()) {
        list.Method(action->UniqueID(), [id = action->UniqueID()] { OpenLink("act=" + id); });
    }
    list.Box("Links come from");
    for (const auto& adapter : Need<BaseDeepLinkManager>().Adapters()) {
        if (adapter) list.Fact(std::string(adapter->DisplayName()), [] { return ""; });
    }
}
static const CheatCategory outside("From outside", &ListOutside, "pv_letter");

}  // namespace Orvo::Debugging::Cheats
#endif
