#pragma once

#include "models/user.h"
#include "platform/address_book.h"
#include "utils/worker.h"

class ApiService;

// The REST calls of contacts, contact requests and people search. Unless a call says otherwise it throws what
// ApiService throws, and JsonError for an answer that is not what it should be.
class ContactService
{
public:
    ContactService(ApiService &api, AddressBook &addressBook) : m_api(api), m_addressBook(addressBook) {}
    ApiService &api() const { return m_api; }

    QCoro::Task<QList<User>> getContacts();
    QCoro::Task<QList<User>> getBlockedUsers();
    QCoro::Task<> addContact(qint64 userId);
    QCoro::Task<> removeContact(qint64 userId);
    QCoro::Task<> blockUser(qint64 userId);
    QCoro::Task<> unblockUser(qint64 userId);
    QCoro::Task<> reportUser(qint64 userId, QString reason);

    QCoro::Task<QList<QJsonObject>> getIncomingRequests();
    QCoro::Task<> acceptRequest(qint64 requestId);
    QCoro::Task<> rejectRequest(qint64 requestId);

    QCoro::Task<QList<User>> search(QString query);
    QCoro::Task<QList<QJsonObject>> searchGroups(QString query);
    QCoro::Task<std::optional<User>> searchByZid(QString zid);
    QCoro::Task<std::optional<User>> searchByPhone(QString phone);

    // Asks the service which of the people in this machine's address book it knows.
    QCoro::Task<QList<QJsonObject>> syncDeviceContacts();

private:
    QCoro::Task<std::optional<User>> searchOne(QByteArray key, QString value);

    ApiService &m_api;
    AddressBook &m_addressBook;
    Worker m_reader;                        // of the contacts, who may be many
};
