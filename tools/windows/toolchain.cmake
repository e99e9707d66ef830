# CMake toolchain for 64-bit Windows with Debian's MinGW. CMake searches for libraries only among those for Windows,
# which ./package builds in build/windows/libraries.
set(CMAKE_SYSTEM_NAME Windows)
set(CMAKE_SYSTEM_PROCESSOR x86_64)

# Only the "posix" compilers support std::thread and std::mutex.
set(CMAKE_C_COMPILER x86_64-w64-mingw32-gcc-posix)
set(CMAKE_CXX_COMPILER x86_64-w64-mingw32-g++-posix)
set(CMAKE_RC_COMPILER x86_64-w64-mingw32-windres)

cmake_path(SET libraries NORMALIZE "${CMAKE_CURRENT_LIST_DIR}/../../build/windows/libraries")
set(CMAKE_FIND_ROOT_PATH "${libraries}" /usr/x86_64-w64-mingw32)
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_INCLUDE ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_PACKAGE ONLY)
set(ENV{PKG_CONFIG_LIBDIR} "${libraries}/lib/pkgconfig")

# Keeps the path of the project's folder out of the program.
cmake_path(SET project NORMALIZE "${CMAKE_CURRENT_LIST_DIR}/../..")
set(CMAKE_C_FLAGS_INIT "\"-ffile-prefix-map=${project}=\"")
set(CMAKE_CXX_FLAGS_INIT "\"-ffile-prefix-map=${project}=\"")

# Makes CMake also link the Windows libraries that a static OpenSSL needs.
set(OPENSSL_USE_STATIC_LIBS ON)

set(CMAKE_CROSSCOMPILING_EMULATOR wine)

# Qt's build tools, such as moc, run on this computer. Their version must be that of the Qt libraries for Windows.
execute_process(COMMAND gcc -dumpmachine OUTPUT_VARIABLE machine OUTPUT_STRIP_TRAILING_WHITESPACE)
set(QT_HOST_PATH /usr)
set(QT_HOST_PATH_CMAKE_DIR "/usr/lib/${machine}/cmake")
