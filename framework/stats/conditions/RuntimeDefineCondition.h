#pragma once

#include "framework/core/loader/RuntimeDefines.h"
#include "framework/saving/GlobalData.h"
#include "framework/stats/conditions/ACompoundCondition.h"

namespace Orvo::Utils {

// The build switches of this version, such as REMOVE_IAPS, and further switches that designers define. Data and code can check at runtime whether a
// switch is set.
class GlobalRuntimeDefines : public Data::AGlobalDataObject<GlobalRuntimeDefines>, public IRuntimeDefines {
public:
    const std::vector<std::string>& CurrentDefines() const override { return _currentDefines; }
    static void Describe(Engine::TypeBuilder<GlobalRuntimeDefines>& type);
    static bool Contains(std::string_view define);

private:
    std::vector<std::string> _currentDefines;
};

class RuntimeDefineCondition : public Conditions::ACompoundCondition<std::string> {
public:
    static void Describe(Engine::TypeBuilder<RuntimeDefineCondition>& type);

protected:
    std::span<const std::string> EvaluationCollection() const override { return _defines; }
    bool EvaluationMethod(const std::string& define) const override { return GlobalRuntimeDefines::Contains(define); }

private:
    std::vector<std::string> _defines;
};

}  // namespace Orvo::Utils
