#pragma once

#include "locale_provider.h"
#include "models/user_status.h"
#include "texts/interface_text.h"

// The interface's texts in the language that is set. QML has them as properties: see texts_in_qml.h.
class Texts : public QObject
{
    Q_OBJECT

public:
    explicit Texts(LocaleProvider &locale);

    template<TextKey key>
    QString get() const { return interfaceText<key>(m_language); }
    bool isRussian() const { return m_language == Language::Russian; }      // else English

    // For UserStatus::formatLastSeen. Some places say "online" in words of their own.
    LastSeenTexts lastSeen(const QString &onlineText) const;

signals:
    void changed();

private:
    Language m_language;
};
