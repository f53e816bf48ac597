/*
 * Manages the framebuffers that are drawn to, and reads their pixels. SetSize only notes a new
 * size and drops the framebuffer; the next Begin creates the textures and buffers, binds them and
 * applies a waiting background colour. With several samples, drawing goes to a separate
 * framebuffer, and Picture, which Read and CopyTo call first, combines its samples into the colour
 * texture. Functions that bind other framebuffers in between use a TargetRestorer, so that the
 * caller's target stays the current one.
 */
#include "engine/draw/gpu/Target.h"

#include <GLES3/gl3.h>

#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/ReadBack.h"

namespace Engine::Gpu {

namespace {

unsigned MakeFramebuffer() {
    GLuint name = 0;
    glGenFramebuffers(1, &name);
    // The new framebuffer stays bound, because the callers attach textures and buffers to it right
    // away.
    glBindFramebuffer(GL_FRAMEBUFFER, name);
    return name;
}
void FreeFramebuffer(unsigned name) { glDeleteFramebuffers(1, &name); }

unsigned MakeRenderbuffer(int samples, GLenum format, int width, int height) {
    GLuint name = 0;
    glGenRenderbuffers(1, &name);
    glBindRenderbuffer(GL_RENDERBUFFER, name);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, format, width, height);
    return name;
}
void FreeRenderbuffer(unsigned name) { glDeleteRenderbuffers(1, &name); }

void RequireComplete() {
    GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    if (status != GL_FRAMEBUFFER_COMPLETE) throw std::runtime_error(fmt::format("The GPU can't draw to such a texture ({:#x})", status));
}

// Reads the pixels of the bound framebuffer.
Surface ReadPixels(int width, int height) {
    Surface surface(width, height);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, surface.Row(0));
    // OpenGL delivers red in the lowest byte, a Pixel has blue there. The middle terms swap the
    // two: red arrives as 0xff0000ff and becomes 0xffff0000. Green and alpha keep their places.
    for (Pixel& pixel : surface.Pixels()) pixel = (pixel & 0xff00ff00) | (pixel >> 16 & 255) | (pixel & 255) << 16;
    // OpenGL starts with the lowest row, a Surface with the highest. With 5 rows, rows 0 and 4 and
    // rows 1 and 3 are swapped, and row 2 stays.
    for (int y = 0; y < height / 2; ++y) std::swap_ranges(surface.Row(y), surface.Row(y) + width, surface.Row(height - 1 - y));
    return surface;
}

}  // namespace

Target& Target::Window() {
    static Target window;
    window._isWindow = true;
    return window;
}

void Target::SetSize(int width, int height) {
    // Textures of size 0 can't be drawn to, so an empty area still gets one pixel.
    width = std::max(width, 1);
    height = std::max(height, 1);
    if (width == _width && height == _height) return;
    _width = width;
    _height = height;
    // Without a living framebuffer IsAlive returns false, which makes the next Begin call Make.
    _frame.Release();
}

void Target::Make() {
    if (_options.color) _color.Make(_width, _height, *_options.color);
    if (_options.depthTexture) _depth.Make(_width, _height, Format::Depth);
    _frame.Own(MakeFramebuffer(), FreeFramebuffer);
    if (_options.color) glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _color.Name(), 0);
    if (_options.depthTexture) glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _depth.Name(), 0);
    if (_options.samples > 1) {
        // Checks the framebuffer of the textures now, because MakeSampled binds another one, which
        // the check at the end then covers.
        RequireComplete();
        MakeSampled();
    }
    if (_options.depth && !_options.depthTexture) {
        // Is attached to the framebuffer bound last, which is the sampled one if there are several
        // samples. MakeSampled may have lowered the number of samples before, so that colour and
        // depth have the same number, as OpenGL requires.
        _depthBuffer.Own(MakeRenderbuffer(_options.samples, GL_DEPTH_COMPONENT24, _width, _height), FreeRenderbuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depthBuffer.Name());
    }
    RequireComplete();
}

