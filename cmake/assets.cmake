# The baked pictures and sounds: one folder for all build folders. tools/bake knows what changed and is quick when
# nothing did, so every build runs it.
add_custom_target(bake_assets COMMAND ${CMAKE_SOURCE_DIR}/tools/bake VERBATIM)

# show_or_play(TARGET USES ...): a program that links the engine, directly or through another room, needs them.
function(show_or_play TARGET)
  link_names(waiting ${ARGN})
  set(seen)
  while(waiting)
    list(POP_FRONT waiting name)
    string(REGEX REPLACE "^\\$<LINK_LIBRARY:WHOLE_ARCHIVE,(.*)>$" "\\1" name ${name})
    if(name STREQUAL "room_engine")
      add_dependencies(${TARGET} bake_assets)
      return()
    endif()
    if(TARGET ${name} AND NOT name IN_LIST seen)
      list(APPEND seen ${name})
      get_target_property(more ${name} INTERFACE_LINK_LIBRARIES)
      if(more)
        list(APPEND waiting ${more})
      endif()
    endif()
  endwhile()
endfunction()

# Where the tree's assets are, seen from a built program: the tree may be moved, and its build/ be a link.
file(REAL_PATH ${CMAKE_BINARY_DIR} real_build)
file(REAL_PATH ${CMAKE_SOURCE_DIR} real_tree)
file(RELATIVE_PATH assets_from_program ${real_build}/bin ${real_tree}/assets)
