#pragma once

#include "engine/draw/Texture.h"

namespace Engine {

// A finished picture that is in the chip's memory only. After the context was lost it is empty, and whoever drew it draws it again.
class ChipPicture : public Texture {
public:
    static void Describe(TypeBuilder<ChipPicture>&) {}
    static ChipPicture& Create(const Surface& surface, std::string name = "");

    int Width() const override { return _picture.Width(); }
    int Height() const override { return _picture.Height(); }
    const Gpu::Texture& OnChip() const override;
    // Read back, which makes the processor wait for the chip.
    const Surface& GetSurface() const override;

private:
    mutable Gpu::Texture _picture;
    mutable Surface _readBack;
};

}  // namespace Engine
