# CTest reads this when the tests start, once for each test program. PROGRAM is the program, and FOLDER its folder in tests/.
#
# Adds a CTest test for each suite of the program. The tests of a suite share a process, because with sanitizers, starting one often takes
# longer than a test. To run a single test, give its program the option --gtest_filter.
if(NOT EXISTS "${PROGRAM}")
  add_test("${FOLDER}: not built" "${PROGRAM}") # fails, unless the user has asked for other tests
  return()
endif()
set(list "${PROGRAM}.tests")
if("${PROGRAM}" IS_NEWER_THAN "${list}")
  execute_process(COMMAND "${PROGRAM}" --gtest_list_tests OUTPUT_VARIABLE output COMMAND_ERROR_IS_FATAL ANY)
  file(WRITE "${list}" "${output}")
endif()
file(STRINGS "${list}" suites REGEX "^[^ ]+\\.( |$)") # the lines of tests begin with spaces
if(NOT suites)
  message(FATAL_ERROR "${PROGRAM} has no tests")
endif()
foreach(suite IN LISTS suites)
  string(REGEX REPLACE "\\.( .*)?$" "" suite "${suite}")
  add_test("${FOLDER}: ${suite}" "${PROGRAM}" "--gtest_filter=${suite}.*")
  set_tests_properties("${FOLDER}: ${suite}" PROPERTIES TIMEOUT 600)
endforeach()
