# How everything is compiled, and the functions for it: kelto_library, kelto_program, kelto_tests, kelto_bench,
# kelto_fuzz.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)

option(KELTO_TESTS "build the tests" OFF)
option(KELTO_BENCH "build the benchmarks" OFF)
option(KELTO_FUZZ "build the fuzzers" OFF)
option(KELTO_SANITIZE "address and undefined-behaviour sanitizers" OFF)

# Battles are replayed from seed and inputs, so arithmetic is never contracted or reordered.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -ffp-contract=off)
# Without this, the type of flatbuffers' spans depends on what a file includes first.
add_compile_definitions(FLATBUFFERS_USE_STD_SPAN)
add_link_options(-fuse-ld=lld "$<$<CONFIG:Release>:-flto=thin;-Wl,--thinlto-cache-dir=optimized>")
# Test programs use shared libraries, or each of them would link everything again.
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
set(kelto_library_kind OBJECT)
if(KELTO_TESTS)
    set(kelto_library_kind SHARED)
    add_link_options(-Wl,--no-as-needed) # some libraries are only used through the names of their classes
endif()
if(KELTO_SANITIZE)
    set(kelto_sanitizers -fsanitize=address,undefined,float-cast-overflow -fno-sanitize-recover=all)
    add_compile_options(${kelto_sanitizers} -fno-omit-frame-pointer -g1)
    add_link_options(${kelto_sanitizers})
endif()
if(KELTO_FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
    add_custom_target(fuzz)
endif()

# Where a path has to be escaped in lists of dependencies, ccache doesn't make it relative there. Another checkout that
# got such a list from the cache would not notice changes to its own headers: so these folders share nothing.
if(CMAKE_SOURCE_DIR MATCHES "[ #$]")
    list(REMOVE_ITEM CMAKE_CXX_COMPILER_LAUNCHER "CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}")
endif()

# All files have the same flags, since they share the precompiled headers. Paths are relative, so that checkouts share
# the compiler cache.
string(TOUPPER CMAKE_CXX_FLAGS_${CMAKE_BUILD_TYPE} kelto_flags)
get_directory_property(kelto_options COMPILE_OPTIONS)
separate_arguments(kelto_flags UNIX_COMMAND "${${kelto_flags}}")
if(KELTO_TESTS)
    list(APPEND kelto_flags -fPIC)
endif()
file(RELATIVE_PATH kelto_root ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})

# Precompiles cmake/NAME.h for all files: NAME.pch. OPTIONS are for the compiler, to include another precompiled header;
# DEPENDS is what has to be built first. An upgraded package brings headers that are older than NAME.pch, but the
# compiler rejects that file all the same: so it is rebuilt whenever packages have changed.
file(GLOB kelto_packages /var/lib/dpkg/status)
function(kelto_read_once name)
    cmake_parse_arguments(arg "" "" "OPTIONS;DEPENDS" ${ARGN})
    set(read ${CMAKE_CXX_COMPILER} -std=c++20 ${kelto_flags} ${kelto_options} -DFLATBUFFERS_USE_STD_SPAN
        -Wno-pragma-once-outside-header -I${kelto_root} -Igenerated -x c++-header ${kelto_root}/cmake/${name}.h)
    add_custom_command(
        OUTPUT ${name}.pch
        COMMAND ${read} ${arg_OPTIONS} -fpch-instantiate-templates -Xclang -fno-pch-timestamp
                -MD -MF ${name}.d -MT ${name}.pch -o ${name}.new
        COMMAND ${CMAKE_COMMAND} -E copy_if_different ${name}.new ${name}.pch
        COMMAND ${CMAKE_COMMAND} -E rm ${name}.new
        COMMAND ${read} -E -P -o ${name}.txt
        COMMAND ${CMAKE_COMMAND} -E md5sum ${name}.txt > ${name}.pch.sum
        DEPENDS ${CMAKE_SOURCE_DIR}/cmake/${name}.h ${kelto_packages} ${arg_DEPENDS}
        DEPFILE ${name}.d
        COMMENT "Headers of cmake/${name}.h" VERBATIM)
    add_custom_target(${name} DEPENDS ${name}.pch)
