#pragma once

#include "engine/objects/Object.h"

namespace Engine {

// A designer's data asset: shared by everyone who refers to it, loaded from content or made at run time.
class DataSheet : public Object {
public:
    template <class T>
    static T& Create(std::string name = "") {
        return static_cast<T&>(Adopt(std::make_unique<T>(), std::move(name)));
    }
    // Hands a new sheet to the engine, which runs its create and enable hooks.
    static DataSheet& Adopt(std::unique_ptr<DataSheet> sheet, std::string name);
    // Every sheet in memory, whether anything refers to it or not.
    static std::vector<DataSheet*> All();

protected:
    DataSheet() = default;

    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

private:
    friend class World;
};

}  // namespace Engine
