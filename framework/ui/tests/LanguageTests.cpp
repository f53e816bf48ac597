/*
 * Builds a small scene around a LanguageButtonsConstructor and checks the rows it makes, one for
 * each text file written to the content folder. Frames are run until the rows exist. Clicking a
 * row's button must then change the selected locale, and the toggles of both rows must follow it.
 * The locale is shared static state, so it is set before the scene loads and put back at the end.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/content/Preferences.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/ui/settings/LanguageViews.h"

namespace Orvo::Localization {
namespace {

TEST(Languages, ButtonsShowNativeNamesAndSelectTheLanguage) {
    Engine::ContentFolder content;
    content.Write("sprites/flags/de.json", R"({"$type": "Shape"})");
    content.Write("texts/de.json", R"({"Shop": {"Title": "Laden"}})");
    content.Write("texts/en.json", R"({"Shop": {"Title": "Shop"}})");
    content.Write("scenes/Languages.json", R"({"objects": [
        {"name": "List", "components": [{"$type": "LanguageButtonsConstructor", "buttons": {"template": "templates/language", "parent": "#List"}}]}]})");
    content.Write("templates/language.json", R"({"name": "Language", "components": ["RectTransform", "Text", "Image", "Button",
        {"$type": "LanguageButton", "labelText": "#Language", "flagIcon": "#Language", "selectedToggle": "#Language"}, "ToggleStageObject"]})");
    // Selected before the scene loads, so that the first check of the toggles starts from a known
    // language.
    Locale::Select("en");

    Engine::Application application;
    Engine::Scene::Load("Languages", true);
    for (int i = 0; i < 20; ++i) application.Frame(0.1);
    Engine::StageObject* list = Engine::Scene::Find("Languages")->Roots().front().get();
    std::vector<Engine::StageObject*> rows;
    // The German row comes first and the English one second; the checks below rely on this order.
    for (std::size_t i = 0; i < 2; ++i) rows.push_back(list->Children()[i].get());
    auto expect = [&](bool isGerman) {
        EXPECT_EQ(rows[0]->GetComponent<StateControls::ToggleStageObject>()->State(), isGerman);
        EXPECT_EQ(rows[1]->GetComponent<StateControls::ToggleStageObject>()->State(), !isGerman);
    };
    EXPECT_EQ(rows[0]->GetComponent<Engine::Text>()->GetText(), "Deutsch");
    EXPECT_TRUE(rows[0]->GetComponent<Engine::Image>()->IsEnabled());
    EXPECT_FALSE(rows[1]->GetComponent<Engine::Image>()->IsEnabled()) << "It has no flag";
    expect(false);

    rows[0]->GetComponent<Engine::Button>()->Click();
    EXPECT_EQ(Locale::Selected(), "de");
    expect(true);
    // A second click on the language already selected must leave its toggle on, not flip it off.
    rows[0]->GetComponent<Engine::Button>()->Click();
    expect(true);
    // Static state outlives the test, so the selection and the stored preferences are reset.
    Locale::Select("en");
    Engine::Preferences::DeleteAll();
}

}  // namespace
}  // namespace Orvo::Localization
