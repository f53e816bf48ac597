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
    // What builds on that one may still arrive.
    if (save.Revision != _last.Revision) _sent.clear();
    _last = std::move(save);
    _givesWay = false;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// What has come by itself since then is no progress there either.
void CloudSaveSO::Share(const CloudCopy& inCloud, const Progress& parts) {
    Progress progress(parts, inCloud.Texts);
    if (inCloud.Revision == _last.Revision) progress.Follow(progress, _last.Progress);
    SetLast({inCloud.Revision, inCloud.Played, std::move(progress), inCloud.LastRevisions()});
}

GoesOn CloudSaveSO::WhichGoesOn(const CloudCopy& here, const CloudCopy& inCloud, const Progress& parts) const {
    if (!inCloud.IsThere()) return GoesOn::Here;
    if (_givesWay) return GoesOn::InCloud;
    if (inCloud.Revision == _last.Revision) return GoesOn::Here;

    const Progress& last = _last.Progress;
    Progress own(last.IsKnown() ? last : parts, here.Texts), other(own, inCloud.Texts);
    std::vector<std::string> newHere = own.PartsGoneOn(last, other), newThere = other.PartsGoneOn(last, own);
    bool hasGoneOnHere = last.IsKnown() ? !newHere.empty() : _played && own != other;
    bool hasGoneOnThere = !last.IsKnown() || !newThere.empty();
    if (IsFromBackup(inCloud)) {
        hasGoneOnHere = true;
        hasGoneOnThere = hasGoneOnThere && inCloud.Played > _last.Played.UTC();  // another device may have gone on with that
    }
    if (!hasGoneOnHere || !hasGoneOnThere) return hasGoneOnThere ? GoesOn::InCloud : GoesOn::Here;
    Debug::LogWarning(fmt::format("[CloudSave] Only here there are new {}; only in the cloud {}", fmt::join(newHere, ", "), fmt::join(newThere, ", ")));
    return GoesOn::Either;
}

static bool Knows(const CloudCopy& copy, const std::string& device, const std::string& revision) {
    auto known = copy.Devices.find(device);
    return known != copy.Devices.end() && CloudCopy::NumberOf(known->second.Revision) >= CloudCopy::NumberOf(revision);
}

bool CloudSaveSO::IsFromBackup(const CloudCopy& inCloud) const {
    std::int64_t number = CloudCopy::NumberOf(inCloud.Revision);
    auto isMissing = [&](const auto& last) { return !Knows(inCloud, last.first, last.second); };
    return number > 0 && (number < CloudCopy::NumberOf(_last.Revision) || std::ranges::any_of(_last.Known, isMissing));
}

void CloudSaveSO::TellOfKnown(CloudCopy& inCloud) const {
    for (const auto& [device, revision] : _last.Known) {
        if (!Knows(inCloud, device, revision)) inCloud.Devices[device].Revision = revision;
    }
}

void CloudSaveSO::SetSent(SharedSave save) {
    constexpr std::size_t most = 10;
    if (_sent.size() == most) _sent.erase(_sent.begin());
    _sent.push_back(std::move(save));
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// Others may have built on it since.
void CloudSaveSO::LookForSent(const CloudCopy& inCloud) {
    auto own = inCloud.Devices.find(_device);
    for (const std::string& revision : {inCloud.Revision, own == inCloud.Devices.end() ? "" : own->second.Revision}) {
        auto arrived = std::ranges::find(_sent, revision, &SharedSave::Revision);
        if (arrived != _sent.end()) return SetLast(SharedSave(*arrived));
    }
}

void CloudSaveSO::TakeIn(const Progress& before, const Progress& after) {
    _last.Progress.Follow(before, after);
    for (SharedSave& sent : _sent) sent.Progress.Follow(before, after);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::SetPlayed(const DateTime& now) {
    _played = now;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::GiveWay() {
    SetLast({});
    _sent.clear();
    _played.reset();
    _givesWay = true;
    SetDirty(DirtyFlag::Immediate);
}

void CloudSaveSO::SetFormerSent(std::vector<std::string> revisions) {
    for (std::string& revision : revisions) _sent.push_back({std::move(revision), {}, {}});
}

void SharedSave::Describe(Engine::TypeBuilder<SharedSave>& type) {
    type.Saved<&SharedSave::Revision, &SharedSave::Played>();
    type.Saved<&SharedSave::Progress>().Replace();
    type.Saved<&SharedSave::Known>().Replace();
}
void CloudSaveSO::Describe(Engine::TypeBuilder<CloudSaveSO>& type) {
    type.Read("revision", &CloudSaveSO::SetFormerRevision);
    type.Read("sent", &CloudSaveSO::SetFormerSent);
    type.Saved<&CloudSaveSO::_device, &CloudSaveSO::_last>();
    type.Saved("onItsWay", &CloudSaveSO::_sent).Replace();
    type.Saved<&CloudSaveSO::_played>().FormerName("changed");
    type.Saved<&CloudSaveSO::_givesWay>();
}
static const Engine::Described<CloudSaveSO> described;
static const Engine::Described<CloudSaveVariable> describedVariable;

}  // namespace Orvo::CloudSave
