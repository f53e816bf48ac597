/*
 * Keeps a picture in the chip's memory and reads it back when its pixels are asked for.
 */
#include "engine/draw/ChipPicture.h"

#include "engine/draw/RenderTexture.h"
#include "engine/draw/gpu/ReadBack.h"
#include "engine/types/Type.h"

namespace Engine {

static const Described<ChipPicture> described;

ChipPicture& ChipPicture::CopyOf(RenderTexture& texture, std::string name) {
    texture.OnChip();
    ChipPicture& picture = DataSheet::Create<ChipPicture>(std::move(name));
    texture.Target().CopyTo(picture._picture);
    return picture;
}

const Gpu::Texture& ChipPicture::OnChip() const {
    Gpu::Device::Open();
    if (!_picture.IsAlive()) _picture.Write(Surface(Width(), Height()));
    return _picture;
}

// Each call reads again and overwrites _readBack, so a reference from an earlier call then shows
// the new pixels.
const Surface& ChipPicture::GetSurface() const { return _readBack = Gpu::ReadBack(OnChip()); }

}  // namespace Engine
