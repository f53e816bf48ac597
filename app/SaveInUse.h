#pragma once

namespace App {

// Locks the save while it exists, so that a second game can't overwrite its progress.
class SaveInUse {
public:
    SaveInUse();
    ~SaveInUse();
    SaveInUse(const SaveInUse&) = delete;
    // Returns true if another game uses the save.
    bool IsTaken() const { return _isTaken; }
    // Reports in the player's language that the game is already open. Prints the message and, if inWindow is true, also shows a message box.
    static void Report(bool inWindow);

private:
    int _lock;
    bool _isTaken;
};

}  // namespace App
