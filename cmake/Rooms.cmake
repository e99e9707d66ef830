# One folder under src/ is one room and one library. Its sources are the files in it; what it may use is
# what it links. Rooms above a room in the house come along with the ones it names.
function(vantrelle_room name)
  cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
  # Relative names, because the folder that holds the whole project may have any name.
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}"
       "${CMAKE_CURRENT_SOURCE_DIR}/*.cpp" "${CMAKE_CURRENT_SOURCE_DIR}/*.h")
  list(FILTER sources EXCLUDE REGEX "^main/")  # programs on top of the room
  if(WIN32)
    list(FILTER sources EXCLUDE REGEX "_(unix|linux|macos)\\.cpp$")
  else()
    list(FILTER sources EXCLUDE REGEX "_windows\\.cpp$")
  endif()
  # Automoc looks for new headers only after a list file has changed, and a glob changes none.
  file(CONFIGURE OUTPUT "${CMAKE_CURRENT_BINARY_DIR}/${name}_sources.cmake" CONTENT "# ${sources}\n")
  include("${CMAKE_CURRENT_BINARY_DIR}/${name}_sources.cmake")
  if(sources)
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC "${CMAKE_SOURCE_DIR}/src")
    target_link_libraries(${name} PUBLIC ${ARG_USES})
  else()
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${ARG_USES})
  endif()
endfunction()
