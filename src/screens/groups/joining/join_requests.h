#pragma once

#include "join_request.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QSet>

// Those who wait to be let into a private group, and the decisions about them.
class JoinRequests : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 groupId MEMBER m_groupId NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *waiting READ waiting CONSTANT)
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)             // of the loading; else ""

public:
    QAbstractItemModel *waiting() { return &m_rows; }
    bool isLoading() const { return m_isLoading; }
    QString error() const { return m_error; }

    Q_INVOKABLE void load();
    Q_INVOKABLE void decide(qint64 requestId, bool isApproved);

signals:
    void changed();

private:
    QCoro::Task<> fetch();
    QCoro::Task<> send(qint64 requestId, bool isApproved);
    void showUndecided();

    qint64 m_groupId = 0;
    QList<JoinRequest> m_requests;
    ValueRows<JoinRequest> m_rows;
    QSet<qint64> m_beingDecided;
    QSet<qint64> m_decided;                 // a list that was asked for earlier still has them
    bool m_isLoading = true;
    QString m_error;
    Turns m_loads;
    Turns m_life;
};
