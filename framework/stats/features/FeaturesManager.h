#pragma once

#include <map>
#include <set>

#include "framework/core/game/AServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Entities::Features {

class FeatureDefinition;

// The saved data of one feature. Times are in UTC.
class FeatureSaveData {
public:
    static void Describe(Engine::TypeBuilder<FeatureSaveData>& type);

    void RecordVisit();
    void RecordNotification();
    void ClearNotification() { _notificationTimestamp.reset(); }
    // Returns whether the player has opened the feature since the last notification about it. Also returns true if there was no notification.
    bool HasBeenVisitedSinceLastNotification() const;

    using Timestamp = std::optional<Orvo::DataStructures::UDateTime>;
    const Timestamp& LastVisitTimestamp() const { return _lastVisitTimestamp; }
    const Timestamp& NotificationTimestamp() const { return _notificationTimestamp; }

private:
    Timestamp _lastVisitTimestamp;
    Timestamp _notificationTimestamp;
};

// The saved data of all features, by feature ID.
class FeaturesSO : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<FeaturesSO>& type);

    const FeatureSaveData* TryGetFeatureSaveData(const std::string& featureID) const;
    FeatureSaveData& GetOrCreateFeatureSaveData(const std::string& featureID) { return _saveDataByFeature[featureID]; }
    void RecordFeatureVisit(const std::string& featureID);
    void RecordFeatureNotification(const std::string& featureID);
    void ClearFeatureNotification(const std::string& featureID);
    bool HasBeenVisitedSinceLastNotification(const std::string& featureID) const;

    // Returns whether the player has seen the feature unlocked. Returns true for all features if the save is from a version that didn't record this.
    bool HasSeenUnlocked(const std::string& featureID) const { return !_met || _met->contains(featureID); }
    void SetSeenUnlocked(const std::string& featureID);
    bool IsRecordedAsSeen(const std::string& featureID) const { return _met && _met->contains(featureID); }
    // Starts to record which features the player has seen. Returns false if the save has no such data yet. In that case the caller must mark all
    // unlocked features as seen.
    bool BeginToRecordSeen();

private:
    std::map<std::string, FeatureSaveData> _saveDataByFeature;
    std::optional<std::set<std::string>> _met;
};

class FeaturesDataVariable : public Orvo::Saving::APersistentVariableDirty<FeaturesSO> {};

// Evaluates all features when it is created, and stores the times of the last notification and the last visit for each feature.
class FeaturesManager : public Orvo::Core::AServiceManager<FeaturesManager> {
public:
    static void Describe(Engine::TypeBuilder<FeaturesManager>& type);

    void RecordFeatureVisit(FeatureDefinition& feature);
    void RecordFeatureNotification(const FeatureDefinition& feature);
    void ClearFeatureNotification(const FeatureDefinition& feature);
    bool HasBeenVisitedSinceLastNotification(const FeatureDefinition& feature) const;
    // Returns whether the player has seen the feature unlocked. Returns false for a feature whose condition was met just before the player left the
    // game, or by an update, until the player is notified of it.
    bool HasSeenUnlocked(const FeatureDefinition& feature) const;
    // Returns whether the save contains that the player has seen the feature unlocked. This stays true even if the feature's conditions change.
    // Unlike HasSeenUnlocked, returns false for all features if the save is from a version that didn't record this.
    bool IsRecordedAsSeen(const FeatureDefinition& feature) const;

protected:
    void OnCreate() override;

private:
    void ListenToFeatures();
    void SetSeenIfUnlocked(const FeatureDefinition& feature);

    Engine::Ref<FeaturesDataVariable> _saveData;
};

}  // namespace Entities::Features
