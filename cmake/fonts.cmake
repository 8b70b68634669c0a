# The program's typefaces, taken from their packages and built in, so that every machine shows the same.
set(KOLTA_TEXT_FONTS /usr/share/fonts/opentype/inter CACHE PATH "Folder with Inter's .otf files")
set(KOLTA_ICON_FONT /usr/share/fonts/truetype/material-design-icons-iconfont/MaterialIcons-Regular.ttf
    CACHE FILEPATH "The Material icons")
set(KOLTA_ICON_NAMES /usr/share/fonts-material-design-icons-iconfont/css/material-design-icons.css
    CACHE FILEPATH "The style sheet that names the icons")

add_executable(rename_font cmake/tools/rename_font.cpp)
set_target_properties(rename_font PROPERTIES AUTOMOC OFF)

# The family names in the program are "Kolta" and "Kolta Pictures".
function(kolta_add_fonts target)
    set(fonts)
    foreach(face Regular Medium SemiBold Bold Italic ExtraLight)
        kolta_copy_font(${KOLTA_TEXT_FONTS}/Inter-${face}.otf "Inter" "Kolta")
    endforeach()
    kolta_copy_font(${KOLTA_ICON_FONT} "Material Icons" "Kolta Pictures")
    qt_add_resources(${target} fonts PREFIX /fonts BASE ${CMAKE_BINARY_DIR}/fonts FILES ${fonts} OPTIONS --no-compress)
endfunction()

macro(kolta_copy_font font name new_name)
    if(NOT EXISTS ${font})
        message(FATAL_ERROR "${font} is missing: install fonts-inter and fonts-material-design-icons-iconfont")
    endif()
    get_filename_component(file ${font} NAME)
    add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/fonts/${file}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/fonts
        COMMAND rename_font ${font} ${CMAKE_BINARY_DIR}/fonts/${file} ${name} ${new_name}
        DEPENDS rename_font ${font} VERBATIM)
    list(APPEND fonts ${CMAKE_BINARY_DIR}/fonts/${file})
endmacro()

# Writes ICON("name", 0xcode) for every icon, in the order of the names.
function(kolta_write_icon_names header)
    file(STRINGS ${KOLTA_ICON_NAMES} lines REGEX "^ *(\\.material-icons\\.[a-z0-9_]+:before|content: \"\\\\[0-9a-f]+\")")
    set(icons)
    foreach(line IN LISTS lines)
        if(line MATCHES "material-icons\\._?([a-z0-9_]+):before")
            set(name ${CMAKE_MATCH_1})
        elseif(line MATCHES "content: \"\\\\([0-9a-f]+)\"")
            list(APPEND icons "ICON(\"${name}\", 0x${CMAKE_MATCH_1})")
        endif()
    endforeach()
    list(SORT icons)
    list(JOIN icons "\n" text)
    file(CONFIGURE OUTPUT ${header} CONTENT "${text}\n" @ONLY)
endfunction()
