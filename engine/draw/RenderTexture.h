#pragma once

#include "engine/draw/Texture.h"
#include "engine/draw/gpu/Target.h"

namespace Engine {

// A picture that the game draws while it runs, such as what a camera sees. It is in the chip's memory only, and empty after the
// context was lost until somebody draws it again.
class RenderTexture : public Texture {
public:
    static void Describe(TypeBuilder<RenderTexture>&) {}
    static RenderTexture& Create(int width, int height, const Gpu::TargetOptions& options = {}, std::string name = "");

    int Width() const override { return _target.Width(); }
    int Height() const override { return _target.Height(); }
    void SetSize(int width, int height) { _target.SetSize(width, height); }

    // Whether all pixels are opaque. Set by the code that draws the texture.
    bool IsSolid = false;

    Gpu::Target& Target() { return _target; }
    const Gpu::Texture& OnChip() const override;
    // Read back, which makes the processor wait for the chip.
    const Surface& GetSurface() const override;

private:
    mutable Gpu::Target _target;
    mutable Surface _readBack;
};

}  // namespace Engine
