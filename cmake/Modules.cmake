# Defines the library of a module from all source files in the current folder. USES lists the modules and libraries that
# it links. The module may also use everything that those link.
function(vantrelle_module name)
  cmake_parse_arguments(ARG "" "" "USES" ${ARGN})
  # The paths are relative so that the filters below ignore the names of folders above the project.
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE "${CMAKE_CURRENT_SOURCE_DIR}"
       "${CMAKE_CURRENT_SOURCE_DIR}/*.cpp" "${CMAKE_CURRENT_SOURCE_DIR}/*.h")
  list(FILTER sources EXCLUDE REGEX "^main/")  # source of an executable that uses the module
  if(WIN32)
    list(FILTER sources EXCLUDE REGEX "_(unix|linux|macos)\\.cpp$")
  else()
    list(FILTER sources EXCLUDE REGEX "_windows\\.cpp$")
  endif()
  # AUTOMOC finds new headers only after a CMake file has changed, so a generated file lists all sources.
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
