/*
 * Declares the conditions for the platform and the graphics quality, so that other code can use
 * them as types. They override only GetValue and leave the activation rule to ABoolCondition.
 */
#pragma once

#include "framework/stats/conditions/ABoolCondition.h"

namespace Orvo::Conditions {

class IsAndroidCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsAndroidCondition>& type);

protected:
    bool GetValue() const override;
};

class IsIOSCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsIOSCondition>& type);

protected:
    bool GetValue() const override;
};

// Holds unless the player has chosen reduced graphics.
class FineGraphicsCondition : public ABoolCondition {
protected:
    bool GetValue() const override;
};

}  // namespace Orvo::Conditions
