#include "game/level/fight/run/EnemyField.h"

#include "engine/objects/Fetch.h"
#include "engine/objects/Transform.h"

namespace Entities::Level {

void EnemyField::Add(EnemyController& enemy, Place& place, const Engine::Transform& transform, const Line& line, float front) {
    if (place.IsTaken()) return;
    place._line = Count();
    _enemies.push_back(&enemy);
    _members.push_back({&place, &transform});
    _lines.push_back(line);
    constexpr float Rounding = 0.01f;
    _longestFront = std::max(_longestFront, front + Rounding);
}

void EnemyField::Remove(const Place& place) {
    int line = Find(place);
    if (line < 0) return;
    _members[line].place->_line = -1;
    _enemies.erase(_enemies.begin() + line);
    _members.erase(_members.begin() + line);
    _lines.erase(_lines.begin() + line);
}

void EnemyField::Clear() {
    for (const Member& member : _members) member.place->_line = -1;
    _enemies.clear();
    _members.clear();
    _lines.clear();
    _longestFront = 0;
}

int EnemyField::Find(const Place& place) const {
    // Earlier entries may have been removed since _line was set.
    int line = std::min(place._line, Count() - 1);
    while (line >= 0 && _members[line].place != &place) --line;
    if (line >= 0) _members[line].place->_line = line;
    return line;
}

void EnemyField::Refresh(const Place& place, const Line& line) {
    if (int index = Find(place); index >= 0) _lines[index] = line;
}

void EnemyField::RefreshPlaces() {
    for (int i = 0; i < Count(); ++i) {
        if (i + 8 < Count()) Engine::FetchToMove(_members[i + 8].transform);
        _lines[i].position = _members[i].transform->Position();
    }
}

}  // namespace Entities::Level
