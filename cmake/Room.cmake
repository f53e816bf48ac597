# Functions that compile the rooms of the project and link its programs.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)
set(CMAKE_PCH_INSTANTIATE_TEMPLATES ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

include_directories(${CMAKE_SOURCE_DIR})
include_directories(SYSTEM /usr/include/freetype2 /usr/include/harfbuzz)
# Disables these warnings, because with a precompiled header the compiler reports deprecated functions in the standard library itself.
add_compile_options(-ffp-contract=off -fwrapv -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers
    -Wno-deprecated-declarations "SHELL:-Xclang -fno-pch-timestamp")
# The log levels that are compiled. The presets for development add VERBOSE.
add_compile_definitions(SHOW_ERROR_LOGS SHOW_WARNING_LOGS)
add_link_options(-fuse-ld=lld -Wl,--as-needed)
if(FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
endif()

add_library(precompiled OBJECT cmake/Precompiled.cpp)
target_precompile_headers(precompiled PRIVATE cmake/Precompiled.h)
add_library(test_main OBJECT cmake/TestMain.cpp)
target_precompile_headers(test_main PRIVATE cmake/Precompiled.h <gmock/gmock.h> <gtest/gtest.h>)
# Also contains the headers that the rooms after the framework share.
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

# The first build in a folder compiles sources in batches, each as one file, which takes a third of the time. BATCHES contains a list for each batch.
# tools/build removes edited sources from their lists, and deletes a list if its sources don't compile together. Sources without a list are compiled
# separately.
set(BATCHES ${CMAKE_BINARY_DIR}/batches)
if(NOT EXISTS ${CMAKE_BINARY_DIR}/build.ninja)
    set(FIRST_BUILD TRUE)
endif()

# Replaces the sources of a target that are compiled together by the joined files.
function(batch name list bytes)
    set(sources ${${list}})
    if(FIRST_BUILD)
        make_batches(${name} "${sources}" ${bytes})
    endif()
    file(GLOB batches ${BATCHES}/${name}-*.txt)
    foreach(batch ${batches})
        file(STRINGS ${batch} members ENCODING UTF-8)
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

# Divides the sources into batches of about the same size.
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

# room(FOLDER [QUICK] [LINKS library...]) compiles the sources of a folder. These subfolders become programs:
#   tests/     the program FOLDER_tests, with _ instead of /
#   bench/     a part of the program benchmarks
#   main.cpp   the program play
#   fuzz/      the program FOLDER_fuzz, only in the preset fuzz
# Options:
#   QUICK        uses the preset's QUICK_FLAGS, for code that runs in each frame. Other rooms use its CALM_FLAGS, which compile faster.
#   UNRELEASED   excludes the room from the game that players get
#   UNTESTED     doesn't build tests/ here; they are a room of their own, which can use later rooms
#   UNLINKED     compiles the room without linking it into a program, for rooms that aren't finished
# Programs are linked with all object files of a room, not with a library. Many classes are only used by data. They register when the program starts,
# and a linker would leave them out of a library.
function(room folder)
    cmake_parse_arguments(ARG "UNLINKED;UNRELEASED;UNTESTED;QUICK" "" "LINKS" ${ARGN})
    string(REGEX REPLACE "/tests$" "" name ${folder})
    string(REPLACE / _ name ${name})
    set(kind _game)
    if(folder MATCHES "^(engine$|framework/)")
        set(kind "")
    endif()
    # These paths begin in the project, because its own folder may be in one that is named tests.
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${folder}/*.cpp)
    set(tests ${sources})
    set(benchmarks ${sources})
    list(FILTER tests INCLUDE REGEX /tests/)
    list(FILTER benchmarks INCLUDE REGEX /bench/)
    set(fuzzers ${sources})
    list(FILTER fuzzers INCLUDE REGEX /fuzz/)
    list(FILTER sources EXCLUDE REGEX "/tests/|/bench/|/fuzz/|/main.cpp$")
    foreach(group sources tests benchmarks fuzzers)
        list(TRANSFORM ${group} PREPEND ${CMAKE_SOURCE_DIR}/)
    endforeach()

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
        add_test(NAME ${name}_tests COMMAND ${name}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})  # for editors, which list tests with ctest
    endif()
    if(fuzzers AND FUZZ)
        house_program(${name}_fuzz precompiled ${fuzzers})
        target_link_options(${name}_fuzz PRIVATE -fsanitize=fuzzer)
    endif()
endfunction()

# Adds a program with its own sources and all rooms that were defined before. The preset release removes the numbers of lines from it, because valgrind
# can't read them. Only released_play keeps them, for the crash reports of players.
function(house_program name precompiled)
    get_property(rooms GLOBAL PROPERTY ROOMS)
    program_of("${rooms}" ${name} ${precompiled} ${ARGN})
    target_link_options(${name} PRIVATE ${UNRELEASED_LINK_OPTIONS})
endfunction()
function(program_of rooms name precompiled)
    get_property(libraries GLOBAL PROPERTY LIBRARIES)
    add_executable(${name} ${ARGN})
    target_precompile_headers(${name} REUSE_FROM ${precompiled})
    target_link_libraries(${name} PRIVATE ${rooms} ${libraries})
endfunction()

# Adds the programs that use all rooms, and writes the list of test programs for ./test.
function(house_programs)
    get_property(benchmarks GLOBAL PROPERTY BENCHMARKS)
    get_property(test_programs GLOBAL PROPERTY TEST_PROGRAMS)
    if(EXISTS ${CMAKE_SOURCE_DIR}/app/main.cpp)
        house_program(play precompiled_game app/main.cpp)
        # The released game: without the workshop, and with its content in one file, which is read at once.
        get_property(released_rooms GLOBAL PROPERTY RELEASED_ROOMS)
        program_of("${released_rooms}" released_play precompiled_game app/main.cpp)
        set_target_properties(released_play PROPERTIES EXCLUDE_FROM_ALL TRUE BUILD_RPATH "$ORIGIN/lib")
        # Without new tags, the libraries in lib/ also find each other there.
        target_link_options(released_play PRIVATE LINKER:--disable-new-dtags)
        # These options make the program a quarter smaller.
        target_link_options(released_play PRIVATE LINKER:-z,pack-relative-relocs LINKER:--gc-sections LINKER:--icf=safe)
        set(released ${CMAKE_BINARY_DIR}/released)
        set(secrets ${CMAKE_BINARY_DIR}/secrets)
        add_custom_target(released
            COMMAND ${CMAKE_COMMAND} -E make_directory ${released}
            COMMAND ${CMAKE_STRIP} -o ${released}/play $<TARGET_FILE:released_play>
            COMMAND ${CMAKE_SOURCE_DIR}/cmake/bundle $<TARGET_FILE:released_play> ${released}/lib ${CMAKE_BINARY_DIR}/fonts
            COMMAND sh -c "mkdir -p \"$0/addresses\" && printf %s \"$HEXWATCH_BUG_REPORTS\" >\"$0/addresses/HEXWATCH_BUG_REPORTS\"" ${secrets}
            COMMAND tar --format=ustar --sort=name --owner=0 --group=0 --exclude=./data/cloud/codes.json
                -cf ${released}/content.tar -C ${CMAKE_SOURCE_DIR}/content . -C ${secrets} ./addresses -C ${CMAKE_BINARY_DIR} ./fonts
            VERBATIM)
        add_dependencies(released released_play)
    endif()
    if(benchmarks)
        batch(benchmarks benchmarks 60000)
        house_program(benchmarks precompiled_game ${benchmarks})
        target_link_libraries(benchmarks PRIVATE benchmark_main benchmark)
    endif()
    get_property(joined GLOBAL PROPERTY JOINED)
    # They have a target of their own, so that they needn't wait until all rooms of their program are compiled.
    add_custom_target(joined DEPENDS ${joined})
    list(JOIN test_programs "\n" lines)
    file(WRITE ${CMAKE_BINARY_DIR}/test-programs "${lines}\n")
endfunction()
