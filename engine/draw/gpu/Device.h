#pragma once

#include <cstdint>

namespace Engine::Gpu {

// The GPU, used through OpenGL ES 3.0 on the main thread. A window provides its own context. Without a window, a context is created when something is
// drawn for the first time. A phone can lose its context at any time. So everything in the GPU's memory is a copy: code that uses a Resource checks
// IsAlive before, and creates it again if necessary.
namespace Device {

// Creates a context if there is none. Throws if the device can't draw.
void Open();
bool IsOpen();

// Closes the old context and uses the one that is current now. Called by the host after it has made its own context current.
void Adopt();
// Releases all resources in the GPU's memory. Must be called when the context was lost or will be destroyed.
void Close();

// A number that changes with each new context.
std::uint32_t Generation();

}  // namespace Device

// An object in the GPU's memory. Its destructor releases it.
class Resource {
public:
    Resource() = default;
    Resource(Resource&& other) noexcept { *this = std::move(other); }
    Resource& operator=(Resource&& other) noexcept;
    ~Resource() { Release(); }

    // Returns true if the object was created and its context still exists.
    bool IsAlive() const { return _name && _generation == Device::Generation(); }
    unsigned Name() const { return _name; }  // the name by which OpenGL identifies the object
    void Release();

protected:
    using Free = void (*)(unsigned name);
    void Own(unsigned name, Free free);

private:
    unsigned _name = 0;
    std::uint32_t _generation = 0;
    Free _free = nullptr;
};

}  // namespace Engine::Gpu
