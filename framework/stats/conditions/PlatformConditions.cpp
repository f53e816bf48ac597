#include "framework/stats/conditions/PlatformConditions.h"

#include "engine/Application.h"
#include "engine/types/Type.h"
#include "framework/core/platform/PlatformNames.h"

namespace Orvo::Conditions {

bool IsAndroidCondition::GetValue() const { return Engine::Application::Platform == Utils::PlatformNames::Android; }
bool IsIOSCondition::GetValue() const { return Engine::Application::Platform == Utils::PlatformNames::Ios; }

void IsAndroidCondition::Describe(Engine::TypeBuilder<IsAndroidCondition>& type) {
    type.Name("Orvo.Conditions.PlatformCondition.IsAndroidCondition").Base<ABoolCondition>();
}

void IsIOSCondition::Describe(Engine::TypeBuilder<IsIOSCondition>& type) {
    type.Name("Orvo.Conditions.PlatformCondition.IsIOSCondition").Base<ABoolCondition>();
}

bool FineGraphicsCondition::GetValue() const { return Engine::Application::QualityLevel > 0; }
static const Engine::Described<FineGraphicsCondition> described;

}  // namespace Orvo::Conditions
