/*
 * Holds a lock on a file in the save's folder from construction to destruction, so that folder
 * must be chosen before, and tells the player when another process has the lock.
 */
#include "app/SaveInUse.h"

#include <SDL2/SDL_messagebox.h>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "engine/Log.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/StartupLocale.h"

namespace App {

namespace Paths = Engine::Paths;

// Creates a file in the folder of the save and locks it. If that fails, the game starts without a lock.
SaveInUse::SaveInUse() {
    Engine::Guarded("Creating the folder of the save", [] { Engine::MakeFolder(Paths::PersistentData()); });
    _lock = open((Paths::PersistentData() / "in-use").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // Only EWOULDBLOCK means that someone else holds the lock; any other failure leaves _isTaken
    // false. LOCK_NB makes flock return at once instead of waiting for the other game to end.
    _isTaken = _lock >= 0 && flock(_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

SaveInUse::~SaveInUse() {
    // Closing releases the lock, as does the end of the process, even after a crash, so the file
    // itself may stay behind.
    if (_lock >= 0) close(_lock);
}

void SaveInUse::Report(bool inWindow) {
    using namespace Orvo::Localization;
    EngineLocalizationPreloader language;
    language.StartupSelectors.push_back(std::make_unique<ChosenLocaleSelector>());
    language.StartupSelectors.push_back(std::make_unique<FilteredSystemLocaleSelector>());
    language.SelectStartupLocale();
    const std::string* text = Locale::Find("Loading", "OpenAlready");
    std::string reason = text ? *text : "The game is open already.";
    fmt::print(stderr, "{} ({})\n", reason, Paths::PersistentData().string());
    if (inWindow) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, Paths::ProductName.c_str(), reason.c_str(), nullptr);
}

}  // namespace App
