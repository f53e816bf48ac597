#pragma once

namespace Orvo::Utils {

// Where random numbers come from. An operation that takes a pointer to one draws from the global generator when there is
// none (see RandomHelper).
class IRandom {
public:
    virtual ~IRandom() = default;

    virtual float Next() = 0;  // from 0 to 1
    virtual bool NextBool() = 0;
    virtual int NextInt() = 0;                  // not negative
    virtual int NextInt(int max) = 0;           // from 0 and below max
    virtual int NextInt(int min, int max) = 0;  // from min and below max
    float NextFloat() { return Next(); }
    virtual float NextFloat(float max) = 0;
    virtual float NextFloat(float min, float max) = 0;
};

}  // namespace Orvo::Utils
