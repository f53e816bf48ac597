#pragma once

#include <map>

#include "services/ads/networks/IAdNetwork.h"

namespace Orvo::Adverts {

class ANetworkAdverts;
class NetworkAds;

// Keeps one advert of a format ready: it loads the next after each showing, and after a failure tries again, after a longer pause
// each time. Whatever the network tells, or forgets to tell, each showing has one end and pays once.
class AdUnit : public Engine::Tracked {
public:
    AdUnit(ANetworkAdverts& adverts, AdFormat format) : _adverts(adverts), _format(format) {}

    const std::string& ID() const { return _id; }
    // Nothing while one is loading, loaded or seen.
    void Load();
    bool IsLoaded() const;
    const AdInfoRef& Next() const { return _next; }
    // What becomes of it, the kind hears for which it is shown.
    bool Show(const std::string& location, NetworkAds& kind);
    void Hear(const AdEvent& event);

private:
    struct Showing {
        Engine::Ref<NetworkAds> kind;
        std::string location;
        AdInfoRef ad;
        bool isPaid = false;
    };
    static constexpr double LongestLoad = 60, LongestWayToScreen = 10, LongestFilm = 300;  // seconds
    static constexpr std::size_t Remembered = 20;

    void OnLoadFailed(const std::string& error);
    void OnDisplayed(int show);
    void Pay(int show);
    void End(int show, const std::string& error);
    void TellWorth(const AdEvent& event);
    static Engine::Task<> TryAgain(Engine::Ref<AdUnit> self, int attempt, double seconds);
    static Engine::Task<> GiveUpLoading(Engine::Ref<AdUnit> self, int attempt);
    static Engine::Task<> GiveUpShowing(Engine::Ref<AdUnit> self, int show);

    ANetworkAdverts& _adverts;  // the owner
    AdFormat _format;
    std::string _id;
    AdInfoRef _next;
    bool _isLoading = false;
    int _attempt = 0;
    int _failures = 0;  // since the last success
    int _onScreen = 0;  // the number of that showing
    bool _isDisplayed = false;
    std::map<int, Showing> _showings;  // also earlier ones: rewards may come late
};

}  // namespace Orvo::Adverts
