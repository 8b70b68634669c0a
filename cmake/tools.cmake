# Speed of the build: a shared compiler cache, a fast linker and one set of precompiled headers a layer.
find_program(CCACHE ccache)
if(CCACHE)
    # The paths below the checkout are written relative, so that every checkout on a machine shares the cache.
    get_filename_component(kolta_checkouts "${CMAKE_SOURCE_DIR}" DIRECTORY)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
        CCACHE_BASEDIR=${kolta_checkouts} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# Precompiles `headers` (system headers only) for a target. The checksum beside the result lets the
# compiler cache match it between checkouts, whose precompiled files differ by their paths alone.
function(kolta_precompile target)
    target_precompile_headers(${target} PRIVATE ${ARGN})
    if(CCACHE)
        string(SHA256 sum "${ARGN} ${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE} ${Qt6_VERSION}")
        file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum "${sum}")
    endif()
endfunction()

set(kolta_common_headers
    <QtCore/QtCore> <qcorotask.h> <algorithm> <chrono> <functional> <memory> <optional> <stdexcept> <variant> <vector>)
