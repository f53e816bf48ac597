#pragma once

#include <unordered_set>

#include "engine/callbacks/FunctionRef.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/numbers/ValueScalingType.h"
#include "framework/stats/modifiers/IModifierProvider.h"

namespace Orvo::Modifiers {

class IModifier;

// One contribution to one variable. Whoever sets another record with the same ID replaces it. Records never change, so
// variables share them.
struct IModifierRecord {
    // Without a provider it is that of IModifierProvider::Undefined().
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

// What every stat is, whatever its values: records that can be set and removed, and a signal for each new result.
class AModifiableVariable {
public:
    using RecordTest = std::function<bool(const IModifierRecord&)>;

    virtual ~AModifiableVariable();

    // Told of every recompute; end-of-frame listeners hear of all changes of a frame together.
    Core::SignalWithEOF<>& ValueChanged();

    virtual void Refresh() = 0;
    virtual void Clear() = 0;
    virtual std::string ValueToString() const = 0;
    // A modifier of another kind of value is ignored.
    virtual void SetModifier(const IModifier& modifier) = 0;
    void RemoveModifier(std::string_view id);
    void RemoveModifiersFrom(const Engine::Ref<IModifierProvider>& provider);
    void RemoveModifiers(const RecordTest& test);

    // Of whatever is set and removed in here, each variable works out and announces one new result in the end. Nobody hears of
    // what lies between, such as a stat without its bonuses while these are replaced.
    static void ChangeTogether(Engine::FunctionRef<void()> change);

protected:
    AModifiableVariable() = default;
    // Listeners belong to one variable alone. Those of one that is assigned to hear of it when it is next read.
    AModifiableVariable(const AModifiableVariable& other) : _records(other._records), _result(other._result) {}
    AModifiableVariable& operator=(const AModifiableVariable& other) {
        _records = other._records;
        if (_extras) _extras->ids.clear();
        _result = Result::NeverRead;
        return *this;
    }

    using Record = std::shared_ptr<const IModifierRecord>;
    // The records in the order in which they were added; each variable knows the kind of its own.
    const std::vector<Record>& Records() const { return _records; }
    void SetRecord(Record record);
    void AppendRecords(const AModifiableVariable& other);
    void DropRecords() { _records.clear(); }
    void Changed();
    const IModifierRecord* FindRecord(std::string_view id) const;
    // False when that was the end of the variable.
    bool Announce() const;

private:
    // What few stats need: somebody who listens, and, among many records, the hashes of all their IDs and maybe of others.
    struct Extras {
        Core::SignalWithEOF<> valueChanged;
        std::unordered_set<std::size_t> ids;
    };
    Extras& GetExtras();
    bool IsSurelyNew(const std::string& id);

    std::vector<Record> _records;
    std::unique_ptr<Extras> _extras;
    bool _isWaiting = false;  // to tell of what was changed together

protected:
    // What the kept result is worth. The first read recomputes once more. It stands beside that result, so that a read touches
    // one place in memory.
    enum class Result : std::uint8_t { NeverRead, Outdated, Current };
    mutable Result _result = Result::NeverRead;
};

// A stat: a base value, and what modifiers make of it. The result is kept, so reading it costs next to nothing.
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

    // The value with these modifiers added to those that are set; nothing changes.
    T GetValueWith(std::span<const IModifier* const> modifiers) const {
        std::vector<AModifiableVariable::Record> records;
        for (const IModifier* modifier : modifiers) {
            if (auto record = RecordOf(*modifier)) records.push_back(std::move(record));
        }
        records.insert(records.end(), Records().begin(), Records().end());
        return Combine(records);
    }
    // Takes the base value over and adds the records; they count from the next recompute or the first read on.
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

// multipliers × ((1 + percentages / 100 + fractions) × (base + flat additions))
// Designers write the base value alone: "damage": 12.5.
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

// The base value and all records, summed. Designers write the base value alone.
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

// True when all terms are, or when any is; the base value is one of them.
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
