#pragma once

#include <filesystem>
#include <limits>
#include <span>
#include <string>
#include <vector>

namespace App {

// What the player is started with.
struct Options {
    bool help = false;
    bool check = false;  // designers' data, in place of playing
    bool headless = false;
    static constexpr long Endless = std::numeric_limits<long>::max();
    long frames = Endless;
    std::filesystem::path content = "content";
    std::string scene;  // the game's own first one, if empty
    std::string link;   // to a place in the game
    std::filesystem::path screenshot;
    std::filesystem::path sound;
    int stage = 0;  // of the campaign, from 1 on, to begin with; the player's own game stays as it is
    int seed = 1;
    bool automatic = false;
    bool hard = false;
    int towerLevel = 1;
    int range = 0;  // times over, in place of a stage
    std::string challenge;  // the same
    std::string backend;         // the device's own, if empty
    std::filesystem::path save;  // the player's own, if empty
    std::string store;           // in which he buys for real money, if not in this computer's own
    std::vector<std::string> tour;  // what is touched one after the other, with a picture of each place
    int won = 10;                   // stages, by who goes on that tour
    int evening = 0;                // seconds of a new player's first one
    bool byHand = false;            // does what it reads
    bool hidesCheats = false;       // in a build for developers
    int visit = 0;          // which of many, three a day
    std::string player = "eager";  // who pays it
    bool types = false;             // lists what data can name, in place of playing
    std::string table;              // a list in the game's data that is shown, or replaced by
    std::filesystem::path import;   // the rows of this file, in place of playing
    int width = 540;
    int height = 960;
    int notch = 0;         // points at the top that something covers
    std::string language;  // of who goes on that tour, if not this machine's

    bool HasEnd() const { return frames != Endless; }
    // As fast as can be, with nobody to watch.
    bool IsInHurry() const { return HasEnd() || (!tour.empty() && backend.empty()) || evening > 0 || byHand || visit > 0 || (automatic && stage > 0); }

    // Who plays by himself shows his numbers only, unless one asks for a picture.
    bool HasSpectators() const { return !headless || !screenshot.empty() || byHand || (visit == 0 && !(automatic && stage > 0)); }
    // Somebody looks at a display, and not only at a terminal.
    bool IsSeen() const { return !headless && !check && !types && table.empty() && import.empty(); }

    // Throws when there is something that it doesn't understand.
    static Options Parse(std::span<const char* const> arguments);
    static std::string Usage();
};

}  // namespace App
