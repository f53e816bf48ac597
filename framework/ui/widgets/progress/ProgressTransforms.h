#pragma once

#include "engine/Fwd.h"

namespace Orvo::CustomUI {

// Changes a progress value before it is displayed.
class AProgressTransform {
public:
    virtual ~AProgressTransform() = default;
    virtual float ApplyTransform(float progress) const = 0;
};

class ClampProgressTransform : public AProgressTransform {
public:
    static void Describe(Engine::TypeBuilder<ClampProgressTransform>& type);
    float ApplyTransform(float progress) const override;

    float MinValue = 0;
    float MaxValue = 1;
};

// Inverts the progress, so that the display is empty at 1.
class MirroredProgressTransform : public AProgressTransform {
public:
    float ApplyTransform(float progress) const override { return 1 - progress; }
};

// Shows a full display for a progress of 0.5, and an empty one for 0 and 1.
class HalvedMirroredProgressTransform : public AProgressTransform {
public:
    float ApplyTransform(float progress) const override;
};

}  // namespace Orvo::CustomUI
