# Writes Unbuilt.cpp: for each operation table in Core/API, a function that fills it with procedures which end the
# program with the operation's name. An operation that two domains declare ends the build.
# Run as: cmake "-DHEADERS=...;..." -DOUTPUT=... -P Unbuilt.cmake
set(includes "")
set(code "")
set(all "")
foreach(header IN LISTS HEADERS)
    get_filename_component(file "${header}" NAME)
    string(APPEND includes "#include \"Core/API/${file}\"\n")
    file(STRINGS "${header}" lines REGEX "^struct [A-Za-z0-9_]+[^;]*{|\\(\\*[A-Za-z0-9_]+\\)(\\(|$)|^}")
    set(table "")
    foreach(line IN LISTS lines)
        if(line MATCHES "^struct ([A-Za-z0-9_]+(Procs|Suite))[^;]*{")
            set(table "${CMAKE_MATCH_1}")
            set(stubs "")
            set(fills "")
            # The drawing tables belong to the views, all other Procs are parts of HostProcs.
            set(inHostProcs FALSE)
            if(table MATCHES "Procs$" AND NOT table MATCHES "DrawProcs$")
                set(inHostProcs TRUE)
            endif()
            if(line MATCHES "}")
                set(table "")
            endif()
        elseif(line MATCHES "^}" AND table)
            string(APPEND code "${stubs}\ntemplate <> void FillUnbuilt([[maybe_unused]] ${table}& table) {\n${fills}}\n")
            if(inHostProcs)
                string(APPEND all "    FillUnbuilt<${table}>(procs);\n")
            endif()
            set(table "")
        elseif(table AND line MATCHES "^    [^ /][^(]*\\(\\*([A-Za-z0-9_]+)\\)(\\(|$)")
            set(operation "${CMAKE_MATCH_1}")
            if(inHostProcs)
                if(DEFINED "domain_${operation}")
                    message(FATAL_ERROR "${operation} is declared in ${domain_${operation}} and in ${table}")
                endif()
                set("domain_${operation}" "${table}")
            endif()
            string(APPEND stubs "static void ${table}_${operation}() { EndAtUnbuilt(\"${table}\", \"${operation}\"); }\n")
            string(APPEND fills "    Fill(table.${operation}, ${table}_${operation});\n")
        endif()
    endforeach()
endforeach()
set(text "// Made by cmake/Unbuilt.cmake from the headers of Core/API.
${includes}#include \"Platform/Host/Ground/Unbuilt.h\"

template <class Procedure> static void Fill(Procedure& entry, void (*unbuilt)()) {
    entry = reinterpret_cast<Procedure>(reinterpret_cast<void*>(unbuilt));
}

${code}
void FillUnbuilt([[maybe_unused]] HostProcs& procs) {
${all}}
")
file(WRITE "${OUTPUT}" "${text}")
