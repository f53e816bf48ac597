#pragma once

#include <map>
#include <string>
#include <vector>

namespace App {

// The names that saves can contain: those of classes, their members, the values of enumerations, and the IDs in designers' data. SavedNames.txt lists the
// names of all versions of the game. A test compares it with the game, because a name that the game doesn't know any more means that players lose what
// they saved under it.
class SavedNames {
public:
    static const char* const File;

    // Returns the names in the code and in designers' data, or those in the file.
    static SavedNames InGame();
    static SavedNames InFile();
    // Reads names from a text with the format of the file.
    static SavedNames Parse(const std::string& text);

    // Returns a message for each of these names that the game can't read any more.
    std::vector<std::string> FindLost() const;
    // Returns the names that `older` lacks.
    std::vector<std::string> FindNew(const SavedNames& older) const;
    // Adds the names that only the game has to the file, and returns them. Names in the file are never changed.
    static std::vector<std::string> AddNewToFile();

private:
    using Members = std::map<std::string, std::string>;  // the kind of each member, or the number of each value of an enumeration
    std::map<std::string, Members> _classes;
};

}  // namespace App
