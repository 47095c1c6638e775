# All build folders share one folder of baked pictures and sounds. Every build runs tools/bake, which only bakes what has
# changed and is quick otherwise.
add_custom_target(bake_assets COMMAND ${CMAKE_SOURCE_DIR}/tools/bake VERBATIM)

# add_assets_dependency(TARGET USES ...): bakes the assets before TARGET is built if it links the engine, directly or
# through another module.
function(add_assets_dependency TARGET)
  resolve_libraries(pending ${ARGN})
  set(visited)
  while(pending)
    list(POP_FRONT pending name)
    string(REGEX REPLACE "^\\$<LINK_LIBRARY:WHOLE_ARCHIVE,(.*)>$" "\\1" name ${name})
    if(name STREQUAL "module_engine")
      add_dependencies(${TARGET} bake_assets)
      return()
    endif()
    if(TARGET ${name} AND NOT name IN_LIST visited)
      list(APPEND visited ${name})
      get_target_property(dependencies ${name} INTERFACE_LINK_LIBRARIES)
      if(dependencies)
        list(APPEND pending ${dependencies})
      endif()
    endif()
  endwhile()
endfunction()

# The path from a built program to the assets. It is relative, so the project's folder can be moved, and it is computed
# from the real paths, since build/ can be a symbolic link.
file(REAL_PATH ${CMAKE_BINARY_DIR} real_build)
file(REAL_PATH ${CMAKE_SOURCE_DIR} real_tree)
file(RELATIVE_PATH assets_from_program ${real_build}/bin ${real_tree}/assets)
