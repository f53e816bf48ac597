/*
 * Asks OpenGL for the name, version and limits of the current context, and tells whether the CPU
 * does the drawing. Read collects the values, IsProcessor searches the name among them, and
 * DrawsOnProcessor keeps that answer until the device's generation number changes.
 */
#include "engine/draw/gpu/DeviceInfo.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <string_view>

#include "engine/draw/gpu/Device.h"

namespace Engine::Gpu {

DeviceInfo DeviceInfo::Read() {
    DeviceInfo info;
    if (!Device::IsOpen()) return info;
    auto text = [](GLenum name) {
        const GLubyte* value = glGetString(name);
        // glGetString returns null on an error, from which no std::string may be built.
        return value ? std::string(reinterpret_cast<const char*>(value)) : std::string();
    };
    auto number = [](GLenum name) {
        GLint value = 0;
        glGetIntegerv(name, &value);
        return value;
    };
    info.Name = text(GL_RENDERER);
    info.Vendor = text(GL_VENDOR);
    info.Driver = text(GL_VERSION);
    // OpenGL ES 3.2 gives 3 * 10 + 2 = 32, the form that IsAtLeast compares with.
    info.Version = number(GL_MAJOR_VERSION) * 10 + number(GL_MINOR_VERSION);
    info.LargestTexture = number(GL_MAX_TEXTURE_SIZE);
    info.DrawBuffers = number(GL_MAX_DRAW_BUFFERS);
    info.Samples = number(GL_MAX_SAMPLES);
    return info;
}

bool DeviceInfo::IsProcessor() const {
    constexpr std::string_view Processors[] = {"llvmpipe", "softpipe", "SwiftShader", "swrast", "Software"};
    return std::ranges::any_of(Processors, [this](std::string_view processor) { return Name.find(processor) != std::string::npos; });
}

bool DeviceInfo::DrawsOnProcessor() {
    static std::uint32_t readGeneration = 0;
    static bool isProcessor = false;
    if (std::exchange(readGeneration, Device::Generation()) != Device::Generation()) isProcessor = Read().IsProcessor();
    return isProcessor;
}

}  // namespace Engine::Gpu
