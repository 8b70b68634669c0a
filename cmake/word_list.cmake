# The word game's list of nouns, made from Hunspell's Russian words and the grammar of the npm package `az`.
# Without it the game leaves every word to the service's judgement, and has no hints.
set(KOLTA_RUSSIAN_WORDS /usr/share/hunspell/ru_RU.dic CACHE FILEPATH "The Russian dictionary of Hunspell")
set(KOLTA_WORD_LIST ${CMAKE_BINARY_DIR}/assets/dict/erudit_words.txt)
find_program(NODE NAMES node nodejs)

# Makes the list as the target `word_list`, and builds it in as :/assets/dict/erudit_words.txt.
function(kolta_add_word_list target)
    kolta_npm_package(grammar az@0.2.3 SHA256 868de433b36150fa271aa7a93f5a7289bc91372a512a7463d00fa2a4e0d3ffe0)
    if(NOT grammar OR NOT NODE OR NOT EXISTS ${KOLTA_RUSSIAN_WORDS})
        message(WARNING "Building without the word game's list: it needs hunspell-ru, Node and the npm package az")
        file(APPEND ${CMAKE_BINARY_DIR}/missing-packages "the word game's list\n")
        add_custom_target(word_list)
        return()
    endif()
    set(script ${CMAKE_SOURCE_DIR}/cmake/tools/nouns.js)
    set(more_nouns ${CMAKE_SOURCE_DIR}/cmake/tools/more_nouns.txt)
    add_custom_command(OUTPUT ${KOLTA_WORD_LIST}
        COMMAND ${CMAKE_COMMAND} -E make_directory ${CMAKE_BINARY_DIR}/assets/dict
        COMMAND ${NODE} ${script} ${grammar} ${KOLTA_RUSSIAN_WORDS} ${more_nouns} ${KOLTA_WORD_LIST}
        DEPENDS ${script} ${more_nouns} ${KOLTA_RUSSIAN_WORDS} VERBATIM)
    add_custom_target(word_list DEPENDS ${KOLTA_WORD_LIST})
    qt_add_resources(${target} words PREFIX / BASE ${CMAKE_BINARY_DIR} FILES ${KOLTA_WORD_LIST})
endfunction()
