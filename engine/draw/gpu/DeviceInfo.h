#pragma once

#include <string>

namespace Engine::Gpu {

// What the graphics chip says of itself. Without a context it says nothing.
struct DeviceInfo {
    static DeviceInfo Read();
    // Where there is no such chip, the processor does its work, and is slow at it.
    bool IsProcessor() const;
    static bool DrawsOnProcessor();  // in the context that is open, asked once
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
