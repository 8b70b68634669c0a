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

public:
    QAbstractItemModel *rows() { return &m_rows; }
    Q_INVOKABLE void unblock(qint64 userId);

    void classBegin() override;
    void componentComplete() override {}

private:
    QCoro::Task<> release(qint64 userId);
    void refresh();

    ContactProvider *m_contacts = nullptr;
    ValueRows<ListedPerson> m_rows;
    QSet<qint64> m_released;                // a list that was asked for earlier still has them
    Turns m_life;
};
