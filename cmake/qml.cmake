# Compiled QML starts and runs faster, but each change of what QML sees of C++ compiles all of it anew.
option(KOLTA_COMPILED_QML "Compile QML ahead of time, as for releases and benchmarks" OFF)
set(KOLTA_QML_OPTIONS)
if(NOT KOLTA_COMPILED_QML)
    set(KOLTA_QML_OPTIONS NO_CACHEGEN)
endif()

# A layer with a QML module: all QML files of its folders. The files lie side by side in the module, whatever their
# folder, so that each sees all others without an import; their names are therefore unique.
#
#   kolta_qml_layer(name URI FOLDERS folder... LINKS target...)
set(QT_QML_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/qml)

function(kolta_qml_layer name uri)
    kolta_layer(${name} ${ARGN})
    cmake_parse_arguments(layer "" "" "FOLDERS;LINKS" ${ARGN})
    set(files)
    set(header_folders)
    foreach(folder IN LISTS layer_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR}
            ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.qml)
        list(APPEND files ${found})
        file(GLOB_RECURSE headers ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.h)
        foreach(header IN LISTS headers)
            get_filename_component(header_folder ${header} DIRECTORY)
            list(APPEND header_folders ${header_folder})
        endforeach()
    endforeach()
    foreach(file IN LISTS files)
        get_filename_component(alias ${file} NAME)
        set_source_files_properties(${file} PROPERTIES QT_RESOURCE_ALIAS ${alias})
    endforeach()
    qt_add_qml_module(${name}
        URI ${uri}
        VERSION 1.0
        RESOURCE_PREFIX /qt/qml
        IMPORT_PATH ${QT_QML_OUTPUT_DIRECTORY}
        NO_PLUGIN
        ${KOLTA_QML_OPTIONS}
        QML_FILES ${files})

    # Qt lets the layer see all of src/; only its generated registration needs more, the headers by their bare names.
    get_target_property(includes ${name} INCLUDE_DIRECTORIES)
    list(REMOVE_ITEM includes ${CMAKE_CURRENT_SOURCE_DIR})
    set_target_properties(${name} PROPERTIES INCLUDE_DIRECTORIES "${includes}")
    list(REMOVE_DUPLICATES header_folders)
    list(TRANSFORM header_folders PREPEND "-I" OUTPUT_VARIABLE header_options)
    set_source_files_properties(${CMAKE_CURRENT_BINARY_DIR}/${name}_qmltyperegistrations.cpp PROPERTIES
        COMPILE_OPTIONS "${header_options}")
endfunction()
