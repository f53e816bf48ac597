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
    std::filesystem::path content;  // the folder with the game's data; if empty, the one beside the program or in the current folder
    std::string scene;              // the name of the scene to open; if empty, the first scene of the game
    std::string link;               // a deep link, which opens a window or a screen of the game
    std::filesystem::path screenshot;
    std::filesystem::path sound;
    int stage = 0;  // the number of a campaign stage to play, from 1 on; the player's own save isn't changed
    int seed = 1;
    bool automatic = false;
    bool hard = false;
    int towerLevel = 1;
    int range = 0;                  // if above 0, plays the shooting range this many times instead of a stage
    std::string challenge;          // the name of a challenge to play, instead of a stage
    std::string backend;            // the server's URL, or the file in which a simulated backend stores its data; if empty, the default file
    std::filesystem::path save;     // the folder of the save; if empty, the player's own save
    std::string store;              // the name of the store that is simulated for purchases, such as GooglePlay; if empty, the default one
    std::vector<std::string> tour;  // the elements to touch one after another; a picture is taken after each
    int won = 10;                   // the number of stages that a tour skips
    int evening = 0;                // if above 0, plays the first evening of a new player for this number of seconds
    bool texts = false;             // finds texts in the whole game that players can't read well, see TextTour
    std::string window;             // the only window or screen at which `texts` looks, with a picture of each page; if empty, all
    int longFrames = 0;             // if above 0, the file descriptor of valgrind's messages, see LongFrames
    bool byHand = false;            // follows commands from the standard input
    bool hidesCheats = false;       // hides the cheats of a development build
    int visit = 0;                  // if above 0, simulates one visit of a player who comes three times a day; 1 is the player's first visit
    std::string player = "eager";   // the kind of player whose visit is simulated, such as "busy"; --help lists all kinds
    bool types = false;             // lists all types that data can name, instead of playing
    bool savedNames = false;        // adds new names of saved members to the list of them, instead of playing
    std::string saveFile;           // the path of a save file whose content is printed, instead of playing
    std::string table;              // the address of a list in the game's data; the list is printed as a table, or replaced by the rows of `import`
    std::filesystem::path import;   // a .tsv file with the new rows for `table`; if empty, the table is printed
    int width = 540;
    int height = 960;
    int notch = 0;         // the height of a simulated notch, in points
    std::string language;  // the language of the tour; if empty, that of the device

    bool HasEnd() const { return frames != Endless; }
    // Returns true if the game runs as fast as possible, because nobody watches.
    bool RunsFasterThanRealTime() const {
        return HasEnd() || (!tour.empty() && backend.empty()) || evening > 0 || byHand || visit > 0 || texts || (automatic && stage > 0);
    }

    // Returns false if nothing must be drawn, because a program plays and only the results that it prints are needed.
    bool HasViewers() const { return !headless || !screenshot.empty() || byHand || (visit == 0 && !(automatic && stage > 0)); }
    // Returns true if the game is shown in a window.
    bool HasWindow() const { return !headless && !check && !types && !savedNames && saveFile.empty() && table.empty() && import.empty(); }

    // Reads the options from the command line. Throws if an argument is unknown or invalid.
    static Options Parse(std::span<const char* const> arguments);
    static std::string Usage();
};

}  // namespace App
