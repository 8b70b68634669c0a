/*
 * Holds the contacts, the blocked users and the search results, and emits changed() when a view
 * should read them again. Accounts, contact loads and searches each have their own Turns: next()
 * makes earlier turns stale, and a reply whose turn is stale is dropped. Failures of the service
 * are caught and become false, an empty result or the failed flag of a search. Patches that come
 * in during a contact load are applied at once and again to the list that arrives, so an older
 * reply can't undo them.
 */
#include "contact_provider.h"

#include "services/chat/contact_events.h"
#include "services/chat/contact_service.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/phone_number.h"
#include "utils/waiting.h"

#include <QDebug>

using namespace std::chrono_literals;

namespace {

bool dropUser(QList<User> &users, qint64 userId)
{
    return users.removeIf([userId](const User &user) { return user.id == userId; }) > 0;
}

// Replaces the user with a patched copy in the same place. False means nobody has this id, and the
// caller then has no change to announce.
bool patchUser(QList<User> &users, const UserPatch &patch)
{
    const auto found = std::find_if(users.begin(), users.end(), [&patch](const User &user) { return user.id == patch.userId; });
    if (found == users.end())
        return false;
    *found = patch.apply(*found);
    return true;
}

// The result, or nothing when the request failed.
template<typename T>
QCoro::Task<std::optional<T>> attempt(QCoro::Task<T> request, const char *what)
{
    try {
        co_return co_await request;
    } catch (const std::exception &failure) {
        qWarning("[ContactProvider] %s error: %s", what, failure.what());
    }
    co_return std::nullopt;
}

QCoro::Task<bool> succeeds(QCoro::Task<> request)
{
    try {
        co_await request;
        co_return true;
    } catch (const std::exception &failure) {
        qWarning("[ContactProvider] action error: %s", failure.what());
    }
    co_return false;
}

// Stands in for a request when there is nothing to ask: findOne sees a search that succeeded
// without a hit, not a failed one.
QCoro::Task<std::optional<User>> nobody()
{
    co_return std::nullopt;
}

// A leading plus makes even a short number a phone query. Without it "12345" is too short, while
// the ten digits of "1234567890" are enough.
bool isPhoneQuery(const QString &query, const QString &digits)
{
    return !digits.isEmpty() && (query.startsWith(u'+') || digits.size() >= 10);
}

} // namespace

ContactProvider::ContactProvider(ContactService &service, ContactEvents &events, QObject *parent)
    : QObject(parent), m_service(service)
{
    connect(&events, &ContactEvents::accepted, this, [this] { loadContacts(); });
    connect(&events, &ContactEvents::removed, this, [this](qint64 userId) {
        if (m_isLoading)
            loadContacts();                 // the list that is on its way may still have them
        if (dropUser(m_contacts, userId))
            emit changed();
    });
    connect(&events, &ContactEvents::userPatched, this, &ContactProvider::patchContact);
}

void ContactProvider::patchContact(const UserPatch &patch)
{
    if (m_isLoading)
        m_patchesMeanwhile.append(patch);   // the list that is on its way may be older
    if (patchUser(m_contacts, patch))
        emit changed();
}

QCoro::Task<> ContactProvider::loadContacts()
{
    // Makes a load that is still running stale. That one then returns without touching
    // m_isLoading, which belongs to the newer load from here on.
    const Turn load = m_loads.next();
    m_isLoading = true;
    m_patchesMeanwhile.clear();
    // The start of a load is announced only when there are no contacts to show; a filled list
    // stays as it is until the reply.
    if (m_contacts.isEmpty())
        emit changed();
    // Taken before the wait, so that listeners to loaded() can tell what has happened since the
    // contacts were asked for.
    const milliseconds askedAt = Clock::current().elapsed();
    QList<User> contacts;
    std::exception_ptr refusal;
    try {
        contacts = co_await withLimit(m_service.getContacts(), 8s);
    } catch (const std::exception &failure) {
        qWarning("[ContactProvider] loadContacts error: %s", failure.what());
        // Kept until after the turn check, so that a stale load neither asks again nor reports
        // anything.
        refusal = std::current_exception();
    }
    if (!load.isCurrent())
        co_return;
    // The contacts from before stay in place while a passing failure waits for its next attempt.
    if (refusal && isPassing(refusal))
        m_service.api().askLater(load, [this] { loadContacts(); });
    if (!refusal) {
        m_contacts = contacts;
        // These patches went into the list that has just been replaced. They are applied in the
        // order they came, so the latest wins for the same user.
        for (const UserPatch &patch : std::as_const(m_patchesMeanwhile))
            patchUser(m_contacts, patch);
        emit loaded(m_contacts, askedAt);
    }
    m_isLoading = false;
    emit changed();
}

QCoro::Task<bool> ContactProvider::loadBlockedUsers()
{
    const Turn account = m_accounts.current();
    const auto blocked = co_await attempt(m_service.getBlockedUsers(), "loadBlockedUsers");
    if (!blocked || !account.isCurrent())
        co_return false;
    m_blockedUsers = *blocked;
    emit changed();
    co_return true;
}

