#include "texts.h"

namespace {
bool isRussianLocale(const LocaleProvider &locale)
{
    return locale.locale() == QLatin1String("ru");
}
}

Texts::Texts(LocaleProvider &locale) : m_isRussian(isRussianLocale(locale))
{
    connect(&locale, &LocaleProvider::changed, this, [this, &locale] {
        const bool russian = isRussianLocale(locale);
        if (std::exchange(m_isRussian, russian) != russian)
            emit changed();
    });
}
