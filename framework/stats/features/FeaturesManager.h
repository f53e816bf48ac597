#pragma once

#include <map>
#include <set>

#include "framework/core/game/AServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Entities::Features {

class FeatureDefinition;

// What is remembered of one feature. Times are in UTC.
class FeatureSaveData {
public:
    static void Describe(Engine::TypeBuilder<FeatureSaveData>& type);

    void RecordVisit();
    void RecordNotification();
    void ClearNotification() { _notificationTimestamp.reset(); }
    // Also when there is no notification to look into.
    bool HasBeenVisitedSinceLastNotification() const;

    using Timestamp = std::optional<Orvo::DataStructures::UDateTime>;
    const Timestamp& LastVisitTimestamp() const { return _lastVisitTimestamp; }
    const Timestamp& NotificationTimestamp() const { return _notificationTimestamp; }

private:
    Timestamp _lastVisitTimestamp;
    Timestamp _notificationTimestamp;
};

// The same for all features, by their IDs.
class FeaturesSO : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<FeaturesSO>& type);

    const FeatureSaveData* TryGetFeatureSaveData(const std::string& featureID) const;
    FeatureSaveData& GetOrCreateFeatureSaveData(const std::string& featureID) { return _saveDataByFeature[featureID]; }
    void RecordFeatureVisit(const std::string& featureID);
    void RecordFeatureNotification(const std::string& featureID);
    void ClearFeatureNotification(const std::string& featureID);
    bool HasBeenVisitedSinceLastNotification(const std::string& featureID) const;

    // Whether the player has found it open.
    bool HasMet(const std::string& featureID) const { return !_met || _met->contains(featureID); }
    void Meet(const std::string& featureID);
    bool HasOpened(const std::string& featureID) const { return _met && _met->contains(featureID); }
    // False for a save from before this was kept: he has met all that is open.
    bool BeginToKeepMet();

private:
    std::map<std::string, FeatureSaveData> _saveDataByFeature;
    std::optional<std::set<std::string>> _met;
};

class FeaturesDataVariable : public Orvo::Saving::APersistentVariableDirty<FeaturesSO> {};

// Brings all features up to date when it is created, and keeps when the player was told of one and last looked into it.
class FeaturesManager : public Orvo::Core::AServiceManager<FeaturesManager> {
public:
    static void Describe(Engine::TypeBuilder<FeaturesManager>& type);

    void RecordFeatureVisit(FeatureDefinition& feature);
    void RecordFeatureNotification(const FeatureDefinition& feature);
    void ClearFeatureNotification(const FeatureDefinition& feature);
    bool HasBeenVisitedSinceLastNotification(const FeatureDefinition& feature) const;
    // He was told of it, and hasn't looked into it since.
    bool IsNew(const FeatureDefinition& feature) const;
    // False for what opened with the victory after which he left the game, or with an update, until he is told of it.
    bool HasMet(const FeatureDefinition& feature) const;
    // It was open at some time, by the conditions of then.
    bool HasOpened(const FeatureDefinition& feature) const;

protected:
    void OnCreate() override;

private:
    void FollowFeatures();
    void MeetIfOpen(const FeatureDefinition& feature);

    Engine::Ref<FeaturesDataVariable> _saveData;
};

}  // namespace Entities::Features
