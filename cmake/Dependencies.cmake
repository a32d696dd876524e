# All of these are Debian packages, listed in scripts/packages.txt.

find_package(PkgConfig REQUIRED)
find_package(ZLIB REQUIRED)
find_package(PNG REQUIRED)
find_package(JPEG REQUIRED)
find_package(TIFF REQUIRED)
find_package(GIF REQUIRED)
find_package(Fontconfig REQUIRED)
find_package(OpenGL REQUIRED COMPONENTS OpenGL EGL)
find_package(Qt6 REQUIRED COMPONENTS Widgets)
find_package(fmt REQUIRED)
find_package(tsl-robin-map REQUIRED)
pkg_check_modules(Minizip REQUIRED IMPORTED_TARGET minizip)
