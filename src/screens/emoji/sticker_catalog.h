#pragma once

#include "store_entry.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QQmlEngine>
#include <QQmlParserStatus>

class AppToast;
class SessionProviders;
class StickerProvider;

// The packs that can be had, as the sticker store shows them. A set that comes from outside is asked about until it is
// there, as long as the store is open.
class StickerCatalog : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(bool isKnown MEMBER m_isKnown NOTIFY changed)        // the service has told what there is
    Q_PROPERTY(QAbstractItemModel *entries READ entries CONSTANT)
    Q_PROPERTY(QString query MEMBER m_query WRITE search NOTIFY changed)
    Q_PROPERTY(qreal percent READ percent NOTIFY changed)           // that have come of the set that is being added

public:
    using QObject::QObject;

    bool isLoading() const { return m_isLoading; }
    QAbstractItemModel *entries() { return &m_rows; }
    void search(const QString &text);
    qreal percent() const { return m_percent; }

    Q_INVOKABLE void add(int entryId) { start(m_all.at(entryId)); }
    Q_INVOKABLE void remove(int entryId);

    void classBegin() override;
    void componentComplete() override;

signals:
    void changed();
    void installed();

private:
    void start(const StoreEntry &entry);
    QCoro::Task<> load();
    QCoro::Task<> uninstall(qint64 packId);
    QCoro::Task<> import(QString tgName, Turn addition);
    QCoro::Task<> install(qint64 packId, Turn addition);
    void watchImport(qint64 packId, Turn addition);
    QCoro::Task<> askAboutImport(qint64 packId, Turn addition);
    void giveUp(const Turn &addition, const QString &reason);       // "" = without a word
    void show();

    SessionProviders *m_providers = nullptr;
    StickerProvider *m_stickers = nullptr;
    AppToast *m_toast = nullptr;
    bool m_isLoading = true;
    bool m_isKnown = false;
    QList<StoreEntry> m_all;
    QList<StoreEntry> m_found;
    ValueRows<StoreEntry> m_rows;
    QString m_query;
    std::optional<QString> m_adding;                        // the name of the outside set, "" for a pack without one
    qreal m_percent = 0;
    Timer m_poll;
    Turns m_additions;
    Turns m_imports;
    Turns m_life;
};
