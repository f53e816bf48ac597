/*
 * Turns command line arguments into an Options object and builds the help text, both from one
 * table. Parse looks up an argument in All by its exact name and calls the function in that row,
 * which writes to Options or throws std::invalid_argument if the value can't be used. Most rows
 * use the template Set with the member to change; a few need their own function because they split
 * the value or change a second member. Rows that need the workshop count as absent while
 * IWorkshop::Current is null, so it must be set before Parse or Usage runs.
 */
#include "app/Options.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include "app/IWorkshop.h"
#include "devtools/cheats/CheatList.h"
#include "services/deeplinks/LinkSocket.h"

namespace App {

namespace {

// Accepts text only if the whole of it is a decimal number from 1 to largest. from_chars stops at
// the first character that doesn't fit, so comparing end with the end of the text is what rejects
// "12a". Empty text, a leading space or plus sign, and a number too big for T set error instead.
template <class T>
T ParseNumber(std::string_view text, T largest) {
    T number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < 1 || number > largest) {
        throw std::invalid_argument(fmt::format("'{}' should be a number from 1 to {}", text, largest));
    }
    return number;
}

// Sets the option Member. A switch becomes true. A number must be from 1 to Largest. A string can be anything.
template <auto Member, long Largest = std::numeric_limits<int>::max()>
void Set(Options& options, std::string_view value) {
    auto& member = options.*Member;
    using T = std::remove_reference_t<decltype(member)>;
    // bool must be asked for first, because it is an integral type too and would otherwise go to
    // ParseNumber, which rejects the empty value of a switch. Largest is converted to T there, so
    // it has to fit into the member's type.
    if constexpr (std::is_same_v<T, bool>) member = true;
    else if constexpr (std::is_integral_v<T>) member = ParseNumber<T>(value, Largest);
    else member = value;
}

// Sets the option Member, which selects a challenge or the shooting range. Also sets the stage to 1 if none is given, because nothing is played
// without a stage number.
template <auto Member, long Largest = 1000>
void SetPlace(Options& options, std::string_view value) {
    Set<Member, Largest>(options, value);
    // Keeps a stage that was given, in either order: "--stage 5 --challenge rust" leaves 5, and
    // with the two swapped, Set later replaces the 1 by 5.
    options.stage = std::max(options.stage, 1);
}

void SetTour(Options& options, std::string_view value) {
    // The braces matter: with round brackets this line would declare a function instead of a
    // stream.
    std::stringstream names{std::string(value)};
    // Splits only at commas and keeps the order, so "hold GiveUp,Report" gives two entries, the
    // first with its space. A second --tour adds to the entries of the first.
    for (std::string location; std::getline(names, location, ',');) options.tour.push_back(location);
    if (options.tour.empty()) throw std::invalid_argument("--tour needs something to touch");
}

void SetSize(Options& options, std::string_view value) {
    // "540x960" is split at index 3 into 540 and 960. The first x counts, so "540x960x2" fails
    // because ParseNumber rejects "960x2"; "540x" fails because its second part is empty.
    std::size_t separator = value.find('x');
    if (separator == std::string_view::npos) throw std::invalid_argument(fmt::format("'{}' should be a size such as 540x960", value));
    options.width = ParseNumber(value.substr(0, separator), 8192);
    options.height = ParseNumber(value.substr(separator + 1), 8192);
}

#ifdef CHEATS_ENABLED
// --by-hand reads commands from the standard input, so the game runs without a window.
void SetByHand(Options& options, std::string_view) { options.byHand = options.headless = true; }
#endif

struct Option {
    std::string_view name;
    std::string_view value;  // a placeholder for the value in the help text, such as "DIR"; empty if the option has no value
    std::string_view help;
    void (*set)(Options&, std::string_view);
    bool needsWorkshop = false;

