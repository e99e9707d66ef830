# Adds the icon font from its npm package to the target: the font files as Qt resources, and the names and code points
# of the icons as icon_names.inc, a generated table for C++.
function(vantrelle_icon_font target)
  set(package "${CMAKE_SOURCE_DIR}/assets/icon-font/node_modules/@fortawesome/fontawesome-free")
  set(names "${package}/scss/_variables.scss")
  if(NOT EXISTS "${names}")
    message(FATAL_ERROR "The icon font is missing. Build with ./run or ./check, or run 'npm ci' in assets/icon-font.")
  endif()

  # Lines such as: $fa-var-trash-can: \f2ed;
  file(STRINGS "${names}" lines REGEX "^\\$fa-var-")
  list(TRANSFORM lines REPLACE "^\\$fa-var-([a-z0-9-]+): *\\\\([0-9a-f]+).*$" "{\"\\1\", 0x\\2},")
  list(SORT lines)
  list(JOIN lines "\n" table)
  set(generated "${CMAKE_CURRENT_BINARY_DIR}/generated")
  file(CONFIGURE OUTPUT "${generated}/icon_names.inc" CONTENT "${table}\n" @ONLY)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS "${names}")
  target_include_directories(${target} PRIVATE "${generated}")

  # Compressed fonts would have to be unpacked at every start.
  qt_add_resources(${target} icon_font PREFIX "/icon-font" BASE "${package}/webfonts" OPTIONS --no-compress
                   FILES "${package}/webfonts/fa-solid-900.ttf" "${package}/webfonts/fa-brands-400.ttf")
endfunction()
