/*
 * Plays the part of the store with timers: each download is a coroutine that moves a pack from
 * state to state, and the trouble value of a listed pack decides where it gets stuck. Every new
 * status is written to the pack before the listener hears of it, so a later query agrees with the
 * last update. The coroutines can outlive the call that starts them, so they hold a Ref to the
 * store and look up packs by name again after a wait. The thread-safe byte counts are implemented
 * here too.
 */
#include "services/packs/LocalAssetPackDelivery.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"

namespace Orvo::FetchableAssets {

using Engine::Task;

void PackByteCounts::Set(const std::string& packName, Bytes bytes) {
    std::lock_guard guard(_lock);
    _byName[packName] = bytes;
}

std::optional<PackByteCounts::Bytes> PackByteCounts::Get(const std::string& packName) const {
    // The result is a copy made under the lock, so the caller never holds a reference into the map
    // while another thread changes it.
    std::lock_guard guard(_lock);
    auto found = _byName.find(packName);
    return found == _byName.end() ? std::nullopt : std::optional(found->second);
}

LocalAssetPackDelivery::Pack* LocalAssetPackDelivery::Find(std::string_view name) {
    auto found = std::ranges::find(Packs, name, &Pack::name);
    return found == Packs.end() ? nullptr : &*found;
}

Task<PackStates> LocalAssetPackDelivery::QueryStates(std::vector<std::string> packNames) { return Answer(this, std::move(packNames)); }

Task<PackStates> LocalAssetPackDelivery::Answer(Engine::Ref<LocalAssetPackDelivery> self, std::vector<std::string> packNames) {
    // One silent pack holds back the answer for all packs, even if it wasn't asked about. If the
    // store is gone, the wait ends.
    auto isSilent = [&] { return self && std::ranges::any_of(self->Packs, [](const Pack& pack) { return pack.trouble == PackTrouble::Silence; }); };
    if (isSilent()) co_await Engine::While(isSilent);
    PackStates states;
    for (const std::string& name : packNames) {
        const Pack* pack = self ? self->Find(name) : nullptr;
        // Packs that aren't listed count as completed. A different status therefore implies that a
        // pack was found, which is why its size can be read below without a check.
        AssetPackStatus status = pack ? pack->status : AssetPackStatus::Completed;
        states.packs.push_back({name, status});
        if (status != AssetPackStatus::Completed) states.bytesToDownload += pack->size;
    }
    co_return states;
}

void LocalAssetPackDelivery::Download(const std::vector<std::string>& packNames, Engine::Action<PackInfo> onUpdate) {
    for (const std::string& name : packNames) {
        Pack* pack = Find(name);
        if (pack) ++pack->requests;
        bool isDownloading = pack && (pack->status == AssetPackStatus::Downloading || pack->status == AssetPackStatus::WaitingForWifi);
        if (!isDownloading) SimulateDownload(this, name, onUpdate);
    }
}

Task<> LocalAssetPackDelivery::SimulateDownload(Engine::Ref<LocalAssetPackDelivery> self, std::string name, Engine::Action<PackInfo> onUpdate) {
    auto notify = [&](AssetPackStatus status, float progress = 0, AssetPackErrorCode error = {}) {
        Pack* pack = self ? self->Find(name) : nullptr;
        if (pack) pack->status = status;
        onUpdate({name, status, pack ? pack->size : 0, progress, error});
    };
    auto trouble = [&] {
        const Pack* pack = self ? self->Find(name) : nullptr;
        return pack ? pack->trouble : PackTrouble::None;
    };
    // Keeps the first update out of the call to Download, so the listener isn't called while the
    // requester is still in it.
    co_await Engine::NextFrame();
    if (trouble() == PackTrouble::Stalls) co_return notify(AssetPackStatus::Pending);
    if (trouble() == PackTrouble::Fails) co_return notify(AssetPackStatus::Failed, 0, AssetPackErrorCode::NetworkError);
    if (trouble() == PackTrouble::WaitsForWifi) {
        notify(AssetPackStatus::WaitingForWifi);
        // RequestMobileData ends this wait by clearing the trouble; the download then goes on as
        // usual.
        co_await Engine::While([&] { return trouble() == PackTrouble::WaitsForWifi; });
    }
    const Pack* pack = self ? self->Find(name) : nullptr;
    float seconds = pack ? pack->seconds : 0;
    // With a duration of 2 seconds, 0.5 seconds passed give a progress of 0.25. A duration of 0,
    // also used for unlisted packs, skips the loop and so the division.
    for (double start = Engine::Time::UnscaledNow(), passed = 0; passed < seconds; passed = Engine::Time::UnscaledNow() - start) {
        notify(AssetPackStatus::Downloading, static_cast<float>(passed) / seconds);
        co_await Engine::NextFrame();
    }
    notify(AssetPackStatus::Completed, 1);
}

void LocalAssetPackDelivery::RequestMobileData() {
    for (Pack& pack : Packs) {
        if (pack.trouble == PackTrouble::WaitsForWifi) pack.trouble = PackTrouble::None;
    }
}

void LocalAssetPackDelivery::Pack::Describe(Engine::TypeBuilder<Pack>& type) {
    type.Field<&Pack::name>().Needed();
    type.Fields<&Pack::size, &Pack::seconds, &Pack::trouble>();
}
void LocalAssetPackDelivery::Describe(Engine::TypeBuilder<LocalAssetPackDelivery>& type) { type.Field<&LocalAssetPackDelivery::Packs>(); }

}  // namespace Orvo::FetchableAssets
