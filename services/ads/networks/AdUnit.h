#pragma once

#include <map>

#include "services/ads/networks/IAdNetwork.h"

namespace Orvo::Adverts {

class ANetworkAdverts;
class NetworkAds;

// Keeps one advert of a format loaded. Loads the next one after each showing. After a failure it tries again, with increasing delays. Each
// showing ends exactly once and grants at most one reward, even if the network sends duplicate or incomplete events.
class AdUnit : public Engine::Tracked {
public:
    AdUnit(ANetworkAdverts& adverts, AdFormat format) : _adverts(adverts), _format(format) {}

    const std::string& ID() const { return _id; }
    // Starts to load an advert. Does nothing if one is already loading, loaded or visible.
    void Load();
    bool IsLoaded() const;
    const AdInfoRef& Next() const { return _next; }
    // Shows the loaded advert, and dispatches its events to the signals of `kind`.
    bool Show(const std::string& location, NetworkAds& kind);
    void Handle(const AdEvent& event);

private:
    struct Showing {
        Engine::Ref<NetworkAds> kind;
        std::string location;
        AdInfoRef ad;
        bool isPaid = false;
    };
    // The longest time to wait for an advert to load, to appear and to end, in seconds.
    static constexpr double MaxLoadSeconds = 60, MaxSecondsUntilDisplayed = 10, MaxVideoSeconds = 300;
    static constexpr std::size_t MaxStoredShowings = 20;

    void OnLoadFailed(const std::string& error);
    void OnDisplayed(int showingNumber);
    void GrantReward(int showingNumber);
    void End(int showingNumber, const std::string& error);
    void NotifyRevenueOrClick(const AdEvent& event);
    static Engine::Task<> LoadLater(Engine::Ref<AdUnit> self, int attempt, double seconds);
    static Engine::Task<> FailIfLoadingTooLong(Engine::Ref<AdUnit> self, int attempt);
    static Engine::Task<> EndIfShowingTooLong(Engine::Ref<AdUnit> self, int showingNumber);

    ANetworkAdverts& _adverts;  // the network to which this ad unit belongs
    AdFormat _format;
    std::string _id;
    AdInfoRef _next;
    bool _isLoading = false;
    int _attempt = 0;
    int _failures = 0;        // number of failed attempts to load since the last successful one
    int _visibleShowing = 0;  // number of the showing that is visible now; 0 if no advert is visible
    bool _isDisplayed = false;
    std::map<int, Showing> _showings;  // the last showings by number; ended ones are kept, because their rewards may be reported late
};

}  // namespace Orvo::Adverts
