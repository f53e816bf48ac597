#pragma once

#include <memory>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"

namespace Orvo::DataStructures {

enum class SourceType { SOPreset = 0, RefPreset = 1 };

// A data sheet that holds a preset, so that several objects can use the same one.
template <class T>
class IPresetSourceSO {
public:
    virtual ~IPresetSourceSO() = default;
    virtual T* Preset() const = 0;
};

// A preset that designers either take from a data sheet or define in place.
template <class TInterface, class TDataSheet, class TReference>
class APresetSource {
public:
    TDataSheet* SObject() const { return _sObject.Get(); }
    const std::shared_ptr<TReference>& Reference() const { return _reference; }

    // Returns the preset from the chosen source, or null if it contains no preset.
    TInterface* Preset() const {
        if (_source == SourceType::SOPreset) return _sObject ? _sObject->Preset() : nullptr;
        if (!_reference) return nullptr;
        return &dynamic_cast<TInterface&>(*_reference);
    }

    static void Describe(Engine::TypeBuilder<APresetSource>& type) {
        type.template Field<&APresetSource::_source>();
        type.Field("sheet", &APresetSource::_sObject);
        type.Field("preset", &APresetSource::_reference);
    }

protected:
    APresetSource() = default;

private:
    SourceType _source = SourceType::SOPreset;
    Engine::Ref<TDataSheet> _sObject;
    std::shared_ptr<TReference> _reference;
};

}  // namespace Orvo::DataStructures
