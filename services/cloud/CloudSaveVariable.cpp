#include "services/cloud/CloudSaveVariable.h"

#include <fmt/ranges.h>

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

const std::string& CloudSaveSO::Device() {
    if (_device.empty()) {
        _device = Utils::StringHelper::GetGloballyUniqueID(12);
        SetDirty(DirtyFlag::OnEndOfFrame);
    }
    return _device;
}

void CloudSaveSO::SetLast(SharedSave save) {
    // If the revision is the same, keeps the list of uploads without a response, because they may still arrive.
    if (save.Revision != _last.Revision) _sent.clear();
    _last = std::move(save);
    _givesWay = false;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::Share(const CloudCopy& inCloud, const CloudSave::Progress& parts) {
    SetLast({inCloud.Revision, inCloud.History, inCloud.Played, CloudSave::Progress(parts, inCloud.Texts, inCloud.LastProgressIDs)});
}

CurrentSave CloudSaveSO::FindCurrentSave(const CloudCopy& onDevice, const CloudCopy& inCloud, const CloudSave::Progress& parts) const {
    if (!inCloud.Exists()) return CurrentSave::Here;
    if (_givesWay) return CurrentSave::InCloud;
    if (inCloud.Revision == _last.Revision) return CurrentSave::Here;
    // This device was full when it uploaded its last save. Its file still has the state from before, so the cloud's save contains everything.
    auto thisDevice = inCloud.Devices.find(_device);
    if (thisDevice != inCloud.Devices.end() && thisDevice->second.Stored == parts.Fingerprint()) return CurrentSave::InCloud;

    bool isKnown = _last.Progress.IsKnown();
    CloudSave::Progress progressHere(isKnown ? _last.Progress : parts, onDevice.Texts, parts.LastProgressIDs()),
        progressInCloud(progressHere, inCloud.Texts, inCloud.LastProgressIDs);
    // If the last shared save isn't known or isn't in the cloud's history, the two saves can only be compared with each other.
    bool isComparable = isKnown && (!IsRestored(inCloud) || inCloud.BuildsOn(_last.History, _last.Revision));
    std::vector<std::string> newHere = progressHere.SaveIDsWithNewProgress(isComparable ? _last.Progress : progressInCloud);
    std::vector<std::string> newInCloud = progressInCloud.SaveIDsWithNewProgress(isComparable ? _last.Progress : progressHere);
    bool hasNewProgressHere = !newHere.empty() && (isKnown || _played);
    // Only used if a backup was restored and the cloud's save doesn't contain the last shared one. True if the player has made progress since the
    // restore.
    bool wasPlayedSinceRestore = inCloud.PlayedIn == inCloud.History;
    bool hasNewProgressInCloud = !isKnown || (!newInCloud.empty() && (isComparable || wasPlayedSinceRestore));
    if (!hasNewProgressHere || !hasNewProgressInCloud) return hasNewProgressInCloud ? CurrentSave::InCloud : CurrentSave::Here;
    Debug::LogWarning(fmt::format("[CloudSave] New on this device: {}. New in the cloud: {}", fmt::join(newHere, ", "), fmt::join(newInCloud, ", ")));
    return CurrentSave::Either;
}

bool CloudSaveSO::IsRestored(const CloudCopy& inCloud) const {
    return !_last.History.empty() && !inCloud.History.empty() && _last.History != inCloud.History;
}

void CloudSaveSO::SetSent(SharedSave save) {
    constexpr std::size_t maxCount = 10;
    if (_sent.size() == maxCount) _sent.erase(_sent.begin());
    _sent.push_back(std::move(save));
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// Checks whether an upload without a response has arrived: as the cloud's current save, or as the last one of this device, because other devices may
// have uploaded newer saves since.
void CloudSaveSO::RecognizeOwnUpload(const CloudCopy& inCloud) {
    auto thisDevice = inCloud.Devices.find(_device);
    for (const std::string& revision : {inCloud.Revision, thisDevice == inCloud.Devices.end() ? "" : thisDevice->second.Revision}) {
        auto arrived = std::ranges::find(_sent, revision, &SharedSave::Revision);
        if (arrived != _sent.end()) return SetLast(SharedSave(*arrived));
    }
}

void CloudSaveSO::SetProgress(const CloudSave::Progress& progress) {
    if (progress == _progress) return;
    _progress = progress;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::SetPlayed(const DateTime& now) {
    if (_last.Revision.empty() && !_played) _last.Played = now;
    _played = now;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::ReplaceAtNextStart() {
    SetLast({});
    _sent.clear();
    _played.reset();
    _givesWay = true;
    SetDirty(DirtyFlag::Immediate);
}

void SharedSave::Describe(Engine::TypeBuilder<SharedSave>& type) {
    type.Saved<&SharedSave::Revision, &SharedSave::History, &SharedSave::Played>();
    type.Saved<&SharedSave::Progress>().Replace();
}
void CloudSaveSO::Describe(Engine::TypeBuilder<CloudSaveSO>& type) {
    type.Saved<&CloudSaveSO::_device, &CloudSaveSO::_last>();
    type.Saved("onItsWay", &CloudSaveSO::_sent).Replace();
    type.Saved<&CloudSaveSO::_progress, &CloudSaveSO::_played, &CloudSaveSO::_givesWay>();
}
static const Engine::Described<CloudSaveVariable> describedVariable;

}  // namespace Orvo::CloudSave
