/*
 * Checks localized texts, time formats, labels and fonts against two small language files written
 * to a temporary folder. The fixture opens that folder as the content root, and the tests switch
 * language with Locale::Select and compare what strings and components then show. The selected
 * language and the content root are shared by the whole process, so the fixture resets both after
 * each test. Tests that load assets or build stage objects create an Engine::Application first.
 */
#include <unicode/locid.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Preferences.h"
#include "engine/draw/Font.h"
#include "engine/json/JsonSerializer.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/localization/LocalizedFonts.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/localization/StartupLocale.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/localization/UniversalTranslation.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::Localization {
namespace {

class Texts : public testing::Test {
protected:
    // _before is filled in the initializer list because the body replaces the root. Read any
    // later, it would hold the test folder and the destructor could not restore the old root.
    Texts() : _before(Engine::Content::Root()) {
        std::filesystem::path folder = testing::TempDir() + "localization-tests";
        std::filesystem::create_directories(folder / "texts");
        // No test gives {unknown} a value and {0} is filled only once, which shows that unfilled
        // placeholders stay in the text.
        Engine::WriteFile(
            folder / "texts/en.json",
            R"({"Shop": {"Price": "{amount} of {0} coins {unknown}", "Buy/Now": "Buy"}, "Time": {"D": "{VALUE}d", "H": "{VALUE}h", "M": "{VALUE}m", "S": "{VALUE}s"}})");
        // The value of "Buy/Now" is a number instead of a string. This mistake must not affect the other texts.
        Engine::WriteFile(folder / "texts/de.json", R"({"Shop": {"Buy/Now": 7, "Price": "{amount} Münzen"}, "Units": {"Percent": " %"}})");
        Engine::Content::Open(folder);
    }
    ~Texts() override {
        Locale::Select("en");
        Engine::Content::Open(_before);
    }

private:
    std::filesystem::path _before;
};

TEST_F(Texts, NumbersUseTheSeparatorsOfTheLanguage) {
    using Utils::FormatHelper;
    // The input is already a percentage, so 12.5 is not multiplied by 100. English has no
    // Units/Percent text here and shows a plain sign, while the German suffix comes from de.json
    // with its space.
    EXPECT_EQ(FormatHelper::FormatPercent(12.5), "12.5%");
    Locale::Select("de");
    EXPECT_EQ(FormatHelper::FormatPercent(12.5), "12,5 %");
    EXPECT_EQ(FormatHelper::FormatLargeNumber(1234567.5), "1.234.567,5");
    EXPECT_EQ(FormatHelper::FormatProgress(850, 1200), "850/1.200");
    LocalizedString price("Shop", "Price");
    // Numeric parameters follow the language too: the int 1234 becomes 1.234.
    price.SetParameterValue("amount", 1234);
    EXPECT_EQ(price.GetLocalizedString(), "1.234 Münzen");
}

TEST_F(Texts, FillInVariablesAndFollowTheLanguage) {
    EngineLocalizedString price("Shop/Price");
    int changes = 0;
    // Adding a listener does not call it. The two parameter changes count 1 and 2,
    // GetLocalizedString adds nothing, and the language change makes it 3.
    price.StringChanged().AddListener([&] { ++changes; });
    price.SetParameterValue("amount", 3);
    // Positional arguments fill numbered placeholders, so {0} becomes 7, while {amount} comes from
    // the named parameters.
    LocalizedString::Value arguments[] = {7};
    EXPECT_EQ(price.GetLocalizedString(arguments), "3 of 7 coins {unknown}");
    price.SetParameterValue("amount", 4);
    EXPECT_EQ(changes, 2);
    Locale::Select("de");
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(price.ToString(), "4 Münzen");
    // The first slash separates Shop from the key Buy/Now. The German entry is unusable, so the
    // English text is shown although German is selected.
    EXPECT_EQ(EngineLocalizedString("Shop/Buy/Now").ToString(), "Buy");

    // A copy has its own parameters: 9 in the copy leaves 4 in price.
    EngineLocalizedString copy = price;
    copy.SetParameterValue("amount", 9);
    EXPECT_EQ(price.ToString(), "4 Münzen");
    // AddStringVariable does not replace a parameter that exists already, unlike
    // SetParameterValue.
    price.AddStringVariable("amount", "many");
    EXPECT_EQ(price.ToString(), "4 Münzen");
}

TEST_F(Texts, TimeFormatterShowsTheTwoHighestUnits) {
    std::filesystem::path file = Engine::Content::Root() / "data/left.json";
    // The fixture creates only the texts folder, so data must exist before a file is written into
    // it.
    std::filesystem::create_directories(file.parent_path());
    Engine::WriteFile(file, R"({"$type": "TranslatedTimeFormatter", "days": "Time/D", "hours": "Time/H", "minutes": "Time/M", "seconds": "Time/S"})");
    Engine::Application application;
    auto* left = Engine::Assets::Load<ATimeFormatter>("data/left");
    using namespace std::chrono;
    EXPECT_EQ(left->Format(days(20) + hours(5) + minutes(59)), "20d 5h");
    // The second unit is the one directly below the first, not the next one with a value. After 1
    // day come 0 hours, which are left out, and the 59 minutes are not shown in their place.
    EXPECT_EQ(left->Format(days(1) + minutes(59)), "1d");
    EXPECT_EQ(left->Format(hours(3) + minutes(7)), "3h 7m");
    // Seconds are rounded up: 60.1 s count as 61 and 1 ms as 1 s, so remaining time does not read
    // as 0s too early. Negative durations show as zero.
    EXPECT_EQ(left->Format(milliseconds(60'100)), "1m 1s");
    EXPECT_EQ(left->Format(milliseconds(1)), "1s");
    EXPECT_EQ(left->Format(-days(3)), "0s");

    // $from takes over the terms of data/left. With isShort, 20 days hide their 5 hours, while 9
    // days still show their 23.
    Engine::WriteFile(Engine::Content::Root() / "data/short.json", R"({"$from": "data/left", "isShort": true})");
    auto* brief = Engine::Assets::Load<ATimeFormatter>("data/short");
    EXPECT_EQ(brief->Format(days(20) + hours(5)), "20d");
    EXPECT_EQ(brief->Format(days(9) + hours(23)), "9d 23h");
}

TEST_F(Texts, EmptyStringShowsItsFallback) {
    // With neither term nor fallback, debug builds show a visible marker and NDEBUG builds show
    // nothing.
    EngineLocalizedString text;
#ifdef NDEBUG
    EXPECT_EQ(text.ToString(), "");
#else
    EXPECT_EQ(text.ToString(), "Undefined Term");
#endif
    // A term without a slash is not kept, so the fallback set next is what appears.
    text.SetTerm("without a slash");
    EXPECT_EQ(text.GetTerm(), "");
    text.SetFallback("Later");
    EXPECT_EQ(text.ToString(), "Later");
    // EMPTY is blank in debug builds too, unlike a default-constructed string.
    EXPECT_EQ(EngineLocalizedString::EMPTY.ToString(), "");
    EXPECT_EQ(text.WithLocalizedParameter("a", "b"), "");
    EXPECT_EQ(Locale::GetNativeName("de"), "Deutsch");
}

TEST_F(Texts, LabelFollowsItsStringAndTheLanguage) {
    Engine::Application application;
    Engine::StageObject& object = Engine::StageObject::Create("label");
    auto& text = object.AddComponent<Engine::Text>();
    text.SetText("as designed");
    // Adding the component without a term leaves the designed text alone. Setting an empty term
    // later does clear the text.
    auto& label = object.AddComponent<LocalizeStringEvent>();
    EXPECT_EQ(text.GetText(), "as designed");
    label.SetTerm("Shop/Price");
    label.SetParameterValue("amount", 3);
    EXPECT_EQ(text.GetText(), "3 of {0} coins {unknown}");
    Locale::Select("de");
    EXPECT_EQ(text.GetText(), "3 Münzen");

    // An inactive label keeps the new parameter but does not touch the text; activating it brings
    // the text up to date.
    object.SetActive(false);
    label.SetParameterValue("amount", 4);
    EXPECT_EQ(text.GetText(), "3 Münzen");
    object.SetActive(true);
    EXPECT_EQ(text.GetText(), "4 Münzen");
    // Setting a term drops the parameters, even when the term is the same, so the placeholder
    // shows again.
    label.SetTerm("Shop/Price");
    EXPECT_EQ(text.GetText(), "{amount} Münzen");
    label.SetTerm("");
    EXPECT_EQ(text.GetText(), "");
}

// The exception must neither leave Locale::Select nor keep the other string's listener from
// running. No amount was set, so its placeholder remains.
TEST_F(Texts, ThrowingListenerDoesNotStopTheLanguageChange) {
    LocalizedString broken("Shop", "Price"), sound("Shop", "Price");
    std::string shown;
    broken.StringChanged().AddListener([] { throw std::runtime_error("no such glyph"); });
    sound.StringChanged().AddListener([&] { shown = sound.GetLocalizedString(); });
    Locale::Select("de");
    EXPECT_EQ(shown, "{amount} Münzen");
}

TEST_F(Texts, SavedParametersFollowTheLanguage) {
    Engine::JsonSerializer serializer(Engine::JsonSettings{});
    // k is the parameter name, v holds plain text and ls a localized string.
    for (const char* saved : {R"({"k":"amount","v":"4"})", R"({"k":"amount","ls":{"Term":"Menu/Title"}})"}) {
        auto param = serializer.Read<LocalizeParam>(saved);
        LocalizeParam again = serializer.Read<LocalizeParam>(serializer.Write(param));
        EXPECT_EQ(again.ParamName, "amount");
        EXPECT_EQ(again.Value.Value(), param.Value.Value());
        // The kind of value must survive the round trip: LocalizedValue is non-null just for the
        // entry saved with ls.
        EXPECT_EQ(again.Value.LocalizedValue() != nullptr, std::string_view(saved).find("ls") != std::string_view::npos);
    }
    std::vector<LocalizeParam> params{{"amount", ConditionalLocalizedString(std::string("4"))}};
    Locale::Select("de");
    EXPECT_EQ(WithLocalizedParameters(EngineLocalizedString("Shop/Price"), params), "4 Münzen");
    // A repeated parameter name is an error; the later entry does not overwrite the earlier one.
    params.push_back(params[0]);
    EXPECT_THROW(WithLocalizedParameters(EngineLocalizedString("Shop/Price"), params), std::invalid_argument);
}

TEST_F(Texts, StringsAreStoredByTheirTerm) {
    Engine::JsonSerializer serializer;
    EXPECT_EQ(serializer.Write(EngineLocalizedString("Menu/Title")), R"({"Term":"Menu/Title"})");
    auto read = [&](std::string_view text) { return serializer.Read<EngineLocalizedString>(text); };
    // Reading accepts more than is written: mTerm or a bare string also give the term, but Write
    // uses Term.
    EXPECT_EQ(read(R"({"mTerm":"Menu/Title"})").GetTerm(), "Menu/Title");
    EXPECT_EQ(read(R"("Menu/Title")").GetTerm(), "Menu/Title");
    EXPECT_EQ(read(R"({"Term":null,"Fallback":"Later"})").ToString(), "Later");
    EngineLocalizedString known("Menu/Title");
    serializer.Populate(R"({"Fallback":"Come!"})", known);
    EXPECT_EQ(known.ToString(), "Come!") << "in place of the text that was there";

    // The color counts as used because the JSON names one, and without alpha digits it is opaque.
    // The second color is absent and stays off.
    auto colored = serializer.Read<ColoredEngineLocalizedString>(R"({"Term":"Menu/Title","Color":"#ff0000"})");
    EXPECT_TRUE(colored.UseColor());
    EXPECT_EQ(colored.Color(), (Engine::Color{1, 0, 0, 1}));
    EXPECT_FALSE(colored.UseSecondaryColor());
    EXPECT_EQ(serializer.Read<ColoredEngineLocalizedString>(serializer.Write(colored)), colored);
}

TEST_F(Texts, ModifiersAddRichTextTagsToValues) {
    Locale::Select("de");
    EngineLocalizedString price("Shop/Price");
    // The value holds a letter that grows when upper-cased, ß to SS, and a tag that must stay
    // unchanged. Tags go around the value alone, with later styles outside earlier ones.
    price.SetParameterValue("amount", std::string("ß<b>"));
    RichTextModifiers modifiers;
    auto add = [&]<class T>(T modifier) { modifiers.push_back(std::make_unique<T>(std::move(modifier))); };

    StyleRichTextModifier style;
    style.Styles = {FontStyle::Italic, FontStyle::UpperCase, FontStyle::Highlight};
    add(style);
    EXPECT_EQ(price.GetLocalizedString({}, modifiers), "<mark><i>SS<b></i></mark> Münzen");
    ColorRichTextModifier color;
    // Alpha 0.5 is 127.5 of 255 and is written as hex 80, which is 128.
    color.Color = {1, 0, 0, 0.5f};
    add(color);
    SizeRichTextModifier size;
    size.SizeMultiplier = 1.125f;
    add(size);
    EXPECT_EQ(price.GetLocalizedString({}, modifiers), "<size=112.5%><color=#FF000080><mark><i>SS<b></i></mark></color></size> Münzen");
    std::map<std::string, RichTextModifiers> plain;
    // The subscript alone creates an empty list for amount. A parameter with its own list ignores
    // the general modifiers, so an empty list means no styling.
    plain["amount"];
    EXPECT_EQ(price.GetLocalizedString({}, modifiers, plain), "ß<b> Münzen") << "This one has a style of its own";
}

TEST_F(Texts, GameStartsInTheChosenOrSystemLanguage) {
    // The ICU default locale belongs to the whole process, so it is kept here and put back at the
    // end.
    icu::Locale before = icu::Locale::getDefault();
    // A region is reduced to its language, so de_AT starts de. A language without texts is passed
    // over: ja falls through to the system's de, and fr ends at en.
    struct {
        const char* chosen;
        const char* system;
        std::string_view started;
    } const cases[] = {{"", "de_AT", "de"}, {"", "fr_FR", "en"}, {"en", "de_DE", "en"}, {"ja", "de_DE", "de"}, {"", "en_US_POSIX", "en"}};
    for (const auto& [chosen, system, started] : cases) {
        UErrorCode status = U_ZERO_ERROR;
        icu::Locale::setDefault(icu::Locale(system), status);
        // Forgets the choice of the previous round; otherwise the cases without a choice would
        // still find one.
        Engine::Preferences::DeleteAll();
        if (*chosen) ChosenLocaleSelector::Remember(chosen);

        EngineLocalizationPreloader preloader;
        // The order of the selectors sets their precedence: a remembered en wins over a German
        // system.
        preloader.StartupSelectors.push_back(std::make_unique<ChosenLocaleSelector>());
        preloader.StartupSelectors.push_back(std::make_unique<FilteredSystemLocaleSelector>());
        Engine::Task<> loading = preloader.Load({});
        // The task is not awaited, so the language must be selected by the time Load returns.
        EXPECT_EQ(Locale::Selected(), started) << chosen << ", " << system;
    }
    // The system locale is still en_US_POSIX from the last case. Ignoring en therefore leaves no
    // result, although en is available.
    FilteredSystemLocaleSelector filtered;
    filtered.IgnoredLocales = {"en"};
    EXPECT_EQ(filtered.GetStartupLocale({"de", "en"}), std::nullopt);
    Engine::Preferences::DeleteAll();
    UErrorCode status = U_ZERO_ERROR;
    icu::Locale::setDefault(before, status);
}

TEST_F(Texts, FontFollowsTheLanguage) {
    Engine::Application application;
    auto& otherFont = Engine::DataSheet::Create<Engine::Font>("own");
    auto& fonts = Engine::DataSheet::Create<LocalizedFontDefinition>("fonts");
    // German is named in both entries and the first one applies, giving otherFont. It also shows
    // that a match need not be the first language in its list.
    fonts.LanguageOverrides = {{{"Greek", "German"}, {&otherFont, nullptr}}, {{"German"}, {}}};

    Engine::StageObject& object = Engine::StageObject::Create("label");
    auto& text = object.AddComponent<Engine::Text>();
    auto& localized = object.AddComponent<LocalizeFont>();
    localized.Definition = &fonts;
    Locale::Select("de");
    EXPECT_EQ(text.GetFont(), &otherFont);
    // A disabled component does not react to the language, so the German font remains in English.
    localized.SetEnabled(false);
    Locale::Select("en");
    EXPECT_EQ(text.GetFont(), &otherFont);
    localized.SetEnabled(true);
    // No override names English, so refreshing sets the font to null.
    localized.Refresh();
    EXPECT_EQ(text.GetFont(), nullptr);
}

}  // namespace
}  // namespace Orvo::Localization
