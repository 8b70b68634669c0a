/*
 * Holds the state of the page: either rows, or a notice in place of them, or neither while it
 * loads. QML reads the podium and the user's line from the table, and the rows through a model of
 * their own.
 */
#pragma once

#include "games/hub/game_model.h"
#include "leader_table.h"
#include "utils/value_rows.h"

// The table of winners of one type of game, while its page is open.
class Leaderboard : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString type MEMBER m_type NOTIFY changed)
    Q_PROPERTY(bool isLoading MEMBER m_isLoading NOTIFY changed)
    Q_PROPERTY(QString notice MEMBER m_notice NOTIFY changed)               // in place of the table
    Q_PROPERTY(bool canRetry MEMBER m_canRetry NOTIFY changed)
    Q_PROPERTY(QVariantList podium READ podium NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(LeaderRow me READ me NOTIFY changed)

public:
    QVariantList podium() const;
    QAbstractItemModel *rows() { return &m_rows; }
    const LeaderRow &me() const { return m_table.me; }

    // Loads only if the type differs from the present one.
    Q_INVOKABLE void choose(const QString &type);
    // Can be called again at any time; the latest call wins.
    Q_INVOKABLE void load();
    // Does nothing for the user's own id. A chat that doesn't exist yet is created.
    Q_INVOKABLE void openChat(qint64 userId);

    void componentComplete() override { load(); }

signals:
    void chatOpens();                       // the pages are in its way

private:
    QCoro::Task<> fetch();
    QCoro::Task<> findChat(qint64 userId);
    void show(const LeaderTable &table, const QString &notice = {}, bool canRetry = false);

    QString m_type;
    bool m_isLoading = false;
    QString m_notice;
    bool m_canRetry = false;
    LeaderTable m_table;
    // A copy of the table's rows, brought up to date in show() just after changed().
    ValueRows<LeaderRow> m_rows;
    Turns m_fetches;
    Turns m_chatOpenings;
};
