# CMake builds for 64-bit Windows with Debian's MinGW. Of libraries, only those built for Windows are looked at:
# ./package keeps them in build/windows/libraries.
set(CMAKE_SYSTEM_NAME Windows)
set(CMAKE_SYSTEM_PROCESSOR x86_64)

# The "posix" compilers know std::thread and std::mutex; the others don't.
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

# Nobody needs to know in which folder the program was built.
cmake_path(SET project NORMALIZE "${CMAKE_CURRENT_LIST_DIR}/../..")
set(CMAKE_C_FLAGS_INIT "\"-ffile-prefix-map=${project}=\"")
set(CMAKE_CXX_FLAGS_INIT "\"-ffile-prefix-map=${project}=\"")

# OpenSSL needs some of the system's libraries then; CMake adds them when it is told.
set(OPENSSL_USE_STATIC_LIBS ON)

# Tests run under Wine.
set(CMAKE_CROSSCOMPILING_EMULATOR wine)

# Qt's tools that run during a build are this machine's; they must be of the same version.
execute_process(COMMAND gcc -dumpmachine OUTPUT_VARIABLE machine OUTPUT_STRIP_TRAILING_WHITESPACE)
set(QT_HOST_PATH /usr)
set(QT_HOST_PATH_CMAKE_DIR "/usr/lib/${machine}/cmake")
