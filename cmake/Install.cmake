# The library and its headers, with a CMake package and a pkg-config file. All of it can be moved once installed.

include(CMakePackageConfigHelpers)
include(GNUInstallDirs)

install(TARGETS tsrn EXPORT Tsrn INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(DIRECTORY include/tsrn TYPE INCLUDE)

set(packageFolder ${CMAKE_INSTALL_LIBDIR}/cmake/Tsrn)
install(EXPORT Tsrn FILE TsrnConfig.cmake NAMESPACE Tsrn:: DESTINATION ${packageFolder})
write_basic_package_version_file(TsrnConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/TsrnConfigVersion.cmake DESTINATION ${packageFolder})

file(RELATIVE_PATH headersFromPkgConfig ${CMAKE_INSTALL_FULL_LIBDIR}/pkgconfig ${CMAKE_INSTALL_FULL_INCLUDEDIR})
configure_file(cmake/tsrn.pc.in tsrn.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/tsrn.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
