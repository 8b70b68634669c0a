#pragma once

#include "game_model.h"
#include "game_row.h"
#include "utils/value_rows.h"

// The people whom the user can challenge, by what is typed of their name.
class DuelChoice : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY changed)      // read without the blanks around it
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(qint64 firstChatId MEMBER m_firstChatId NOTIFY changed)      // of those found; 0 = nobody

public:
    const QString &query() const { return m_query; }
    void setQuery(const QString &text);
    QAbstractItemModel *rows() { return &m_rows; }

    void componentComplete() override;

private:
    QString m_query;
    QList<GameRow> m_candidates;
    ValueRows<GameRow> m_rows;
    qint64 m_firstChatId = 0;
};
