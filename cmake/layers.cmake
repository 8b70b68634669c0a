# A layer is a library made of whole folders of src/. Its headers are reached as "folder/file.h", and only
# through the layer's own target: what a layer does not link, it cannot include.
#
#   kolta_layer(name FOLDERS folder... LINKS target...)
function(kolta_layer name)
    cmake_parse_arguments(layer "" "" "FOLDERS;LINKS" ${ARGN})
    set(sources)
    foreach(folder IN LISTS layer_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS
            ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.h)
        list(APPEND sources ${found})
        file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/include/${name})
        file(CREATE_LINK ${CMAKE_CURRENT_SOURCE_DIR}/${folder} ${CMAKE_BINARY_DIR}/include/${name}/${folder} SYMBOLIC)
    endforeach()
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${CMAKE_BINARY_DIR}/include/${name})
    target_link_libraries(${name} PUBLIC ${layer_LINKS})
    kolta_use_precompiled(${name} kolta_precompiled_common)
endfunction()
