#include "texts.h"

namespace {
Language languageOf(const LocaleProvider &locale)
{
    return locale.locale() == QLatin1String("ru") ? Language::Russian : Language::English;
}
}

Texts::Texts(LocaleProvider &locale) : m_language(languageOf(locale))
{
    connect(&locale, &LocaleProvider::changed, this, [this, &locale] {
        const Language language = languageOf(locale);
        if (std::exchange(m_language, language) != language)
            emit changed();
    });
}

LastSeenTexts Texts::lastSeen(const QString &onlineText) const
{
    const auto filled = [](const QString &text) { return [text](const QString &value) { return text.arg(value); }; };
    return {.online = onlineText,
            .offline = get<"offline">(),
            .justNow = get<"justNow">(),
            .minutesAgo = [text = get<"minutesAgo">()](int minutes) { return text.arg(minutes); },
            .todayAt = filled(get<"todayAt">()),
            .yesterdayAt = filled(get<"yesterdayAt">()),
            .date = filled(get<"lastSeenDate">())};
}
