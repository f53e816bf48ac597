#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/IWorkshop.h"
#include "app/Options.h"
#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// Touches objects by their names, and takes a picture after each touch. Starts at Home as a player who has won some stages, or in any other scene.
class Tour final : public AutomaticPlayer {
public:
    explicit Tour(const Options& options);
    bool TakesPictures() const override { return true; }
    void Start() override { Walk(*this); }

private:
    static Engine::Task<> Walk(Tour& self);
    static Engine::Task<> GoHome(int stagesWon);
    static Engine::Task<> TakePicture(std::filesystem::path file, int number);
    static Engine::Task<> Watch(std::string location);
    static Engine::Task<> OpenWindow(Tour& self, std::string place);
    static Engine::Task<> OpenScreen(Tour& self, std::string place, Orvo::View::ScreenDefinition& screen);
    static Engine::Task<> BeginLesson(Tour& self, std::string place, Orvo::Tutorials::ATutorialStepList& lesson);
    static Engine::Task<> Touch(Tour& self, std::string place);
    void ReportProblem(const std::string& problem);

    std::vector<std::string> _places;
    std::optional<int> _stagesWon;  // nullopt starts in the current state
    std::filesystem::path _picture;
    std::string _language;
    OwnSave _ownSave;
    int _status = 0;  // the exit code of the program; not 0 if a place couldn't be shown
};

}  // namespace App
