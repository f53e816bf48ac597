#pragma once

#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

class SeasonalityManager;

// Keeps to the pass that is on now, whichever run it belongs to.
class ActiveBattlePass : public Engine::Tracked {
public:
    // Also before there are seasons. None ends it.
    void Follow(SeasonModuleID* id);
    // None while there is no such pass. It can be asked without following it.
    static BattlePassSeasonModule* Find(const SeasonModuleID* id);
    BattlePassSeasonModule* Get() const { return Find(_id.Get()); }
    // It is another one, or shows something else.
    Utils::SafeSignal<> Changed;

private:
    void OnSeasonality(SeasonalityManager& seasons);
    void OnSeasonStateChanged(SeasonInstance&, SeasonState) { Listen(); }
    void OnPassChanged(SeasonInstance*, ASeasonModule&) { Changed.Dispatch(); }
    void Listen();

    Engine::Ref<SeasonModuleID> _id;
    Engine::Ref<BattlePassSeasonModule> _pass;  // whose changes it hears
};

}  // namespace Orvo::Seasonality
