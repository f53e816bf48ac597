#include "engine/draw/Texture.h"

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/ContentFiles.h"
#include "engine/draw/Png.h"
#include "engine/types/Type.h"

namespace Engine {

Texture& Texture::Create(Surface surface, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._surface = std::move(surface);
    return texture;
}

std::unique_ptr<DataSheet> Texture::Load(const std::filesystem::path& file) {
    auto texture = std::make_unique<Texture>();
    texture->_size = SizeOfPng(ContentFiles::Read(file).value_or(""));
    texture->_file = file;
    return texture;
}

static const bool readsPng = (Assets::AddFormat(".png", &Texture::Load), true);
static const Described<Texture> described;

const Surface& Texture::GetSurface() const {
    if (_surface.IsEmpty() && !_file.empty()) Guarded(_file.string(), [this] { _surface = ReadPng(ContentFiles::Read(_file).value_or("")); });
    if (_surface.IsEmpty()) _surface = Surface(1, 1);
    return _surface;
}

Surface& Texture::EditSurface() {
    GetSurface();
    _file.clear();
    _isChanged = true;
    return _surface;
}

const Gpu::Texture& Texture::OnChip() const {
    Gpu::Device::Open();
    if (!_isChanged && _onChip.IsAlive()) return _onChip;
    _onChip.Write(GetSurface());
    _isChanged = false;
    if (!_file.empty()) _surface = {};
    return _onChip;
}

}  // namespace Engine
