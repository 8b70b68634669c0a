/*
 * Logs how often and how soon the stored messages of one chat are emitted. `runUnsafe` looks for a
 * chat that has messages and hands it to `watch`, which only sets up the stream, so the coroutine
 * ends while the emissions still come in. The stream is closed at the third emission, and a timer
 * releases it after five seconds in any case.
 */
#include "v2_messages_probe.h"

#include "database/sql_query.h"
#include "repositories/message_stream.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

static constexpr int watchedEmissions = 3;

static QList<qint64> firstChats(SQLite::Database &db)
{
    QList<qint64> ids;
    SqlQuery row(db, "SELECT id FROM db_chats LIMIT 20");
    while (row.next())
        ids << row.integer(0);
    return ids;
}

V2MessagesProbe::V2MessagesProbe(V2Stack &stack) : SelfTest(u"messages-probe"_s, u"already running"_s), m_stack(stack) {}

// Defined here because the header only declares `MessageStream`, and destroying the `unique_ptr`
// needs the full type.
V2MessagesProbe::~V2MessagesProbe() = default;

QString V2MessagesProbe::obstacle() const
{
    return m_stack.isReady() ? QString() : u"V2Stack not initialized"_s;
}

QCoro::Task<> V2MessagesProbe::runUnsafe()
{
    const Turn account = m_stack.account();
    const QList<qint64> chatIds = co_await m_stack.database().read(firstChats);
    if (chatIds.isEmpty()) {
        log(u": no chats in DB"_s);
        co_return;
    }
    for (const qint64 chatId : chatIds) {
        const int count = co_await m_stack.messages().countByChat(chatId);
        // After an account switch the remaining ids belong to another database, so the search ends
        // without a word.
        if (!account.isCurrent())
            co_return;
        if (count > 0) {
            log(u": chat=%1 countByChat=%2 — subscribing..."_s.arg(chatId).arg(count));
            watch(chatId);
            co_return;
        }
    }
    log(u": no chats with messages in DB yet"_s);
}

void V2MessagesProbe::watch(qint64 chatId)
{
    m_stream = m_stack.messages().watchByChat(chatId);
    const milliseconds begun = Clock::current().elapsed();
    // The stream is also the context of the connection, so the handler goes when the stream is
    // destroyed. The counter lives in the handler and starts at 0 with every call of `watch`.
    QObject::connect(m_stream.get(), &MessageStream::emitted, m_stream.get(),
                     [this, begun, count = 0](const QList<Message> &messages) mutable {
        const auto idOf = [&](const Message &message) { return QString::number(message.id); };
        log(u": emit #%1 got %2 messages at %3ms (first id=%4, last id=%5)"_s
                .arg(++count).arg(messages.size()).arg((Clock::current().elapsed() - begun).count())
                .arg(messages.isEmpty() ? u"-"_s : idOf(messages.first()), messages.isEmpty() ? u"-"_s : idOf(messages.last())));
        if (count == watchedEmissions) {
            // Closed but not destroyed: this handler runs inside the stream's own signal.
            m_stream->close();
            log(u": 3 emits seen, unsubscribed"_s);
        }
    });
    // Also ends a watch that saw fewer than three emissions, such as one on a chat where nothing
    // changes.
    m_end.start(5s, [this] { m_stream.reset(); });
}
