#pragma once

#include "engine/json/JsonWriter.h"

namespace Orvo::Utils {

// Writes whole numbers without a fraction: 3 instead of 3.0.
class DoubleFormatConverter : public Engine::ValueConverter<double> {
public:
    bool CanRead() override { return false; }
    void Read(const Engine::JsonReader&, double&) override {}
    void Write(Engine::JsonWriter& writer, const double& value) override {
        constexpr double highestExact = 9007199254740992;  // 2^53; a double stores all whole numbers up to this one exactly
        bool isWhole = std::abs(value) <= highestExact && std::trunc(value) == value;
        isWhole ? writer.Integer(static_cast<std::int64_t>(value)) : writer.Number(value);
    }
};

}  // namespace Orvo::Utils
