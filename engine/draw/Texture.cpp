#include "engine/draw/Texture.h"

#include <fstream>

#include "engine/content/Assets.h"
#include "engine/content/Files.h"
#include "engine/draw/Png.h"
#include "engine/types/Type.h"

namespace Engine {

Texture& Texture::Create(Surface surface, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._surface = std::move(surface);
    return texture;
}

// Its size stands at the beginning of the file.
static glm::ivec2 ReadSize(const std::filesystem::path& file) {
    std::array<char, 64> beginning;
    std::ifstream stream(file, std::ios::binary);
    stream.read(beginning.data(), std::ssize(beginning));
    return SizeOfPng({beginning.data(), static_cast<std::size_t>(stream.gcount())});
}

std::unique_ptr<DataSheet> Texture::Load(const std::filesystem::path& file) {
    auto texture = std::make_unique<Texture>();
    texture->_size = ReadSize(file);
    texture->_unpacking = {file.string(), [file] {
        std::optional<std::string> data = ReadFile(file);
        return data ? ReadPng(*data) : Surface();  // its folder may be gone, and the picture with it
    }};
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
