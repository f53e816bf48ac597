/*
 * Provides conditions about the device: whether the game runs on Android or on iOS, and whether
 * the graphics quality is above the level 0. Each class only supplies a raw value through
 * GetValue, and the base class holds the activation rule that is applied to it.
 */
#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/core/platform/PlatformNames.h"
#include "framework/stats/conditions/ABoolCondition.h"

namespace Orvo::Conditions {

class IsAndroidCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsAndroidCondition>& type) {
        type.Name("Orvo.Conditions.PlatformCondition.IsAndroidCondition").Base<ABoolCondition>();
    }

protected:
    // Compares with the platform name that the engine reports, so the result is false on any other
    // platform.
    bool GetValue() const override { return Engine::Application::Platform == Utils::PlatformNames::Android; }
};

class IsIOSCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsIOSCondition>& type) {
        type.Name("Orvo.Conditions.PlatformCondition.IsIOSCondition").Base<ABoolCondition>();
    }

protected:
    bool GetValue() const override { return Engine::Application::Platform == Utils::PlatformNames::Ios; }
};

// Holds unless the player has chosen reduced graphics.
class FineGraphicsCondition : public ABoolCondition {
protected:
    // Level 0 gives false, and level 1 already gives true.
    bool GetValue() const override { return Engine::Application::QualityLevel > 0; }
};

static const Engine::Described<FineGraphicsCondition> described;

}  // namespace Orvo::Conditions
