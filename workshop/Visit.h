#pragma once

#include <map>
#include <string>

#include "app/Options.h"
#include "engine/callbacks/Action.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// One visit of a player who comes three times a day, for a month and more: he takes what is his, spends what he has, and fights while he has
// energy and likes to. Each life has a weapon of its own, by its seed. It tells tools/month how it went, a line for each thing. The save is kept from
// visit to visit.
class Visit {
public:
    // What sets players apart.
    struct Kind {
        std::string_view name;
        double minutes;  // in which he begins another night
        bool watchesFilms, buys, wearsGear;
    };
    // Throws when there is no such player.
    explicit Visit(const Options& options);
    // The day and hour of the Nth visit, whoever pays it.
    static void SetClock(int number);
    void Start() { Play(*this); }

private:
    static Engine::Task<> Play(Visit& self);
    Engine::Task<> DoChores();
    Engine::Task<> WatchFilms() const;
    Engine::Task<bool> FightNextNight();
    Engine::Task<> PlayChallenge();
    Engine::Task<> EndNight();
    void OnRunEnded(const Entities::Level::RunEndedEvent& event);
    void OnMoney(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange& change);
    double Minutes() const;
    void Tell() const;
    void TellMoney() const;

    struct Flow {
        double earned = 0, spent = 0;
    };
    const Kind& _kind;
    int _number;  // from 1 on
    int _seed;    // one for each life
    OwnSave _ownSave;
    std::map<std::string, Flow> _money;
    std::string_view _source = "nights";  // of what he earns now
    std::map<std::pair<std::string, std::string_view>, double> _earned;
    int _nights = 0;
    bool _isFighting = false;
};

}  // namespace App
