#pragma once

#include <map>
#include <string>

#include "app/IWorkshop.h"
#include "app/Options.h"
#include "engine/callbacks/Action.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// Simulates one visit of a player who plays three times a day for a month or longer: claims rewards, buys upgrades, and fights while there is energy
// and time. Prints the results for tools/month. The save is kept between visits.
class Visit final : public AutomaticPlayer {
public:
    // The differences between simulated players.
    struct Kind {
        std::string_view name;
        double minutes;  // the duration of a visit; after this time, the player starts no further night
        bool watchesVideos, buys, wearsGear;
        bool isQuick = false;  // ends each battle after some seconds with a random result
    };
    // Creates the player that the options describe. Throws if there is no such kind of player.
    explicit Visit(const Options& options);
    // Sets the clock to the date and time of a visit.
    static void SetClock(int number);
    void Start() override { Play(*this); }

private:
    static Engine::Task<> Play(Visit& self);
    Engine::Task<> BuyCheapest();  // buys the cheapest offer that costs real money
    Engine::Task<> DoChores();
    Engine::Task<> WatchVideos() const;
    Engine::Task<bool> FightNextNight();
    Engine::Task<> PlayChallenge();
    Engine::Task<> EndNight();
    void OnRunEnded(const Entities::Level::RunEndedEvent& event);
    void OnMoney(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange& change);
    void CountCards();
    void CountShards();
    double Minutes() const;
    void Print();
    void PrintMoney();

    struct Flow {
        double earned = 0, spent = 0;
    };
    const Kind& _kind;
    int _number;  // the number of the visit, from 1
    int _seed;    // differs for each simulated player; determines the weapon and the random numbers
    OwnSave _ownSave;
    std::map<std::string, Flow> _money;
    std::string_view _source = "nights";  // the source of the currencies that the player earns now
    std::map<std::pair<std::string, std::string_view>, double> _earned;
    int _nights = 0;
    bool _isFighting = false;
};

}  // namespace App
