#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "liveops/seasons/ASeasonModule.h"

// Saved data of a lucky draw.
namespace Entities::Seasonality {

// Saves the state of a lucky draw for one season.
class LuckyDrawData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawData>& type);

    int DrawCount() const { return _drawCount; }
    void SetDrawCount(int count) { Change(_drawCount, count); }
    // Returns the locked slots in the order in which they were drawn.
    const std::vector<int>& LockedSlots() const { return _lockedSlots; }
    void SetLockedSlots(std::vector<int> slots) { Change(_lockedSlots, std::move(slots)); }

private:
    int _drawCount = 0;
    std::vector<int> _lockedSlots;
};

// Data that persist over all seasons, for all draws that use the same variable.
class LuckyDrawPersistentData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawPersistentData>& type);

    int DrawCount() const { return _drawCount; }
    void SetDrawCount(int count) { Change(_drawCount, count); }
    int LuckyPoints() const { return _luckyPoints; }
    void SetLuckyPoints(int points) { Change(_luckyPoints, points); }
    // Returns the time of the module's last free draw.
    std::optional<Orvo::DateTime> LastFreeDraw(const std::string& moduleID) const;
    void SetLastFreeDraw(const std::string& moduleID, const std::optional<Orvo::DateTime>& time);

private:
    void Change(int& value, int newValue) {
        if (std::exchange(value, newValue) != newValue) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

    int _drawCount = 0;
    int _luckyPoints = 0;
    std::map<std::string, Orvo::DataStructures::UDateTime> _freeDraws;
};

class LuckyDrawPersistentDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<LuckyDrawPersistentData>> {};

}  // namespace Entities::Seasonality
