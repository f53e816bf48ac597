/*
 * Checks the texts of the game: how templates and scenes style them, which words they use, and
 * whether they fit their rectangles in each language. The first two tests read JSON and the
 * documentation straight from disk by relative paths, so the working directory must be the one
 * that holds content and docs. The Words fixture loads the game instead and puts templates on a
 * canvas of its own. There, the order of calls matters: select a language, set the content where a
 * template needs it, let two frames pass, and then measure through ExpectRoom and Excess.
 */
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <unicode/regex.h>

#include <regex>
#include <set>

#include "app/tests/GameTest.h"
#include "engine/content/Files.h"
#include "engine/objects/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "game/level/draft/mod_behaviours/ModBehaviourDisplay.h"
#include "game/level/draft/mutators/LevelMutators.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/MutatorViews.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"

namespace {

namespace Locale = Orvo::Localization::Locale;

// Checks that a text takes its look from a style and overrides at most one property, and that its font isn't too small.
void ExpectStyles(const Engine::Json& data, const std::string& where) {
    // A member of a Text object counts as an override if its name is in this set. With "fontSize"
    // and "color" in one object, the count is 2 and the check fails; either of them alone passes.
    static const std::set<std::string> looks{"font",  "fontSize",     "minFontSize",  "maxFontSize", "bold",
                                             "color", "outlineColor", "outlineWidth", "lineSpacing"};
    if (data.is_object() && data.value("$type", "") == "Text") {
        auto lookCount = std::ranges::count_if(data.items(), [](const auto& member) { return looks.contains(member.key()); });
        EXPECT_LE(lookCount, 1) << where << ": a style of parts/text, or a new one, says this better: " << data;
        // A text without a fontSize of its own gets the default of 26 and passes, so this catches
        // explicit sizes below 26 but not a small size inside a style.
        EXPECT_GE(data.value("fontSize", 26), 26) << where << ": the text is too small: " << data;
    }
    // Goes through arrays and objects alike, because iterating over a JSON object yields its
    // values. This way, texts at any depth are found, also below another Text. Plain values end
    // the recursion.
    if (data.is_structured()) {
        for (const Engine::Json& part : data) ExpectStyles(part, where);
    }
}

TEST(Texts, UseTheSettingsOfTheirStyles) {
    for (const char* folder : {"content/templates", "content/scenes"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            if (file.path().extension() != ".json") continue;
            // The last argument lets the parser skip comments in these files. A syntax error
            // throws, so a broken file fails the test instead of being passed over.
            ExpectStyles(Engine::Json::parse(Engine::ReadFile(file.path()).value(), nullptr, true, true), file.path().string());
        }
    }
}

bool Contains(std::string_view text, std::string_view part) {
    // Removes soft hyphens and folds the case on both sides, so that a name still matches if a
    // translator has marked where it may break, or if it is capitalised differently within a
    // sentence.
    auto folded = [](std::string_view each) { return icu::UnicodeString::fromUTF8(each).findAndReplace(u"\u00ad", u"").foldCase(); };
    return folded(text).indexOf(folded(part)) >= 0;
}

// A row of docs/names.md contains the text that defines a name, the name in three languages, and words that no text may use instead.
TEST(Texts, UseTheNamesOfTheDocumentation) {
    // Group 1 is the path of the text, groups 2 to 4 are the names in English, German and
    // Ukrainian, and group 5 holds the forbidden words, separated by ", ". The last cell may be
    // empty, and then group 5 has no match.
    static const std::regex row(R"(\| `(\S+)` \| ([^|]+) \| ([^|]+) \| ([^|]+) \|(?: ([^|]+))? \|)");
    const std::string page = Engine::ReadFile("docs/names.md").value();
    // The matches point into the page instead of copying it, so the page must live as long as the
    // rows.
    const std::vector<std::smatch> rows(std::sregex_iterator(page.begin(), page.end(), row), {});
    // If the table changes its format and the pattern no longer matches, the loops below would
    // have nothing to check and the test would pass. This minimum prevents that.
    ASSERT_GT(rows.size(), 40u);
    std::string others = "[^\\s\\S]";  // matches nothing
    for (const std::smatch& each : rows) {
        // Turns a cell such as "one, two" into "|one|two". Because each addition begins with "|",
        // the list needs a first alternative. An empty one would match at the first word boundary,
        // yield an empty string, and so hide each forbidden word.
        if (each.length(5) > 0) others += "|" + std::regex_replace(each.str(5), std::regex(", "), "|");
    }
    UErrorCode status = U_ZERO_ERROR;
    // The word boundaries keep a forbidden word from being found inside a longer one. One pattern
    // serves all languages, so a word forbidden in any row is forbidden in all three files.
    icu::RegexMatcher matcher(icu::UnicodeString::fromUTF8("\\b(" + others + ")\\b"), UREGEX_CASE_INSENSITIVE, status);
    // The column moves along with the language: en reads group 2, de group 3 and uk group 4. The
    // order of this list must therefore follow the columns of the table.
    for (int column = 2; const char* language : {"en", "de", "uk"}) {
        const Engine::Json texts = Engine::Json::parse(Engine::ReadFile(fmt::format("content/texts/{}.json", language)).value());
        for (const std::smatch& each : rows) {
            // A path such as Pass/PointsText leads through nested objects. A missing text becomes
            // an empty string, which doesn't contain the name, so the check below reports it.
            std::string text = texts.value(Engine::Json::json_pointer("/" + each.str(1)), "");
            EXPECT_TRUE(Contains(text, each.str(column)))
                << each[1] << " in " << language << " is '" << text << "' instead of '" << each[column] << "'";
        }
        // Flattening gives each text its whole path as key, which the message shows. Each value
        // must be a string, otherwise the conversion below throws.
        const Engine::Json all = texts.flatten();
        for (const auto& [term, text] : all.items()) {
            // The matcher keeps a reference to its input, so this string needs a name and must
            // outlive the search. A temporary would be gone before find() runs.
            const icu::UnicodeString words = icu::UnicodeString::fromUTF8(text.get<std::string>());
            std::string found;
            if (matcher.reset(words).find()) matcher.group(status).toUTF8String(found);
            EXPECT_EQ(found, "") << term << " in " << language << " uses a word that docs/names.md forbids: " << text;
        }
        ++column;
    }
}

class Words : public App::GameTest {
protected:
    Words() : GameTest("words") { accepted = Engine::LogLevel::Exception; }  // accepts errors, because windows are opened without their data

