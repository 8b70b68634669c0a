# The media core that carries calls: LiveKit's client core, one shared library out of an npm package. kolta-room
# loads it from the folder "media-core" beside it, and the program runs without it, too.
find_package(Protobuf REQUIRED)
set(kolta_core_sum_x86_64 x64 409b9e1f32b5430df0f047044857c068c484a3e55085a33ddb5a7029db8c5e00)
set(kolta_core_sum_aarch64 arm64 b5d5d15cbea7bc9f6ad11f7a1f1da08a393cccacdacd927f806bede1d1933eac)

# Gives `target` the core's messages, and puts the core of their version beside the programs.
function(kolta_add_media_core target room)
    set(messages ${CMAKE_BINARY_DIR}/include/${target}/media_core.pb)
    file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/include/${target})
    add_custom_command(OUTPUT ${messages}.h ${messages}.cc
        COMMAND protobuf::protoc --proto_path=${room} --cpp_out=${CMAKE_BINARY_DIR}/include/${target} media_core.proto
        DEPENDS ${room}/media_core.proto VERBATIM)
    set_source_files_properties(${messages}.h ${messages}.cc PROPERTIES SKIP_AUTOGEN ON SKIP_PRECOMPILE_HEADERS ON)
    target_sources(${target} PRIVATE ${messages}.h ${messages}.cc)
    target_include_directories(${target} PRIVATE ${CMAKE_BINARY_DIR}/include/${target})
    target_link_libraries(${target} PRIVATE ${Protobuf_LITE_LIBRARIES})
    target_link_options(${target} PRIVATE LINKER:--export-dynamic-symbol=napi_*)         # see media_core.cpp

    set(home ${CMAKE_CURRENT_BINARY_DIR}/media-core)
    file(REMOVE_RECURSE ${home})
    foreach(folder tests benchmarks)
        file(CREATE_LINK ${home} ${CMAKE_BINARY_DIR}/${folder}/media-core SYMBOLIC)
    endforeach()
    if(NOT kolta_core_sum_${CMAKE_SYSTEM_PROCESSOR})
        message(WARNING "Building without calls: there is no media core for ${CMAKE_SYSTEM_PROCESSOR}")
        return()
    endif()
    list(GET kolta_core_sum_${CMAKE_SYSTEM_PROCESSOR} 0 processor)
    list(GET kolta_core_sum_${CMAKE_SYSTEM_PROCESSOR} 1 sum)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${room}/media_core.proto)
    file(STRINGS ${room}/media_core.proto first_line LIMIT_COUNT 1)
    string(REGEX MATCH "[0-9]+\\.[0-9]+\\.[0-9]+" version ${first_line})
    kolta_npm_package(package @livekit/rtc-ffi-bindings-linux-${processor}-gnu@${version} SHA256 ${sum})
    if(NOT package)
        return()
    endif()
    set(core ${package}/rtc-node.linux-${processor}-gnu.node)
    set(licences ${room}/media_core_licence.txt /usr/share/common-licenses/Apache-2.0)
    file(COPY ${licences} DESTINATION ${home})
    file(CREATE_LINK ${core} ${home}/media-core.so SYMBOLIC)
    install(FILES ${licences} DESTINATION bin/media-core)
    install(FILES ${core} DESTINATION bin/media-core RENAME media-core.so)
endfunction()
