# The clang that scripts/packages.txt names.

file(STRINGS ${CMAKE_CURRENT_LIST_DIR}/../scripts/packages.txt CMAKE_C_COMPILER REGEX "^clang-[0-9]+$")
string(REPLACE clang clang++ CMAKE_CXX_COMPILER ${CMAKE_C_COMPILER})