endfunction()
kelto_read_once(ground)
kelto_read_once(screens OPTIONS -include-pch ground.pch DEPENDS ${CMAKE_BINARY_DIR}/ground.pch
                KeltoGameDataTypes_schemas KeltoNetworking_schemas)

find_package(Threads REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(ZLIB REQUIRED)
set(kelto_system_libraries Threads::Threads CURL::libcurl OpenSSL::SSL OpenSSL::Crypto ZLIB::ZLIB ${CMAKE_DL_LIBS})

# Libraries for windows, pictures and texts, linked by the small engine and everything above it.
find_package(SDL2 REQUIRED)
find_package(Freetype REQUIRED)
find_package(harfbuzz REQUIRED)
find_package(Fontconfig REQUIRED)
find_library(kelto_directions_library fribidi REQUIRED)
find_package(PNG REQUIRED)
set(kelto_drawing_libraries SDL2::SDL2 Freetype::Freetype harfbuzz::harfbuzz Fontconfig::Fontconfig
    ${kelto_directions_library} PNG::PNG)

# Hashes the passwords of accounts.
find_library(kelto_passwords_library crypt REQUIRED)

# Stores the local servers' data about the players.
find_library(kelto_database_library sqlite3 REQUIRED)

# Regular expressions, to find bad words in what players write.
find_library(kelto_expressions_library pcre2-8 REQUIRED)

# Every *.fbs below FOLDER becomes generated/FOLDER/NAME_generated.h, included by that path. With the object API, the
# serialized tables get their own header and source: see tools/schemas. Further arguments are passed to flatc.
function(kelto_schemas target folder)
    file(GLOB_RECURSE schemas CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.fbs)
    set(made)
    foreach(schema ${schemas})
        cmake_path(GET schema PARENT_PATH place)
        cmake_path(GET schema STEM name)
        file(RELATIVE_PATH place ${CMAKE_SOURCE_DIR} ${place})
        set(out ${place})
        set(files generated/${place}/${name}_generated.h)
        set(split)
        if("--gen-object-api" IN_LIST ARGN)
            set(out flatc/${place})
            list(APPEND files generated/${place}/${name}_tables.h generated/${place}/${name}_tables.cpp)
            target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/generated/${place}/${name}_tables.cpp)
            set(split COMMAND mkdir -p ${place}
                COMMAND ${CMAKE_SOURCE_DIR}/tools/schemas ${out}/${name}_generated.h ${place}/${name})
        endif()
        # An included schema changes the code of those that include it, so all schemas of a folder depend on each other.
        add_custom_command(
            OUTPUT ${files}
            COMMAND flatc --cpp --cpp-std c++17 --scoped-enums --gen-name-strings --reflect-names
                    --cpp-field-case-style upper --cpp-str-type ::Text --cpp-str-flex-ctor
                    --cpp-include ZorvikCore/Text.h
                    --keep-prefix ${ARGN} -I ${CMAKE_SOURCE_DIR} -o ${out} ${schema}
            ${split}
            WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/generated
            DEPENDS ${schemas} ${CMAKE_SOURCE_DIR}/tools/schemas
            COMMENT "Schema ${place}/${name}" VERBATIM)
        list(APPEND made ${files})
    endforeach()
    if(made)
        add_custom_target(${target}_schemas DEPENDS ${made})
        add_dependencies(${target} ${target}_schemas)
    endif()
endfunction()

