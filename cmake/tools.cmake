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

# Headers of Qt and of the standard library that nearly every file wants, compiled once for all layers.
#   kolta_precompiled(name [header...] [OPTIONS option...])  makes them, with further headers
#   kolta_use_precompiled(target name)   takes them
# The checksum beside the result lets the compiler cache match it between checkouts, whose precompiled files
# differ by their paths alone.
function(kolta_precompiled name)
    cmake_parse_arguments(precompiled "" "" "OPTIONS" ${ARGN})
    set(headers <QDateTime> <QDir> <QFile> <QHash> <QJsonArray> <QJsonDocument> <QJsonObject> <QList> <QMap> <QObject>
        <QPointer> <QRegularExpression> <QSet> <QString> <QStringList> <qcorotask.h> <algorithm> <chrono> <functional>
        <memory> <optional> <stdexcept> <variant> <vector> ${precompiled_UNPARSED_ARGUMENTS})
    file(WRITE ${CMAKE_BINARY_DIR}/${name}.cpp "")
    add_library(${name} STATIC ${CMAKE_BINARY_DIR}/${name}.cpp)
    set_target_properties(${name} PROPERTIES AUTOMOC OFF)
    target_link_libraries(${name} PRIVATE Qt6::Core QCoro6::Core)
    target_compile_options(${name} PRIVATE ${precompiled_OPTIONS})
    target_precompile_headers(${name} PRIVATE ${headers})
    string(SHA256 sum "${headers} ${precompiled_OPTIONS} ${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE} ${Qt6_VERSION}")
    file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx.gch.sum "${sum}")
endfunction()

function(kolta_use_precompiled target name)
    target_precompile_headers(${target} REUSE_FROM ${name})
endfunction()
