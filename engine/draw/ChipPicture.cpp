#include "engine/draw/ChipPicture.h"

#include "engine/draw/gpu/ReadBack.h"
#include "engine/types/Type.h"

namespace Engine {

static const Described<ChipPicture> described;

ChipPicture& ChipPicture::Create(const Surface& surface, std::string name) {
    Gpu::Device::Open();
    ChipPicture& picture = DataSheet::Create<ChipPicture>(std::move(name));
    picture._picture.Write(surface);
    return picture;
}

const Gpu::Texture& ChipPicture::OnChip() const {
    Gpu::Device::Open();
    if (!_picture.IsAlive()) _picture.Write(Surface(Width(), Height()));
    return _picture;
}

const Surface& ChipPicture::GetSurface() const { return _readBack = Gpu::ReadBack(OnChip()); }

}  // namespace Engine
