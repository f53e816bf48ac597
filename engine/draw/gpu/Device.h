#pragma once

#include <cstdint>

namespace Engine::Gpu {

// The graphics chip, spoken to by OpenGL ES 3.0 on the main thread. A window brings its own context; without one there is a
// context for pictures, opened by whoever draws first. Phones lose theirs whenever they like: what the chip keeps is only ever
// a copy, and whoever uses something of it looks whether it is still alive and makes it again if not.
class Device {
public:
    // Throws where the machine can't draw. Does nothing while there is a context.
    static void Open();
    static bool IsOpen();

    // By the host: its context is current from now on.
    static void Adopt();
    // The context is gone, or about to go, and everything in it.
    static void Close();

    // Another one for each context.
    static std::uint32_t Generation();
};

// Something that the chip keeps. Dropping it frees it there.
class Resource {
public:
    Resource() = default;
    Resource(Resource&& other) noexcept { *this = std::move(other); }
    Resource& operator=(Resource&& other) noexcept;
    ~Resource() { Drop(); }

    // No longer once its context is lost, and not before it is first made.
    bool IsAlive() const { return _name && _generation == Device::Generation(); }
    unsigned Name() const { return _name; }  // by which the chip knows it
    void Drop();

protected:
    using Free = void (*)(unsigned name);
    void Take(unsigned name, Free free);

private:
    unsigned _name = 0;
    std::uint32_t _generation = 0;
    Free _free = nullptr;
};

}  // namespace Engine::Gpu
