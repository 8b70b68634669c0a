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

LastSeenTexts Texts::lastSeen(const QString &onlineText) const
{
    const auto filled = [](const QString &text) { return [text](const QString &value) { return text.arg(value); }; };
    return {.online = onlineText,
            .offline = offline(),
            .justNow = justNow(),
            .minutesAgo = [text = minutesAgo()](int minutes) { return text.arg(minutes); },
            .todayAt = filled(todayAt()),
            .yesterdayAt = filled(yesterdayAt()),
            .date = filled(lastSeenDate())};
}
