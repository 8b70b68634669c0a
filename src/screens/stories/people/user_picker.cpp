#include "user_picker.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/session_providers.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

SessionProviders &UserPicker::providers() const
{
    return *engineObject<SessionProviders>(qmlEngine(this));
}

void UserPicker::begin(const QVariantList &chosen)
{
    m_known.clear();
    m_places.clear();
    m_chosen.clear();
    const auto learn = [this, me = providers().chat.session().currentUserId](const User &user) {
        if (user.id != me && !m_places.contains(user.id))
            add(user);
    };
    for (const QVariant &value : chosen) {
        const User user = value.value<User>();
        learn(user);
        m_chosen.insert(user.id);
    }
    for (const ChatPtr &chat : providers().chat.list().chats()) {
        if (chat->isPersonal())
            std::ranges::for_each(chat->members, learn);
    }
    search({});
}

void UserPicker::search(const QString &text)
{
    end();
    m_query = text.trimmed();
    m_isSearching = hasQuery();
    m_hasFailed = false;
    if (m_isSearching)
        m_typing.start(300ms, [this] { inBackground(find()); });
    else
        m_found.clear();
    show();
}

void UserPicker::end()
{
    m_typing.stop();
    m_searches.next();
}

QCoro::Task<> UserPicker::find()
{
    const Turn search = m_searches.current();
    SessionProviders &all = providers();
    co_await all.contacts.searchGlobal(m_query);
    if (!search.isCurrent())
        co_return;
    m_found = all.contacts.searchResults();
    m_hasFailed = all.contacts.hasSearchFailed();
    m_found.removeIf([&all](const User &user) { return user.id == all.chat.session().currentUserId; });
    for (const User &user : std::as_const(m_found)) {
        if (User *older = known(user.id))
            *older = user;
        else
            add(user);
    }
    m_isSearching = false;
    show();
}

void UserPicker::toggle(qint64 userId)
{
    if (!m_chosen.remove(userId))
        m_chosen.insert(userId);
    show();
}

User *UserPicker::known(qint64 userId)
{
    const auto place = m_places.constFind(userId);
    return place == m_places.cend() ? nullptr : &m_known[*place];
}

void UserPicker::add(const User &user)
{
    m_places.insert(user.id, m_known.size());
    m_known.append(user);
}

QList<User> UserPicker::chosen() const
{
    QList<User> users = m_known;
    users.removeIf([this](const User &user) { return !m_chosen.contains(user.id); });
    return users;
}

QList<User> UserPicker::withoutQuery() const
{
    QList<User> others = m_known;
    others.removeIf([this](const User &user) { return m_chosen.contains(user.id); });
    std::ranges::stable_sort(others, std::less(), &User::name);
    return chosen() + others;
}

void UserPicker::show()
{
    QList<OfferedUser> rows;
    for (const User &user : hasQuery() ? m_found : withoutQuery())
        rows.append({user.id, user.name, user.zid, user.fullAvatarUrl(), m_chosen.contains(user.id)});
    m_rows.show(rows);
    emit changed();
}

QVariantList UserPicker::chosenUsers() const
{
    QVariantList users;
    for (const User &user : chosen())
        users.append(QVariant::fromValue(user));
    return users;
}

QVariantList UserPicker::chosenIds() const
{
    QVariantList ids;
    for (const User &user : chosen())
        ids.append(user.id);
    return ids;
}
