# Language level, warnings, sanitizers, and the tools that keep a rebuild short.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_C_STANDARD 99)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

if(PROJECT_IS_TOP_LEVEL)
    add_compile_options(-Wall -Wextra -Wpedantic -Wno-missing-field-initializers -Werror)
else()
    add_compile_options(-w) # What a program that includes the project asks of its own sources
endif()
add_compile_definitions($<$<CONFIG:Debug>:_GLIBCXX_ASSERTIONS>)

if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    # GCC 12 raises these inside the standard library's inlined code, where nothing is wrong.
    add_compile_options(-Wno-restrict -Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow
                        -Wno-stringop-overread)
    # Its vectorizer drops the rounding of a double that goes to float and back, for x and y but not for z.
    add_compile_options(-fno-tree-vectorize)
else()
    # GCC 12's std::stable_sort uses what is deprecated. It hides that, but not from a precompiled header's user.
    add_compile_options(-Wno-deprecated-declarations "SHELL:-Xclang -fno-pch-timestamp")
endif()

set(TSRN_SANITIZERS "" CACHE STRING "Sanitizers to build with, as -fsanitize takes them")
if(TSRN_SANITIZERS)
    add_compile_options(-fsanitize=${TSRN_SANITIZERS} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${TSRN_SANITIZERS})
endif()

option(TSRN_QUICK_REBUILDS "Use ccache and mold where they are installed" OFF)
if(TSRN_QUICK_REBUILDS)
    find_program(TSRN_CCACHE ccache)
    find_program(TSRN_MOLD mold)
endif()
if(TSRN_CCACHE)
    # Judged by its preprocessed text, a precompiled header would outlive a change of comments, and clang refuses that.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_DEPEND=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${TSRN_CCACHE})
endif()
if(TSRN_MOLD)
    add_link_options(-fuse-ld=mold)
endif()
add_link_options(LINKER:--as-needed)
