#pragma once

#include "engine/types/TypeFwd.h"

namespace Orvo::CustomUI {

// Changes a progress before a display shows it.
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

// Empty when it is full.
class MirroredProgressTransform : public AProgressTransform {
public:
    float ApplyTransform(float progress) const override { return 1 - progress; }
};

// Full halfway, and empty again in the end.
class HalvedMirroredProgressTransform : public AProgressTransform {
public:
    float ApplyTransform(float progress) const override;
};

}  // namespace Orvo::CustomUI
