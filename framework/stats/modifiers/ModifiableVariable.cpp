/*
 * Stores the records of a stat, combines them with the base value and tells listeners about the
 * result. Methods that set or remove records end in Changed, which either calls Refresh at once
 * or, during ChangeTogether, queues the variable in `waiting`. Refresh runs the Combine of the
 * subclass and then Announce, whose listeners may change other variables or even destroy this one.
 * The queue and its flag are shared by all variables and have no lock, so changes belong on one
 * thread.
 */
#include "framework/stats/modifiers/ModifiableVariable.h"

#include "engine/types/Type.h"
#include "framework/core/text/StringHelper.h"
#include "framework/stats/modifiers/AModifier.h"

namespace Orvo::Modifiers {

namespace {

// Returns null if the modifier has another value type. SetModifier and GetValueWith rely on this
// to skip such modifiers.
template <class TModifier>
auto RecordFrom(const IModifier& modifier) {
    auto* fitting = Engine::As<const TModifier>(&modifier);
    return fitting ? fitting->GetRecord() : nullptr;
}

}  // namespace

// The object is created on the first call, so static objects in other files can use it during
// start-up.
IModifierProvider& IModifierProvider::Undefined() {
    static SimpleModifierProvider undefined;
    return undefined;
}

IModifierRecord::IModifierRecord(std::string id, const Engine::Ref<IModifierProvider>& provider)
    : ID(std::move(id)), Provider(provider.WasSet() ? provider : &IModifierProvider::Undefined()) {}

AModifiableVariable::Extras& AModifiableVariable::GetExtras() {
    if (!_extras) _extras = std::make_unique<Extras>();
    return *_extras;
}

Core::SignalWithEOF<>& AModifiableVariable::ValueChanged() { return GetExtras().valueChanged; }

// A listener may destroy this variable, and its signal with it. The ID is therefore copied before
// the dispatch, and only this copy is used afterwards. Callers that get false must not touch any
// member; NewValue returns its local value in that case.
bool AModifiableVariable::Announce() const {
    if (!_extras) return true;
    Engine::ObjectId self = _extras->valueChanged.Id();
    _extras->valueChanged.Dispatch();
    return !self.HasEnded();
}

namespace {

// The variables that still have to announce a change of ChangeTogether. If a listener calls ChangeTogether again, its variables are added at the
// end and processed first.
[[clang::no_destroy]] constinit std::vector<AModifiableVariable*> waiting;
// True only while the `change` function runs, not while the queued variables are refreshed
// afterwards. A listener can therefore start a new collection.
constinit bool isCollecting = false;

}  // namespace

AModifiableVariable::~AModifiableVariable() {
    // The entry is set to null instead of being erased, because ChangeTogether walks the list by
    // index and remembers where its own part starts.
    if (_isWaiting) std::replace(waiting.begin(), waiting.end(), this, static_cast<AModifiableVariable*>(nullptr));
}

// While changes are collected, a current result becomes outdated, so a read inside `change`
// calculates a fresh value without notifying listeners. NeverRead is kept, because the first read
// still has to notify them. The flag queues a variable once, however often it changes.
void AModifiableVariable::Changed() {
    if (!isCollecting) return Refresh();
    if (_result == Result::Current) _result = Result::Outdated;
    if (!std::exchange(_isWaiting, true)) waiting.push_back(this);
}

void AModifiableVariable::ChangeTogether(Engine::FunctionRef<void()> change) {
    // A call from inside `change` joins the collection that is already running, and the outer call
    // announces its changes.
    if (isCollecting) return change();
    std::exception_ptr firstError;
    // An exception must not keep the other variables from being refreshed. The first one is kept
    // and thrown again at the end; later ones are dropped.
    auto attempt = [&](auto&& action) {
        try {
            action();
        } catch (...) {
            if (!firstError) firstError = std::current_exception();
        }
    };
    std::size_t first = waiting.size();
    isCollecting = true;
    attempt(change);
    isCollecting = false;
    // A listener can call ChangeTogether again and make the vector reallocate, so an index is used
    // instead of an iterator.
    for (std::size_t i = first; i < waiting.size(); ++i) {
        AModifiableVariable* variable = waiting[i];
        if (!variable) continue;
        // Cleared before Refresh, so that a listener can queue the variable again. After Refresh
        // the variable may no longer exist, so nothing may access it then.
        variable->_isWaiting = false;
        if (variable->_result == Result::Outdated) variable->_result = Result::Current;  // if Refresh throws, the previous value stays valid
        attempt([&] { variable->Refresh(); });
    }
    // Removes only the entries of this call. If a listener made the call, the entries before
    // `first` belong to the outer call, which still needs them.
    waiting.resize(first);
    if (firstError) std::rethrow_exception(firstError);
}

// Returns true if no record can have this ID, so that long lists needn't be searched.
bool AModifiableVariable::IsSurelyNew(const std::string& id) {
    constexpr std::size_t Many = 64;
    if (_records.size() < Many) {
        // Short lists are searched directly and their new IDs aren't hashed. An old set would lack
        // these IDs once the list is long again, and a record could then be added twice.
        if (_extras) _extras->ids.clear();
        return false;
    }
    std::hash<std::string> hash;
    auto& ids = GetExtras().ids;
    if (ids.size() > 2 * _records.size()) ids.clear();  // most of the hashes belong to removed records
    if (ids.empty()) {
        for (const Record& record : _records) ids.insert(hash(record->ID));
    }
    // This also registers the ID, so the caller must store the record afterwards. If the hash is
    // already there, through a removed record or a collision, the answer is just false and costs
    // one search.
    return ids.insert(hash(id)).second;
}

// The record must not be null. A replacement keeps its place in the list. Setting the same record
// again still recalculates and notifies.
void AModifiableVariable::SetRecord(Record record) {
    auto isSame = [&](const Record& existing) { return existing == record || existing->ID == record->ID; };
    auto same = IsSurelyNew(record->ID) ? _records.rend() : std::find_if(_records.rbegin(), _records.rend(), isSame);
    if (same != _records.rend()) {
        *same = std::move(record);
    } else {
        _records.push_back(std::move(record));
    }
    Changed();
}

void AModifiableVariable::AppendRecords(const AModifiableVariable& other) {
    // Copied first, because `other` can be this variable, and a vector can't insert a range of its
    // own elements.
    std::vector<Record> added = other._records;
    _records.insert(_records.end(), added.begin(), added.end());
    // The hashes of the added IDs are missing from the set, so it has to be built again.
    if (_extras) _extras->ids.clear();
}

// The pointer is valid only as long as something owns the record, so don't keep it across a
// replacement or removal.
const IModifierRecord* AModifiableVariable::FindRecord(std::string_view id) const {
    auto found = std::find_if(_records.begin(), _records.end(), [&](const Record& record) { return record->ID == id; });
    return found == _records.end() ? nullptr : found->get();
}

void AModifiableVariable::RemoveModifiers(const RecordTest& test) {
    // An empty test removes nothing. Listeners are notified only if a record was really removed,
    // which also holds for the two methods below.
    if (test && std::erase_if(_records, [&](const Record& record) { return test(*record); }) > 0) Changed();
}

void AModifiableVariable::RemoveModifier(std::string_view id) {
    if (std::erase_if(_records, [&](const Record& record) { return record->ID == id; }) > 0) Changed();
}

void AModifiableVariable::RemoveModifiersFrom(const Engine::Ref<IModifierProvider>& provider) {
    if (std::erase_if(_records, [&](const Record& record) { return record->Provider == provider; }) > 0) Changed();
}

void FloatModifiableVariable::SetModifier(std::string id, float value, ValueScalingType type, Engine::Ref<IModifierProvider> provider) {
    SetModifier(std::make_shared<const FloatModifierRecord>(std::move(id), value, type, provider));
}

void IntModifiableVariable::SetModifier(std::string id, int value, Engine::Ref<IModifierProvider> provider) {
    SetModifier(std::make_shared<const ModifierRecord<int>>(std::move(id), value, provider));
}

void BoolModifiableVariable::SetModifier(std::string id, bool value, Engine::Ref<IModifierProvider> provider) {
    SetModifier(std::make_shared<const ModifierRecord<bool>>(std::move(id), value, provider));
}

std::shared_ptr<const FloatModifierRecord> FloatModifiableVariable::RecordOf(const IModifier& modifier) const {
    return RecordFrom<AFloatValueModifier>(modifier);
}
std::shared_ptr<const ModifierRecord<int>> IntModifiableVariable::RecordOf(const IModifier& modifier) const {
    return RecordFrom<AIntValueModifier>(modifier);
}
std::shared_ptr<const ModifierRecord<bool>> BoolModifiableVariable::RecordOf(const IModifier& modifier) const {
    return RecordFrom<ABoolValueModifier>(modifier);
}

// For example, base 10 with Flat 5, AdditivePercentage 20, AdditiveFraction 0.3 and Multiplier 2
// gives 2 × (1 + 0.2 + 0.3) × (10 + 5) = 45.
float FloatModifiableVariable::Combine(std::span<const AModifiableVariable::Record> records) const {
    // Adds in double, so that the result doesn't depend on the order of the records. With float, 332 could become 331.99997 and be shown as 331.
    double flat = BaseValue();
    double added = 1;
    double multiplier = 1;
    for (const AModifiableVariable::Record& record : records) {
        const FloatModifierRecord& modifier = As(record);
        switch (modifier.ModifierType) {
            case ValueScalingType::Flat: flat += modifier.Value; break;
            case ValueScalingType::AdditivePercentage: added += modifier.Value / 100.0; break;
            case ValueScalingType::Multiplier: multiplier *= modifier.Value; break;
            case ValueScalingType::AdditiveFraction: added += modifier.Value; break;
            default:
                // Refresh stores the result only after Combine returns, so the cached value
                // survives this exception.
                throw std::out_of_range(
                    fmt::format("Unknown scaling type {} of modifier '{}'", static_cast<int>(modifier.ModifierType), modifier.ID));
        }
    }
    return static_cast<float>(multiplier * added * flat);
}

float FloatModifiableVariable::GetMultiplier() const {
    float multiplier = 1;
    for (const auto& record : Records()) {
        if (As(record).ModifierType == ValueScalingType::Multiplier) multiplier *= As(record).Value;
    }
    return multiplier;
}

// Starts at 0, unlike `added` in Combine: 20 percent and a fraction of 0.3 give 0.5, the bonus
// alone.
float FloatModifiableVariable::GetAddedFractionMultiplier() const {
    float added = 0;
    for (const auto& record : Records()) {
        if (As(record).ModifierType == ValueScalingType::AdditivePercentage) added += As(record).Value / 100;
        if (As(record).ModifierType == ValueScalingType::AdditiveFraction) added += As(record).Value;
    }
    return added;
}

// Includes the base value, so base 10 with Flat 5 gives 15.
float FloatModifiableVariable::GetFlatValue() const {
    float flat = BaseValue();
    for (const auto& record : Records()) {
        if (As(record).ModifierType == ValueScalingType::Flat) flat += As(record).Value;
    }
    return flat;
}

int IntModifiableVariable::Combine(std::span<const AModifiableVariable::Record> records) const {
    int sum = 0;
    for (const auto& record : records) {
        if (__builtin_add_overflow(sum, As(record).Value, &sum)) throw std::overflow_error("The modifiers of an integer add up beyond its range");
    }
    return sum + BaseValue();
}

// Without records, both evaluation types return the base value, because all_of is true and any_of
// is false for an empty range.
bool BoolModifiableVariable::Combine(std::span<const AModifiableVariable::Record> records) const {
    auto isTrue = [](const AModifiableVariable::Record& record) { return As(record).Value; };
    switch (_evaluation) {
        case BoolEvaluationType::All: return BaseValue() && std::all_of(records.begin(), records.end(), isTrue);
        case BoolEvaluationType::Any: return BaseValue() || std::any_of(records.begin(), records.end(), isTrue);
    }
    return BaseValue();
}

std::string FloatModifiableVariable::ValueToString() const {
    // Trailing zeros are removed, but one digit stays after the point: 12.5 goes from "12.500" to
    // "12.5", and 3 from "3.000" to "3.0".
    std::string text = fmt::format("{:.3f}", CurrentValue());
    while (text.back() == '0' && text[text.size() - 2] != '.') text.pop_back();
    std::size_t point = text.find('.');  // not found if the value is infinite
    return point == std::string::npos ? text : text.replace(point, 1, Utils::StringHelper::GetDecimalSeparator());
}

std::string IntModifiableVariable::ValueToString() const { return fmt::format("{}", CurrentValue()); }
std::string BoolModifiableVariable::ValueToString() const { return CurrentValue() ? "True" : "False"; }

// Only the base value is saved, so records have to be set again after loading. The setter is
// SetBaseValue, which also triggers a recalculation.
template <class TVariable>
static void DescribeSaved(Engine::TypeBuilder<TVariable>& type) {
    type.Saved("BaseValue", &TVariable::BaseValue, &TVariable::SetBaseValue);
}

void FloatModifiableVariable::Describe(Engine::TypeBuilder<FloatModifiableVariable>& type) {
    type.OnlyField(&FloatModifiableVariable::_baseValue);
    DescribeSaved(type);
}

void IntModifiableVariable::Describe(Engine::TypeBuilder<IntModifiableVariable>& type) {
    type.OnlyField(&IntModifiableVariable::_baseValue);
    DescribeSaved(type);
}

// The evaluation type is a described field, but DescribeSaved doesn't include it in saved data.
void BoolModifiableVariable::Describe(Engine::TypeBuilder<BoolModifiableVariable>& type) {
    type.Fields<&BoolModifiableVariable::_baseValue, &BoolModifiableVariable::_evaluation>();
    DescribeSaved(type);
}

}  // namespace Orvo::Modifiers
