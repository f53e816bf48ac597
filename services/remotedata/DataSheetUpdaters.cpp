#include "services/remotedata/DataSheetUpdaters.h"

#include "framework/core/platform/SimpleExternalLink.h"
#include "framework/core/text/Debug.h"
#include "services/web/Http.h"

namespace Orvo::RemoteData {

void ARemoteDataDataSheetUpdater::HandleRemoteConfigProviderReady(const RemoteDataManager& manager) {
    if (auto value = manager.TryGetRemoteDataValue(_value.RemoteId, _value.RemoteKeyTree)) OnValueAvailable(*value);
}

namespace {

// Updates the address of a web page.
class RemoteLinkUpdater : public RemoteDataSingleValueDataSheetUpdater<Utils::SimpleExternalLink, std::string> {
    void Configure(Utils::SimpleExternalLink& link, std::string address) override {
        if (Utils::IsWebAddress(address)) link.SetDefaultLink(std::move(address));
        else Debug::LogError(fmt::format("[RemoteData] '{}' isn't a web address", address), this);
    }
};

const Engine::Described<RemoteLinkUpdater> link;

}  // namespace

void ARemoteDataDataSheetUpdater::Describe(Engine::TypeBuilder<ARemoteDataDataSheetUpdater>& type) {
    type.Field<&ARemoteDataDataSheetUpdater::_value>();
}

}  // namespace Orvo::RemoteData