QCoro::Task<bool> ContactProvider::addContact(qint64 userId)
{
    const Turn account = m_accounts.current();
    const bool isAdded = co_await act(m_service.addContact(userId), userId, nullptr);
    // The service's answer to the adding brings no user, so the new contact appears through a
    // reload. If the reload fails, the adding still counts as done.
    if (isAdded && account.isCurrent())
        co_await loadContacts();
    co_return isAdded;
}

QCoro::Task<bool> ContactProvider::removeContact(qint64 userId)
{
    return act(m_service.removeContact(userId), userId, &m_contacts);
}

QCoro::Task<bool> ContactProvider::blockUser(qint64 userId)
{
    return act(m_service.blockUser(userId), userId, nullptr);
}

QCoro::Task<bool> ContactProvider::unblockUser(qint64 userId)
{
    return act(m_service.unblockUser(userId), userId, &m_blockedUsers);
}

// Runs one action and, when it succeeds, takes the user out of leavingList; null means that no
// list loses anyone. After a change of account the result is still returned, but the lists are
// left alone, as they hold the next account's users. changed() is emitted after a failure too.
QCoro::Task<bool> ContactProvider::act(QCoro::Task<> request, qint64 userId, QList<User> *leavingList)
{
    const Turn account = m_accounts.current();
    const bool isDone = co_await succeeds(std::move(request));
    if (!account.isCurrent())
        co_return isDone;
    if (isDone && leavingList)
        dropUser(*leavingList, userId);
    emit changed();
    co_return isDone;
}

QCoro::Task<> ContactProvider::searchGlobal(QString query)
{
    query = query.trimmed();
    if (query.isEmpty()) {
        clearSearch();
        co_return;
    }
    const QString digits = phone_number::digits(query);
    const bool isPhone = isPhoneQuery(query, digits);
    // Text that consists of digits alone and isn't a phone number is a public number: "12345" goes
    // to searchByZid, "anna" to searchByQuery.
    const bool isZid = !isPhone && digits == query;
    auto search = isPhone ? searchByPhone(query) : isZid ? searchByZid(query) : searchByQuery(query);
    // False means that a later search or clearSearch has taken over, whose state must not be
    // overwritten here.
    if (!co_await search)
        co_return;
    // Brings both results into line. A single search has set m_foundUser, and the list follows
    // with one entry or none; a name search has set the list, and m_foundUser follows only when
    // there is exactly one hit.
    if (isPhone || isZid)
        m_searchResults = m_foundUser ? QList<User>{*m_foundUser} : QList<User>();
    else
        m_foundUser = m_searchResults.size() == 1 ? std::optional(m_searchResults.first()) : std::nullopt;
    emit changed();
}

QCoro::Task<bool> ContactProvider::searchByPhone(QString query)
{
    const QString phone = phone_number::international(query);
    return findOne(phone.isNull() ? nobody() : m_service.searchByPhone(phone));
}

QCoro::Task<bool> ContactProvider::searchByZid(QString query)
{
    return findOne(m_service.searchByZid(query));
}

QCoro::Task<bool> ContactProvider::findOne(QCoro::Task<std::optional<User>> request)
{
    const Turn search = beginSearch();
    m_foundUser.reset();
    emit changed();
    const auto found = co_await attempt(std::move(request), "search");
    if (!search.isCurrent())
        co_return false;
    // The result has two layers: the outer one is empty when the request failed, the inner one
    // when nobody was found. Both leave m_foundUser empty, and only the first sets the failed
    // flag.
    m_foundUser = found.value_or(std::nullopt);
    m_hasSearchFailed = !found;
    m_isSearching = false;
    emit changed();
    // Asked again because a slot of changed() may have started or cleared a search in the
    // meantime.
    co_return search.isCurrent();
}

QCoro::Task<bool> ContactProvider::searchByQuery(QString query)
{
    const Turn search = beginSearch();
    m_searchResults.clear();
    emit changed();
    const auto found = co_await attempt(m_service.search(query), "search");
    if (!search.isCurrent())
        co_return false;
    m_searchResults = found.value_or(QList<User>());
    m_hasSearchFailed = !found;
    m_isSearching = false;
    emit changed();
    co_return search.isCurrent();
}

Turn ContactProvider::beginSearch()
{
    m_isSearching = true;
    m_hasSearchFailed = false;
    return m_searches.next();
}

void ContactProvider::clearSearch()
{
    m_searches.next();                      // an answer on its way would fill the results again
    m_isSearching = m_hasSearchFailed = false;
    m_foundUser.reset();
    m_searchResults.clear();
    emit changed();
}

void ContactProvider::reset()
{
    // Stale turns keep replies for the old account out of the emptied lists. The dropped load no
    // longer resets m_isLoading, so that is done here, and clearSearch comes last because its
    // changed() should find everything empty.
    m_accounts.next();
    m_loads.next();
    m_isLoading = false;
    m_contacts.clear();
    m_blockedUsers.clear();
    clearSearch();
}
