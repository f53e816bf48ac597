#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "app/IWorkshop.h"
#include "app/Options.h"
#include "engine/math/Rect.h"
#include "engine/tasks/Task.h"
#include "framework/core/collections/Params.h"
#include "framework/ui/Fwd.h"
#include "workshop/OwnSave.h"

namespace App {

// Opens all windows and screens with the fullest content, touches their tabs, lists and bubbles, and prints each text that players can't read well.
// tools/unreadable-texts runs it in several languages and on several screens.
class TextTour final : public AutomaticPlayer {
public:
    explicit TextTour(const Options& options);
    bool TakesPictures() const override { return true; }
    void Start() override { Walk(*this); }

private:
    using Object = Engine::Ref<Engine::StageObject>;  // null after its window was closed

    static Engine::Task<> Walk(TextTour& self);
    static Engine::Task<> FillGame();
    bool IsWanted(const std::string& window) const { return _onlyWindow.empty() || window == _onlyWindow; }
    Engine::Task<> LookAtScreens();
    Engine::Task<> LookAtWindows();
    void LookAtTemplates();
    Engine::Task<> LookAtWindow(Orvo::View::WindowDefinition& window, Orvo::Core::Param context);
    Engine::Task<> LookAtNight(bool isWon);

    // Looks at each tab, with its lists and bubbles.
    Engine::Task<> LookAtPages(std::string location, Object root);
    Engine::Task<> LookAtPrices(std::string location, Object root);
    Engine::Task<> LookAtLists(std::string location, Object root);
    Engine::Task<> LookAtBubbles(std::string location, Object root);
    Engine::Task<> LookAt(std::string location, Object root);
    // Takes a picture, and draws a frame around each area. Returns its name, or an empty string if no pictures are wanted.
    std::string TakePicture(const std::vector<Engine::Rect>& areas);

    std::filesystem::path _picture;
    std::string _language;
    std::string _onlyWindow;  // see Options::window
    OwnSave _ownSave;
    int _pictureCount = 0;
    std::set<std::string> _known;  // the problems that were already printed
    std::set<int> _seenBubbles;    // the IDs of their buttons
};

}  // namespace App
