#pragma once

#include "app/Options.h"
#include "engine/input/Input.h"
#include "engine/tasks/Task.h"
#include "workshop/OwnSave.h"

namespace App {

// Plays like somebody who has just found the game: goes where the hand points, takes what is given, and fights. A picture every two seconds
// shows what he saw.
class FirstEvening {
public:
    explicit FirstEvening(const Options& options) : _seconds(options.evening), _picture(options.screenshot), _ownSave(options.save.empty()) {}
    void Start() {
        Play(*this);
        if (!_picture.empty()) TakePictures(*this);
    }

private:
    static Engine::Task<> Play(FirstEvening& self);
    static Engine::Task<> TakePictures(FirstEvening& self);
    Engine::Task<> DrawAside(Engine::Vector2 from);
    bool FollowHand();
    bool TouchWhatCalls();

    int _seconds;
    std::filesystem::path _picture;
    OwnSave _ownSave;
    int _nights = 0;
    int _nightWithoutGems = -1;  // in which he goes to the trader no more
    std::string_view _lastCall;
    int _timesInARow = 0;
};

}  // namespace App
