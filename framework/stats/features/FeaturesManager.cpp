/*
 * Saves when the player was last notified of a feature and last visited it, and which features
 * were seen unlocked. Calls go from FeaturesManager to FeaturesSO, which keeps one FeatureSaveData
 * per feature ID and marks itself dirty after a change. When created, the manager evaluates all
 * features first and listens to them afterwards, so later unlocks are recorded as seen. Features
 * that the first evaluation unlocks are marked at that point only if the save had no records yet.
 */
#include "framework/stats/features/FeaturesManager.h"

#include "engine/types/Type.h"
#include "framework/stats/features/FeatureDefinition.h"

namespace Entities::Features {

using Orvo::DateTime;
using Orvo::Saving::DirtyFlag;

void FeatureSaveData::RecordVisit() { _lastVisitTimestamp = DateTime::UtcNow(); }
void FeatureSaveData::RecordNotification() { _notificationTimestamp = DateTime::UtcNow(); }

bool FeatureSaveData::HasBeenVisitedSinceLastNotification() const {
    if (!_notificationTimestamp) return true;
    // A visit at the same time as the notification counts. With both at 10:00 the result is true,
    // with a notification at 10:05 and a visit at 10:00 it is false. A feature with a notification
    // but no visit also gives false.
    return _lastVisitTimestamp && _notificationTimestamp->UTC() <= _lastVisitTimestamp->UTC();
}

const FeatureSaveData* FeaturesSO::TryGetFeatureSaveData(const std::string& featureID) const {
    auto found = _saveDataByFeature.find(featureID);
    return found == _saveDataByFeature.end() ? nullptr : &found->second;
}

void FeaturesSO::RecordFeatureVisit(const std::string& featureID) {
    GetOrCreateFeatureSaveData(featureID).RecordVisit();
    SetSeenUnlocked(featureID);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void FeaturesSO::RecordFeatureNotification(const std::string& featureID) {
    GetOrCreateFeatureSaveData(featureID).RecordNotification();
    SetSeenUnlocked(featureID);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void FeaturesSO::ClearFeatureNotification(const std::string& featureID) {
    // Avoids adding an empty entry to the save, because GetOrCreateFeatureSaveData inserts missing
    // IDs.
    if (!TryGetFeatureSaveData(featureID)) return;
    GetOrCreateFeatureSaveData(featureID).ClearNotification();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

bool FeaturesSO::HasBeenVisitedSinceLastNotification(const std::string& featureID) const {
    const FeatureSaveData* data = TryGetFeatureSaveData(featureID);
    // A feature without an entry gives false, while an entry without a notification gives true.
    return data && data->HasBeenVisitedSinceLastNotification();
}

void FeaturesSO::SetSeenUnlocked(const std::string& featureID) {
    // insert reports whether the ID is new, so repeated calls don't mark the save as changed.
    // Until BeginToRecordSeen has created the set, nothing is recorded.
    if (_met && _met->insert(featureID).second) SetDirty(DirtyFlag::OnEndOfFrame);
}

bool FeaturesSO::BeginToRecordSeen() {
    if (_met) return true;
    _met.emplace();
    SetDirty(DirtyFlag::OnEndOfFrame);
    return false;
}

void FeaturesManager::OnCreate() {
    AServiceManager::OnCreate();
    FeatureDefinitionsProvider::ReevaluateAllFeatures();
    if (_saveData && FeatureDefinitionsProvider::HasInstance()) ListenToFeatures();
}

void FeaturesManager::ListenToFeatures() {
    // Must come before the loop, because SetSeenUnlocked ignores features until the set exists.
    bool hasRecords = _saveData->GetValue()->BeginToRecordSeen();
    for (const auto& feature : FeatureDefinitionsProvider::Instance()->GetDefinitions()) {
        if (!feature) continue;
        if (!hasRecords) SetSeenIfUnlocked(*feature);
        // The lambda holds its own copy of the feature reference, so it doesn't depend on the loop
        // variable when the signal arrives.
        feature->LockedStateChanged.AddListener({this, [this, feature = feature] { SetSeenIfUnlocked(*feature); }});
    }
}

void FeaturesManager::SetSeenIfUnlocked(const FeatureDefinition& feature) {
    // Locking a feature again doesn't remove its record.
    if (feature.IsUnlocked()) _saveData->GetValue()->SetSeenUnlocked(feature.UniqueID());
}

bool FeaturesManager::HasSeenUnlocked(const FeatureDefinition& feature) const {
    // Without save data this returns true, while IsRecordedAsSeen returns false.
    return !_saveData || _saveData->GetValue()->HasSeenUnlocked(feature.UniqueID());
}

bool FeaturesManager::IsRecordedAsSeen(const FeatureDefinition& feature) const {
    return _saveData && _saveData->GetValue()->IsRecordedAsSeen(feature.UniqueID());
}

void FeaturesManager::RecordFeatureVisit(FeatureDefinition& feature) {
    _saveData->GetValue()->RecordFeatureVisit(feature.UniqueID());
    // Sent after the visit is recorded, so listeners that query the visit get the new state.
    feature.SignalVisited.Dispatch();
}

void FeaturesManager::RecordFeatureNotification(const FeatureDefinition& feature) {
    _saveData->GetValue()->RecordFeatureNotification(feature.UniqueID());
}

void FeaturesManager::ClearFeatureNotification(const FeatureDefinition& feature) {
    _saveData->GetValue()->ClearFeatureNotification(feature.UniqueID());
}

bool FeaturesManager::HasBeenVisitedSinceLastNotification(const FeatureDefinition& feature) const {
    return _saveData->GetValue()->HasBeenVisitedSinceLastNotification(feature.UniqueID());
}

void FeatureSaveData::Describe(Engine::TypeBuilder<FeatureSaveData>& type) {
    type.Saved("LastVisit", &FeatureSaveData::_lastVisitTimestamp);
    type.Saved("Notification", &FeatureSaveData::_notificationTimestamp);
}

void FeaturesSO::Describe(Engine::TypeBuilder<FeaturesSO>& type) {
    type.Saved("FeatureData", &FeaturesSO::_saveDataByFeature);
    type.Saved("Met", &FeaturesSO::_met);
}

void FeaturesManager::Describe(Engine::TypeBuilder<FeaturesManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&FeaturesManager::_saveData>().Needed();
}
static const Engine::Described<FeaturesDataVariable> described;

}  // namespace Entities::Features
