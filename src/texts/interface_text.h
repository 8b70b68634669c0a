#pragma once

#include <QString>

#include <algorithm>

// A text of the tables beside this file, by its key. New texts compile the tables and nothing else: no header knows
// the keys, and one that the tables lack doesn't link.
template<size_t size>
struct TextKey
{
    consteval TextKey(const char (&key)[size]) { std::copy_n(key, size, name); }
    char name[size] = {};
};

enum class Language { English, Russian };

template<TextKey key>
QString interfaceText(Language language);

// One that is the same in both languages.
template<TextKey key>
QString fixedText();
