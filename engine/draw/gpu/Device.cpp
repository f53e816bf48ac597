/*
 * Provides the OpenGL context, either its own without a window or one that the host has made
 * current, and ties each resource to the context it was created in. Open and Adopt start a new
 * generation through Begin, and Close ends it. A resource remembers its generation, so all old
 * ones stop being alive at once, without a list of them.
 */
#include "engine/draw/gpu/Device.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "engine/draw/gpu/DrawState.h"

namespace Engine::Gpu {

namespace {

std::uint32_t generation = 0;
bool isOpen = false;

// A graphics context without a window.
struct Surfaceless {
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext context = EGL_NO_CONTEXT;

    void Open() {
        display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        // A surface type of 0 also accepts configurations that can't draw to windows, which the
        // default would exclude.
        constexpr EGLint Wanted[] = {EGL_SURFACE_TYPE, 0, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
        constexpr EGLint Version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
        EGLConfig config{};
        EGLint count = 0;
        bool fits = display && eglInitialize(display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_ES_API) &&
                    eglChooseConfig(display, Wanted, &config, 1, &count) && count > 0;
        if (fits) context = eglCreateContext(display, config, EGL_NO_CONTEXT, Version);
        if (context && eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) return;
        // Read before Close, whose own EGL calls would replace the error.
        auto error = static_cast<unsigned>(eglGetError());
        Close();
        throw std::runtime_error(fmt::format("The game can't draw without OpenGL ES 3.0 (error {:#x})", error));
    }
    void Close() {
        if (context) {
            eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
            eglDestroyContext(display, context);
        }
        // The display isn't closed, because some drivers leak memory when they are unloaded.
        context = EGL_NO_CONTEXT;
    }
    // Calls Device::Close instead of its own, so that the generation changes too and resources
    // destroyed later don't call OpenGL without a context.
    ~Surfaceless() { Device::Close(); }
};
Surfaceless surfaceless;

void Begin() {
    isOpen = true;
    ++generation;
    DrawState::Forget();
}

}  // namespace

void Device::Open() {
    if (isOpen) return;
    surfaceless.Open();
    Begin();
}

bool Device::IsOpen() { return isOpen; }

void Device::Adopt() {
    // Closing this context must not deactivate the current context of the host.
    EGLDisplay display = eglGetCurrentDisplay();
    EGLContext context = eglGetCurrentContext();
    EGLSurface draw = eglGetCurrentSurface(EGL_DRAW), read = eglGetCurrentSurface(EGL_READ);
    bool hadOwnContext = surfaceless.context;
    Close();
    // Close leaves no context current if it destroyed its own. Otherwise the host's context was
    // not touched.
    if (hadOwnContext && context) eglMakeCurrent(display, draw, read, context);
    Begin();
}

void Device::Close() {
    // Counts here as well as in Begin, so resources are dead between two contexts: the first has
    // generation 1, closing it gives 2, and the next gets 3.
    if (isOpen) ++generation;
    isOpen = false;
    surfaceless.Close();
}

std::uint32_t Device::Generation() { return generation; }

Resource& Resource::operator=(Resource&& other) noexcept {
    if (this == &other) return *this;
    Release();
    // The other object is left with the name 0, so its destructor doesn't delete what now belongs
    // to this one.
    _name = std::exchange(other._name, 0);
    _generation = other._generation;
    _free = other._free;
    return *this;
}

void Resource::Own(unsigned name, Free free) {
    Release();
    _name = name;
    _generation = Device::Generation();
    _free = free;
}

void Resource::Release() {
    // After a change of context, the same name may belong to a different object, so it must not be
    // deleted.
    if (IsAlive()) _free(_name);
    _name = 0;
}

}  // namespace Engine::Gpu
