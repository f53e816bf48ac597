/*
 * Writes a preset bundle to JSON and reads it back, with a converter that replaces references to
 * visual ids by their save ids.
 */
#include "engine/Application.h"
#include "engine/json/JsonSerializer.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/saving/VisualTranslators.h"

namespace Orvo::VisualPresets {
namespace {

TEST(VisualTranslators, SaveAPresetBundleWithItsVisualIDs) {
    Engine::Application application;
    auto& rarity = Engine::DataSheet::Create<StringVisualID>("rarity");
    // The text contains this id and not the sheet's name.
    rarity.SetSaveID("Rarity");
    auto& translator = Engine::DataSheet::Create<VisualIDsTranslator>();
    translator.AddDefinition(rarity);
    Engine::JsonSerializer serializer;
    serializer.settings.AddConverter(translator.GetConverter());

    VisualPresetBundle bundle;
    bundle.AddPreset<StringVisualPreset>().Set(&rarity, "rare");
    std::string saved = serializer.Write(bundle);
    EXPECT_EQ(saved, R"({"presets":[{"$type":"StringVisualPreset","Elems":[{"Id":"Rarity","Val":"rare"}]}]})");
    auto read = serializer.Read<VisualPresetBundle>(saved);
    // Looking up by address shows that the text Rarity was resolved to the very same object.
    EXPECT_EQ(*read.TryGetPreset<StringVisualPreset>()->Find(&rarity), "rare");
}

}  // namespace
}  // namespace Orvo::VisualPresets