void Target::MakeSampled() {
    GLenum format = _options.color == Format::Light ? GL_RGBA16F : GL_RGBA8;
    GLint maxSamples = 0;
    // The numbers of samples are returned in descending order, so the first one is the maximum. If
    // 8 are wanted and 4 are possible, 4 are used.
    glGetInternalformativ(GL_RENDERBUFFER, format, GL_SAMPLES, 1, &maxSamples);
    _options.samples = std::min(_options.samples, std::max(maxSamples, 1));
    _sampledColor.Own(MakeRenderbuffer(_options.samples, format, _width, _height), FreeRenderbuffer);
    _sampledFrame.Own(MakeFramebuffer(), FreeFramebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _sampledColor.Name());
}

bool Target::Begin() {
    ++_drawCount;
    bool isNew = !IsAlive();
    if (isNew) Make();
    unsigned frame = _isWindow ? 0 : _sampledFrame.IsAlive() ? _sampledFrame.Name() : _frame.Name();
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glDisable(GL_SCISSOR_TEST);
    glViewport(0, 0, _width, _height);
    _needsResolve = _sampledFrame.IsAlive();
    // The exchange empties the waiting colour, so that it clears a single drawing.
    if (auto color = std::exchange(_nextBackground, std::nullopt)) Clear(*color);
    return isNew;
}

void Target::Clear(const Engine::Color& color) {
    DrawState{.depth = Depth::TestAndWrite}.Apply();  // glClear only clears the depth if writing it is enabled
    // The target holds premultiplied colours: red with an opacity of 0.5 is stored as (0.5, 0, 0,
    // 0.5).
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void Target::ClearDepth() {
    DrawState{.depth = Depth::TestAndWrite}.Apply();
    glClear(GL_DEPTH_BUFFER_BIT);
}

const Texture& Target::Picture() {
    if (_needsResolve) {
        TargetRestorer restorer;
        // The scissor test would also cut the copied area.
        glDisable(GL_SCISSOR_TEST);
        glBindFramebuffer(GL_FRAMEBUFFER, _sampledFrame.Name());
        // Discards the depth now, and the samples after they were copied, because they aren't needed any more. Otherwise a phone would write both to its
        // memory.
        constexpr GLenum Depth = GL_DEPTH_ATTACHMENT, Samples = GL_COLOR_ATTACHMENT0;
        if (_depthBuffer.IsAlive()) glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &Depth);
        // Changes the drawing side only. The sampled framebuffer stays bound for reading, and is
        // thus the source of the copy.
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _frame.Name());
        glBlitFramebuffer(0, 0, _width, _height, 0, 0, _width, _height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &Samples);
        _needsResolve = false;
    }
    return _color;
}

Surface Target::Read() {
    Picture();
    TargetRestorer restorer;
    glBindFramebuffer(GL_FRAMEBUFFER, _isWindow ? 0 : _frame.Name());
    return ReadPixels(_width, _height);
}

void Target::CopyTo(Texture& copy) {
    Picture();
    TargetRestorer restorer;
    glBindFramebuffer(GL_FRAMEBUFFER, _isWindow ? 0 : _frame.Name());
    copy.CopyTarget(_width, _height);
}

Surface ReadBack(const Texture& picture) {
    // Binds the previous target again after the temporary framebuffer was deleted, which had left
    // the default framebuffer bound.
    TargetRestorer restorer;
    unsigned frame = MakeFramebuffer();
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.Name(), 0);
    Surface surface = ReadPixels(picture.Width(), picture.Height());
    FreeFramebuffer(frame);
    return surface;
}

TargetRestorer::TargetRestorer() : _cuts(glIsEnabled(GL_SCISSOR_TEST)) {
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &_frame);
    glGetIntegerv(GL_VIEWPORT, _viewport);
}

TargetRestorer::~TargetRestorer() {
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(_frame));
    glViewport(_viewport[0], _viewport[1], _viewport[2], _viewport[3]);
    (_cuts ? glEnable : glDisable)(GL_SCISSOR_TEST);
}

}  // namespace Engine::Gpu
