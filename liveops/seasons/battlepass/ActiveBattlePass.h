#pragma once

#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

class SeasonalityManager;

// Finds the currently active battle pass with one module ID, in whichever run, and notifies of its changes.
class ActiveBattlePass : public Engine::Tracked {
public:
    // Starts sending Changed for the pass with this ID. If id is null, stops. May be called before the SeasonalityManager exists.
    void SetID(SeasonModuleID* id);
    // Returns the active pass with this ID, or null if there is none. Works without SetID.
    static BattlePassSeasonModule* Find(const SeasonModuleID* id);
    BattlePassSeasonModule* Get() const { return Find(_id.Get()); }
    // Sent when another pass is active, or when something that the pass shows has changed.
    Utils::SafeSignal<> Changed;

private:
    void OnSeasonality(SeasonalityManager& seasons);
    void OnSeasonStateChanged(SeasonInstance&, SeasonState) { Listen(); }
    void OnPassChanged(SeasonInstance*, ASeasonModule&) { Changed.Dispatch(); }
    void Listen();

    Engine::Ref<SeasonModuleID> _id;
    Core::Subscriptions _seasons, _pass;
};

}  // namespace Orvo::Seasonality
