/*
 * Gathers the steps that constructors of ExecuteOnReboot register, and hands out a sorted copy of
 * them.
 */
#include "framework/core/game/Reboot.h"

#include <algorithm>

namespace Orvo::Core {

namespace {

std::vector<RebootStep>& AllSteps() {
    // Created on first use, because static objects in other source files may register steps before
    // this file's own statics are initialized.
    static std::vector<RebootStep> steps;
    return steps;
}

}  // namespace

void ExecuteOnReboot::Add(RebootStep step) { AllSteps().push_back(std::move(step)); }

std::vector<RebootStep> ExecuteOnReboot::Steps() {
    std::vector<RebootStep> steps = AllSteps();
    // Stable, so steps with the same order keep the order of their registration.
    std::stable_sort(steps.begin(), steps.end(), [](const RebootStep& a, const RebootStep& b) { return a.order < b.order; });
    return steps;
}

}  // namespace Orvo::Core
