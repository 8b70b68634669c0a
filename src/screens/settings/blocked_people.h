#pragma once

#include "listed_person.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QQmlParserStatus>
#include <QSet>

class ContactProvider;

// Those whom the user has blocked: as last known at once, then as the service has them.
class BlockedPeople : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool isLoading MEMBER m_isLoading NOTIFY loaded)
    Q_PROPERTY(bool isKnown MEMBER m_isKnown NOTIFY loaded)         // the service has told who they are

public:
    QAbstractItemModel *rows() { return &m_rows; }
    Q_INVOKABLE void unblock(qint64 userId);

    void classBegin() override;
    void componentComplete() override {}

signals:
    void loaded();

private:
    QCoro::Task<> load();
    QCoro::Task<> release(qint64 userId);
    void refresh();

    ContactProvider *m_contacts = nullptr;
    ValueRows<ListedPerson> m_rows;
    QSet<qint64> m_released;                // a list that was asked for earlier still has them
    bool m_isLoading = true;
    bool m_isKnown = false;
    Turns m_life;
};
