# What the CMakeLists.txt of a folder says: tsrn_sources() under src/, tsrn_tests() under tests/.

function(tsrn_add_subfolders)
    file(GLOB lists CONFIGURE_DEPENDS */CMakeLists.txt)
    foreach(list IN LISTS lists)
        cmake_path(GET list PARENT_PATH folder)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# Adds this folder's sources, and its subfolders, to the library. With WITH_QT they are compiled with Qt.
function(tsrn_sources)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    if(WITH_QT IN_LIST ARGN)
        target_sources(tsrn_qt PRIVATE ${sources})
    else()
        target_sources(tsrn_core PRIVATE ${sources})
    endif()
    file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR}/src ${CMAKE_CURRENT_SOURCE_DIR})
    string(MAKE_C_IDENTIFIER ${folder} group)
    set_source_files_properties(${sources} TARGET_DIRECTORY tsrn_core PROPERTIES UNITY_GROUP ${group})
    tsrn_add_subfolders()
endfunction()

# Makes one test program of this folder's sources, named after the folder: tests/formats/dxf gives test_formats_dxf.
function(tsrn_tests)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    if(sources)
        file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR}/tests ${CMAKE_CURRENT_SOURCE_DIR})
        string(REPLACE / _ program test_${folder})
        add_executable(${program} ${sources})
        target_link_libraries(${program} PRIVATE tsrn_test_support tsrn_core tsrn_qt GTest::gtest_main)
        target_precompile_headers(${program} REUSE_FROM tsrn_test_support)
        # The precompiled header is only valid under the flags it was made with.
        set_target_properties(${program} PROPERTIES POSITION_INDEPENDENT_CODE OFF)
        target_compile_options(${program} PRIVATE -fPIC)
        # A test of real windows needs its X server and window manager to answer in time.
        set(processors 1)
        if(program MATCHES "window|dialog")
            set(processors 3)
        endif()
        gtest_discover_tests(${program} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
                             PROPERTIES PROCESSORS ${processors})
    endif()
    tsrn_add_subfolders()
endfunction()