    // Asked on each use rather than stored, because the table is fixed at compile time and Current
    // is set only when the program starts.
    bool IsThere() const { return !needsWorkshop || IWorkshop::Current; }
};

// Parse takes the next argument as the value exactly when the placeholder is not empty, so a row
// whose function reads its value needs one. Names must be unique, as the first match wins. The
// help lists the options in this order, and a line break in a help text starts a new line there.
constexpr Option All[] = {
    {"--content", "DIR", "the folder with the game's data (default: content beside the program, or in the current folder)", &Set<&Options::content>},
    {"--scene", "NAME", "opens content/scenes/NAME.json instead of the first scene", &Set<&Options::scene>},
    {"--size", "WxH", "the size of the window in points (default: 540x960)", &SetSize},
    {"--notch", "N", "simulates a notch with this height in points, and a bar at the bottom with half of it", &Set<&Options::notch, 1000>},
    {"--language", "CODE", "the language of a tour and of --texts, such as de", &Set<&Options::language>, true},
    {"--frames", "N", "ends after this number of frames", &Set<&Options::frames, std::numeric_limits<long>::max()>},
    {"--headless", "", "plays without a window; with --frames, as fast as possible", &Set<&Options::headless>},
    {"--stage", "N", "starts this stage immediately, with a temporary save", &Set<&Options::stage, 10000>, true},
    {"--hard", "", "plays that stage on hard", &Set<&Options::hard>, true},
    {"--seed", "N", "the seed of the random numbers in this stage (default: 1)", &Set<&Options::seed>, true},
    {"--challenge", "NAME", "starts this challenge instead, such as rust, on any date; --stage selects the floor", &SetPlace<&Options::challenge>,
     true},
    {"--range", "N", "plays the shooting range N times instead, where enemies have no resistances", &SetPlace<&Options::range>, true},
    {"--towers", "LEVEL", "the level of the player's towers in this stage (default: 1)", &Set<&Options::towerLevel, 1000>, true},
    {"--backend", "URL",
     "uses this server, which tools/backend starts, with a separate save; or a file, which two games on this\n"
     "machine can share. Two games at the same time need two --save folders",
     &Set<&Options::backend>},
    {"--save", "DIR", "the folder of the player's save; with --stage, the player first upgrades towers with the money there", &Set<&Options::save>},
    {"--auto", "", "plays the stage automatically, prints the result and ends", &Set<&Options::automatic>, true},
    {"--store", "NAME", "simulates purchases in this store: GooglePlay, PaymentProvider, Xsolla or Nutaku", &Set<&Options::store>},
    {"--tour", "A,B,C",
     "touches these elements one after another, by the names of their objects, and takes a picture after each;\n"
     "data/windows/claim opens that window, data/tutorials/towers starts that tutorial, \"hold GiveUp\" touches it for two seconds, and \"wait 8\" waits:\n"
     "--headless --tour Settings,Report --screenshot shot.png creates shot-1.png and shot.png",
     &SetTour, true},
    {"--won", "N", "the number of stages that a tour skips (default: 10); the next one is unlocked, but the skipped ones have no results",
     &Set<&Options::won, 10000>, true},
    {"--evening", "SECONDS", "plays this many seconds of a new player's first evening; with --screenshot, takes a picture every two seconds",
     &Set<&Options::evening, 100000>, true},
    {"--texts", "", "opens all windows and screens, and lists the texts that are hard to read; see tools/unreadable-texts", &Set<&Options::texts>,
     true},
    {"--window", "NAME", "with --texts, only looks at this window or screen, and takes a picture of each of its pages", &Set<&Options::window>, true},
    {"--long-frames", "PIPE", "without a window, finds the frames that take too long on a phone; only works in tools/long-frames",
     &Set<&Options::longFrames>, true},
#ifdef CHEATS_ENABLED
    {"--by-hand", "", "headless, does what it reads, a line at a time: see docs/workshop.md", &SetByHand, true},
    {"--hide-cheats", "", "shows the game as players get it; ./play adds this unless PRESET is set", &Set<&Options::hidesCheats>},
#endif
    {"--visit", "N", "plays the Nth visit of a player who comes three times a day, and prints the result; needs the --save of the last visit",
     &Set<&Options::visit, 1000>, true},
    {"--player", "KIND", "the kind of player for --visit: eager, busy, weekend, watcher, buyer, plain or quick; see tools/month",
     &Set<&Options::player>, true},
    {"--types", "", "creates a page with all types for the game's data and their fields", &Set<&Options::types>, true},
    {"--saved-names", "", "adds the names of new saved members to workshop/SavedNames.txt", &Set<&Options::savedNames>, true},
    {"--check", "", "searches all data for mistakes, and prints the file, the field and the correct value", &Set<&Options::check>, true},
    {"--print-save", "FILE.dat", "prints the content of a save file, which is encrypted", &Set<&Options::saveFile>, true},
    {"--table", "PLACE",
     "prints a list of the game's data as a table for a spreadsheet, such as data/buildings/mine:modules/3/upgrades;\n"
     "data/buildings/mine alone prints the names of its lists",
     &Set<&Options::table>, true},
    {"--import", "FILE.tsv", "replaces the list of --table by the rows of this file", &Set<&Options::import>, true},
    {"--screenshot", "FILE.png", "saves a picture of the last frame", &Set<&Options::screenshot>},
    {"--sound", "FILE.wav", "records all sounds, also without a window", &Set<&Options::sound>},
    {"--help", "", "prints this text", &Set<&Options::help>},
};

}  // namespace

std::string Options::Usage() {
    std::string usage = "Plays the game.\n";
    auto add = [&](std::string_view option, std::string_view help) {
        // Each turn writes one line of a help text that has several. The option is emptied after
        // the first, so the following lines have blanks in its column and the help stays aligned.
        // The last line, or the only one, is written after the loop.
        for (std::size_t end; (end = help.find('\n')) != std::string_view::npos; option = "", help.remove_prefix(end + 1)) {
            usage += fmt::format("  {:<22} {}\n", option, help.substr(0, end));
        }
        usage += fmt::format("  {:<22} {}\n", option, help);
    };
    // This link is exactly 22 characters long, the width of the column; a longer one would push
    // its help to the right.
    add("hexwatch://go?act=shop", "opens a place in the running game, or in this one; docs/links.md lists the links");
    for (const Option& option : All) {
        if (option.IsThere()) add(fmt::format("{} {}", option.name, option.value), option.help);
    }
    return usage;
}

// Expects the arguments without the program's name, since each element is taken for a link, an
// option or an option's value. If an option is repeated, its function runs again, so a later
// --scene replaces the earlier one.
Options Options::Parse(std::span<const char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        std::string_view name = arguments[i];
        if (Orvo::DeepLinking::LinkSocket::IsLink(name)) {
            options.link = name;
            continue;
        }
        const Option* option = std::ranges::find(All, name, &Option::name);
        if (option == std::end(All) || !option->IsThere()) throw std::invalid_argument(fmt::format("There is no option {}; --help lists them", name));
        bool isSwitch = option->value.empty();
        // For a switch, && stops before ++i, so the next argument is read as an option. Otherwise
        // i moves to the value, which is taken whatever it looks like: after --save, "--auto"
        // would be a folder name. If --save comes last, i reaches the size and this throws before
        // the access below.
        if (!isSwitch && ++i == arguments.size()) throw std::invalid_argument(fmt::format("{} needs a value", name));
        option->set(options, isSwitch ? "" : arguments[i]);
    }
    return options;
}

}  // namespace App
