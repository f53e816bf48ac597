#pragma once

#include <memory>
#include <optional>

#include "engine/Fwd.h"

namespace App {

struct Options;

// A program that plays the game instead of a person, for tests and measurements.
class AutomaticPlayer {
public:
    virtual ~AutomaticPlayer() = default;
    virtual void Start() = 0;
    virtual bool TakesPictures() const { return false; }
};

// The tools for developers and designers in the folder workshop/. Released games are built without that folder.
class IWorkshop {
public:
    virtual ~IWorkshop() = default;

    // Runs the tool that the options ask for, such as the check of all data, and returns the exit status. Returns nullopt if they ask for no tool, so
    // that the game should start.
    virtual std::optional<int> RunTool(const Options& options) = 0;
    // Creates the automatic player that the options ask for. Returns null if they ask for none.
    virtual std::unique_ptr<AutomaticPlayer> CreateAutomaticPlayer(const Options& options) = 0;
    // Plays the game by commands from the standard input and returns true, if the options ask for that. Otherwise returns false.
    virtual bool PlayByHand(Engine::Application& application, const Options& options) = 0;

    static inline IWorkshop* Current = nullptr;  // set when the program starts; null in released games
};

}  // namespace App
