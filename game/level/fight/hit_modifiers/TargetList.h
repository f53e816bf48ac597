#pragma once

#include <deque>

#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// A list of targets that reuses its memory, to avoid allocations for each hit. If a hit causes another hit, the second one uses a list of its own.
class TargetList {
public:
    TargetList() {
        if (_depth == _lists.size()) _lists.emplace_back();
        _list = &_lists[_depth++];
        _list->clear();
    }
    ~TargetList() { --_depth; }
    std::vector<IDamageable*>& operator*() { return *_list; }
    std::vector<IDamageable*>* operator->() { return _list; }

private:
    static inline std::deque<std::vector<IDamageable*>> _lists;
    static inline std::size_t _depth = 0;
    std::vector<IDamageable*>* _list;
};

}  // namespace Entities::Level
