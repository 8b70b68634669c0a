/*
 * Turns a query and what was gathered for it into one flat list of rows: chats, contacts, people,
 * channels, messages, each section behind its own header. The order of the sections matters beyond
 * looks: addChats notes the members of the chats it lists, addContacts skips those and notes whom
 * it adds, and addPeople skips these in turn. Chats and contacts are matched here, while people,
 * channels and messages come in as already found. The text helpers at the end cut long texts down
 * and make the snippet around a match.
 */
#include "found_row.h"

#include "l10n/texts.h"
#include "screens/chat/bubble/official_text.h"
#include "screens/home/list/chat_row_look.h"
#include "screens/home/list/last_message.h"
#include "utils/dead_media_urls.h"
#include "utils/markup.h"

using namespace Qt::StringLiterals;

namespace {

class Rows
{
public:
    Rows(const Searched &searched, const Texts &texts) : m_searched(searched), m_texts(texts), m_query(searched.query.toLower()) {}

    QList<FoundRow> all()
    {
        addChats();
        addContacts();
        addPeople();
        addChannels();
        addMessages();
        return m_rows;
    }

private:
    // m_query is lowered once in the constructor, so only the text is lowered here; an empty text
    // matches nothing but an empty query.
    bool matches(const QString &text) const { return text.toLower().contains(m_query); }
    bool isMe(qint64 userId) const { return m_searched.myUserId == userId; }

    QString titleOf(const Chat &chat) const
    {
        const User *partner = partnerIn(chat, m_searched.myUserId);
        ChatSurroundings around;
        around.myUserId = m_searched.myUserId;
        around.nickname = partner ? m_searched.nickname(partner->id) : QString();
        return chatTitle(chat, around, m_texts);
    }

    void add(FoundRow row)
    {
        // The kind goes in from bit 56 up, so chat 5 (1 << 56 | 5) and person 5 (2 << 56 | 5)
        // differ; subjects must stay below 2^56 for that. It replaces the id that FoundRow::of
        // sets.
        row.id = qint64(row.kind) << 56 | row.subject;
        m_rows.append(std::move(row));
    }
    // Before the first row of its section.
    void addHeader(qint64 section, const QString &title, bool appears)
    {
        // The section number stands in as subject, and as Header is 0 it becomes the whole id, 1
        // to 5, so no two headers clash.
        add({.kind = FoundRow::Header, .subject = section, .title = title, .avatarUrl = {}, .appears = appears});
    }

    void addChats()
    {
        for (const ChatPtr &chat : m_searched.chats) {
            const User *partner = partnerIn(*chat, m_searched.myUserId);
            const QString name = chat->isSelfChat(m_searched.myUserId) ? m_texts.get<"savedMessages">() : chat->displayNameFor(m_searched.myUserId);
            const QString zid = partner && chat->zid.isEmpty() ? partner->zid : chat->zid;
            if (!matches(name) && !matches(zid) && !(partner && matches(m_searched.nickname(partner->id))))
                continue;
            if (m_listedPeople.isEmpty() && m_rows.isEmpty())
                addHeader(1, m_texts.get<"chats">(), true);
            // Group members count too, so addContacts gives none of them a row of their own.
            for (const User &member : chat->members)
                m_listedPeople.insert(member.id);
            add({.kind = FoundRow::ChatRow, .subject = chat->id, .title = titleOf(*chat), .appears = true});
        }
    }

    void addPerson(const User &person, bool appears)
    {
        const QString nickname = m_searched.nickname(person.id);
        add({.kind = FoundRow::Person, .subject = person.id, .title = nickname.isEmpty() ? person.name : nickname,
             .avatarUrl = DeadMediaUrls::avatarUrl(person.avatar), .zid = person.zid, .appears = appears});
    }

    void addContacts()
    {
        for (const User &contact : m_searched.contacts) {
            if (isMe(contact.id) || m_listedPeople.contains(contact.id)
                || !(matches(contact.name) || matches(m_searched.nickname(contact.id)) || matches(contact.zid)))
                continue;
            if (m_contacts.isEmpty())
                addHeader(2, fixedText<"foundContacts">(), true);
            m_contacts.insert(contact.id);
            addPerson(contact, true);
        }
    }

