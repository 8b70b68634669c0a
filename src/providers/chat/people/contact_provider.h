#pragma once

#include "models/user.h"
#include "services/chat/user_patch.h"
#include "utils/clock.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

class ContactEvents;
class ContactService;

// The account's contacts, the people it has blocked, and what the latest people search has found.
// Nothing here fails: loads and searches leave what was there, actions answer false.
class ContactProvider : public QObject
{
    Q_OBJECT
public:
    ContactProvider(ContactService &service, ContactEvents &events, QObject *parent = nullptr);

    const QList<User> &contacts() const { return m_contacts; }          // in the order of the service
    const QList<User> &blockedUsers() const { return m_blockedUsers; }  // after loadBlockedUsers()
    const QList<User> &searchResults() const { return m_searchResults; }
    const std::optional<User> &foundUser() const { return m_foundUser; }    // the only hit
    bool isLoading() const { return m_isLoading; }
    bool isSearching() const { return m_isSearching; }
    bool hasSearchFailed() const { return m_hasSearchFailed; }  // so nobody knows who there is

    QCoro::Task<> loadContacts();
    QCoro::Task<bool> loadBlockedUsers();                   // false: the service didn't tell
    QCoro::Task<bool> addContact(qint64 userId);
    QCoro::Task<bool> removeContact(qint64 userId);
    QCoro::Task<bool> blockUser(qint64 userId);
    QCoro::Task<bool> unblockUser(qint64 userId);

    // A search ends the one before. The single searches answer whether their result still stands at the end.
    QCoro::Task<> searchGlobal(QString query);                  // by phone, public number or name, as the text suggests
    QCoro::Task<bool> searchByPhone(QString query);
    QCoro::Task<bool> searchByZid(QString query);
    QCoro::Task<bool> searchByQuery(QString query);
    void clearSearch();

    void reset();                                               // another account follows

signals:
    void loaded(const QList<User> &contacts, milliseconds askedAt);
    void changed();
    void refused(qint64 chatId, const QString &text);       // what the user answered in that chat

private:
    void patchContact(const UserPatch &patch);
    QCoro::Task<bool> act(QCoro::Task<> request, qint64 userId, QList<User> *leavingList);
    Turn beginSearch();
    QCoro::Task<bool> findOne(QCoro::Task<std::optional<User>> request);

    ContactService &m_service;
    QList<User> m_contacts;
    QList<UserPatch> m_patchesMeanwhile;                        // since the contacts were asked for
    std::optional<User> m_foundUser;
    QList<User> m_searchResults;
    QList<User> m_blockedUsers;
    bool m_isLoading = false;
    bool m_isSearching = false;
    bool m_hasSearchFailed = false;
    Turns m_accounts;
    Turns m_loads;
    Turns m_searches;
};
