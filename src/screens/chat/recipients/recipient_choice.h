#pragma once

#include "recipient_list.h"

#include <QQmlEngine>
#include <QQmlParserStatus>

class SessionProviders;

// What a RecipientPicker lets choose from, what is searched for, and what is chosen.
class RecipientChoice : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QAbstractItemModel *recipients READ recipients CONSTANT)
    Q_PROPERTY(QAbstractItemModel *quick READ quick CONSTANT)               // those used lately
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY queryChanged)
    Q_PROPERTY(int count READ count NOTIFY chosenChanged)                   // of the chosen ones

public:
    using QObject::QObject;

    void offer(const RecipientOffer &offer);                // the latest and the nicknames are added here
    QAbstractItemModel *recipients() { return &m_all; }
    QAbstractItemModel *quick() { return &m_quick; }
    const QString &query() const { return m_query; }
    void setQuery(const QString &text);
    const QList<qint64> &chosen() const { return m_chosen; }        // in the order of their choice
    int count() const { return int(m_chosen.size()); }
    Q_INVOKABLE void toggle(qint64 chatId);
    Q_INVOKABLE void clear();
    Q_INVOKABLE qint64 firstFound() const { return m_all.chatId(0); }

    void classBegin() override;
    void componentComplete() override {}

signals:
    void queryChanged();
    void chosenChanged();

private:
    void refresh();

    SessionProviders *m_providers = nullptr;
    RecipientOffer m_offer;
    QString m_query;
    QList<qint64> m_chosen;
    RecipientList m_all;
    RecipientList m_quick;
};
