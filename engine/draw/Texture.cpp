#include "engine/draw/Texture.h"

#include "engine/content/Assets.h"
#include "engine/content/ContentFiles.h"
#include "engine/draw/Png.h"
#include "engine/draw/Spectators.h"
#include "engine/types/Type.h"

namespace Engine {

Texture& Texture::Create(Surface surface, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._surface = std::move(surface);
    return texture;
}

std::unique_ptr<DataSheet> Texture::Load(const std::filesystem::path& file) {
    auto texture = std::make_unique<Texture>();
    std::string data = ContentFiles::Read(file).value_or("");
    texture->_size = SizeOfPng(data);
    if (HasSpectators) texture->_unpacking = {file.string(), [data = std::move(data)] { return ReadPng(data); }};
    return texture;
}

static const bool readsPng = (Assets::AddFormat(".png", &Texture::Load), true);
static const Described<Texture> described;

const Surface& Texture::GetSurface() const {
    if (_unpacking) _surface = _unpacking.Take();
    if (_surface.IsEmpty()) _surface = Surface(1, 1);
    return _surface;
}

Surface& Texture::EditSurface() {
    GetSurface();
    _isChanged = true;
    return _surface;
}

const Gpu::Texture& Texture::OnChip() const {
    Gpu::Device::Open();
    if (_isChanged || !_onChip.IsAlive()) _onChip.Write(GetSurface());
    _isChanged = false;
    return _onChip;
}

}  // namespace Engine
