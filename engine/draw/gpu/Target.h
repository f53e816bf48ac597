#pragma once

#include "engine/draw/gpu/Texture.h"

namespace Engine::Gpu {

struct TargetOptions {
    std::optional<Format> color = Format::Color;
    bool depth = false;         // to test against while it is drawn
    bool depthTexture = false;  // to be read afterwards, as for shadows
    int samples = 1;            // for each pixel, which smooths the edges of bodies

    bool operator==(const TargetOptions&) const = default;
};

// Something to draw on: a picture in the chip's memory that others can show, or the window.
class Target {
public:
    // Returns the target that the host shows. Its lower left corner is (0, 0), and it has no depth buffer.
    static Target& Window();

    explicit Target(const TargetOptions& options = {}) : _options(options) {}

    // Does nothing if the size is the same. Otherwise the content is lost.
    void SetSize(int width, int height);
    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {_width, _height}; }

    // Draws everything that follows on the whole of this target. Returns true if the target was just created, also again in a new context, so
    // that its content is undefined.
    bool Begin();
    bool IsAlive() const { return _isWindow || _frame.IsAlive(); }
    // While it is the one that is drawn on.
    void Clear(const Engine::Color& color);  // and the depth
    void ClearDepth();

    // Returns the texture that was drawn, to be shown elsewhere. With several samples, the next drawing must begin with Clear.
    const Texture& Picture();
    const Texture& DepthPicture() const { return _depth; }
    Surface Read();

private:
    class Part : public Resource {
    public:
        using Resource::Take;
    };
    void Make();
    void MakeSampled();

    TargetOptions _options;
    int _width = 0;
    int _height = 0;
    bool _isWindow = false;
    Texture _color, _depth;
    Part _frame;                                         // what picture and depth hang on
    Part _sampledFrame, _sampledColor, _depthBuffer;     // with several samples it is drawn here first
    bool _needsResolve = false;
};

// Restores the current target and its viewport when it is destroyed.
class Detour {
public:
    Detour();
    ~Detour();
    Detour(const Detour&) = delete;

private:
    int _frame = 0;
    int _viewport[4];
    bool _cuts = false;
};

}  // namespace Engine::Gpu
