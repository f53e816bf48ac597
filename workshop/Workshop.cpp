/*
 * Turns options into either a tool that ends with an exit code or automatic players that act in
 * the running game. RunTool tries the tools in a fixed order and runs at most one; if no tool is
 * requested, it returns nullopt. CreateAutomaticPlayer bundles all requested players into a single
 * one, which starts them in the order of their creation. The one Workshop object registers itself
 * as IWorkshop::Current while static objects are constructed, so callers reach it through that
 * interface and not by its name.
 */
#include <fmt/ranges.h>

#include "app/IWorkshop.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/json/Json.h"
#include "framework/saving/Crypt.h"
#include "workshop/ByHand.h"
#include "workshop/ContentCheck.h"
#include "workshop/DataTable.h"
#include "workshop/FirstEvening.h"
#include "workshop/LongFrames.h"
#include "workshop/SavedNames.h"
#include "workshop/StagePlay.h"
#include "workshop/TextTour.h"
#include "workshop/Tour.h"
#include "workshop/TypesPage.h"
#include "workshop/Visit.h"

namespace App {

using namespace Engine;

namespace {

// Chooses between three actions. With a file to import, its rows go into the table. Otherwise, an
// address with a ':' names one table, which is printed, and an address without it gets a list of
// the addresses in it.
void ConvertTable(const App::Options& options) {
    if (options.import.empty() && options.table.find(':') == std::string::npos)
        return fmt::print("{}\n", fmt::join(DataTable::AddressesIn(options.table), "\n"));
    DataTable table(options.table);
    if (options.import.empty()) return fmt::print("{}", table.Export());
    std::optional<std::string> rows = ReadFile(options.import);
    if (!rows) throw std::runtime_error(fmt::format("There is no {}", options.import.string()));
    table.Import(*rows);
}

void AddSavedNames() {
    std::vector<std::string> added = SavedNames::AddNewToFile();
    fmt::print("{} names are new in {}\n{}\n", added.size(), SavedNames::File, fmt::join(added, "\n"));
}

// Replaces texts that contain JSON by their content. Saves contain such texts, because each variable is only read when it is needed.
void Unpack(Json& value) {
    // The parsed value takes the place of the text before the loop below descends into it, so
    // texts inside of texts are unpacked too: "[1, \"2\"]" becomes [1, 2]. This also shows that a
    // text such as "2" turns into a number.
    if (value.is_string() && Json::accept(value.get_ref<const std::string&>())) value = Json::parse(value.get<std::string>());
    if (!value.is_structured()) return;
    for (Json& each : value) Unpack(each);
}

void PrintSave(const std::filesystem::path& path) {
    std::optional<std::string> file = ReadFile(path);
    if (!file) throw std::runtime_error(fmt::format("There is no {}", path.string()));
    Log::PrintFrom(LogLevel::Error);  // the first password causes a warning if the file has the other one
    std::optional<std::string> text;
    // Either password may fit. Once one of them has given a text, the other isn't tried.
    for (const char* password : {"savePassword", "timerPassword"}) {
        if (!text) text = Orvo::Saving::Crypt(Content::Settings().value(password, "")).Decrypt(*file);
    }
    if (!text) throw std::runtime_error("The file isn't a save, or has other passwords than those in content/settings.json");
    Json save = Json::parse(*text);
    Unpack(save);
    fmt::print("{}\n", save.dump(2));
}

int CheckContent() {
    Log::PrintFrom(LogLevel::Exception);  // the game's other messages would mix with the output
    Application application;
    std::vector<std::string> mistakes = FindMistakesInContent();
    for (const std::string& mistake : mistakes) fmt::print("{}\n", mistake);
    // The comma operator makes this return 0 after printing, so the exit code tells scripts
    // whether there are mistakes.
    if (mistakes.empty()) return fmt::print("There is no mistake in {}.\n", Content::Root().string()), 0;
    fmt::print("{} mistake{} in {}.\n", mistakes.size(), mistakes.size() == 1 ? "" : "s", Content::Root().string());
    return 1;
}

// Runs several automatic players together, such as a tour in a stage.
class Players final : public AutomaticPlayer {
public:
    explicit Players(const Options& options) {
        if (options.stage > 0) _players.push_back(std::make_unique<StagePlay>(options));
        if (!options.tour.empty()) _players.push_back(std::make_unique<Tour>(options));
        if (options.texts) _players.push_back(std::make_unique<TextTour>(options));
        if (options.evening > 0) _players.push_back(std::make_unique<FirstEvening>(options));
        // These modes need the date of a visit but not its player, who would act at the same time
        // as they do. For example, visit 3 together with a tour sets the clock to visit 3 and adds
        // only the tour.
        bool onlySetsClock = options.byHand || !options.tour.empty() || options.texts || options.evening > 0;
        if (options.visit > 0 && onlySetsClock) Visit::SetClock(options.visit);
        else if (options.visit > 0) _players.push_back(std::make_unique<Visit>(options));
        if (options.longFrames > 0) _players.push_back(std::make_unique<LongFrames>(options.longFrames, !options.tour.empty()));
    }
    bool IsAnyThere() const { return !_players.empty(); }
    bool TakesPictures() const override { return std::ranges::any_of(_players, &AutomaticPlayer::TakesPictures); }
    void Start() override {
        for (const auto& player : _players) player->Start();
    }

private:
    std::vector<std::unique_ptr<AutomaticPlayer>> _players;
};

class Workshop final : public IWorkshop {
public:
    Workshop() { Current = this; }

    std::optional<int> RunTool(const Options& options) override {
        if (options.check) return CheckContent();
        bool usesTable = !options.table.empty() || !options.import.empty();
        // This tool and the next one run without an Application. CheckContent creates its own, so
        // it has to return before the one below exists.
        if (options.savedNames) return Guarded(SavedNames::File, [] { AddSavedNames(); }) ? 0 : 1;
        if (!options.saveFile.empty()) return Guarded(options.saveFile, [&] { PrintSave(options.saveFile); }) ? 0 : 1;
        if (!options.types && !usesTable) return std::nullopt;
        Application application;
        if (usesTable) return Guarded(options.table, [&] { ConvertTable(options); }) ? 0 : 1;
        return Guarded("Creating the page of types", [] { fmt::print("Open {}\n", TypesPage::Write().string()); }) ? 0 : 1;
    }

    std::unique_ptr<AutomaticPlayer> CreateAutomaticPlayer(const Options& options) override {
        // Creating the players can already set the clock, even if none is there afterwards and the
        // result is null.
        auto players = std::make_unique<Players>(options);
        return players->IsAnyThere() ? std::move(players) : nullptr;
    }

    bool PlayByHand(Application& application, const Options& options) override {
#ifdef CHEATS_ENABLED
        // Without App::, the name would mean this method and not the free function.
        if (options.byHand) App::PlayByHand(application);
#endif
        return options.byHand;
    }
};

Workshop workshop;

}  // namespace

}  // namespace App
