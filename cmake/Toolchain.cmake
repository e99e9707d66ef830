# Compiler and linker options for all targets
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_AUTOMOC ON)

find_program(CCACHE ccache)
if(CCACHE)
  # With relative paths in the cache, other checkouts can reuse its results.
  set(CMAKE_CXX_COMPILER_LAUNCHER
      ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND NOT WIN32)
  add_link_options(-fuse-ld=mold)
endif()

if(MSVC)
  add_compile_options(/W4 /utf-8 /permissive-)
else()
  add_compile_options(-Wall -Wextra -Wpedantic)
  if(NOT CMAKE_UNITY_BUILD)
    add_compile_options(-Wshadow)  # in a unity build, it would warn about names from other files
  endif()
  add_compile_options(-Wnon-virtual-dtor -Woverloaded-virtual)
endif()
if(VANTRELLE_WERROR)
  set(CMAKE_COMPILE_WARNING_AS_ERROR ON)
endif()
if(VANTRELLE_SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()

add_compile_definitions(QT_NO_CAST_FROM_BYTEARRAY QT_NO_FOREACH)
if(WIN32)
  add_compile_definitions(NOMINMAX)  # libcurl includes windows.h, whose macros would break std::min
endif()
