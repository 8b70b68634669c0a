#pragma once

#include "game_model.h"
#include "game_row.h"
#include "utils/timer.h"
#include "utils/value_rows.h"

#include <QCoroTask>

class ApiException;

// Sets up a game of either type in a chat, and opens it.
class NewGame : public GameModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isErudit MEMBER m_isErudit)
    Q_PROPERTY(bool neutralShips MEMBER m_neutralShips NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *members READ members CONSTANT)           // but the user
    Q_PROPERTY(QVariantList chosen READ chosen NOTIFY changed)
    Q_PROPERTY(bool isFull READ isFull NOTIFY changed)
    Q_PROPERTY(bool isCreating MEMBER m_isCreating NOTIFY changed)
    Q_PROPERTY(QString error MEMBER m_error NOTIFY changed)                 // for a while

public:
    QAbstractItemModel *members() { return &m_members; }
    QVariantList chosen() const { return {m_chosen.begin(), m_chosen.end()}; }
    bool isFull() const { return m_chosen.size() == 3; }

    Q_INVOKABLE void toggle(qint64 userId);
    Q_INVOKABLE void create(bool vsBot = false);

    void componentComplete() override;

signals:
    void done();                            // the sheet is in the way of what follows

private:
    QCoro::Task<> createGame(bool vsBot);
    QCoro::Task<QJsonObject> ask(bool vsBot);
    void open(std::optional<qint64> gameId, bool neutralShips);
    void takeRefusal(const ApiException &refusal);
    void showError(const QString &text);

    bool m_isErudit = false;
    bool m_neutralShips = true;
    ValueRows<GameRow> m_members;
    QList<qint64> m_chosen;                 // in the order of choosing
    bool m_isCreating = false;
    QString m_error;
    Timer m_errorTimer;
};
