#include "app/Options.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include "app/IWorkshop.h"
#include "devtools/cheats/CheatList.h"
#include "services/deeplinks/LinkDoor.h"

namespace App {

namespace {

template <class T>
T ParseNumber(std::string_view text, T largest) {
    T number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < 1 || number > largest) {
        throw std::invalid_argument(fmt::format("'{}' should be a number from 1 to {}", text, largest));
    }
    return number;
}

// Sets a switch, a number from 1 to Largest, or a string.
template <auto Member, long Largest = std::numeric_limits<int>::max()>
void Set(Options& options, std::string_view value) {
    auto& member = options.*Member;
    using T = std::remove_reference_t<decltype(member)>;
    if constexpr (std::is_same_v<T, bool>) member = true;
    else if constexpr (std::is_integral_v<T>) member = ParseNumber<T>(value, Largest);
    else member = value;
}

// Sets a place to play instead of a stage.
template <auto Member, long Largest = 1000>
void SetPlace(Options& options, std::string_view value) {
    Set<Member, Largest>(options, value);
    options.stage = std::max(options.stage, 1);
}

void SetTour(Options& options, std::string_view value) {
    std::stringstream places{std::string(value)};
    for (std::string place; std::getline(places, place, ',');) options.tour.push_back(place);
    if (options.tour.empty()) throw std::invalid_argument("--tour needs something to touch");
}

void SetSize(Options& options, std::string_view value) {
    std::size_t cross = value.find('x');
    if (cross == std::string_view::npos) throw std::invalid_argument(fmt::format("'{}' should be a size such as 540x960", value));
    options.width = ParseNumber(value.substr(0, cross), 8192);
    options.height = ParseNumber(value.substr(cross + 1), 8192);
}

struct Option {
    std::string_view name;
    std::string_view value;  // empty for a switch
    std::string_view help;
    void (*set)(Options&, std::string_view);
    bool needsWorkshop = false;

