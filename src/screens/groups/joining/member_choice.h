#pragma once

#include "screens/groups/group_follower.h"
#include "utils/timer.h"
#include "utils/value_rows.h"

#include <QPointer>

class ContactProvider;

// Somebody who can be added to a group.
struct MemberCandidate
{
    Q_GADGET
    QML_VALUE_TYPE(memberCandidate)
    Q_PROPERTY(qint64 userId MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString ownName MEMBER ownName CONSTANT)             // where `name` is one that the user gave; else ""
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString heading MEMBER heading CONSTANT)             // of the section that begins here; else ""
    Q_PROPERTY(bool isContact MEMBER isContact CONSTANT)
    Q_PROPERTY(bool isChosen MEMBER isChosen CONSTANT)

public:
    qint64 id = 0;
    QString name;
    QString ownName;
    QString avatarUrl;
    QString heading;
    bool isContact = false;
    bool isChosen = false;

    bool operator==(const MemberCandidate &) const = default;
};

// Picks people for a group among the contacts and those whom the service finds, and adds them.
class MemberChoice : public GroupFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *candidates READ candidates CONSTANT)
    Q_PROPERTY(int chosenCount READ chosenCount NOTIFY changed)
    Q_PROPERTY(bool isSearching READ isSearching NOTIFY changed)    // and has found nobody yet
    Q_PROPERTY(bool hasSearchFailed READ hasSearchFailed NOTIFY changed)        // there may be somebody
    Q_PROPERTY(bool isAdding READ isAdding NOTIFY changed)
    Q_PROPERTY(bool isDone READ isDone NOTIFY changed)

public:
    ~MemberChoice() override;
    void componentComplete() override;

    QAbstractItemModel *candidates() { return &m_rows; }
    int chosenCount() const { return int(m_chosen.size()); }
    bool isSearching() const { return m_isSearching; }
    bool hasSearchFailed() const;
    bool isAdding() const { return m_isAdding; }
    bool isDone() const { return m_isDone; }

    Q_INVOKABLE void search(const QString &text);
    Q_INVOKABLE void toggle(qint64 userId);
    Q_INVOKABLE void add();

signals:
    void added();

protected:
    void refresh() override;

private:
    bool matches(const User &contact) const;
    QHash<qint64, QString> avatarsInChats() const;
    QCoro::Task<> addChosen();

    QPointer<ContactProvider> m_contacts;
    ValueRows<MemberCandidate> m_rows;
    QList<qint64> m_chosen;                 // in the order of their choosing
    QString m_query;
    Timer m_pause;
    bool m_isSearching = false;
    bool m_isAdding = false;
    bool m_isDone = false;
};
