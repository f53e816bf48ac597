#pragma once

#include <unordered_set>

#include "engine/Fwd.h"
#include "engine/callbacks/FunctionRef.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/numbers/ValueScalingType.h"
#include "framework/stats/modifiers/IModifierProvider.h"

namespace Orvo::Modifiers {

class IModifier;

// A modification of a single variable. Setting a record replaces the record with the same ID. Records are immutable, so that several variables can
// share them.
struct IModifierRecord {
    // If provider is null, the record belongs to IModifierProvider::Undefined().
    IModifierRecord(std::string id, const Engine::Ref<IModifierProvider>& provider);
    std::string ID;
    Engine::Ref<IModifierProvider> Provider;
};

template <class T>
struct ModifierRecord : IModifierRecord {
    ModifierRecord(std::string id, T value, const Engine::Ref<IModifierProvider>& provider)
        : IModifierRecord(std::move(id), provider), Value(value) {}
    T Value;
};

struct FloatModifierRecord : ModifierRecord<float> {
    FloatModifierRecord(std::string id, float value, ValueScalingType type, const Engine::Ref<IModifierProvider>& provider)
        : ModifierRecord(std::move(id), value, provider), ModifierType(type) {}
    ValueScalingType ModifierType;
};

// The base of all stats, regardless of their value type. Manages the records, and notifies listeners of each new result.
class AModifiableVariable {
public:
    using RecordTest = std::function<bool(const IModifierRecord&)>;

    virtual ~AModifiableVariable();

    // Dispatched after each recalculation. End-of-frame listeners are notified once for all changes of a frame.
    Core::SignalWithEOF<>& ValueChanged();

    virtual void Refresh() = 0;
    virtual void Clear() = 0;
    virtual std::string ValueToString() const = 0;
    // Adds a modifier, or replaces the one with the same ID. Does nothing if the modifier has a different value type.
    virtual void SetModifier(const IModifier& modifier) = 0;
    void RemoveModifier(std::string_view id);
    void RemoveModifiersFrom(const Engine::Ref<IModifierProvider>& provider);
    void RemoveModifiers(const RecordTest& test);

    // Calls `change`, and delays all recalculations until it returns. Then each changed variable calculates and announces one result. So listeners
    // don't see intermediate values, such as a stat without its bonuses while these are replaced.
    static void ChangeTogether(Engine::FunctionRef<void()> change);

protected:
    AModifiableVariable() = default;
    // Listeners aren't copied. After an assignment, the listeners of the target are notified when the target is read for the first time.
    AModifiableVariable(const AModifiableVariable& other) : _records(other._records), _result(other._result) {}
    AModifiableVariable& operator=(const AModifiableVariable& other) {
        _records = other._records;
        if (_extras) _extras->ids.clear();
        _result = Result::NeverRead;
        return *this;
    }

    using Record = std::shared_ptr<const IModifierRecord>;
    // The records in the order in which they were added. Each subclass knows the type of its own records.
    const std::vector<Record>& Records() const { return _records; }
    void SetRecord(Record record);
    void AppendRecords(const AModifiableVariable& other);
    void DropRecords() { _records.clear(); }
    void Changed();
    const IModifierRecord* FindRecord(std::string_view id) const;
    // Notifies the listeners of a new result. Returns false if a listener has destroyed the variable.
    bool Announce() const;

private:
    // Data that only few stats need: listeners, and for long lists a set with the hashes of all IDs. The set can also contain hashes of removed
    // records.
    struct Extras {
        Core::SignalWithEOF<> valueChanged;
        std::unordered_set<std::size_t> ids;
    };
    Extras& GetExtras();
    bool IsSurelyNew(const std::string& id);

    std::vector<Record> _records;
    std::unique_ptr<Extras> _extras;
    bool _isWaiting = false;  // true while ChangeTogether still has to announce the change

protected:
    // The state of the cached result. The first read recalculates the result and notifies the listeners. The state is stored next to the result, so
    // that a read accesses only one place in memory.
    enum class Result : std::uint8_t { NeverRead, Outdated, Current };
    mutable Result _result = Result::NeverRead;
};

// A stat: a base value that modifiers can change. The result is cached, so that reading it is fast.
template <class T, class TRecord>
class ModifiableVariable : public AModifiableVariable {
public:
    using Value = T;
    using Record = TRecord;

    const T& BaseValue() const { return _baseValue; }
    void SetBaseValue(T value) {
        _baseValue = value;
        Changed();
    }
    T CurrentValue() const { return _result == Result::Current ? _currentValue : NewValue(); }
    operator T() const { return CurrentValue(); }

