#pragma once

#include <string>

namespace Engine::Gpu {

// Information about the GPU. Empty if there is no context.
struct DeviceInfo {
    static DeviceInfo Read();
    // Returns true if a software renderer on the CPU draws instead of a GPU, which is slow.
    bool IsProcessor() const;
    static bool DrawsOnProcessor();  // returns true if the GPU of the current context is a software renderer; the result is cached
    bool IsAtLeast(int major, int minor) const { return Version >= major * 10 + minor; }

    std::string Name;
    std::string Vendor;
    std::string Driver;
    int Version = 0;  // 30 for OpenGL ES 3.0
    int LargestTexture = 0;
    int DrawBuffers = 0;
    int Samples = 0;
};

}  // namespace Engine::Gpu
