#pragma once

#include <string>
#include <vector>

#include "app/OwnSave.h"
#include "engine/tasks/Task.h"

namespace App {

// Walks through the game by touches, each on something that is seen and known by its name, and takes a picture of each place. It begins on
// Home, as a player who has won some stages and knows his way.
class Tour {
public:
    Tour(std::vector<std::string> places, int stagesWon, std::filesystem::path picture, bool keepsSave);
    void Start() { Walk(*this); }

private:
    static Engine::Task<> Walk(Tour& self);
    static Engine::Task<> TakePicture(std::filesystem::path file);

    std::vector<std::string> _places;
    int _stagesWon;
    std::filesystem::path _picture;
    OwnSave _ownSave;
};

// Once the game is there: no lessons and no greetings any more.
Engine::Task<> KnowTheWay();
// Such as chests, which show what was in them one after the other.
Engine::Task<> CloseWhatComesUp();

}  // namespace App
