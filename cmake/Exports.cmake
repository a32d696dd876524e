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