    bool IsThere() const { return !needsWorkshop || IWorkshop::Current; }
};

constexpr Option All[] = {
    {"--content", "DIR", "the folder with the game's data; content/ unless told otherwise", &Set<&Options::content>},
    {"--scene", "NAME", "opens content/scenes/NAME.json in place of the game's first scene", &Set<&Options::scene>},
    {"--size", "WxH", "the size of the window in points, 540x960 to begin with", &SetSize},
    {"--notch", "N", "the device has a notch of so many points, and a bar at the bottom of half as many", &Set<&Options::notch, 1000>},
    {"--language", "CODE", "speaks this one to who goes on a tour, such as de", &Set<&Options::language>, true},
    {"--frames", "N", "ends after so many frames", &Set<&Options::frames, std::numeric_limits<long>::max()>},
    {"--headless", "", "without a window; a given number of frames doesn't wait for the clock", &Set<&Options::headless>},
    {"--stage", "N", "goes straight into this stage, with a save of its own", &Set<&Options::stage, 10000>, true},
    {"--hard", "", "plays that stage on hard", &Set<&Options::hard>, true},
    {"--seed", "N", "the chance that this stage is played with; 1 unless told otherwise", &Set<&Options::seed>, true},
    {"--challenge", "NAME", "goes into this challenge instead, as if it were on, such as rust; with --stage from that stage of it on",
     &SetPlace<&Options::challenge>, true},
    {"--range", "N", "shoots at the range instead, N times over, where all enemies take the same", &SetPlace<&Options::range>, true},
    {"--towers", "LEVEL", "the level of the player's towers in this stage; 1 unless told otherwise", &Set<&Options::towerLevel, 1000>, true},
    {"--backend", "URL",
     "plays against the server there, which tools/backend starts, with a save of its own; or in the world that a file\n"
     "keeps, so that two games on this machine meet",
     &Set<&Options::backend>},
    {"--save", "DIR", "the folder of the player's save; with --stage he spends on his towers what he has earned there", &Set<&Options::save>},
    {"--auto", "", "the stage plays itself, tells how it went and ends", &Set<&Options::automatic>, true},
    {"--store", "NAME", "pretends that things are bought for real money in this store: GooglePlay, PaymentProvider, Xsolla or Nutaku",
     &Set<&Options::store>},
    {"--tour", "A,B,C",
     "touches these things one after the other, by the names of their objects, and takes a picture of each place;\n"
     "data/windows/claim opens that window, wherever it hides, data/tutorials/towers begins that lesson, and \"wait 8\" lets 8 seconds pass:\n"
     "--headless --tour Settings,Report --screenshot shot.png makes shot-1.png and shot.png",
     &SetTour, true},
    {"--won", "N", "the stages that who goes on that tour has won; 10 unless told otherwise", &Set<&Options::won, 10000>, true},
    {"--evening", "SECONDS", "plays a new player's first evening by touches; with --screenshot FILE.png, a picture every two seconds",
     &Set<&Options::evening, 100000>, true},
#ifdef CHEATS_ENABLED
    {"--by-hand", "", "headless, does what it reads, a line at a time: see docs/workshop.md", &Set<&Options::byHand>, true},
    {"--hide-cheats", "", "shows the game as players get it; ./play adds this unless PRESET is set", &Set<&Options::hidesCheats>},
#endif
    {"--visit", "N", "plays the Nth visit of somebody who comes three times a day, and tells how it went; with the --save of those before",
     &Set<&Options::visit, 1000>, true},
    {"--player", "KIND", "who pays that visit: eager, busy, weekend, watcher, buyer or plain; see tools/month", &Set<&Options::player>, true},
    {"--types", "", "lists all types that the game's data can name, with their fields, as a page to search in", &Set<&Options::types>, true},
    {"--check", "", "looks for mistakes in all data, and names the file, the field, and what would be right", &Set<&Options::check>, true},
    {"--table", "PLACE",
     "shows a list in the game's data as a table for a spreadsheet, such as data/buildings/mine:modules/0/upgrades;\n"
     "data/buildings/mine alone tells which lists it has",
     &Set<&Options::table>, true},
    {"--import", "FILE.tsv", "puts the rows of such a table there", &Set<&Options::import>, true},
    {"--screenshot", "FILE.png", "writes down what the last frame shows", &Set<&Options::screenshot>},
    {"--sound", "FILE.wav", "writes down what is heard, headless as well", &Set<&Options::sound>},
    {"--help", "", "tells this", &Set<&Options::help>},
};

}  // namespace

std::string Options::Usage() {
    std::string usage = "Plays the game.\n";
    auto add = [&](std::string_view option, std::string_view help) {
        for (std::size_t end; (end = help.find('\n')) != std::string_view::npos; option = "", help.remove_prefix(end + 1)) {
            usage += fmt::format("  {:<22} {}\n", option, help.substr(0, end));
        }
        usage += fmt::format("  {:<22} {}\n", option, help);
    };
    add("hexwatch://go?act=shop", "a link to a place in the game: the game that runs goes there, or else this one. docs/links.md names them");
    for (const Option& option : All) {
        if (option.IsThere()) add(fmt::format("{} {}", option.name, option.value), option.help);
    }
    return usage;
}

Options Options::Parse(std::span<const char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        std::string_view name = arguments[i];
        if (Orvo::DeepLinking::LinkDoor::IsLink(name)) {
            options.link = name;
            continue;
        }
        const Option* option = std::ranges::find(All, name, &Option::name);
        if (option == std::end(All) || !option->IsThere()) throw std::invalid_argument(fmt::format("There is no option {}; --help lists them", name));
        bool isSwitch = option->value.empty();
        if (!isSwitch && ++i == arguments.size()) throw std::invalid_argument(fmt::format("{} needs a value", name));
        option->set(options, isSwitch ? "" : arguments[i]);
    }
    return options;
}

}  // namespace App
