#include "workshop/ByHand.h"

#ifdef CHEATS_ENABLED
#include <fmt/format.h>

#include <iostream>
#include <sstream>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/objects/Scene.h"
#include "engine/types/EnumNames.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/core/game/AGame.h"
#include "framework/core/time/DateTime.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/SimulatedStore.h"
#include "workshop/Pictures.h"
#include "workshop/Shortcuts.h"

namespace App {

using namespace Engine;

namespace {

constexpr double FrameSeconds = 1.0 / 30;

std::string NameOfWindow() {
    const StageObject* window = TopWindow();
    return window ? window->Name() : "";
}

class Hand {
public:
    explicit Hand(Application& application) : _application(application) {}

    void Do(const std::string& line) {
        std::istringstream words(line);
        words.exceptions(std::ios::failbit);
        std::string command;
        words >> command;
        if (command == "tap") Tap(ReadPlace(words));
        else if (command == "drag") Drag(words);
        else if (command == "type") Type(words);
        else if (command == "wait") Wait(Read<double>(words));
        else if (command == "picture") TakePictures(words);
        else if (command == "back") PressBack();
        else if (command == "sleep") Sleep(Read<double>(words));
        else if (command == "clock") SetClock(Read<double>(words));
        else if (command == "store") SimulateStoreTrouble(Read<std::string>(words));
        else throw std::invalid_argument("It is tap, drag, type, wait, picture, back, sleep, clock or store");
    }

private:
    template <class T>
    static T Read(std::istream& words) {
        T value;
        words >> value;
        return value;
    }
    // Reads a position as it appears in a picture, from the upper left corner.
    static Vector2 ReadPlace(std::istream& words) {
        float x = Read<float>(words), y = Read<float>(words);
        return {x, Screen::Size().y - y};
    }
    void Play(double seconds) {
        for (; seconds > 0 && !_application.HasQuit(); seconds -= FrameSeconds) _application.Frame(FrameSeconds);
    }
    void Tap(const Vector2& position) {
        Input::Tap(position);
        Play(0.5);
    }
    void Drag(std::istream& words) {
        Vector2 from = ReadPlace(words), to = ReadPlace(words);
        double seconds = Read<double>(words);
        Input::TouchDown(1, from);
        for (double elapsed = 0; elapsed < seconds; elapsed += FrameSeconds) {
            Input::TouchMove(1, from + (to - from) * static_cast<float>(elapsed / seconds));
            Play(FrameSeconds);
        }
        Input::TouchUp(1);
        Play(FrameSeconds);
    }
    // Types into the input field that was touched last.
    void Type(std::istream& words) {
        std::string text;
        std::getline(words >> std::ws, text);
        Input::Type(text);
        Play(FrameSeconds);
    }
    // Waits for some seconds. Stops earlier if the game expects an input.
    void Wait(double seconds) {
        std::string previousWindow = NameOfWindow();
        for (; seconds > 0 && (!TopWindow() || NameOfWindow() == previousWindow); seconds -= FrameSeconds) Play(FrameSeconds);
        if (seconds > 0) Play(1);
    }
    // Takes several pictures, a tenth of a second apart.
    void TakePictures(std::istream& words) {
        std::filesystem::path file = Read<std::string>(words);
        words.exceptions({});
        int count = 1;
        if (int number; words >> number) count = number;
        TakeScreenshot();  // some images are only rendered after they were drawn for the first time, so the next picture contains them
        do Play(FrameSeconds);
        while (Orvo::Render::PrerenderManager::HasPendingPictures());
        for (int i = 1; i <= count; ++i, Play(0.1)) SavePicture(file, count > 1 ? i : 0, 2);
    }
    void PressBack() {
        Input::KeyDown(Key::Escape);
        Play(FrameSeconds);
        Input::KeyUp(Key::Escape);
        Play(0.5);
    }
    // Simulates that the device sleeps for some hours.
    void Sleep(double hours) {
        Application::Pause(true);
        Advance(hours);
        Application::Pause(false);
        Play(1);
    }
    // Simulates that the player changes the clock of the device while the game runs.
    void SetClock(double hours) {
        Advance(hours);
        Play(1);
    }
    static void Advance(double hours) {
        Time::SetWallClock([start = Time::UtcNow() + std::chrono::seconds(std::lround(hours * 3600)), since = Time::UnscaledNow()] {
            return start + std::chrono::milliseconds(std::lround((Time::UnscaledNow() - since) * 1000));
        });
    }
    static void SimulateStoreTrouble(const std::string& name) {
        auto storeTrouble = ParseEnum<Orvo::Purchasing::StoreTrouble>(name);
        auto* manager = As<Component>(Orvo::Core::AGame::Service<Orvo::Purchasing::IPurchasingManager>());
        if (!storeTrouble || !manager) throw std::invalid_argument("services/purchasing/SimulatedStore.h lists the kinds of trouble");
        for (auto* store : manager->GetObject().GetComponents<Orvo::Purchasing::ASimulatedStore>()) store->SetTrouble(*storeTrouble);
    }

    Application& _application;
};

}  // namespace

void PlayByHand(Application& application) {
    Hand hand(application);
    for (std::string line; !application.HasQuit() && std::getline(std::cin, line);) {
        if (line.empty()) continue;
        try {
            hand.Do(line);
        } catch (const std::exception& error) {
            std::cout << line << ": " << error.what() << std::endl;
            continue;
        }
        std::cout << fmt::format("{:.1f} s, {}, {} {}", Time::UnscaledNow(), Orvo::DateTime::Now().ToInvariantText(), Scene::Active().Name(),
                                 NameOfWindow())
                  << std::endl;
    }
}

}  // namespace App
#endif
