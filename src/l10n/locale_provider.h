#pragma once

#include "platform/preferences.h"
#include "widgets/engine/engine_object.h"

// The interface language that the user chose, as a language code. Device-wide.
class LocaleProvider : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString locale READ locale WRITE setLocale NOTIFY changed)

public:
    explicit LocaleProvider(Preferences &preferences);
    static LocaleProvider *create(QQmlEngine *engine, QJSEngine *) { return engineObject<LocaleProvider>(engine); }

    QString locale() const { return m_locale; }
    void setLocale(const QString &locale);          // "ru" and "ru_RU" are the same

signals:
    void changed();

private:
    Preferences &m_preferences;
    QString m_locale;
};
