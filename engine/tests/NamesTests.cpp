/*
 * Checks that type names come out short and alike for standard and own types, without namespaces,
 * allocators or comparators.
 */
#include <gtest/gtest.h>

#include "engine/objects/Names.h"

namespace Engine {
namespace {

struct Song {};
template <class K, class V>
struct Map {};
template <class T>
struct List {
    struct Item {};
};

TEST(Names, ShortNameOmitsNamespacesAndDefaultArguments) {
    EXPECT_EQ(ShortName(typeid(Map<Song, List<std::string>>)), "Map<Song,List<string>>");
    EXPECT_EQ(ShortName(typeid(std::vector<unsigned>)), "vector<unsigned int>");
    EXPECT_EQ(ShortName(typeid(std::map<std::string, std::unordered_map<int, Song>>)), "map<string,unordered_map<int,Song>>");
    // The nested class loses its enclosing List<Song> as well.
    EXPECT_EQ(ShortName(typeid(std::vector<List<Song>::Item>)), "vector<Item>");
    // ReadableName, in contrast, keeps the namespace.
    EXPECT_EQ(ReadableName(typeid(std::errc)), "std::errc");
}

}  // namespace
}  // namespace Engine
