#pragma once

#include <memory>
#include <vector>

#include "framework/core/numbers/RangeList.h"

namespace Entities::Utils {

// A function that designers configure, such as the price for a level.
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

// Calculates a·u² + b·u + c, where u is x + xShift.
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

// A continuous function of connected line segments, sorted by their FromValue. The first segment has no lower end, so its FromValue is ignored.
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

// Uses a different function for each range of x. The upper end belongs to its range, and the last range has no end.
class PiecewiseFunction : public AFunction {
public:
    struct FunctionEntry : ARangeListElement {
        static void Describe(Engine::TypeBuilder<FunctionEntry>& type);
        std::shared_ptr<AFunction> Function;
    };

    static void Describe(Engine::TypeBuilder<PiecewiseFunction>& type);
    float Evaluate(float x) const override;  // returns 0 if there is no function

private:
    std::vector<FunctionEntry> _functions;
};

}  // namespace Entities::Utils
