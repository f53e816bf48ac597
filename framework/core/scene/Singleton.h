#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/game/Reboot.h"

namespace Orvo::Utils {

// The part of Singleton that doesn't depend on T.
class ASingleton : public Engine::Component {
protected:
    void ReplaceAndKeepAcrossScenes(ASingleton* previous);
    static void ReportDestroyed(const std::type_info& type);
    static Engine::StageObject& CreateHost(const std::type_info& type);
};

// A component with a single instance. GetInstance creates it when it is first needed, and it exists across scenes:
//
//     class Cursor : public Singleton<Cursor> { ... };
//
// After it was destroyed, it isn't created again before the next boot, so that nothing is created while the game quits.
template <class T>
class Singleton : public ASingleton {
public:
    static T* Instance() { return _instance.Get(); }  // returns null if there is no instance
    static T* GetInstance() {
        if (_instance) return _instance.Get();
        if (!_instance.WasSet()) return &CreateHost(typeid(T)).template AddComponent<T>();
        ReportDestroyed(typeid(T));
        return nullptr;
    }

    // Destroys the instance. The next call of GetInstance creates a new one.
    void DestroyTemporarily() {
        Engine::DestroyNow(this);
        if (_instance.Id() == Id()) _instance = nullptr;
    }

protected:
    virtual void Initialize() {}
    void OnCreate() override {
        static_cast<void>(_forgetOnReboot);
        ReplaceAndKeepAcrossScenes(_instance.Get());
        _instance = static_cast<T*>(this);
        Initialize();
    }

private:
    static inline Engine::Ref<T> _instance;
    static inline const Core::ClearOnReboot _forgetOnReboot{_instance};
};

}  // namespace Orvo::Utils
