#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/Options.h"
#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// Walks through the game by touches, each on something that is seen and known by its name, and takes a picture of each place. It begins on
// Home, as a player who has won some stages and knows his way, or in a scene that stands alone.
class Tour {
public:
    explicit Tour(const Options& options);
    void Start() { Walk(*this); }

private:
    static Engine::Task<> Walk(Tour& self);
    static Engine::Task<> ComeHome(int stagesWon);
    static Engine::Task<> TakePicture(std::filesystem::path file);
    static Engine::Task<> Watch(std::string place);
    static Engine::Task<> OpenWindow(Tour& self, std::string place);
    static Engine::Task<> OpenScreen(Tour& self, std::string place, Orvo::View::ScreenDefinition& screen);
    static Engine::Task<> BeginLesson(Tour& self, std::string place, Orvo::Tutorials::ATutorialStepList& lesson);
    static Engine::Task<> Touch(Tour& self, std::string place);
    void Complain(const std::string& what);

    std::vector<std::string> _places;
    std::optional<int> _stagesWon;  // none: it begins where it is
    std::filesystem::path _picture;
    std::string _language;
    OwnSave _ownSave;
    int _status = 0;  // of the program, once something couldn't be shown
};

// As it starts: neither the introduction nor the first night come by themselves.
void StartAtHome();
// Also before the night from which players may.
void AllowAutoPlay();
// Once the game is there: no lessons and no greetings any more.
Engine::Task<> KnowTheWay();
// Such as chests, which show what was in them one after the other.
Engine::Task<> CloseWhatComesUp();

}  // namespace App
