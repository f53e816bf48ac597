#pragma once

#include "app/IWorkshop.h"
#include "app/Options.h"
#include "engine/input/Input.h"
#include "engine/tasks/Task.h"
#include "workshop/OwnSave.h"

namespace App {

// Plays like a new player: follows the hand of tutorials, claims rewards, and fights. Takes a picture every two seconds.
class FirstEvening final : public AutomaticPlayer {
public:
    explicit FirstEvening(const Options& options) : _seconds(options.evening), _picture(options.screenshot), _ownSave(options.save.empty()) {}
    bool TakesPictures() const override { return true; }
    void Start() override {
        Play(*this);
        if (!_picture.empty()) TakePictures(*this);
    }

private:
    static Engine::Task<> Play(FirstEvening& self);
    static Engine::Task<> TakePictures(FirstEvening& self);
    Engine::Task<> SwipeSideways(Engine::Vector2 from);
    bool FollowHand();
    bool TouchNextButton();

    int _seconds;
    std::filesystem::path _picture;
    OwnSave _ownSave;
    int _nights = 0;
    int _nightWithoutGems = -1;  // the night in which the trader's button stopped responding, so that it isn't tried again
    std::string_view _lastCall;
    Engine::Vector2 _lastPlace{0, 0};
    int _timesInARow = 0;
};

}  // namespace App
