#pragma once

#include "models/user.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/value_rows.h"

#include <QCoroTask>
#include <QtQml/qqmlregistration.h>

class SessionProviders;

// Somebody who can be chosen.
struct OfferedUser
{
    Q_GADGET
    QML_VALUE_TYPE(offeredUser)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(bool isChosen MEMBER isChosen CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QString zid;
    QString avatarUrl;
    bool isChosen = false;

    bool operator==(const OfferedUser &) const = default;
};

// The choice of several people: among those of the user's chats, and among all that a search finds.
class UserPicker : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool hasQuery READ hasQuery NOTIFY changed)
    Q_PROPERTY(bool isSearching MEMBER m_isSearching NOTIFY changed)
    Q_PROPERTY(bool hasFailed MEMBER m_hasFailed NOTIFY changed)        // the search: there may be somebody

public:
    using QObject::QObject;

    Q_INVOKABLE void begin(const QVariantList &chosen);     // of User
    Q_INVOKABLE void search(const QString &text);
    Q_INVOKABLE void toggle(qint64 userId);
    Q_INVOKABLE void end();                                 // what is still sought is no longer wanted

    // In the order in which they became known.
    Q_INVOKABLE QVariantList chosenUsers() const;
    Q_INVOKABLE QVariantList chosenIds() const;

    QAbstractItemModel *rows() { return &m_rows; }
    bool hasQuery() const { return !m_query.isEmpty(); }

signals:
    void changed();

private:
    QCoro::Task<> find();
    QList<User> withoutQuery() const;
    QList<User> chosen() const;
    User *known(qint64 userId);
    void add(const User &user);
    void show();
    SessionProviders &providers() const;

    QList<User> m_known;
    QHash<qint64, qsizetype> m_places;      // among them, by id
    QSet<qint64> m_chosen;
    QString m_query;
    QList<User> m_found;
    bool m_isSearching = false;
    bool m_hasFailed = false;
    ValueRows<OfferedUser> m_rows;
    Timer m_typing;
    Turns m_searches;
};
