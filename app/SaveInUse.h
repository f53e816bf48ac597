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
    // Shows a message in the player's language.
    static void Tell(bool inWindow);

private:
    int _lock;
    bool _isTaken;
};

}  // namespace App
