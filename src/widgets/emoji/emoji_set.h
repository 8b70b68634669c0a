#pragma once

#include "models/account_scope.h"
#include "widgets/engine/engine_object.h"

#include <QStringList>

class Preferences;

// The emoji that a picker offers, and those that were picked last.
class EmojiSet : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    explicit EmojiSet(Preferences &preferences) : m_preferences(preferences) {}
    static EmojiSet *create(QQmlEngine *engine, QJSEngine *) { return engineObject<EmojiSet>(engine); }

    AccountScope account;                                               // whose last ones they are

    Q_INVOKABLE QStringList categories() const;                         // "smileys" and so on
    Q_INVOKABLE QStringList emojis(const QString &category) const;      // "recent": the last first
    Q_INVOKABLE QStringList search(const QString &query) const;
    Q_INVOKABLE QStringList tones(const QString &emoji) const;          // in every colour of skin; none where it has but one
    Q_INVOKABLE QString name(const QString &emoji) const;               // in English
    Q_INVOKABLE void notePicked(const QString &emoji);

private:
    Preferences &m_preferences;
};
