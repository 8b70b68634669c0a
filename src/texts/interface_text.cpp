#include "interface_text.h"

namespace {

template<TextKey key>
struct Entry;

#define TEXT(key, english, russian) \
    template<> \
    struct Entry<#key> \
    { \
        static QString in(Language language) \
        { \
            return language == Language::Russian ? QStringLiteral(russian) : QStringLiteral(english); \
        } \
    };
#define FIXED_TEXT(key, text) \
    template<> \
    struct Entry<#key> \
    { \
        static QString in(Language) { return QStringLiteral(text); } \
    };
#include "all.def"
#undef TEXT
#undef FIXED_TEXT

} // namespace

template<TextKey key>
QString interfaceText(Language language)
{
    return Entry<key>::in(language);
}

template<TextKey key>
QString fixedText()
{
    return Entry<key>::in(Language::Russian);
}

#define TEXT(key, english, russian) template QString interfaceText<#key>(Language);
#define FIXED_TEXT(key, text) TEXT(key, text, text) template QString fixedText<#key>();
#include "all.def"
