/*
 * Creates textures, fills them and binds them for drawing. Make allocates memory for one of the
 * formats, Write and CopyTarget fill the whole texture and then build its mipmaps, and WritePart
 * changes a rectangle. The private steps rely on the texture that was last bound to the writing
 * unit, so their order matters.
 */
#include "engine/draw/gpu/Texture.h"

#include <GLES3/gl3.h>

namespace Engine::Gpu {

namespace {

struct Layout {
    GLint internal;
    GLenum format, type;
};
// Is indexed by the value of Format, so the entries must have the same order as the enumeration.
constexpr Layout Layouts[] = {
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT},
    {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT},
    {GL_RGBA32UI, GL_RGBA_INTEGER, GL_UNSIGNED_INT},
};
const Layout& LayoutOf(Format format) { return Layouts[static_cast<int>(format)]; }

// Textures are written through a unit that no draw call uses, so that the bound textures don't change.
constexpr GLenum WritingUnit = GL_TEXTURE15;

void SetParameter(GLenum parameter, GLint value) { glTexParameteri(GL_TEXTURE_2D, parameter, value); }

}  // namespace

void Texture::MakeName() {
    GLuint name = 0;
    glGenTextures(1, &name);
    Own(name, [](unsigned name) { glDeleteTextures(1, &name); });
    // The new texture object is set to clamp below. The remembered mode must match it, or Bind
    // would skip a change that is needed.
    _repeats = false;
    glActiveTexture(WritingUnit);
    glBindTexture(GL_TEXTURE_2D, Name());
    SetParameter(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    SetParameter(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    SetParameter(GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    SetParameter(GL_TEXTURE_MIN_FILTER, GL_LINEAR);
}

void Texture::Make(int width, int height, Format format) {
    MakeName();
    _width = width;
    _height = height;
    _format = format;
    const Layout& layout = LayoutOf(format);
    glTexImage2D(GL_TEXTURE_2D, 0, layout.internal, width, height, 0, layout.format, layout.type, nullptr);
    if (format == Format::Data) {
        // Integer textures can't be interpolated. With a linear filter they would count as
        // incomplete.
        SetParameter(GL_TEXTURE_MAG_FILTER, GL_NEAREST);
        SetParameter(GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    }
    if (format != Format::Depth) return;
    SetParameter(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    SetParameter(GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
}

Upload::Upload(const Surface& surface)
    : width(surface.Width()), height(surface.Height()), pixels(std::make_unique_for_overwrite<Pixel[]>(surface.Pixels().size())) {
    Pixel* to = pixels.get();
    // A Surface starts with its highest row, so the rows are copied from the last to the first.
    for (int y = height - 1; y >= 0; --y) {
        const Pixel* row = surface.Row(y);
        // Swaps red and blue: 0xffff0000 becomes 0xff0000ff, whose lowest byte, the first in
        // memory, is red.
        for (int x = 0; x < width; ++x) *to++ = (row[x] & 0xff00ff00) | (row[x] >> 16 & 255) | (row[x] & 255) << 16;
    }
}

void Texture::Write(const Upload& image) {
    // An image of the same size reuses the memory of the existing texture.
    if (!IsAlive() || image.width != _width || image.height != _height) Make(image.width, image.height);
    WritePart(0, 0, _width, _height, image.pixels.get());
    MakeMipmaps();
}

void Texture::CopyTarget(int width, int height) {
    Make(width, height);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
    MakeMipmaps();
}

void Texture::MakeMipmaps() {
    // The smaller levels don't exist before the first call, so Make starts with a filter that
    // doesn't need them.
    SetParameter(GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glGenerateMipmap(GL_TEXTURE_2D);
}

void Texture::WritePart(int x, int y, int width, int height, const void* pixels) {
    glActiveTexture(WritingUnit);
    glBindTexture(GL_TEXTURE_2D, Name());
    // Rows follow each other without gaps. By default, OpenGL would expect a Coverage row of 5
    // bytes to be padded to 8.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    const Layout& layout = LayoutOf(_format);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, layout.format, layout.type, pixels);
}

void Texture::Bind(int unit, bool repeats) const {
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, Name());
    // The wrap mode belongs to the texture object and not to the unit, so it is only sent when it
    // changes.
    if (repeats == _repeats) return;
    _repeats = repeats;
    SetParameter(GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    SetParameter(GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

}  // namespace Engine::Gpu
