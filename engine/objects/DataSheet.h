#pragma once

#include "engine/objects/Object.h"

namespace Engine {

// A designer's data asset. All its users share one object. It is loaded from content/ or created at run time.
class DataSheet : public Object {
public:
    template <class T>
    static T& Create(std::string name = "") {
        return static_cast<T&>(Adopt(std::make_unique<T>(), std::move(name)));
    }
    // Makes the engine the owner of a new sheet, and calls its OnCreate and OnEnable.
    static DataSheet& Adopt(std::unique_ptr<DataSheet> sheet, std::string name);
    // Returns all loaded sheets.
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
