#pragma once

#include "engine/math/Color.h"
#include "engine/objects/DataSheet.h"

namespace Orvo::DataStructures {

class IGradient1D {
public:
    virtual ~IGradient1D() = default;
    virtual Engine::Color Evaluate(float position) const = 0;
};

// A colour gradient along a line, for bars and texts. Keys are sorted by their position, from 0 to 1.
class GradientMultiKey1D : public IGradient1D {
public:
    struct GradientKey {
        Engine::Color color = Engine::Color::Clear;
        float position = 0;
        bool gradientEnabled = true;  // if false, the colour stays constant until the next key

        bool operator==(const GradientKey& other) const { return color == other.color && position == other.position; }
        static void Describe(Engine::TypeBuilder<GradientKey>& type);
    };
    static void Describe(Engine::TypeBuilder<GradientMultiKey1D>& type);

    GradientMultiKey1D() = default;  // creates a gradient from green to red
    static GradientMultiKey1D Create(int keyCount);

    void SetColor(int index, const Engine::Color& color) { SetColor(index, _keys.at(index).position, color); }
    void SetColor(int index, float position, const Engine::Color& color) { _keys.at(index) = {color, position, true}; }
    void SetPosition(int index, float position) { SetColor(index, position, _keys.at(index).color); }
    Engine::Color Evaluate(float position) const override;

private:
    std::vector<GradientKey> _keys{{{0, 1, 0, 1}, 0, true}, {{1, 0, 0, 1}, 1, true}};
};

class Gradient1DPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<Gradient1DPreset>& type);
    const GradientMultiKey1D& Gradient() const { return _gradient; }

private:
    GradientMultiKey1D _gradient;
};

}  // namespace Orvo::DataStructures
