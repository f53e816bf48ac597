#pragma once

#include <filesystem>
#include <limits>
#include <span>
#include <string>
#include <vector>

namespace App {

// The command line options of the game.
struct Options {
    bool help = false;
    bool check = false;  // checks designers' data instead of playing
    bool headless = false;
    static constexpr long Endless = std::numeric_limits<long>::max();
    long frames = Endless;
    std::filesystem::path content = "content";
    std::string scene;  // if empty, the first scene of the game
    std::string link;   // a link that opens a place in the game
    std::filesystem::path screenshot;
    std::filesystem::path sound;
    int stage = 0;  // the number of a campaign stage to play, from 1 on; the player's own save isn't changed
    int seed = 1;
    bool automatic = false;
    bool hard = false;
    int towerLevel = 1;
    int range = 0;  // if above 0, plays the shooting range this many times instead of a stage
    std::string challenge;  // the name of a challenge to play, instead of a stage
    std::string backend;         // if empty, the backend of the device
    std::filesystem::path save;  // if empty, the player's own save
    std::string store;           // the store for purchases with real money; if empty, a simulated one
    std::vector<std::string> tour;  // the elements to touch one after another; a picture is taken after each
    int won = 10;                   // the number of stages that are already won when a tour starts
    int evening = 0;                // if above 0, plays the first evening of a new player for this number of seconds
    bool byHand = false;            // follows commands from the standard input
    bool hidesCheats = false;       // hides the cheats of a development build
    int visit = 0;          // if above 0, simulates the visit with this number of a player who comes three times a day
    std::string player = "eager";  // the kind of player whose visit is simulated: see tools/month
    bool types = false;             // lists all types that data can name, instead of playing
    std::string table;              // a table of the game's data that is printed, or replaced by `import`
    std::filesystem::path import;   // a file with the new rows of the table
    int width = 540;
    int height = 960;
    int notch = 0;         // the height of a simulated notch, in points
    std::string language;  // the language of the tour; if empty, that of the device

    bool HasEnd() const { return frames != Endless; }
    // Returns true if frames needn't be played in real time, because nobody watches.
    bool IsInHurry() const { return HasEnd() || (!tour.empty() && backend.empty()) || evening > 0 || byHand || visit > 0 || (automatic && stage > 0); }

    // Returns false if nothing must be drawn, because a program plays and only the results that it prints are needed.
    bool HasSpectators() const { return !headless || !screenshot.empty() || byHand || (visit == 0 && !(automatic && stage > 0)); }
    // Returns true if the game is shown in a window.
    bool IsSeen() const { return !headless && !check && !types && table.empty() && import.empty(); }

    // Throws if an argument is unknown or invalid.
    static Options Parse(std::span<const char* const> arguments);
    static std::string Usage();
};

}  // namespace App
