#pragma once

#include "pack_tab.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlEngine>
#include <QQmlParserStatus>

class AccountPrefs;
class SessionProviders;
class StickerProvider;

// The installed packs as a StickerPanel offers them, those used most first, and the stickers of the one that is open.
class StickerShelf : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *packs READ packs CONSTANT)
    Q_PROPERTY(int packCount READ packCount NOTIFY changed)
    Q_PROPERTY(qint64 openPack READ openPack NOTIFY changed)                // its id
    Q_PROPERTY(bool hasStickers READ hasStickers NOTIFY changed)            // or knows that there are none
    Q_PROPERTY(QVariantList stickers READ stickers NOTIFY stickersChanged)  // of the open pack, as they look

public:
    using QObject::QObject;

    bool isLoading() const { return m_isLoading; }
    QAbstractItemModel *packs() { return &m_tabs; }
    int packCount() const { return int(m_packs.size()); }
    qint64 openPack() const { return m_openPack; }
    bool hasStickers() const { return stickersOf(m_openPack).has_value(); }
    QVariantList stickers() const;

    Q_INVOKABLE void refresh();
    Q_INVOKABLE void open(qint64 packId);
    Q_INVOKABLE void choose(int index);                     // a sticker of the open pack

    void classBegin() override;
    void componentComplete() override { refresh(); }

signals:
    void changed();
    void stickersChanged();
    void chosen(const Sticker &sticker);

private:
    QCoro::Task<> load();
    QCoro::Task<> loadStickers(qint64 packId);
    void noteUse();                                         // of the open pack
    void takePacks();                                       // in the order of their use
    void follow();                                          // packs come and go elsewhere, too
    void show();
    std::optional<QList<Sticker>> stickersOf(qint64 packId) const;
    AccountPrefs prefs() const;

    SessionProviders *m_providers = nullptr;
    StickerProvider *m_provider = nullptr;
    bool m_isLoading = true;
    QList<StickerPack> m_packs;
    QSet<qint64> m_answered;                                // packs whose stickers were asked for
    qint64 m_openPack = 0;
    PackTabs m_tabs;
    QList<Sticker> m_shown;                                 // of the open pack
    Turns m_turns;
    Turns m_life;
};
