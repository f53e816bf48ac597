#include "services/remotedata/DataSheetUpdaters.h"

#include "framework/core/platform/SimpleExternalLink.h"
#include "framework/core/text/Debug.h"
#include "services/web/Http.h"

namespace Orvo::RemoteData {

void ARemoteDataDataSheetUpdater::HandleRemoteConfigProviderReady(const RemoteDataManager& manager) {
    if (auto value = manager.TryGetRemoteDataValue(_value.RemoteId, _value.RemoteKeyTree)) OnValueAvailable(*value);
}

namespace {

// Where a page has moved to.
class RemoteLinkUpdater : public RemoteDataSingleValueDataSheetUpdater<Utils::SimpleExternalLink, std::string> {
    void Configure(Utils::SimpleExternalLink& link, std::string address) override {
        if (Utils::IsWebAddress(address)) link.SetDefaultLink(std::move(address));
        else Debug::LogError(fmt::format("[RemoteData] '{}' is no page on the web", address), this);
    }
};

const Engine::Described<RemoteLinkUpdater> link;

}  // namespace

void ARemoteDataDataSheetUpdater::Describe(Engine::TypeBuilder<ARemoteDataDataSheetUpdater>& type) {
    type.Field<&ARemoteDataDataSheetUpdater::_value>();
}

}  // namespace Orvo::RemoteData
