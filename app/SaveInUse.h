#pragma once

namespace App {

// While there is one, no second game begins on the same save, where each would write over what the other one has saved.
class SaveInUse {
public:
    SaveInUse();
    ~SaveInUse();
    SaveInUse(const SaveInUse&) = delete;
    // By another game.
    bool IsTaken() const { return _isTaken; }
    // In the player's language.
    static void Tell(bool inWindow);

private:
    int _lock;
    bool _isTaken;
};

}  // namespace App
