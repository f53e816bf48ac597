#pragma once

#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::RemoteData {

// Sets a value of a data sheet from the remote data. RemoteDataManager lists the updaters and calls them once all data is loaded.
class ARemoteDataDataSheetUpdater : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ARemoteDataDataSheetUpdater>& type);
    void HandleRemoteConfigProviderReady(const RemoteDataManager& manager);

protected:
    virtual void OnValueAvailable(const RemoteDataValue& value) = 0;

private:
    RemoteValueID _value;
};

template <class TConfigurable, class TValue>
class RemoteDataSingleValueDataSheetUpdater : public ARemoteDataDataSheetUpdater {
public:
    static void Describe(auto& type) {
        type.template Base<ARemoteDataDataSheetUpdater>();
        type.template Field<&RemoteDataSingleValueDataSheetUpdater::_configurable>().Needed();
    }

protected:
    virtual void Configure(TConfigurable& configurable, TValue value) = 0;

private:
    void OnValueAvailable(const RemoteDataValue& value) final {
        auto typed = value.TryGetTypedValue<TValue>();
        if (typed) Configure(*_configurable, std::move(*typed));
    }
    Engine::Ref<TConfigurable> _configurable;
};

}  // namespace Orvo::RemoteData
