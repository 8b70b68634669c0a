#pragma once

#include "models/emoji_pack.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlEngine>
#include <QQmlParserStatus>

class SessionProviders;

// The service's packs of custom emoji, and those that the user put into texts last.
class CustomEmojiShelf : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(bool isLoaded READ isLoaded NOTIFY packsChanged)
    Q_PROPERTY(QStringList previews READ previews NOTIFY packsChanged)      // one of each pack; "" = it has none
    Q_PROPERTY(bool hasRecent READ hasRecent NOTIFY changed)
    Q_PROPERTY(int openPack READ openPack WRITE open NOTIFY changed)        // its place among them; -1 = the recent ones
    Q_PROPERTY(bool hasEmoji READ hasEmoji NOTIFY changed)                  // those of the open pack have come
    Q_PROPERTY(QVariantList emoji READ emoji NOTIFY emojiChanged)           // of the open pack

public:
    using QObject::QObject;

    bool isLoaded() const { return m_packs.has_value(); }
    QStringList previews() const;
    bool hasRecent() const { return !m_recent.isEmpty(); }
    int openPack() const;
    void open(int index);
    bool hasEmoji() const { return openPack() < 0 || m_loaded.contains(openId()); }
    QVariantList emoji() const;

    Q_INVOKABLE void load();                                // once
    Q_INVOKABLE void noteChosen(const EmojiStatus &emoji);

    void classBegin() override;
    void componentComplete() override {}

signals:
    void packsChanged();
    void changed();
    void emojiChanged();

private:
    QCoro::Task<> loadPacks();
    QCoro::Task<> loadPack(qint64 packId);
    qint64 openId() const { return m_packs->at(openPack()).id; }
    qint64 userId() const;

    SessionProviders *m_providers = nullptr;
    bool m_isAsked = false;
    std::optional<QList<EmojiPack>> m_packs;
    QHash<qint64, QList<EmojiStatus>> m_loaded;             // by pack
    QList<EmojiStatus> m_recent;                            // the newest first
    int m_openPack = 0;
    Turns m_life;
};
