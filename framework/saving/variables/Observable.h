#pragma once

#include "engine/callbacks/Listeners.h"
#include "engine/objects/Component.h"

namespace Orvo::DataStructures {

// A value that notifies its listeners when it changes, and when it is disposed. It is a plain object; AVariable is the equivalent as a data sheet.
template <class T>
class AObservable : public Engine::Tracked {
public:
    using ValueType = T;
    using ValueChanged = Engine::Action<T, T>;  // the new and the previous value

    ~AObservable() override = default;

    Engine::Listeners<ValueChanged> OnChange;
    Engine::Listeners<Engine::Action<AObservable&>> OnDisposed;

    T Value() const { return Get(); }
    operator T() const { return Get(); }
    void SetValue(T value) {
        T previous = Get();
        if (Set(value)) OnChange.Call(value, previous);
    }
    void ForceNotify() {
        T value = Get();
        OnChange.Call(value, value);
    }

    // Notifies the listeners that the value is disposed, and removes them. The object can still be used afterwards, but an ObservableProperty needs
    // new accessors first.
    virtual void Dispose() {
        Engine::ObjectId self = this->Id();
        OnDisposed.Call(*this);
        if (self.HasEnded()) return;
        OnDisposed.Clear();
        OnChange.Clear();
        _isDisposed = true;
        Set(T());
    }
    bool IsDisposed() const { return _isDisposed; }

protected:
    virtual T Get() const = 0;
    virtual bool Set(const T& value) = 0;  // returns true if the value has changed

private:
    bool _isDisposed = false;
};

// An observable that stores its value.
template <class T>
class Observable : public AObservable<T> {
public:
    static void Describe(auto& type) { type.Saved("V", &Observable::_value); }

    Observable() = default;
    explicit Observable(T value) : _value(std::move(value)) {}
    explicit Observable(typename AObservable<T>::ValueChanged onChange) { this->OnChange.Add(std::move(onChange)); }
    Observable(T value, typename AObservable<T>::ValueChanged onChange) : Observable(std::move(onChange)) { _value = std::move(value); }

protected:
    T Get() const override { return _value; }
    bool Set(const T& value) override {
        bool isSame = value == _value || (value != value && _value != _value);  // NaN equals NaN here
        if (!isSame) _value = value;
        return !isSame;
    }

private:
    T _value{};
};

// An observable whose value is stored elsewhere. Each call of SetValue counts as a change.
template <class T>
class ObservableProperty : public AObservable<T> {
public:
    using Getter = std::function<T()>;
    using Setter = std::function<void(T)>;

    ObservableProperty(Getter getter, Setter setter) { MapAccessors(std::move(getter), std::move(setter)); }
    void MapAccessors(Getter getter, Setter setter) {
        _getter = std::move(getter);
        _setter = std::move(setter);
    }

    // Get or set the value without notifying listeners. If the getter or setter is missing, return nullopt or false. All other functions throw in
    // that case.
    std::optional<T> TryGetValue() const { return _getter ? std::optional(_getter()) : std::nullopt; }
    bool TrySetValue(T value) {
        if (_setter) _setter(std::move(value));
        return _setter != nullptr;
    }

    void Dispose() override {
        if (!_setter) _setter = [](T) {};
        Engine::ObjectId self = this->Id();
        AObservable<T>::Dispose();
        if (!self.HasEnded()) MapAccessors(nullptr, nullptr);
    }

protected:
    T Get() const override { return _getter(); }
    bool Set(const T& value) override {
        _setter(value);
        return true;
    }

private:
    Getter _getter;
    Setter _setter;
};

// Listens to one observable at a time. Base is Engine::Tracked or Engine::Component.
template <class T, class Base>
class ObserverOf : public Base {
public:
    ~ObserverOf() override = default;

    // Stops listening to the previous observable, and starts listening to the new one unless it is null.
    void Observe(AObservable<T>* observable) {
        StopObserving();
        if (!observable) return;
        observable->OnChange.Add({this, &ObserverOf::OnValueChanged});
        observable->OnDisposed.Add({this, &ObserverOf::OnObservableDisposed});
        _observable = observable;
    }
    void StopObserving() {
        if (_observable) {
            _observable->OnChange.Remove({this, &ObserverOf::OnValueChanged});
            _observable->OnDisposed.Remove({this, &ObserverOf::OnObservableDisposed});
        }
        _observable = nullptr;
    }

    std::optional<T> TryGetObservedValue() const { return _observable ? std::optional(_observable->Value()) : std::nullopt; }
    bool TrySetObservedValue(T value) {
        if (!_observable) return false;
        _observable->SetValue(std::move(value));
        return true;
    }

    virtual void OnValueChanged(Engine::Passed<T> newValue, Engine::Passed<T> oldValue) = 0;

private:
    void OnObservableDisposed(AObservable<T>&) { StopObserving(); }

    Engine::Ref<AObservable<T>> _observable;
};
template <class T>
using Observer = ObserverOf<T, Engine::Tracked>;
template <class T>
using ObserverBehaviour = ObserverOf<T, Engine::Component>;

class BoolObserver : public Observer<bool> {
public:
    void OnValueChanged(bool, bool) override {}
};

// Adds arithmetic operators that notify the listeners: coins += 5. Integers wrap around on overflow, and become 0 if they are divided by 0.
template <class Base>
class ObservableNumber : public Base {
public:
    using Base::Base;
    using Number = typename Base::ValueType;

    ObservableNumber& operator+=(Number by) { return Become(this->Value() + by); }
    ObservableNumber& operator-=(Number by) { return Become(this->Value() - by); }
    ObservableNumber& operator*=(Number by) { return Become(this->Value() * by); }
    ObservableNumber& operator/=(Number by) {
        if constexpr (std::is_integral_v<Number>) return Become(by == 0 ? 0 : by == -1 ? -this->Value() : this->Value() / by);
        else return Become(this->Value() / by);
    }
    ObservableNumber& operator++() { return *this += 1; }
    ObservableNumber& operator--() { return *this -= 1; }

private:
    ObservableNumber& Become(Number value) {
        this->SetValue(value);
        return *this;
    }
};

class OBool : public Observable<bool> {
public:
    static void Describe(Engine::TypeBuilder<OBool>& type);
    using Observable::Observable;
};
class OFloat : public ObservableNumber<Observable<float>> {
public:
    static void Describe(Engine::TypeBuilder<OFloat>& type);
    using ObservableNumber::ObservableNumber;
};
class ODouble : public ObservableNumber<Observable<double>> {
public:
    static void Describe(Engine::TypeBuilder<ODouble>& type);
    using ObservableNumber::ObservableNumber;
};
using OInt = ObservableNumber<Observable<int>>;
using OLong = ObservableNumber<Observable<std::int64_t>>;

using OPBool = ObservableProperty<bool>;
using OPInt = ObservableNumber<ObservableProperty<int>>;
using OPLong = ObservableNumber<ObservableProperty<std::int64_t>>;
using OPFloat = ObservableNumber<ObservableProperty<float>>;
using OPDouble = ObservableNumber<ObservableProperty<double>>;

}  // namespace Orvo::DataStructures
