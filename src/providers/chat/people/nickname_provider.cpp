/*
 * Keeps the current account's nicknames in memory, where a set or removed name shows up only after
 * the service has accepted it. load() runs fetch() through m_loading, so that callers who come
 * together share one request. After each wait, m_accounts tells whether the account is still the
 * same, and m_changes whether a loaded answer has been overtaken. clear() has to run between two
 * accounts.
 */
#include "nickname_provider.h"

#include "services/transport/api_service.h"
#include "services/transport/refusal.h"

#include <QDebug>

namespace {

QString nicknamePath(qint64 userId)
{
    return QStringLiteral("/contacts/%1/nickname").arg(userId);
}

} // namespace

QCoro::Task<> NicknameProvider::load()
{
    if (!m_isLoaded)
        co_await m_loading.run([this] { return fetch(); });
}

QCoro::Task<> NicknameProvider::fetch()
{
    const Turn account = m_accounts.current();
    // Not current yet, so the loop runs at least once. When a nickname is set or removed during
    // the request, m_changes moves on and the service is asked again.
    Turn unchanged;
    QJsonObject answer;
    while (!unchanged.isCurrent()) {        // an answer from before the latest change would take it back
        unchanged = m_changes.current();
        try {
            answer = (co_await m_api.get("/contacts/nicknames")).toObject();
        } catch (const std::exception &failure) {
            qWarning("[NicknameProvider] Load error: %s", failure.what());
            // m_isLoaded stays false after a failure, so a later load() asks anew even where no
            // retry is planned.
            if (account.isCurrent() && isPassing(std::current_exception()))
                m_api.askLater(account, [this] { load(); });
            co_return;
        }
        if (!account.isCurrent())
            co_return;
    }
    m_nicknames.clear();
    for (auto entry = answer.begin(); entry != answer.end(); ++entry) {
        bool isId = false;
        const qint64 userId = entry.key().toLongLong(&isId);
        // Keys are user ids as text: "42" is taken, "abc" is left out, and so is an entry whose
        // value is null.
        if (isId && entry->isString())
            m_nicknames.insert(userId, entry->toString());
    }
    m_isLoaded = true;
    qInfo("[NicknameProvider] Loaded %lld nicknames", qint64(m_nicknames.size()));
    emit changed();
}

QCoro::Task<> NicknameProvider::setNickname(qint64 userId, QString nickname)
{
    nickname = nickname.trimmed();
    if (nickname.isEmpty()) {
        co_await removeNickname(userId);
        co_return;
    }
    const QJsonObject body{{"nickname", nickname}};
    const bool isOwn = co_await isAccepted(m_api.put(nicknamePath(userId), body), "Set nickname");
    if (isOwn) {
        m_changes.next();
        m_nicknames.insert(userId, nickname);
        emit changed();
    }
}

QCoro::Task<> NicknameProvider::removeNickname(qint64 userId)
{
    const bool isOwn = co_await isAccepted(m_api.remove(nicknamePath(userId)), "Remove nickname");
    if (isOwn) {
        m_changes.next();
        m_nicknames.remove(userId);
        emit changed();
    }
}

QCoro::Task<bool> NicknameProvider::isAccepted(QCoro::Task<QJsonValue> request, const char *what)
{
    const Turn account = m_accounts.current();
    try {
        co_await request;
    } catch (const std::exception &failure) {
        qWarning("[NicknameProvider] %s error: %s", what, failure.what());
        throw;
    }
    // False when clear() ran during the request: the service has the change, but the names in
    // memory are no longer that account's.
    co_return account.isCurrent();
}

void NicknameProvider::clear()
{
    m_accounts.next();
    m_loading = {};                         // the next account doesn't wait for this one's names
    m_nicknames.clear();
    m_isLoaded = false;
    emit changed();
}
