# Writes exports.inc into this folder's build folder, with a line for each call that a public header declares and whose
# name begins with the expression `prefix`. In `line`, \1 stands for that beginning and \2 for the rest of the name.
function(tsrn_list_exports prefix line)
    file(GLOB headers CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/include/tsrn/*.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${headers})
    set(exports "")
    foreach(header IN LISTS headers)
        file(READ ${header} text)
        string(REGEX MATCHALL "\nTSRN_API [^(]* ${prefix}[A-Za-z0-9_]+" declarations "${text}")
        list(TRANSFORM declarations REPLACE ".* (${prefix})([A-Za-z0-9_]+)$" "${line}\n")
        string(APPEND exports ${declarations})
    endforeach()
    file(CONFIGURE OUTPUT exports.inc CONTENT "${exports}")
endfunction()

# Gives a source of this folder the numbers of tsrn/formats.h that read or write anything, as TSRN_EVERY_READ_NUMBER and
# TSRN_EVERY_WRITE_NUMBER, so that a new format cannot be left out there.
function(tsrn_list_format_numbers source)
    set(header ${PROJECT_SOURCE_DIR}/include/tsrn/formats.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
    foreach(direction READ WRITE)
        file(STRINGS ${header} numbers REGEX "^ +TSRN_${direction}_[A-Z0-9_]+ = ")
        list(FILTER numbers EXCLUDE REGEX "loads nothing")
        list(TRANSFORM numbers REPLACE "^ +([A-Z0-9_]+).*" "\\1")
        list(JOIN numbers , numbers)
        set_property(SOURCE ${source} APPEND PROPERTY COMPILE_DEFINITIONS TSRN_EVERY_${direction}_NUMBER=${numbers})
    endforeach()
endfunction()
