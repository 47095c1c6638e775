# Compiler flags for all targets, and a compiler cache that all build folders share.
add_compile_options(-Wall -Wextra)
if(CMAKE_SYSTEM_PROCESSOR STREQUAL "x86_64")
  add_compile_options(-march=x86-64-v2) # any PC since 2010; the rules spend most of their time counting bits
endif()
# GCC 12 wrongly reports overlaps and overflows where short strings are concatenated.
add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-restrict> $<$<CXX_COMPILER_ID:GNU>:-Wno-stringop-overflow>
                    $<$<CXX_COMPILER_ID:GNU>:-Wno-array-bounds>)
if(CMAKE_UNITY_BUILD)
  # In a unity build, GCC takes the source files for headers and warns about types in anonymous namespaces.
  add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
endif()
# Other compilers may have further warnings: those are shown, but they do not stop the build.
if(KORVANE_STRICT AND "${CMAKE_CXX_COMPILER_ID} ${CMAKE_CXX_COMPILER_VERSION}" MATCHES "^GNU (12|14|16)\\.")
  add_compile_options(-Werror)
endif()
if(KORVANE_SANITIZE)
  # Coroutines compile slowly with sanitizers. The disabled checks take a third of that time and rarely find anything. With GCC, the check
  # for overflows of pointers would also double the size of the programs, and every test suite starts one.
  add_compile_options(-fsanitize=address,undefined -fno-sanitize=null,alignment,vptr,object-size
                      $<$<CXX_COMPILER_ID:GNU>:-fno-sanitize=pointer-overflow>
                      -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  # With sanitizers, GCC 12 wrongly reports uninitialised variables in std::regex.
  add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-maybe-uninitialized>)
  add_link_options(-fsanitize=address,undefined)
  # The sanitizers add hundreds of thousands of addresses to a program. At a fixed place in memory, they need not be adjusted at
  # each start.
  add_compile_options(-fno-pie)
  add_link_options(-no-pie)
  add_compile_definitions(_GLIBCXX_ASSERTIONS) # an index out of range, such as -1, aborts the test
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
  # Without this option, mold 1.10 sometimes creates a program that cannot start ("cannot apply additional memory protection"):
  # if a thread-local variable would lie in the last bytes of a page.
  add_link_options(-Wl,-z,separate-code)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # With a base directory, copies of the project in other folders can use the same cached results. If the path contains a
  # space, the results would keep the old path after the project has moved, and every start would compile them again.
  if(NOT CMAKE_SOURCE_DIR MATCHES " ")
    set(base CCACHE_BASEDIR=${CMAKE_SOURCE_DIR})
  endif()
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env ${base} CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  add_compile_options(-fpch-preprocess)
endif()

# Limits the parallel compilations by memory: each can need 512 MB, and baking the assets needs another 2 GB.
cmake_host_system_information(RESULT memory QUERY TOTAL_PHYSICAL_MEMORY)
math(EXPR jobs "(${memory} - 2048) / 512")
if(jobs LESS 1)
  set(jobs 1)
endif()
set_property(GLOBAL PROPERTY JOB_POOLS compile_pool=${jobs})
set(CMAKE_JOB_POOL_COMPILE compile_pool)
