#pragma once

namespace Orvo::Utils {

// A random number generator. Functions that take a pointer to one use the global generator if it is null (see RandomHelper).
class IRandom {
public:
    virtual ~IRandom() = default;

    virtual float Next() = 0;  // returns a number from 0 to 1
    virtual bool NextBool() = 0;
    virtual int NextInt() = 0;                  // returns 0 or a positive number
    virtual int NextInt(int max) = 0;           // 0 <= result < max
    virtual int NextInt(int min, int max) = 0;  // min <= result < max
    float NextFloat() { return Next(); }
    virtual float NextFloat(float max) = 0;
    virtual float NextFloat(float min, float max) = 0;
};

}  // namespace Orvo::Utils
