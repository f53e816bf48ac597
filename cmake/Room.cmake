# How every room of the house is compiled, and the programs that are linked from them.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)
set(CMAKE_PCH_INSTANTIATE_TEMPLATES ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

include_directories(${CMAKE_SOURCE_DIR})
include_directories(SYSTEM /usr/include/freetype2 /usr/include/harfbuzz)
# The standard library uses deprecated parts of itself, and a precompiled header hides that it may.
add_compile_options(-ffp-contract=off -fwrapv -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers
    -Wno-deprecated-declarations "SHELL:-Xclang -fno-pch-timestamp")
# Which levels of the log are built at all; the presets for development add VERBOSE.
add_compile_definitions(SHOW_ERROR_LOGS SHOW_WARNING_LOGS)
add_link_options(-fuse-ld=lld -Wl,--as-needed)
if(FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
endif()

add_library(precompiled OBJECT cmake/Precompiled.cpp)
target_precompile_headers(precompiled PRIVATE cmake/Precompiled.h)
add_library(test_main OBJECT cmake/TestMain.cpp)
target_precompile_headers(test_main PRIVATE cmake/Precompiled.h <gmock/gmock.h> <gtest/gtest.h>)
# The same with what the rooms above the framework share.
add_library(precompiled_game OBJECT cmake/Precompiled.cpp)
target_precompile_headers(precompiled_game PRIVATE cmake/Precompiled.h cmake/PrecompiledGame.h)
add_library(test_main_game OBJECT cmake/TestMain.cpp)
target_precompile_headers(test_main_game PRIVATE cmake/Precompiled.h cmake/PrecompiledGame.h <gmock/gmock.h> <gtest/gtest.h>)
if(QUICK_FLAGS)  # what is optimized can't use the header of what isn't
    add_library(quick OBJECT cmake/Precompiled.cpp)
    add_library(quick_game OBJECT cmake/Precompiled.cpp)
    target_compile_options(quick PRIVATE "SHELL:${QUICK_FLAGS}")
    target_compile_options(quick_game PRIVATE "SHELL:${QUICK_FLAGS}")
    target_precompile_headers(quick PRIVATE cmake/Precompiled.h)
    target_precompile_headers(quick_game PRIVATE cmake/Precompiled.h cmake/PrecompiledGame.h)
endif()

# The first build in a folder compiles sources in batches, each as one file, which takes a third of the time. BATCHES has a list for
# each. tools/build takes edited sources out of their lists, and deletes a list whose sources don't compile together: these compile alone.
set(BATCHES ${CMAKE_BINARY_DIR}/batches)
if(NOT EXISTS ${CMAKE_BINARY_DIR}/build.ninja)
    set(FIRST_BUILD TRUE)
endif()

# Puts the joined files in place of those sources of a target that are compiled together.
function(batch name list bytes)
    set(sources ${${list}})
    if(FIRST_BUILD)
        make_batches(${name} "${sources}" ${bytes})
    endif()
    file(GLOB batches ${BATCHES}/${name}-*.txt)
    foreach(batch ${batches})
        file(STRINGS ${batch} members)
        set(gone ${members})
        list(REMOVE_ITEM gone "" ${sources})
        list(REMOVE_ITEM members "" ${gone})
        list(REMOVE_ITEM sources "" ${members})
        string(REGEX REPLACE txt$ cpp joined ${batch})
        list(APPEND sources ${joined})
        add_custom_command(OUTPUT ${joined} COMMAND ${CMAKE_SOURCE_DIR}/cmake/join ${members} > ${joined} DEPENDS ${members} VERBATIM)
        set_property(GLOBAL APPEND PROPERTY JOINED ${joined})
    endforeach()
    set(${list} ${sources} PARENT_SCOPE)
endfunction()

# Cuts the sources into batches of about the same size.
function(make_batches name sources size)
    set(total 0)
    foreach(source ${sources})
        file(SIZE ${source} length)
        math(EXPR total "${total} + ${length}")
    endforeach()
    math(EXPR batches "${total} / ${size} + 1")
    set(number 0)
    set(lines "")
    set(bytes 0)
    foreach(source ${sources})
        file(SIZE ${source} length)
        math(EXPR bytes "${bytes} + ${length}")
        file(READ ${source} start LIMIT 6)
        if(NOT start MATCHES "^#undef")  # such a source needs other macros in its headers, so it compiles alone
            string(APPEND lines "${source}\n")
        endif()
        math(EXPR full "(${number} + 1) * ${total} / ${batches}")
        if(bytes GREATER_EQUAL full)
            math(EXPR number "${number} + 1")
            file(WRITE ${BATCHES}/${name}-${number}.txt "${lines}")
            set(lines "")
        endif()
    endforeach()
endfunction()

# room(FOLDER [QUICK] [LINKS library...]) compiles the folder's sources. Its tests/ become the program FOLDER_tests, with / as _,
# its bench/ a part of the program benchmarks, and its main.cpp the program play. The preset fuzz makes its fuzz/ the program
# FOLDER_fuzz.
# QUICK rooms get the preset's QUICK_FLAGS, the others its CALM_FLAGS: most of the game waits for the player's finger, and is better
# compiled quickly than run quickly.
# With UNRELEASED a room is left out of the game that players get. With UNTESTED its tests/ are a room of their own, which may use later ones.
# With UNLINKED a room is compiled, but no program takes it yet: for one that is still being built.
# Programs take each room whole, as plain objects: a class registers its description while the program starts, and a
# linker choosing from an archive would leave out a class that nobody names.
function(room folder)
    cmake_parse_arguments(ARG "UNLINKED;UNRELEASED;UNTESTED;QUICK" "" "LINKS" ${ARGN})
    string(REGEX REPLACE "/tests$" "" name ${folder})
    string(REPLACE / _ name ${name})
    set(kind _game)
    if(folder MATCHES "^(engine$|framework/)")
        set(kind "")
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    set(tests ${sources})
    set(benchmarks ${sources})
    list(FILTER tests INCLUDE REGEX /tests/)
    list(FILTER benchmarks INCLUDE REGEX /bench/)
    set(fuzzers ${sources})
    list(FILTER fuzzers INCLUDE REGEX /fuzz/)
    list(FILTER sources EXCLUDE REGEX "/tests/|/bench/|/fuzz/|/main.cpp$")

    if(sources)
        batch(${name} sources 220000)
        add_library(${name} OBJECT ${sources})
        if(ARG_QUICK AND QUICK_FLAGS)
            target_compile_options(${name} PRIVATE "SHELL:${QUICK_FLAGS}")
            target_precompile_headers(${name} REUSE_FROM quick${kind})
        else()
            if(NOT ARG_QUICK AND CALM_FLAGS)
                target_compile_options(${name} PRIVATE "SHELL:${CALM_FLAGS}")
            endif()
            target_precompile_headers(${name} REUSE_FROM precompiled${kind})
        endif()
        if(NOT ARG_UNLINKED)
            set_property(GLOBAL APPEND PROPERTY ROOMS ${name})
            if(NOT ARG_UNRELEASED)
                set_property(GLOBAL APPEND PROPERTY RELEASED_ROOMS ${name})
            endif()
        endif()
    endif()
    set_property(GLOBAL APPEND PROPERTY LIBRARIES ${ARG_LINKS})
    set_property(GLOBAL APPEND PROPERTY BENCHMARKS ${benchmarks})

    if(tests AND NOT ARG_UNLINKED AND NOT ARG_UNTESTED)
        batch(${name}_tests tests 160000)
        house_program(${name}_tests test_main${kind} ${tests})
        target_link_libraries(${name}_tests PRIVATE test_main${kind} gmock gtest)
        set_property(GLOBAL APPEND PROPERTY TEST_PROGRAMS ${name}_tests)
    endif()
    if(fuzzers AND FUZZ)
        house_program(${name}_fuzz precompiled ${fuzzers})
        target_link_options(${name}_fuzz PRIVATE -fsanitize=fuzzer)
    endif()
endfunction()

# A program made of its own sources and of all rooms so far.
function(house_program name precompiled)
    get_property(rooms GLOBAL PROPERTY ROOMS)
    program_of("${rooms}" ${name} ${precompiled} ${ARGN})
endfunction()
function(program_of rooms name precompiled)
    get_property(libraries GLOBAL PROPERTY LIBRARIES)
    add_executable(${name} ${ARGN})
    target_precompile_headers(${name} REUSE_FROM ${precompiled})
    target_link_libraries(${name} PRIVATE ${rooms} ${libraries})
endfunction()

# The programs made of the whole house, and the list of test programs for ./test.
function(house_programs)
    get_property(benchmarks GLOBAL PROPERTY BENCHMARKS)
    get_property(test_programs GLOBAL PROPERTY TEST_PROGRAMS)
    if(EXISTS ${CMAKE_SOURCE_DIR}/app/main.cpp)
        house_program(play precompiled_game app/main.cpp)
        # What players get: the game without the workshop, and its content in one file that is read in one go.
        get_property(released_rooms GLOBAL PROPERTY RELEASED_ROOMS)
        program_of("${released_rooms}" released_play precompiled_game app/main.cpp)
        set_target_properties(released_play PROPERTIES EXCLUDE_FROM_ALL TRUE)
        set(released ${CMAKE_BINARY_DIR}/released)
        add_custom_target(released
            COMMAND ${CMAKE_COMMAND} -E make_directory ${released}
            COMMAND ${CMAKE_STRIP} -o ${released}/play $<TARGET_FILE:released_play>
            COMMAND tar --format=ustar --sort=name --owner=0 --group=0 -cf ${released}/content.tar -C ${CMAKE_SOURCE_DIR}/content .
            VERBATIM)
        add_dependencies(released released_play)
    endif()
    if(benchmarks)
        batch(benchmarks benchmarks 60000)
        house_program(benchmarks precompiled_game ${benchmarks})
        target_link_libraries(benchmarks PRIVATE benchmark_main benchmark)
    endif()
    get_property(joined GLOBAL PROPERTY JOINED)
    # Made for a target of their own, they don't wait until all is compiled that their program is linked with.
    add_custom_target(joined DEPENDS ${joined})
    list(JOIN test_programs "\n" lines)
    file(WRITE ${CMAKE_BINARY_DIR}/test-programs "${lines}\n")
endfunction()