    // Returns by how many units the text is too long or too high for its rectangle at the smallest allowed font size. If the text fits, the result
    // isn't positive.
    static float Excess(const Engine::Text& text) {
        Engine::Vector2 room = Engine::RectTransform::Of(text.GetObject()).Size();
        // A text that sizes itself may shrink to its minimum. Instead of changing the font, this
        // measures in a room enlarged by the inverse of the scale and shrinks the result. With a
        // room of 300 x 60, size 40 and minimum 30, the scale is 0.75: the text is wrapped at 400,
        // and a height of 96 counts as 72, an excess of 12.
        float scale = text.IsAutoSize() ? text.MinFontSize() / text.FontSize() : 1;
        if (room.x <= 0 || text.GetText().empty()) return 0;  // the text is empty, or its size isn't known yet
        // A wrapping text can only become too high, and a single line only too long, so one
        // dimension is enough for each.
        return text.Wraps() ? text.PreferredSize(room.x / scale).y * scale - room.y : text.PreferredSize().x * scale - room.x;
    }
    static void ExpectRoom(const Engine::StageObject& made, const std::string& where) {
        made.ForEachInChildren<Orvo::Localization::LocalizeStringEvent>(false, [&](const auto& words) {
            const Engine::Text* text = words.GetText();
            // A brace marks a placeholder that nothing has filled in here, so the length of such a
            // text says nothing about what the player sees.
            if (!text || text->GetText().find('{') != std::string::npos) return;
            Engine::Vector2 room = Engine::RectTransform::Of(text->GetObject()).Size();
            EXPECT_LT(Excess(*text), 8) << where << ": " << text->GetObject().Parent()->Name() << "/" << text->GetObject().Name() << " has " << room.x
                                        << " x " << room.y << " for " << text->GetText();
        });
    }
};

TEST_F(Words, FitInEachLanguage) {
    Load();
    Play(5);
    auto& canvas = Engine::StageObject::Create("Canvas");
    canvas.AddComponent<Engine::Canvas>();
    canvas.AddComponent<Engine::CanvasScaler>();
    for (const auto& file : std::filesystem::recursive_directory_iterator("content/templates")) {
        std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
        // The extension is checked first, so that directories, which the iterator also returns,
        // aren't read. Searching the raw file avoids creating templates that have no localized
        // text.
        bool hasWords =
            file.path().extension() == ".json" && Engine::ReadFile(file.path()).value_or("").find("LocalizeStringEvent") != std::string::npos;
        if (!hasWords || id.starts_with("templates/services")) continue;
        Engine::StageObject& made = Engine::Instantiate(Engine::Assets::GetTemplate(id), &canvas);
        for (const std::string& code : Locale::Available()) {
            Locale::Select(code);
            Play(2 * frame);
            ExpectRoom(made, id + " in " + code);
        }
        // Each template is removed before the next one is created, so that they don't pile up on
        // the canvas.
        Engine::DestroyNow(&made);
    }
    // Checks the rules of challenges, which are shown beside their icons.
    Engine::StageObject& rule = Engine::Instantiate(Engine::Assets::GetTemplate("templates/challenges/rule"), &canvas);
    for (const auto& mutator : Entities::Level::LevelMutatorsTranslator::Instance()->GetDefinitions()) {
        for (const std::string& code : Locale::Available()) {
            Locale::Select(code);
            // The mutator is shown again after each change of language, so that its text is built
            // in the selected one.
            rule.GetComponent<Entities::Level::MutatorDisplay>()->DisplayMutator(*mutator);
            Play(2 * frame);
            ExpectRoom(rule, mutator->UniqueID() + " in " + code);
        }
    }
    Engine::StageObject& relicRule = Engine::Instantiate(Engine::Assets::GetTemplate("templates/skins/rule"), &canvas);
    for (const auto& skin : Entities::Skins::SkinDefinitionTranslator::Instance()->GetDefinitions()) {
        auto* relic = Engine::As<Entities::Skins::ArtifactDefinition>(skin.Get());
        if (!relic || !relic->BehaviourTemplate()) continue;
        for (const std::string& code : Locale::Available()) {
            Locale::Select(code);
            relicRule.GetComponent<Entities::Level::ModBehaviourDisplay>()->SetModBehaviourTemplate(*relic->BehaviourTemplate());
            // These are the sizes of the text in the two places that show a relic: the collection, and the relic's window.
            for (Engine::Vector2 size : {Engine::Vector2(960, 62), Engine::Vector2(820, 80)}) {
                Engine::RectTransform::Of(relicRule).SetSizeDelta(size);
                Play(2 * frame);
                ExpectRoom(relicRule, relic->UniqueID() + " in " + code);
            }
        }
    }
    // Checks the texts with which bubbles explain currencies and buttons.
    Engine::StageObject& bubble = Engine::Instantiate(Engine::Assets::GetTemplate("templates/ui/bubble"), &canvas);
    auto* explanation = bubble.FindChild("Text")->GetComponent<Orvo::Localization::LocalizeStringEvent>();
    std::vector<std::string> terms{"Pass/PointsText"};
    const Engine::Json texts = Engine::Json::parse(Engine::ReadFile("content/texts/en.json").value());
    // The file is the source of the names, so a new help text is checked without any change here.
    // The object Help must exist, because looking up a missing key in a constant JSON value isn't
    // allowed.
    for (const auto& [name, text] : texts["Help"].items()) terms.push_back("Help/" + name);
    for (const std::string& term : terms) {
        for (const std::string& code : Locale::Available()) {
            Locale::Select(code);
            explanation->SetTerm(term);
            Play(2 * frame);
            ExpectRoom(bubble, term + " in " + code);
        }
    }
    // Checks the texts on the cards of a battle.
    auto& card = Engine::StageObject::Create("Card", &canvas);
    card.AddComponent<Engine::RectTransform>().SetSizeDelta({960, 270});
    Engine::StageObject& face = Engine::Instantiate(Engine::Assets::GetTemplate("templates/skills/face"), &card);
    for (const auto& skill : Entities::Level::SkillDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto towers = Entities::Loadout::LoadoutManager::AllTowers();
        // A card needs a tower that its skill belongs to, and the first one that supports it is
        // enough. Skills without such a tower, or for which no instance can be made, are left out.
        auto whose = std::ranges::find_if(towers, [&](const auto* tower) { return skill->IsSupportedBy(*tower); });
        auto seen = whose == towers.end() ? nullptr : skill->TryGenerateSkillInstance(*whose);
        if (!seen) continue;
        for (const std::string& code : Locale::Available()) {
            Locale::Select(code);
            face.GetComponent<Entities::Level::SkillDisplay>()->SetSkill(seen);
            Play(2 * frame);
            ExpectRoom(face, skill->UniqueID() + " in " + code);
        }
    }
    // The loops leave the last available language selected.
    Locale::Select("en");
}

}  // namespace
