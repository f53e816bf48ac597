#pragma once

#include <deque>

#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// A list of targets from a cache, which avoids allocations for each hit. Hits that start further hits get a list of their own.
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
