#include "locale_provider.h"

namespace {
const QString localeKey = QStringLiteral("app_locale");
const QString defaultLocale = QStringLiteral("ru");

QString languageCode(const QString &locale)
{
    static const QRegularExpression separator(QStringLiteral("[-_.@]"));
    return locale.section(separator, 0, 0).toLower();
}
}

LocaleProvider::LocaleProvider(Preferences &preferences)
    : m_preferences(preferences), m_locale(languageCode(preferences.getString(localeKey).value_or(defaultLocale)))
{
}

void LocaleProvider::setLocale(const QString &locale)
{
    const QString language = languageCode(locale);
    if (language == m_locale)
        return;
    m_locale = language;
    emit changed();
    m_preferences.setString(localeKey, language);
}