# The records of a library's schemas: generated/LIBRARY/records_generated.h, and wire_generated.h to serialize them.
function(kelto_records target folder)
    file(GLOB schemas CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/${folder}/schema/*.fbs)
    set(out ${CMAKE_BINARY_DIR}/generated/${folder})
    add_custom_command(
        OUTPUT ${out}/records_generated.h ${out}/wire_generated.h
        COMMAND framerecords ${out} ${schemas}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        DEPENDS framerecords ${schemas}
        COMMENT "Records of ${folder}" VERBATIM)
    add_custom_target(${target}_records DEPENDS ${out}/records_generated.h)
    add_dependencies(${target}_schemas ${target}_records)
endfunction()

# The given libraries and all those below them.
function(kelto_closure out)
    set(all)
    set(todo ${ARGN})
    while(todo)
        list(POP_FRONT todo next)
        if(NOT next IN_LIST all)
            list(APPEND all ${next})
            get_property(below TARGET ${next} PROPERTY KELTO_USES)
            list(APPEND todo ${below})
        endif()
    endwhile()
    set(${out} ${all} PARENT_SCOPE)
endfunction()

# Includes are written from the root of the tree: "ZorvikCore/Object.h". ARGN are the libraries that the target uses.
function(kelto_common target)
    target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/generated)
    set(headers ground)
    if("services" IN_LIST ARGN)
        set(headers screens)
    endif()
    add_dependencies(${target} ${headers})
    get_target_property(sources ${target} SOURCES)
    set_property(SOURCE ${sources} APPEND PROPERTY OBJECT_DEPENDS ${CMAKE_BINARY_DIR}/${headers}.pch)
    target_compile_options(${target} PRIVATE -include-pch ${headers}.pch)
endfunction()

# Rejects includes of libraries that aren't below this one: the compiler would find the headers of the whole tree.
function(kelto_check_layers library name)
    kelto_closure(libraries ${library})
    set(below)
    foreach(each ${libraries})
        get_property(folder TARGET ${each} PROPERTY KELTO_FOLDER)
        list(APPEND below ${folder})
    endforeach()
    file(GLOB_RECURSE files ${CMAKE_SOURCE_DIR}/${name}/*.cpp ${CMAKE_SOURCE_DIR}/${name}/*.h)
    foreach(file ${files})
        file(STRINGS ${file} includes REGEX "^#include \"(\\.\\./)*[A-Za-z_]+/")
        foreach(line ${includes})
            string(REGEX REPLACE "^#include \"(\\.\\./)*([A-Za-z_]+)/.*" "\\2" folder "${line}")
            if(NOT folder IN_LIST below)
                message(SEND_ERROR "${folder}/ isn't below ${name}/: ${file}: ${line}")
            endif()
        endforeach()
    endforeach()
endfunction()

# Rejects upward includes between the folders of one library, which are listed from the lowest up.
function(kelto_check_order library)
    set(above ${ARGN})
    foreach(folder ${ARGN})
        list(POP_FRONT above)
        list(JOIN above "|" names)
        file(GLOB_RECURSE files ${CMAKE_SOURCE_DIR}/${library}/${folder}/*.cpp ${CMAKE_SOURCE_DIR}/${library}/${folder}/*.h)
        foreach(file ${files})
            file(STRINGS ${file} upwards REGEX "^#include \"${library}/(${names})/")
            foreach(line ${upwards})
                message(SEND_ERROR "${library}/${folder}/ lies below: ${file}: ${line}")
            endforeach()
        endforeach()
    endforeach()
endfunction()

# Rejects global classes of the same name: they would link, and break each other.
function(kelto_check_classes folder)
    file(GLOB_RECURSE files ${CMAKE_SOURCE_DIR}/${folder}/*.cpp ${CMAKE_SOURCE_DIR}/${folder}/*.h)
    foreach(file ${files})
        file(STRINGS ${file} lines REGEX "^([{}]|namespace|(class|struct) [A-Za-z0-9_]+( :[^;]*)?$)")
        set(open) # the kinds of the braces that aren't closed yet
        set(opens other)
        foreach(line ${lines})
            if(line MATCHES "^namespace")
                set(opens namespace)
            elseif(line MATCHES "^{")
                list(APPEND open ${opens})
                set(opens other)
            elseif(line MATCHES "^}")
                list(POP_BACK open)
            elseif(NOT "namespace" IN_LIST open)
                string(REGEX REPLACE "^(class|struct) ([A-Za-z0-9_]+).*" "\\2" name "${line}")
                get_property(other GLOBAL PROPERTY KELTO_CLASS_${name})
                if(other AND NOT other STREQUAL file)
                    message(SEND_ERROR "There are two classes ${name}: ${other} and ${file}")
                endif()
                set_property(GLOBAL PROPERTY KELTO_CLASS_${name} ${file})
            endif()
        endforeach()
    endforeach()
endfunction()

# Object libraries: from static ones, a linker drops classes that are only used by name. LINKS are system libraries that
# only this library and those above it need. With RECORDS, schemas become plain records instead of flatc's object API.
function(kelto_library name)
    cmake_parse_arguments(arg "RECORDS" "FOLDER" "USES;LINKS;FLATC" ${ARGN})
    if(NOT arg_FOLDER)
        set(arg_FOLDER ${name})
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${arg_FOLDER}/*.cpp)
    if(NOT sources)
        file(CONFIGURE OUTPUT empty.cpp CONTENT "")
        set(sources ${CMAKE_BINARY_DIR}/empty.cpp)
    endif()
    add_library(${name} ${kelto_library_kind} ${sources})
    if(arg_RECORDS)
        kelto_schemas(${name} ${arg_FOLDER})
        kelto_records(${name} ${arg_FOLDER})
    else()
        kelto_schemas(${name} ${arg_FOLDER} --gen-object-api ${arg_FLATC})
    endif()
    kelto_closure(below ${arg_USES})
    kelto_common(${name} ${name} ${below})
    target_link_libraries(${name} PRIVATE ${arg_LINKS})
    if(KELTO_TESTS)
        target_link_libraries(${name} PRIVATE ${arg_USES})
    endif()
    set_property(TARGET ${name} PROPERTY KELTO_USES ${arg_USES})
    set_property(TARGET ${name} PROPERTY KELTO_FOLDER ${arg_FOLDER})
    set_property(TARGET ${name} PROPERTY KELTO_LINKS ${arg_LINKS})
    if(NOT arg_FOLDER MATCHES "/")
        kelto_check_layers(${name} ${arg_FOLDER})
        kelto_check_classes(${arg_FOLDER})
    endif()
    foreach(library ${below})
        if(TARGET ${library}_schemas)
            add_dependencies(${name} ${library}_schemas)
        endif()
    endforeach()
endfunction()

function(kelto_link target)
    kelto_closure(libraries ${ARGN})
    kelto_common(${target} ${libraries})
    if(KELTO_TESTS)
        target_compile_options(${target} PRIVATE -fPIC)
    endif()
    foreach(library ${libraries})
        if(KELTO_TESTS)
            target_link_libraries(${target} PRIVATE ${library})
        else()
            target_sources(${target} PRIVATE $<TARGET_OBJECTS:${library}>)
        endif()
        get_property(links TARGET ${library} PROPERTY KELTO_LINKS)
        target_link_libraries(${target} PRIVATE ${links})
        if(TARGET ${library}_schemas)
            add_dependencies(${target} ${library}_schemas)
        endif()
    endforeach()
    if("KeltoGameDataTypes" IN_LIST libraries)
        add_dependencies(${target} game_data)
    endif()
    target_link_libraries(${target} PRIVATE ${kelto_system_libraries})
    # Function names for the stack traces of exceptions.
    set_property(TARGET ${target} PROPERTY ENABLE_EXPORTS ON)
endfunction()

function(kelto_program name)
    cmake_parse_arguments(arg "" "FOLDER" "USES" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${arg_FOLDER}/*.cpp)
    add_executable(${name} ${sources})
    kelto_link(${name} ${arg_USES})
endfunction()

# The target game_data: all families as the game reads them, in data/ beside the programs; and the maps of the campaigns.
function(kelto_game_data)
    cmake_parse_arguments(arg "" "SCHEMAS;ROWS;ASSETS" "" ${ARGN})
    set(maps ${CMAKE_SOURCE_DIR}/${arg_ASSETS}/campaigns/made)
    file(GLOB_RECURSE campaigns CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${arg_ROWS}/Campaign*.json
         ${CMAKE_SOURCE_DIR}/${arg_ROWS}/LevelData/*.json ${CMAKE_SOURCE_DIR}/${arg_ROWS}/features/*.json)
    file(CONFIGURE OUTPUT campaigns.files CONTENT "${campaigns}") # so that a removed file is noticed too
    add_custom_command(
        OUTPUT ${maps}/flags.timelines.json
        COMMAND ${CMAKE_SOURCE_DIR}/tools/levelmaps/make
        DEPENDS ${CMAKE_SOURCE_DIR}/tools/levelmaps/make ${campaigns} ${CMAKE_BINARY_DIR}/campaigns.files
        COMMENT "Maps of the campaigns" VERBATIM)
    file(GLOB_RECURSE sources FOLLOW_SYMLINKS CONFIGURE_DEPENDS
         ${CMAKE_SOURCE_DIR}/${arg_SCHEMAS}/*.fbs ${CMAKE_SOURCE_DIR}/${arg_SCHEMAS}/*.families
         ${CMAKE_SOURCE_DIR}/${arg_ROWS}/*.json ${CMAKE_SOURCE_DIR}/${arg_ASSETS}/*.json)
    list(FILTER sources EXCLUDE REGEX "/${arg_ASSETS}/campaigns/made/")
    file(CONFIGURE OUTPUT game_data.files CONTENT "${sources}") # likewise
    set(stamp ${CMAKE_BINARY_DIR}/game_data.stamp)
    add_custom_command(
        OUTPUT ${stamp}
        COMMAND gamedata ${arg_SCHEMAS} ${arg_ROWS} ${arg_ASSETS} ${CMAKE_BINARY_DIR}/data
        COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        DEPENDS gamedata ${maps}/flags.timelines.json ${sources} ${CMAKE_BINARY_DIR}/game_data.files
        COMMENT "Game data" VERBATIM)
    add_custom_target(game_data ALL DEPENDS ${stamp})
endfunction()

# One test program for each library, from the *.cpp below tests/NAME, with a ctest entry for each shard.
function(kelto_tests name)
    cmake_parse_arguments(arg "" "SHARDS" "USES" ${ARGN})
    find_package(GTest REQUIRED)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
    add_executable(${name}_tests ${sources} ${CMAKE_SOURCE_DIR}/tests/support/Main.cpp)
    if(TARGET ${name})
        list(PREPEND arg_USES ${name})
    endif()
    kelto_link(${name}_tests ${arg_USES})
    target_link_libraries(${name}_tests PRIVATE GTest::gtest)
    # Tests do little work themselves: optimizing them would take longer than it saves.
    # Failures name their file relative to the root: the compiler cache may have it from another checkout.
    target_compile_options(${name}_tests PRIVATE -O0 "SHELL:-Xclang -fno-validate-pch"
                           -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)
    if(NOT arg_SHARDS)
        set(arg_SHARDS 1)
    endif()
    foreach(shard RANGE 1 ${arg_SHARDS})
        math(EXPR index "${shard} - 1")
        add_test(NAME ${name}.${shard} COMMAND ${name}_tests)
        set_tests_properties(${name}.${shard} PROPERTIES TIMEOUT 600
                             ENVIRONMENT "GTEST_TOTAL_SHARDS=${arg_SHARDS};GTEST_SHARD_INDEX=${index}")
    endforeach()
endfunction()

function(kelto_bench name)
    cmake_parse_arguments(arg "" "" "USES" ${ARGN})
    find_package(benchmark REQUIRED)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${name}/*.cpp)
    add_executable(${name}_bench ${sources} ${CMAKE_SOURCE_DIR}/bench/support/Allocations.cpp)
    kelto_link(${name}_bench ${name} ${arg_USES})
    target_link_libraries(${name}_bench PRIVATE benchmark::benchmark_main)
endfunction()

# A fuzzer that feeds damaged input to readers, from tests/fuzz/NAME.cpp: see tests/fuzz/Fuzz.h.
function(kelto_fuzz name)
    cmake_parse_arguments(arg "" "" "USES" ${ARGN})
    add_executable(fuzz_${name} ${CMAKE_SOURCE_DIR}/tests/fuzz/${name}.cpp ${CMAKE_SOURCE_DIR}/tests/fuzz/Main.cpp)
    kelto_link(fuzz_${name} ${arg_USES})
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    add_dependencies(fuzz fuzz_${name})
endfunction()
