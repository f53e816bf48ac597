#include "engine/draw/Texture.h"

namespace Engine {

Texture& Texture::Create(int width, int height, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._width = width;
    texture._height = height;
    texture._pixels.resize(std::size_t(4) * width * height);
    return texture;
}

}  // namespace Engine
