# How the engine's libraries, tests and benchmarks are built. Sources are found by folder, so a new file
# needs no entry anywhere. A library may include only what it is linked to. Nothing checks that, but its
# tests do not link when it calls anything else.

add_library(engine_flags INTERFACE)
target_compile_options(engine_flags INTERFACE
    -Wall -Wextra -Wpedantic -Wshadow -Woverloaded-virtual
    -ffp-contract=off  # results must not depend on the processor's fused instructions
    -fno-fast-math)    # NaN stands for what has no value, and some packagers build everything with fast math
# Linked with fast math by g++, the component would make threads of its host take tiny numbers for 0.
target_link_options(engine_flags INTERFACE -fno-fast-math)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    # g++ 12 warns of correct code that uses strings and vectors, inside the standard library.
    target_compile_options(engine_flags INTERFACE
        -Wno-error=array-bounds -Wno-error=stringop-overflow -Wno-error=maybe-uninitialized)
    # Its optimiser also drops the old value of a variable that a call is to replace, even where the call throws.
    target_compile_options(engine_flags INTERFACE -fno-tree-dse)
endif()
if(KT_SANITIZE)
    target_compile_options(engine_flags INTERFACE
        -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer -O1)
    target_compile_definitions(engine_flags INTERFACE KT_SANITIZE _GLIBCXX_ASSERTIONS)
    target_link_options(engine_flags INTERFACE -fsanitize=address,undefined)
endif()

# Precompiled once for all static libraries, with the lowest of them, and once for all tests, as each copy takes 100 MB.
# Targets that share one need the same options.
set(ENGINE_PRECOMPILED
    <algorithm> <array> <atomic> <cmath> <cstdint> <cstring> <functional> <limits> <memory> <mutex> <optional>
    <span> <string> <string_view> <unordered_map> <utility> <variant> <vector>)

# The sources below the current folder, without those of folders that are targets of their own.
function(engine_sources result)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
    file(GLOB_RECURSE targets CONFIGURE_DEPENDS CMakeLists.txt)
    foreach(target IN LISTS targets)
        get_filename_component(folder ${target} DIRECTORY)
        if(NOT folder STREQUAL CMAKE_CURRENT_SOURCE_DIR)
            list(FILTER sources EXCLUDE REGEX "^${folder}/")
        endif()
    endforeach()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# engine_library(<name> [SHARED] [USES <library>...]): the library of the current folder.
function(engine_library name)
    cmake_parse_arguments(ARG "SHARED" "" "USES" ${ARGN})
    engine_sources(sources)
    if(ARG_SHARED)
        add_library(${name} SHARED ${sources})
        # Stays in a process once it is loaded: other libraries there point into those that it brings, and threads may
        # still work while the process ends. So nothing that threads may use is taken down then.
        # It uses its own copies of standard templates, as those of a host's plugin would have to stay with it.
        target_link_options(${name} PRIVATE LINKER:-z,nodelete,-Bsymbolic)
    else()
        add_library(${name} STATIC ${sources})
        set_target_properties(${name} PROPERTIES CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
        if(name STREQUAL framework)
            target_precompile_headers(${name} PRIVATE ${ENGINE_PRECOMPILED})
        else()
            target_precompile_headers(${name} REUSE_FROM framework)
        endif()
    endif()
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE engine_flags)
endfunction()

# engine_tests(<name> [USES <library>...]): the test program of the current folder, one entry for ctest.
function(engine_tests name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    engine_sources(sources)
    add_executable(${name} ${sources})
    target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
    target_link_libraries(${name} PRIVATE ${ARG_USES} test_support engine_flags)
    target_precompile_headers(${name} REUSE_FROM test_support)
    add_test(NAME ${name} COMMAND ${name} --gtest_brief=1)
endfunction()

# engine_benchmarks(<name> [USES <library>...]): the benchmark program of the current folder. Its main function is that
# of the first library with one, as test_support has another.
function(engine_benchmarks name)
    cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
    engine_sources(sources)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE benchmark::benchmark_main ${ARG_USES} engine_flags)
endfunction()
