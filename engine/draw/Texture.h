#pragma once

#include <filesystem>

#include "engine/draw/Sprite.h"
#include "engine/draw/gpu/Texture.h"
#include "engine/tasks/Background.h"

namespace Engine {

// An image in memory, from a file or drawn by the game. It can be used as a sprite that shows the whole image.
class Texture : public Sprite {
public:
    static void Describe(TypeBuilder<Texture>&) {}
    Texture() { ShowItself(*this); }
    static Texture& Create(Surface surface, std::string name = "");
    static Texture& Create(int width, int height, std::string name = "") { return Create(Surface(width, height), std::move(name)); }

    static std::unique_ptr<DataSheet> Load(const std::filesystem::path& file);

    virtual int Width() const { return _file.empty() ? GetSurface().Width() : _size.x; }
    virtual int Height() const { return _file.empty() ? GetSurface().Height() : _size.y; }
    Vector2 Size() const override { return {Width(), Height()}; }

    virtual const Surface& GetSurface() const;
    // Returns the pixels, which the caller may change. Changes are uploaded to the GPU before the next frame is drawn.
    Surface& EditSurface();
    // Returns the texture in the GPU's memory. Uploads it first if it is new, was changed or was lost.
    virtual const Gpu::Texture& OnGpu() const;

    // Starts to decode the image file on another thread if the GPU will need it. Returns true if the image can be drawn without waiting for that.
    bool Prepare() const;
    static bool AreAnyDecoding();
    // Returns a number that changes when the texture looks different: after it was edited or drawn, and when its image file has been decoded.
    virtual std::uint64_t Version() const { return _edits * 2 + Prepare(); }

    // While this object exists, images that are still being decoded are drawn as transparent ones, because the next frame can show them.
    class SkipUndecoded {
    public:
        explicit SkipUndecoded(bool isAllowed) : _before(std::exchange(_mayWait, !isAllowed)) {}
        ~SkipUndecoded() { _mayWait = _before; }
        SkipUndecoded(const SkipUndecoded&) = delete;

    private:
        bool _before;
    };

private:
    static inline bool _mayWait = true;
    std::filesystem::path _file;  // the image file; it is decoded again whenever the GPU needs the image, unless the image was edited
    glm::ivec2 _size{};           // the size of the image in the file
    mutable Surface _surface;
    mutable Background<Gpu::Upload> _decoding;
    mutable Gpu::Texture _onGpu;
    mutable bool _isChanged = false;
    std::uint64_t _edits = 0;
};

}  // namespace Engine
