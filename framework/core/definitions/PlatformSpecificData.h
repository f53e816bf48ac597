#pragma once

#include <fmt/format.h>

#include <algorithm>

#include "engine/Application.h"
#include "engine/Fwd.h"
#include "framework/core/text/Debug.h"

namespace Orvo::DataStructures {

// A value that designers can override for some platforms. Platforms are named as in Engine::Application::Platform.
template <class TData>
class PlatformSpecificData {
public:
    struct PlatformSpecificDataRecord {
        TData Data{};
        std::vector<std::string> Platforms;

        static void Describe(Engine::TypeBuilder<PlatformSpecificDataRecord>& type) {
            type.template Field<&PlatformSpecificDataRecord::Data>();
            type.template Field<&PlatformSpecificDataRecord::Platforms>().Names("platform");
            type.Saved("Data", &PlatformSpecificDataRecord::Data);
            type.Saved("Platforms", &PlatformSpecificDataRecord::Platforms);
        }
    };

    // Returns the value of the first record for this platform. If there is none, logs an error and returns null.
    const TData* TryGetSpecificPlatformData(std::string_view platform) const {
        for (const PlatformSpecificDataRecord& record : _records) {
            if (std::ranges::find(record.Platforms, platform) != record.Platforms.end()) return &record.Data;
        }
        DebugLite::LogError(fmt::format("No data found for platform: {}", platform));
        return nullptr;
    }
    const TData& GetPlatformData(std::string_view platform) const {
        const TData* specific = TryGetSpecificPlatformData(platform);
        return specific ? *specific : _defaultData;
    }
    const TData& GetCurrentPlatformData() const { return GetPlatformData(Engine::Application::Platform); }

    // Sets the value for all platforms.
    void SetForAll(const TData& data) {
        _defaultData = data;
        for (PlatformSpecificDataRecord& record : _records) record.Data = data;
    }

    static void Describe(Engine::TypeBuilder<PlatformSpecificData>& type) {
        type.Field("default", &PlatformSpecificData::_defaultData);
        type.template Field<&PlatformSpecificData::_records>();
        type.Saved("Default", &PlatformSpecificData::_defaultData);
        type.Saved("Records", &PlatformSpecificData::_records);
    }

private:
    TData _defaultData{};
    std::vector<PlatformSpecificDataRecord> _records;
};

}  // namespace Orvo::DataStructures
