#pragma once

#include <memory>
#include <vector>

#include "framework/core/numbers/RangeList.h"

namespace Entities::Utils {

// A number that designers make depend on another: a price on a level, an amount on a tier.
class AFunction {
public:
    virtual ~AFunction() = default;
    virtual float Evaluate(float x) const = 0;
};

class LinearFunction : public AFunction {
public:
    static void Describe(Engine::TypeBuilder<LinearFunction>& type);
    float Evaluate(float x) const override { return _increment * x + _yShift; }

private:
    float _increment = 0, _yShift = 0;
};

// a·u² + b·u + c, where u is the shifted x.
class QuadraticFunction : public AFunction {
public:
    static void Describe(Engine::TypeBuilder<QuadraticFunction>& type);
    float Evaluate(float x) const override;

private:
    float _a = 1, _b = 0, _c = 0, _xShift = 0;
};

class PowerFunction : public AFunction {
public:
    static void Describe(Engine::TypeBuilder<PowerFunction>& type);
    float Evaluate(float x) const override;

private:
    float _power = 0, _multiplier = 0, _shift = 0;
};

// A line that changes its slope on the way. It starts with the first one, which also holds below zero; the others hold from
// their value on, in the order of the list.
class PiecewiseContinuousLinearFunction : public AFunction {
public:
    struct SegmentEntry {
        static void Describe(Engine::TypeBuilder<SegmentEntry>& type);
        float FromValue = 1, Increment = 0;
    };

    static void Describe(Engine::TypeBuilder<PiecewiseContinuousLinearFunction>& type);
    float Evaluate(float x) const override;

private:
    std::vector<SegmentEntry> _segments;
    float _yShift = 0;
};

// Another function for each range of x. The upper end belongs to a range, and the last one goes on beyond its own.
class PiecewiseFunction : public AFunction {
public:
    struct FunctionEntry : ARangeListElement {
        static void Describe(Engine::TypeBuilder<FunctionEntry>& type);
        std::shared_ptr<AFunction> Function;
    };

    static void Describe(Engine::TypeBuilder<PiecewiseFunction>& type);
    float Evaluate(float x) const override;  // 0 where there is no function

private:
    std::vector<FunctionEntry> _functions;
};

}  // namespace Entities::Utils
