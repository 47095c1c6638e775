# module(FOLDER USES ...): adds a library from the sources in src/FOLDER, and a program that runs the tests in tests/FOLDER.
# Source files are found automatically. A module inside another module's folder must be declared before the outer one.
# The presets "play" and "test" use unity builds, which compile several files of a module as one: the names in their
# anonymous namespaces must differ.

# Headers that nearly every file includes are precompiled once for all modules and programs, and once for all tests. All
# users need the same compiler flags, and these headers must not depend on a definition that only one module has.
function(add_precompiled_headers NAME)
  add_library(${NAME} OBJECT ${CMAKE_SOURCE_DIR}/cmake/common_headers.cpp)
  target_precompile_headers(${NAME} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/common_headers.h ${ARGN})
endfunction()
add_precompiled_headers(common_headers)
add_precompiled_headers(common_test_headers <gmock/gmock.h>)
target_link_libraries(common_test_headers PRIVATE GTest::gmock)

function(find_sources OUT FOLDER)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${FOLDER}/*.cpp)
  list(FILTER found EXCLUDE REGEX "/main\\.cpp$")
  set(${OUT} ${found} PARENT_SCOPE)
endfunction()

# Sets OUT to the libraries to link for a list of module names and other libraries. A module is linked as a whole:
# otherwise the linker would drop window classes that only scene files refer to.
function(resolve_libraries OUT)
  set(libraries)
  foreach(other ${ARGN})
    string(REPLACE "/" "_" target module_${other})
    if(NOT TARGET ${target})
      list(APPEND libraries ${other})
      continue()
    endif()
    get_target_property(type ${target} TYPE)
    if(type STREQUAL "STATIC_LIBRARY")
      list(APPEND libraries "$<LINK_LIBRARY:WHOLE_ARCHIVE,${target}>")
    else()
      list(APPEND libraries ${target})
    endif()
  endforeach()
  set(${OUT} ${libraries} PARENT_SCOPE)
endfunction()

function(module FOLDER)
  cmake_parse_arguments(MODULE "" "" "USES" ${ARGN})
  string(REPLACE "/" "_" name module_${FOLDER})
  resolve_libraries(uses ${MODULE_USES})

  find_sources(sources ${CMAKE_SOURCE_DIR}/src/${FOLDER})
  find_sources(tests ${CMAKE_SOURCE_DIR}/tests/${FOLDER})
  get_property(declared_modules GLOBAL PROPERTY KORVANE_MODULES)
  set_property(GLOBAL APPEND PROPERTY KORVANE_MODULES ${FOLDER})
  foreach(inner ${declared_modules})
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

# test_program(FOLDER USES FILE ...): adds the program that runs the tests of one folder. It links the module or library USES.
function(test_program FOLDER USES)
  resolve_libraries(uses ${USES})
  string(REPLACE "/" "_" target test_${FOLDER})
  add_executable(${target} ${ARGN})
  target_precompile_headers(${target} REUSE_FROM common_test_headers)
  set_target_properties(${target} PROPERTIES UNITY_BUILD OFF) # so test files can define the same names
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_definitions(${target} PRIVATE TEST_DATA="${CMAKE_SOURCE_DIR}/tests/data/"
                             ASSETS="${CMAKE_SOURCE_DIR}/assets/")
  add_assets_dependency(${target} ${USES})
  target_link_libraries(${target} PRIVATE ${uses} GTest::gtest GTest::gmock GTest::gtest_main)
  set(suites "${CMAKE_CURRENT_BINARY_DIR}/${target}_suites.cmake")
  file(GENERATE OUTPUT "${suites}" CONTENT
       "set(PROGRAM \"$<TARGET_FILE:${target}>\")\nset(FOLDER ${FOLDER})\ninclude(\"${CMAKE_SOURCE_DIR}/cmake/test_suites.cmake\")\n")
  # The modules that are declared last have the slowest tests, which therefore start first.
  get_property(otherSuites DIRECTORY PROPERTY TEST_INCLUDE_FILES)
  set_property(DIRECTORY PROPERTY TEST_INCLUDE_FILES "${suites}" ${otherSuites})
endfunction()

# program(NAME SOURCES FILES USES ...): adds an executable. SOURCES are given without ".cpp" and belong to no module.
function(program NAME)
  cmake_parse_arguments(PROGRAM "" "" "SOURCES;USES" ${ARGN})
  list(TRANSFORM PROGRAM_SOURCES APPEND .cpp)
  add_executable(${NAME} ${PROGRAM_SOURCES})
  target_precompile_headers(${NAME} REUSE_FROM common_headers)
  target_include_directories(${NAME} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_definitions(${NAME} PRIVATE ASSETS="${CMAKE_SOURCE_DIR}/assets/")
  add_assets_dependency(${NAME} ${PROGRAM_USES})
  resolve_libraries(uses ${PROGRAM_USES})
  target_link_libraries(${NAME} PRIVATE ${uses})
endfunction()
