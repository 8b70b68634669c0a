#pragma once

#include "emoji_cell.h"
#include "models/emoji_pack.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlEngine>

class SessionProviders;

// What there is to choose the own emoji status from: the latest, the packs, and what a search finds.
class EmojiStatusChoice : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(bool isLoaded READ isLoaded NOTIFY packsChanged)
    Q_PROPERTY(bool hasRecents READ hasRecents NOTIFY packsChanged)
    Q_PROPERTY(QVariantList packs READ packs NOTIFY packsChanged)           // emojiPackTabs
    Q_PROPERTY(qint64 shownPack READ shownPack NOTIFY choiceChanged)        // RecentEmojis, or None while a search is shown
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY choiceChanged)   // of the search
    Q_PROPERTY(QString category READ category NOTIFY choiceChanged)
    Q_PROPERTY(QVariantList cells READ cells NOTIFY cellsChanged)           // emojiCells
    Q_PROPERTY(QString note READ note NOTIFY choiceChanged)                 // in place of the cells
    Q_PROPERTY(bool isWaiting READ isWaiting NOTIFY choiceChanged)          // for them
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY busyChanged)                  // the choice is being sent

public:
    enum Place : qint64 { RecentEmojis = -1, None = -2 };
    Q_ENUM(Place)

    bool isLoaded() const { return m_packs.has_value(); }
    bool hasRecents() const { return !m_recents.isEmpty(); }
    QVariantList packs() const;
    qint64 shownPack() const { return m_results ? qint64(None) : m_selected; }
    const QString &text() const { return m_text; }
    void setText(const QString &text);
    const QString &category() const { return m_category; }
    QVariantList cells() const;
    QString note() const;
    bool isWaiting() const;
    bool isBusy() const { return m_isBusy; }

    Q_INVOKABLE void select(qint64 pack);
    Q_INVOKABLE void searchCategory(const QString &category);
    Q_INVOKABLE void choose(const EmojiCell &cell, int seconds = 0);        // 0 = it stays

    void classBegin() override {}
    void componentComplete() override;

signals:
    void packsChanged();
    void choiceChanged();
    void cellsChanged();
    void busyChanged();
    void chosen();

private:
    QCoro::Task<> load();
    QCoro::Task<> loadPack(qint64 id);
    QCoro::Task<> search(QString category, QString text);
    QCoro::Task<> send(std::optional<EmojiStatus> emoji, std::optional<qint64> seconds);
    void endSearch();
    QList<EmojiStatus> foundHere(const QString &text) const;
    std::optional<EmojiStatus> worn() const;
    const QList<EmojiStatus> *shownEmojis() const;          // null while they are not there
    void refresh();

    SessionProviders *m_providers = nullptr;
    qint64 m_userId = 0;
    std::optional<QList<EmojiPack>> m_packs;
    QHash<qint64, EmojiPack> m_loaded;                      // those that are there with their emoji
    QList<EmojiStatus> m_recents;
    std::optional<QList<EmojiStatus>> m_results;
    bool m_hasFailed = false;
    bool m_isBusy = false;
    qint64 m_selected = RecentEmojis;
    QString m_text;
    QString m_category;
    QList<EmojiCell> m_cells;
    Timer m_typing;
    Turns m_searches;
    Turns m_life;
};
