# Compiled QML starts and runs faster, but each change of what QML sees of C++ compiles all of it anew.
option(KOLTA_COMPILED_QML "Compile QML ahead of time, as for releases and benchmarks" OFF)
set(KOLTA_QML_OPTIONS)
if(NOT KOLTA_COMPILED_QML)
    set(KOLTA_QML_OPTIONS NO_CACHEGEN)
endif()
set(QT_QML_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/qml)

# A layer with a QML module: all QML files of its folders. The files lie side by side in the module, whatever their
# folder, so that each sees all others without an import; their names are therefore unique.
#
#   kolta_qml_layer(name URI FOLDERS folder... LINKS target... [ROOMS folder...])
#
# Folders that ROOMS name (with wildcards) are compiled as QML modules of their own, which the layer's module imports:
# a changed type then compiles the registration and the meta objects of its room alone. Nobody else needs to know.
function(kolta_qml_layer name uri)
    cmake_parse_arguments(layer "" "" "FOLDERS;LINKS;ROOMS" ${ARGN})
    kolta_layer(${name} FOLDERS ${layer_FOLDERS} LINKS ${layer_LINKS})
    string(REPLACE "." "/" module ${uri})
    set(module ${QT_QML_OUTPUT_DIRECTORY}/${module})
    file(MAKE_DIRECTORY ${module})
    set(files)
    foreach(folder IN LISTS layer_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.qml)
        foreach(file IN LISTS found)
            get_filename_component(alias ${file} NAME)
            if(${module}/${alias} IN_LIST files)
                message(FATAL_ERROR "A second QML file has the name of ${file}")
            endif()
            file(CREATE_LINK ${file} ${module}/${alias} SYMBOLIC)       # else Qt copies each there, by a process of its own
            set_source_files_properties(${module}/${alias} PROPERTIES QT_RESOURCE_ALIAS ${alias})
            list(APPEND files ${module}/${alias})
        endforeach()
    endforeach()
    set(rooms)
    if(layer_ROOMS)
        kolta_add_rooms(${name} LINKS ${layer_LINKS} ROOMS ${layer_ROOMS})
    endif()
    kolta_add_qml_module(${name} ${uri} ${KOLTA_QML_OPTIONS} IMPORTS ${rooms} QML_FILES ${files})
    if(NOT rooms)
        return()
    endif()

    # Who refers to the layer's module has the rooms' modules, too, or the linker would drop them.
    file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/${name}_rooms.h CONTENT "${references}")
    set_source_files_properties(${CMAKE_CURRENT_BINARY_DIR}/${name}_qmltyperegistrations.cpp PROPERTIES
        SKIP_PRECOMPILE_HEADERS ON COMPILE_OPTIONS "-include;${CMAKE_CURRENT_BINARY_DIR}/${name}_rooms.h")
    if(KOLTA_COMPILED_QML)                              # it knows the rooms' types
        get_target_property(compiled ${name} SOURCES)
        list(FILTER compiled INCLUDE REGEX "/qmlcache/.*_qml\\.cpp$")
        foreach(file IN LISTS compiled)
            add_custom_command(OUTPUT ${file} APPEND DEPENDS ${types})
        endforeach()
    endif()
endfunction()

function(kolta_add_qml_module name uri)
    qt_add_qml_module(${name} URI ${uri} VERSION 1.0 RESOURCE_PREFIX /qt/qml IMPORT_PATH ${QT_QML_OUTPUT_DIRECTORY}
        NO_PLUGIN ${ARGN})

    # Qt lets the module see all of src/; only its generated registration needs more, the headers by their bare names.
    get_target_property(includes ${name} INCLUDE_DIRECTORIES)
    list(REMOVE_ITEM includes ${CMAKE_CURRENT_SOURCE_DIR})
    set_target_properties(${name} PROPERTIES INCLUDE_DIRECTORIES "${includes}")
    get_target_property(headers ${name} SOURCES)
    list(FILTER headers INCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/.*\\.h$")
    list(TRANSFORM headers REPLACE "/[^/]*$" "")
    list(REMOVE_DUPLICATES headers)
    list(TRANSFORM headers PREPEND "-I")
    set_source_files_properties(${CMAKE_CURRENT_BINARY_DIR}/${name}_qmltyperegistrations.cpp PROPERTIES
        COMPILE_OPTIONS "${headers}")
endfunction()

# Takes the layer's C++ apart into its rooms; the layer's library still holds all of it. Sets `rooms`, which the layer's
# module imports, `references` to their registrations, and the files with their `types`.
macro(kolta_add_rooms name)
    cmake_parse_arguments(room "" "" "LINKS;ROOMS" ${ARGN})
    get_target_property(sources ${name} SOURCES)
    file(GLOB folders RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} ${room_ROOMS})
    list(SORT folders ORDER DESCENDING)                 # a room inside another comes first
    foreach(folder IN LISTS folders)
        set(found ${sources})
        list(FILTER found INCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/${folder}/")
        if(NOT found)
            continue()
        endif()
        list(REMOVE_ITEM sources ${found})
        string(REPLACE "/" "_" room ${folder})
        string(REPLACE "/" "." room_uri Kolta/${folder})
        add_library(${room} STATIC EXCLUDE_FROM_ALL ${found})
        target_include_directories(${room} PRIVATE ${CMAKE_BINARY_DIR}/include/${name})
        target_link_libraries(${room} PRIVATE ${room_LINKS})
        kolta_use_precompiled(${room} kolta_precompiled_common)
        kolta_add_qml_module(${room} ${room_uri} NO_GENERATE_QMLDIR)
        file(CONFIGURE OUTPUT ${QT_QML_OUTPUT_DIRECTORY}/Kolta/${folder}/qmldir
            CONTENT "module ${room_uri}\ntypeinfo ${room}.qmltypes\n")
        list(APPEND sources $<TARGET_OBJECTS:${room}>)
        list(APPEND rooms ${room_uri}/auto)
        list(APPEND types ${QT_QML_OUTPUT_DIRECTORY}/Kolta/${folder}/${room}.qmltypes)
        string(APPEND references "extern void qml_register_types_Kolta_${room}();\n"
            "[[gnu::used]] static void (*const ${room})() = qml_register_types_Kolta_${room};\n")
    endforeach()
    set_target_properties(${name} PROPERTIES SOURCES "${sources}")
endmacro()