    void Refresh() override {
        _currentValue = Combine(Records());
        if (_result == Result::Outdated) _result = Result::Current;
        Announce();
    }
    void Clear() override {
        DropRecords();
        Changed();
    }
    using AModifiableVariable::SetModifier;
    void SetModifier(const IModifier& modifier) override {
        if (std::shared_ptr<const TRecord> record = RecordOf(modifier)) SetModifier(std::move(record));
    }
    void SetModifier(std::shared_ptr<const TRecord> record) { SetRecord(std::move(record)); }
    const TRecord* TryGetModifierRecord(std::string_view id) const { return static_cast<const TRecord*>(FindRecord(id)); }

    // Returns the value as if these modifiers were added. The variable itself doesn't change.
    T GetValueWith(std::span<const IModifier* const> modifiers) const {
        std::vector<AModifiableVariable::Record> records;
        for (const IModifier* modifier : modifiers) {
            if (auto record = RecordOf(*modifier)) records.push_back(std::move(record));
        }
        records.insert(records.end(), Records().begin(), Records().end());
        return Combine(records);
    }
    // Copies the base value of `other` and adds its records. They take effect with the next recalculation or the first read.
    void CopyValues(const ModifiableVariable& other) {
        _baseValue = other._baseValue;
        AppendRecords(other);
    }
    std::string ToString() const { return fmt::format("Base: {}, Current: {}", _baseValue, ValueToString()); }

protected:
    explicit ModifiableVariable(T baseValue) : _baseValue(baseValue) {}

    virtual T Combine(std::span<const AModifiableVariable::Record> records) const = 0;
    virtual std::shared_ptr<const TRecord> RecordOf(const IModifier& modifier) const = 0;
    static const TRecord& As(const AModifiableVariable::Record& record) { return static_cast<const TRecord&>(*record); }

    T _baseValue;

private:
    [[gnu::noinline]] T NewValue() const {
        bool isFirst = std::exchange(_result, Result::Current) == Result::NeverRead;
        T value = _currentValue = Combine(Records());
        return isFirst && !Announce() ? value : _currentValue;
    }

    mutable T _currentValue{};
};

// Calculates: multipliers × ((1 + percentages / 100 + fractions) × (base + flat additions)).
// In content, only the base value is written: "damage": 12.5.
class FloatModifiableVariable : public ModifiableVariable<float, FloatModifierRecord> {
public:
    FloatModifiableVariable(float baseValue = 0) : ModifiableVariable(baseValue) {}
    static void Describe(Engine::TypeBuilder<FloatModifiableVariable>& type);

    using ModifiableVariable::SetModifier;
    void SetModifier(std::string id, float value, ValueScalingType type, Engine::Ref<IModifierProvider> provider = {});

    float GetMultiplier() const;
    float GetAddedFractionMultiplier() const;
    float GetAddedPercentage() const { return GetAddedFractionMultiplier() * 100; }
    float GetFlatValue() const;
    std::string ValueToString() const override;

private:
    float Combine(std::span<const AModifiableVariable::Record> records) const override;
    std::shared_ptr<const FloatModifierRecord> RecordOf(const IModifier& modifier) const override;
};

// The sum of the base value and all records. In content, only the base value is written.
class IntModifiableVariable : public ModifiableVariable<int, ModifierRecord<int>> {
public:
    IntModifiableVariable(int baseValue = 0) : ModifiableVariable(baseValue) {}
    static void Describe(Engine::TypeBuilder<IntModifiableVariable>& type);

    using ModifiableVariable::SetModifier;
    void SetModifier(std::string id, int value, Engine::Ref<IModifierProvider> provider = {});
    std::string ValueToString() const override;

private:
    int Combine(std::span<const AModifiableVariable::Record> records) const override;
    std::shared_ptr<const ModifierRecord<int>> RecordOf(const IModifier& modifier) const override;
};

enum class BoolEvaluationType { All = 0, Any = 1 };

// A bool that modifiers can change. If the evaluation type is All, the result is true if the base value and all records are true. If it is Any, the
// result is true if at least one of them is true.
class BoolModifiableVariable : public ModifiableVariable<bool, ModifierRecord<bool>> {
public:
    BoolModifiableVariable(bool baseValue = false, BoolEvaluationType evaluation = BoolEvaluationType::Any)
        : ModifiableVariable(baseValue), _evaluation(evaluation) {}
    static void Describe(Engine::TypeBuilder<BoolModifiableVariable>& type);

    using ModifiableVariable::SetModifier;
    void SetModifier(std::string id, bool value, Engine::Ref<IModifierProvider> provider = {});
    std::string ValueToString() const override;

private:
    bool Combine(std::span<const AModifiableVariable::Record> records) const override;
    std::shared_ptr<const ModifierRecord<bool>> RecordOf(const IModifier& modifier) const override;

    BoolEvaluationType _evaluation;
};

}  // namespace Orvo::Modifiers
