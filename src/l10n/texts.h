#pragma once

#include "locale_provider.h"
#include "models/user_status.h"

#define TEXT(key, english, russian) TEXT_AS(key, key, english, russian)

// The interface's texts in the language that is set. Where a text names something it holds "%1".
// The texts stand in texts/*.def; TEXT_AS is for keys that C++ reserves.
class Texts : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool russian READ isRussian NOTIFY changed)
#define TEXT_AS(key, getter, english, russian) Q_PROPERTY(QString key READ getter NOTIFY changed)
#include "l10n/texts/all.def"
#undef TEXT_AS

public:
    explicit Texts(LocaleProvider &locale);
    static Texts *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Texts>(engine); }

    bool isRussian() const { return m_isRussian; }      // else English

    // For UserStatus::formatLastSeen. Some places say "online" in words of their own.
    LastSeenTexts lastSeen(const QString &onlineText) const;

#define TEXT_AS(key, getter, english, russian) \
    QString getter() const { return m_isRussian ? QStringLiteral(russian) : QStringLiteral(english); }
#include "l10n/texts/all.def"
#undef TEXT_AS

signals:
    void changed();

private:
    bool m_isRussian;
};

#undef TEXT