    void addPeople()
    {
        bool hasHeader = false;
        for (const User &person : m_searched.people) {
            // Contacts and people share the kind Person, so without the m_contacts test one user
            // could give two rows with the same id.
            if (isMe(person.id) || m_contacts.contains(person.id))
                continue;
            // exchange answers the old value, so the header goes in once, and only when a person
            // gets past the filter.
            if (!std::exchange(hasHeader, true))
                addHeader(3, m_texts.get<"globalSearch">(), false);
            addPerson(person, false);
        }
    }

    void addChannels()
    {
        if (!m_searched.channels.isEmpty())
            addHeader(4, fixedText<"foundChannels">(), false);
        for (const NewsChannel &channel : m_searched.channels)
            add(FoundRow::of(channel, m_searched.subscribedChannelIds.contains(channel.id)));
    }

    void addMessages()
    {
        bool hasHeader = false;
        for (const Message &message : m_searched.messages) {
            const auto chat = std::find_if(m_searched.chats.begin(), m_searched.chats.end(), [&](const ChatPtr &chat) { return chat->id == message.chatId; });
            // Checked at each rebuild, so a hit whose chat has since been locked or has gone drops
            // out without a new search.
            if (chat == m_searched.chats.end() || (*chat)->isChannel() || m_searched.isLocked(message.chatId))
                continue;
            if (!std::exchange(hasHeader, true))
                addHeader(5, fixedText<"foundMessages">(), true);
            add({.kind = FoundRow::MessageRow, .subject = message.id, .title = titleOf(**chat),
                 .avatarUrl = avatarOf(**chat, partnerIn(**chat, m_searched.myUserId)), .time = shortTime(message.createdAt, m_texts),
                 .snippet = senderOf(message, **chat) + snippetOf(stripMarkup(shownWords(message, chat->get())), m_searched.query), .appears = true});
        }
    }

    static TextRuns before(const QString &sender)
    {
        TextRuns runs = plainRuns(sender);
        runs.first().mark = TextRun::Sender;
        return runs;
    }

    TextRuns senderOf(const Message &message, const Chat &chat) const
    {
        // Own messages are marked in every chat, others carry a name only in groups.
        if (isMe(message.userId))
            return before(fixedText<"sentByMe">());
        return chat.isGroup() && message.user ? before(message.user->name + u": "_s) : TextRuns();
    }

    const Searched &m_searched;
    const Texts &m_texts;
    const QString m_query;
    QList<FoundRow> m_rows;
    QSet<qint64> m_listedPeople;            // members of the chats found
    QSet<qint64> m_contacts;
};

} // namespace

FoundRow FoundRow::of(const NewsChannel &channel, bool isSubscribed)
{
    // simplified() puts a description of several lines on one.
    return {.id = channel.id, .kind = Channel, .subject = channel.id, .title = channel.name, .subtitle = channel.description.simplified(),
            .avatarUrl = channel.avatarUrl, .isSubscribed = isSubscribed};
}

QList<FoundRow> foundRows(const Searched &searched, const Texts &texts)
{
    return Rows(searched, texts).all();
}

QString partAround(const QString &text, const QString &query)
{
    constexpr qsizetype mostLetters = 20'000, before = 1000;
    if (text.size() <= mostLetters)
        return text;
    // A match at 50,000 gives up to 20,000 letters from 49,000 on; without one, -1 - 1000 is
    // raised to 0 and the beginning is kept.
    const qsizetype place = text.indexOf(query.trimmed(), 0, Qt::CaseInsensitive);
    return text.mid(std::max<qsizetype>(0, place - before), mostLetters);
}

TextRuns snippetOf(const QString &text, const QString &query)
{
    constexpr qsizetype before = 28;
    const QString sought = query.trimmed();
    const qsizetype place = std::max<qsizetype>(0, text.indexOf(sought, 0, Qt::CaseInsensitive));
    // A match at 100 starts the snippet at 72, behind an ellipsis; one at 10 starts it at 0,
    // without.
    qsizetype begin = std::max<qsizetype>(0, place - before);
    // begin < place also keeps at() off an empty text, where both are 0.
    if (begin < place && text.at(begin).isLowSurrogate())
        ++begin;                                            // half an emoji is none
    TextRun match{{.text = text.mid(place, sought.size())}};
    match.mark = TextRun::StandingOut;
    TextRuns runs;
    if (place > 0)
        runs += plainRuns((begin > 0 ? u"…"_s : QString()) + text.mid(begin, place - begin));
    runs.append(match);
    if (const QString rest = text.mid(place + sought.size()); !rest.isEmpty())
        runs += plainRuns(rest);
    return runs;
}
