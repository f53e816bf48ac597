/*
 * Translates blend, depth and cull settings into OpenGL calls. Apply compares them with the
 * settings it sent last and sends just the groups that differ, while Forget drops that memory, so
 * that the next Apply sends all three.
 */
#include "engine/draw/gpu/DrawState.h"

#include <GLES3/gl3.h>

namespace Engine::Gpu {

namespace {

std::optional<DrawState> applied;

void Switch(GLenum capability, bool on) { (on ? glEnable : glDisable)(capability); }

void ApplyBlend(Blend blend) {
    Switch(GL_BLEND, blend != Blend::None);
    if (blend == Blend::Over) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // Adding light doesn't change the opacity of the target.
    if (blend == Blend::Add) glBlendFuncSeparate(GL_ONE, GL_ONE, GL_ZERO, GL_ONE);
    // A premultiplied colour of 0.25 with an opacity of 0.5 turns a target of 0.8 into 0.25 * 0.8
    // + 0.8 * 0.5 = 0.6.
    if (blend == Blend::Multiply) glBlendFuncSeparate(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
}

void ApplyDepth(Depth depth) {
    Switch(GL_DEPTH_TEST, depth != Depth::Ignore);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(depth == Depth::TestAndWrite);
}

void ApplyCull(Cull cull) {
    Switch(GL_CULL_FACE, cull != Cull::Nothing);
    glFrontFace(GL_CW);
    glCullFace(cull == Cull::Front ? GL_FRONT : GL_BACK);
}

}  // namespace

void DrawState::Apply() const {
    if (!applied || applied->blend != blend) ApplyBlend(blend);
    if (!applied || applied->depth != depth) ApplyDepth(depth);
    if (!applied || applied->cull != cull) ApplyCull(cull);
    applied = *this;
}

void DrawState::Forget() { applied.reset(); }

}  // namespace Engine::Gpu
