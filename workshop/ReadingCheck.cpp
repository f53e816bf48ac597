/*
 * Checks values at the moment they are read from JSON: each converter first lets the usual reading
 * fill the value, then examines it and reports through the reader at hand. Texts are looked up in
 * the source language, references among the assets, and bonuses judge themselves through
 * FindMistakes. Writing is passed on without checks. The bonus converter shares one flag with the
 * caller to mark its own reports.
 */
#include "workshop/ReadingCheck.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/DataReader.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Names.h"
#include "engine/types/DidYouMean.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace App {

using namespace Engine;

namespace Locale = Orvo::Localization::Locale;
using Orvo::Modifiers::IModifierTemplate;

namespace {

void CheckText(const JsonReader& reader, const Orvo::Localization::LocalizedString& text) {
    std::string term = text.GetTerm();
    // "UI/OK" gives the table "UI" and the entry "OK" from position 3. Without a slash the whole
    // term is the table, and min keeps the start of the empty entry within the term.
    std::string table = term.substr(0, term.find('/')), entry = term.substr(std::min(table.size() + 1, term.size()));
    if (term.empty() || Locale::FindIn(std::string(Locale::SourceLanguage), table, entry)) return;
    std::vector<std::string> terms;
    Json tables = Content::Read(fmt::format("texts/{}", Locale::SourceLanguage));
    for (const auto& [name, entries] : tables.items()) {
        // If the table exists, only its own entries are candidates. If it doesn't, those of all
        // tables compete, because the mistake may be in the name of the table.
        if (name != table && tables.contains(table)) continue;
        for (const auto& [other, value] : entries.items()) terms.push_back(name + "/" + other);
    }
    reader.Fail(fmt::format("There is no text '{}' in texts/{}.json.{}", term, Locale::SourceLanguage, DidYouMean(term, terms)));
}

template <class T>
class TextCheck final : public ValueConverter<T> {
    void Write(JsonWriter& writer, const T& text) override { WriteJson(writer, text); }
    void Read(const JsonReader& reader, T& text) override {
        ReadJson(reader, text);
        CheckText(reader, text);
    }
};

// Checks that the asset of an AssetReference exists. Recognizes these types by their name.
class ReferenceCheck final : public JsonConverter {
    bool CanConvert(const ValueKind&, const ClassInfo& type) const override {
        return ReadableName(type.Info()).starts_with("Engine::AssetReference<");
    }
    void Write(JsonWriter& writer, const ValueKind& kind, const void* reference) override { kind.Write(writer, reference); }
    void Read(const JsonReader& reader, const ValueKind& kind, void* reference) override {
        kind.Read(reader, reference);
        std::string name = reader.Text();
        // An empty name is accepted without a look-up.
        if (!name.empty() && !Assets::Exists(name)) reader.Fail(fmt::format("There is no asset '{}'.{}", name, DidYouMeanAsset(name)));
    }
};

// Lets each bonus report mistakes in its own fields.
class ModifierCheck final : public JsonConverter {
public:
    explicit ModifierCheck(bool& isUnlikely) : _isUnlikely(isUnlikely) {}

private:
    bool CanConvert(const ValueKind&, const ClassInfo& type) const override { return type.Is<IModifierTemplate>(); }
    void Write(JsonWriter& writer, const ValueKind& kind, const void* modifier) override { kind.Write(writer, modifier); }
    void Read(const JsonReader& reader, const ValueKind& kind, void* modifier) override {
        kind.Read(reader, modifier);
        kind.Class().Cast<IModifierTemplate>(modifier)->FindMistakes([&](std::string_view mistake, std::string_view field) {
            // The report belongs to the member that the bonus names, not to the bonus as a whole.
            JsonReader place = reader.Member(field, reader.Value());
            _isUnlikely = true;
            // Guard has to keep the failure inside, since the flag is reset only if nothing is
            // thrown past this line.
            place.Guard([&] { place.Fail(mistake); });
            _isUnlikely = false;
        });
    }

    // Only a reference is kept, so the caller's bool must outlive the converters.
    bool& _isUnlikely;
};

}  // namespace

std::vector<std::shared_ptr<JsonConverter>> ChecksWhileReading(bool& isUnlikely) {
    using namespace Orvo::Localization;
    return {std::make_shared<TextCheck<EngineLocalizedString>>(), std::make_shared<TextCheck<ColoredEngineLocalizedString>>(),
            std::make_shared<ReferenceCheck>(), std::make_shared<ModifierCheck>(isUnlikely)};
}

}  // namespace App
