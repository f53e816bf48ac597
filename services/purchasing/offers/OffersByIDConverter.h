#pragma once

#include "framework/core/json/DictionaryConverter.h"

namespace Orvo::Offers {

// Lets remote data change the offers of a list by their IDs. If a changed offer lacks its price or its reward, the usual offer remains as a whole.
template <class T>
class OffersByIDConverter : public Engine::ValueConverter<std::vector<T>> {
    bool CanWrite() override { return false; }
    void Write(Engine::JsonWriter&, const std::vector<T>&) override {}
    void Read(const Engine::JsonReader& reader, std::vector<T>& offers) override {
        Utils::ReadEntries(reader, [&](const std::string& id, const Engine::JsonReader& entry) {
            auto usual = std::ranges::find(offers, id, &T::OfferID);
            if (usual == offers.end()) entry.Fail("There is no such offer.");
            T changed;
            Engine::CopyContext references;
            Engine::KindOf<T>().Copy(&*usual, &changed, references);
            entry.Read(changed);
            if (std::invoke(&T::OfferID, changed) != id || !changed.IsComplete()) entry.Fail("The offer needs a price above 0 and a reward.");
            *usual = std::move(changed);
        });
    }
};

}  // namespace Orvo::Offers
