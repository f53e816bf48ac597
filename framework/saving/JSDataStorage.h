#pragma once

#include "engine/json/JsonSerializer.h"
#include "framework/saving/ADataStorage.h"

namespace Orvo::Saving {

// A storage that writes its object in the form of designers' data (DataForm::Fields) instead of the form for saves.
template <class T>
class JSDataStorage : public JsonDocDataStorage<T> {
public:
    using Options = AJsonDocDataStorage::Options;
    explicit JSDataStorage(std::string saveID, Options options = {}) : JsonDocDataStorage<T>(std::move(saveID), WithFields(std::move(options))) {}

private:
    static Options WithFields(Options options) {
        options.serializer = std::make_shared<Engine::JsonSerializer>(Engine::JsonSettings{.form = Engine::DataForm::Fields});
        return options;
    }
};

}  // namespace Orvo::Saving
