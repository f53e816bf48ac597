#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/game/Reboot.h"

namespace Orvo::Utils {

// What all singletons do, whatever they are.
class ASingleton : public Engine::Component {
protected:
    void ReplaceAndStay(ASingleton* previous);
    static void ReportGone(const std::type_info& type);
    static Engine::StageObject& CreateHost(const std::type_info& type);
};

// A component of which there is one, made when it is first asked for and kept from scene to scene:
//
//     class Cursor : public Singleton<Cursor> { ... };
//
// Once it was destroyed nobody brings it back before the next boot, so that nothing comes to life while the game ends.
template <class T>
class Singleton : public ASingleton {
public:
    static T* Instance() { return _instance.Get(); }  // makes none
    static T* GetInstance() {
        if (_instance) return _instance.Get();
        if (!_instance.WasSet()) return &CreateHost(typeid(T)).template AddComponent<T>();
        ReportGone(typeid(T));
        return nullptr;
    }

    // The next one who asks gets a new instance.
    void DestroyTemporarily() {
        Engine::DestroyNow(this);
        if (_instance.Id() == Id()) _instance = nullptr;
    }

protected:
    virtual void Initialize() {}
    void OnCreate() override {
        static_cast<void>(_forgetOnReboot);
        ReplaceAndStay(_instance.Get());
        _instance = static_cast<T*>(this);
        Initialize();
    }

private:
    static inline Engine::Ref<T> _instance;
    static inline const Core::ClearOnReboot _forgetOnReboot{_instance};
};

}  // namespace Orvo::Utils
