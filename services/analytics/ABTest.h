/*
 * Holds two separate views of A/B testing: the test that a build is configured for, and the tests
 * saved for a player. AbTestContextConfig is read-only data from a sheet. ABTestContextSO is saved
 * state that changes through SetAssignedAbTest, and its entries are compared by value to keep the
 * history free of duplicates.
 */
#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::Analytics::ABTesting {

// The numbers are one higher than those in the names, so V3 is 4. Convert through the enum and not
// through the digit in the name.
enum class ABTestVariant { NotInTesting = 0, Base = 1, V1 = 2, V2 = 3, V3 = 4, V4 = 5, V5 = 6, V6 = 7, V7 = 8, V8 = 9, V9 = 10, V10 = 11 };
enum class TargetUsers { undefined = 0, all_users = 1, new_users = 2, current_users = 3, custom = 4 };

// The A/B test and the variant that this build belongs to.
class AbTestContextConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AbTestContextConfig>& type);

    const std::string& TestName() const { return _testName; }
    ABTestVariant VariantId() const { return _variantId; }
    const std::string& VariantDesc() const { return _variantDesc; }
    // The type is qualified because inside this class the plain name TargetUsers means this method
    // and hides the enum.
    Analytics::ABTesting::TargetUsers TargetUsers() const { return _targetUsers; }
    const std::string& ActivationEvent() const { return _activationEvent; }
    const std::string& OtherSegmentation() const { return _otherSegmentation; }
    bool IsInTesting() const { return _variantId != ABTestVariant::NotInTesting; }
    std::string ToString() const;

private:
    std::string _testName;
    ABTestVariant _variantId = ABTestVariant::NotInTesting;
    std::string _variantDesc;
    Analytics::ABTesting::TargetUsers _targetUsers = Analytics::ABTesting::TargetUsers::undefined;
    std::string _activationEvent;
    std::string _otherSegmentation;
};

struct ABTestConfigSaveEntry {
    static void Describe(Engine::TypeBuilder<ABTestConfigSaveEntry>& type);
    // Compares both the ID and the variant, so the same test with another variant is a different
    // entry in the history.
    bool operator==(const ABTestConfigSaveEntry&) const = default;

    std::string TestId;
    ABTestVariant TestVariant = ABTestVariant::NotInTesting;
};

// Stores the A/B tests that the player has been assigned to: the current one and the past ones.
class ABTestContextSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<ABTestContextSO>& type);

    // The reference shows the live member, so its content changes with the next SetAssignedAbTest.
    // Copy the value to keep the earlier assignment.
    const std::optional<ABTestConfigSaveEntry>& CurrentlyAssignedTest() const { return _currentlyAssignedTest; }
    const std::vector<ABTestConfigSaveEntry>& PastAssignedTests() const { return _pastAssignedTests; }
    void SetAssignedAbTest(std::optional<ABTestConfigSaveEntry> entry);

private:
    std::vector<ABTestConfigSaveEntry> _pastAssignedTests;
    // Empty while no test is assigned, which differs from an entry whose variant is NotInTesting.
    std::optional<ABTestConfigSaveEntry> _currentlyAssignedTest;
};

class AbTestContextVariable : public Saving::APersistentVariableDirty<ABTestContextSO> {};

}  // namespace Orvo::Analytics::ABTesting
