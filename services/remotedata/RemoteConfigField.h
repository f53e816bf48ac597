#pragma once

#include "framework/core/game/AGame.h"
#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::RemoteData {

// A setting of a feature that remote data can replace. Without a remote value, Value returns the feature's own default.
template <class T>
class RemoteConfigField {
public:
    RemoteConfigField(std::string remoteConfigID, std::function<T()> getDefaultValue)
        : _id(std::move(remoteConfigID)), _getDefaultValue(std::move(getDefaultValue)) {}

    T Value() {
        if (!_isKnown) Load();
        return _value ? *_value : _getDefaultValue();
    }

private:
    void Load() {
        auto* manager = Core::AGame::Service<RemoteDataManager>();
        if (!manager) return;
        _value = manager->TryGetValue<T>(_id);
        _isKnown = true;
    }

    std::string _id;
    std::function<T()> _getDefaultValue;
    std::optional<T> _value;
    bool _isKnown = false;
};

}  // namespace Orvo::RemoteData
