# room(FOLDER USES ...): the library of one folder of src/, and the tests of the same folder of tests/.
# A room below another one's folder is a library of its own, and is named before it. Files are found by themselves.
# The presets "play" and "test" compile several of a room's files as one: names in `namespace {}` must be unlike each
# other within a room.

# What nearly every file includes is parsed once for all rooms and programs, and once more for all tests. That needs the
# same flags everywhere; definitions of a single room may not be named by these headers.
function(precompiled NAME)
  add_library(${NAME} OBJECT ${CMAKE_SOURCE_DIR}/cmake/common_headers.cpp)
  target_precompile_headers(${NAME} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/common_headers.h ${ARGN})
endfunction()
precompiled(common_headers)
precompiled(common_test_headers <gmock/gmock.h>)
target_link_libraries(common_test_headers PRIVATE GTest::gmock)

function(files_of_folder OUT FOLDER)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${FOLDER}/*.cpp)
  list(FILTER found EXCLUDE REGEX "/main\\.cpp$")
  set(${OUT} ${found} PARENT_SCOPE)
endfunction()

# What to link for a room or another library. Rooms are linked whole: a window's class is known by its name in the
# scene files only, and a linker would leave out what no code names.
function(link_names OUT)
  set(names)
  foreach(other ${ARGN})
    string(REPLACE "/" "_" id room_${other})
    if(NOT TARGET ${id})
      list(APPEND names ${other})
      continue()
    endif()
    get_target_property(kind ${id} TYPE)
    if(kind STREQUAL "STATIC_LIBRARY")
      list(APPEND names "$<LINK_LIBRARY:WHOLE_ARCHIVE,${id}>")
    else()
      list(APPEND names ${id})
    endif()
  endforeach()
  set(${OUT} ${names} PARENT_SCOPE)
endfunction()

function(room FOLDER)
  cmake_parse_arguments(ROOM "" "" "USES" ${ARGN})
  string(REPLACE "/" "_" name room_${FOLDER})
  link_names(uses ${ROOM_USES})

  files_of_folder(sources ${CMAKE_SOURCE_DIR}/src/${FOLDER})
  files_of_folder(tests ${CMAKE_SOURCE_DIR}/tests/${FOLDER})
  get_property(before GLOBAL PROPERTY KORVANE_ROOMS)
  set_property(GLOBAL APPEND PROPERTY KORVANE_ROOMS ${FOLDER})
  foreach(inner ${before})
    if(inner MATCHES "^${FOLDER}/")
      list(FILTER sources EXCLUDE REGEX "/src/${inner}/")
      list(FILTER tests EXCLUDE REGEX "/tests/${inner}/")
    endif()
  endforeach()

  if(sources)
    add_library(${name} STATIC ${sources})
    target_precompile_headers(${name} REUSE_FROM common_headers)
    set(scope PUBLIC)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} ${scope} ${uses})

  if(tests)
    test_program(${FOLDER} ${FOLDER} ${tests})
  endif()
endfunction()

# test_program(FOLDER USES FILE ...): the tests of one folder, which need a room or library.
function(test_program FOLDER USES)
  link_names(uses ${USES})
  string(REPLACE "/" "_" id test_${FOLDER})
  add_executable(${id} ${ARGN})
  target_precompile_headers(${id} REUSE_FROM common_test_headers)
  set_target_properties(${id} PROPERTIES UNITY_BUILD OFF) # tests may have what names they like
  target_include_directories(${id} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_definitions(${id} PRIVATE TEST_DATA="${CMAKE_SOURCE_DIR}/tests/data/"
                             ASSETS="${CMAKE_SOURCE_DIR}/assets/")
  show_or_play(${id} ${USES})
  target_link_libraries(${id} PRIVATE ${uses} GTest::gtest GTest::gmock GTest::gtest_main)
  gtest_discover_tests(${id} TEST_PREFIX "${FOLDER}: " DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 300)
endfunction()

# program(NAME SOURCES FOLDER-OR-FILES USES ...): an executable from files that are no room's.
function(program NAME)
  cmake_parse_arguments(PROGRAM "" "" "SOURCES;USES" ${ARGN})
  list(TRANSFORM PROGRAM_SOURCES APPEND .cpp)
  add_executable(${NAME} ${PROGRAM_SOURCES})
  target_precompile_headers(${NAME} REUSE_FROM common_headers)
  target_include_directories(${NAME} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_definitions(${NAME} PRIVATE ASSETS="${CMAKE_SOURCE_DIR}/assets/")
  show_or_play(${NAME} ${PROGRAM_USES})
  link_names(uses ${PROGRAM_USES})
  target_link_libraries(${NAME} PRIVATE ${uses})
endfunction()
