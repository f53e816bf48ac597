#include "app/Options.h"

#include <fmt/format.h>

#include <charconv>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include "services/deeplinks/LinkDoor.h"

namespace App {

const char* const Options::Usage =
    "Plays the game.\n"
    "  hexwatch://go?act=shop a link to a place in the game: the game that runs goes there, or else this one. docs/links.md names them\n"
    "  --content DIR          the folder with the game's data; content/ unless told otherwise\n"
    "  --scene NAME           opens content/scenes/NAME.json in place of the game's first scene\n"
    "  --size WxH             the size of the window in points, 540x960 to begin with\n"
    "  --frames N             ends after so many frames\n"
    "  --headless             without a window; a given number of frames doesn't wait for the clock\n"
    "  --stage N              goes straight into this stage, with a save of its own\n"
    "  --hard                 plays that stage on hard\n"
    "  --seed N               the chance that this stage is played with; 1 unless told otherwise\n"
    "  --challenge NAME       goes into this challenge instead, as if it were on, such as rust; with --stage from that stage of it on\n"
    "  --range N              shoots at the range instead, N times over, where all enemies take the same\n"
    "  --towers LEVEL         the level of the player's towers in this stage; 1 unless told otherwise\n"
    "  --backend URL          plays against the server there, which tools/backend starts, with a save of its own; or in the world that a file\n"
    "                         keeps, so that two games on this machine meet\n"
    "  --save DIR             the folder of the player's save; with --stage he spends on his towers what he has earned there\n"
    "  --auto                 the stage plays itself, tells how it went and ends\n"
    "  --store NAME           pretends that things are bought for real money in this store: GooglePlay, PaymentProvider, Xsolla or Nutaku\n"
    "  --tour A,B,C           touches these things one after the other, by the names of their objects, and takes a picture of each place:\n"
    "                         --headless --tour Settings,Report --screenshot shot.png makes shot-1.png and shot.png\n"
    "  --won N                the stages that who goes on that tour has won; 10 unless told otherwise\n"
    "  --evening SECONDS      plays a new player's first evening by touches; with --screenshot FILE.png, a picture every two seconds\n"
    "  --table PLACE          shows a list in the game's data as a table for a spreadsheet, such as data/buildings/mine:modules/0/upgrades;\n"
    "                         data/buildings/mine alone tells which lists it has\n"
    "  --import FILE.tsv      puts the rows of such a table there\n"
    "  --screenshot FILE.png  writes down what the last frame shows\n";

namespace {

long ParseNumber(std::string_view text, long largest) {
    long number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < 1 || number > largest) {
        throw std::invalid_argument(fmt::format("'{}' should be a number from 1 to {}", text, largest));
    }
    return number;
}

}  // namespace

Options Options::Parse(std::span<const char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        std::string_view name = arguments[i];
        auto value = [&]() -> std::string_view {
            if (++i == arguments.size()) throw std::invalid_argument(fmt::format("{} needs a value", name));
            return arguments[i];
        };
        if (name == "--help") {
            options.help = true;
        } else if (Orvo::DeepLinking::LinkDoor::IsLink(name)) {
            options.link = name;
        } else if (name == "--headless") {
            options.headless = true;
        } else if (name == "--hard") {
            options.hard = true;
        } else if (name == "--frames") {
            options.frames = ParseNumber(value(), std::numeric_limits<long>::max());
        } else if (name == "--stage") {
            options.stage = static_cast<int>(ParseNumber(value(), 10000));
        } else if (name == "--seed") {
            options.seed = static_cast<int>(ParseNumber(value(), std::numeric_limits<int>::max()));
        } else if (name == "--range") {
            options.range = static_cast<int>(ParseNumber(value(), 1000));
            options.stage = std::max(options.stage, 1);
        } else if (name == "--challenge") {
            options.challenge = value();
            options.stage = std::max(options.stage, 1);
        } else if (name == "--towers") {
            options.towerLevel = static_cast<int>(ParseNumber(value(), 1000));
        } else if (name == "--auto") {
            options.automatic = true;
        } else if (name == "--backend") {
            options.backend = value();
        } else if (name == "--save") {
            options.save = value();
        } else if (name == "--store") {
            options.store = value();
        } else if (name == "--content") {
            options.content = value();
        } else if (name == "--scene") {
            options.scene = value();
        } else if (name == "--tour") {
            std::stringstream places{std::string(value())};
            for (std::string place; std::getline(places, place, ',');) options.tour.push_back(place);
        } else if (name == "--won") {
            options.won = static_cast<int>(ParseNumber(value(), 10000));
        } else if (name == "--evening") {
            options.evening = static_cast<int>(ParseNumber(value(), 100000));
        } else if (name == "--table") {
            options.table = value();
        } else if (name == "--import") {
            options.import = value();
        } else if (name == "--screenshot") {
            options.screenshot = value();
        } else if (name == "--size") {
            std::string_view size = value();
            std::size_t cross = size.find('x');
            if (cross == std::string_view::npos) throw std::invalid_argument(fmt::format("'{}' should be a size such as 540x960", size));
            options.width = static_cast<int>(ParseNumber(size.substr(0, cross), 8192));
            options.height = static_cast<int>(ParseNumber(size.substr(cross + 1), 8192));
        } else {
            throw std::invalid_argument(fmt::format("There is no option {}; --help lists them", name));
        }
    }
    return options;
}

}  // namespace App
