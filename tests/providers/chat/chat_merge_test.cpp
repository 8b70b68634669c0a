/*
 * Hands pairs of chat records, one as known here and one as the service lists it, to
 * ChatMerge::merge and checks what comes out: the unread count, the preview and the reason for a
 * count that was kept. The tests build their ChatMerge from plain values and lambdas, so neither a
 * database nor a network takes part. The helpers give both records the chat id 1, which is why the
 * lambdas can ignore the chat they are asked about.
 */
#include "providers/chat/list/chat_merge.h"

#include <QTest>

// What the service's list changes in a chat that is known here: the unread clamp and the choice of the preview.
class ChatMergeTest : public QObject
{
Q_OBJECT
    static constexpr qint64 me = 7, other = 8;

    // The minute counts from midnight of a fixed day and must stay below 60, or the QTime is
    // invalid. Where two messages compete, callers let it rise with the id, so that order by id
    // and order by time agree.
    static Message message(qint64 id, int minute, const QString &type = "text", qint64 author = other)
    {
        return Message{.id = id, .chatId = 1, .userId = author, .text = "t", .type = type,
                       .createdAt = QDateTime(QDate(2026, 1, 1), QTime(0, minute))};
    }
    static Chat chat(int unread, const std::optional<Message> &last)
    {
        return Chat{.id = 1, .type = "personal", .lastMessage = last, .unreadCount = unread};
    }

private slots:
    void clampsTheUnreadCount_data()
    {
        QTest::addColumn<int>("local");
        QTest::addColumn<int>("server");
        QTest::addColumn<qint64>("author");
        QTest::addColumn<bool>("isWatched");
        QTest::addColumn<qint64>("readUpTo");
        QTest::addColumn<int>("result");
        QTest::addColumn<QString>("reason");

        // One's own message is last and nothing is unread here, so the local 0 is kept against the
        // service's 5. With 2 unread here, as in the next row, the 5 stands.
        QTest::newRow("own last message, all read here") << 0 << 5 << me << false << qint64(0) << 0 << "own-last";
        QTest::newRow("own last message, some unread here") << 2 << 5 << me << false << qint64(0) << 5 << "";
        // Watching a chat keeps the local count, 1, and does not turn it into 0.
        QTest::newRow("open in the focused window") << 1 << 3 << other << true << qint64(0) << 1 << "active";
        QTest::newRow("not looked at") << 1 << 3 << other << false << qint64(0) << 3 << "";
        // The last message has the id 100. A mark at 100 covers it and keeps the local 0; the mark
        // at 99 in the next row falls one short, so the service's 3 is taken.
        QTest::newRow("marked as read up to it") << 0 << 3 << other << false << qint64(100) << 0 << "watermark";
        QTest::newRow("a newer message than was read") << 0 << 3 << other << false << qint64(99) << 3 << "";
        // A 0 from the service replaces the 4 known here. The reason stays empty although the chat
        // is watched and marked, as no local count was kept.
        QTest::newRow("all read, says the service") << 4 << 0 << other << true << qint64(100) << 0 << "";
    }
    void clampsTheUnreadCount()
    {
        QFETCH(int, local);
        QFETCH(int, server);
        QFETCH(qint64, author);
        QFETCH(bool, isWatched);
        QFETCH(qint64, readUpTo);
        // A mark of 0 in the table stands for no mark at all. The watched chat is 1, the id that
        // chat() gives.
        const ChatMerge merge{
            .myUserId = me,
            .watchedChatId = isWatched ? std::optional<qint64>(1) : std::nullopt,
            .readUpTo = [=](qint64) { return readUpTo ? std::optional(readUpTo) : std::nullopt; },
            .isRecentlyDeleted = [](qint64) { return false; },
            .newestReadable = [](qint64) { return MessagePtr(); },
        };
        const Message last = message(100, 5, "text", author);
        const auto result = merge.merge(std::make_shared<const Chat>(chat(local, last)), chat(server, last));
        QTEST(result.chat->unreadCount, "result");
        QTEST(QString(result.keptCount), "reason");
    }

    void countsWhatCameAfterTheAnswerWasMade_data()
    {
        QTest::addColumn<int>("server");
        QTest::addColumn<int>("arrived");
        QTest::addColumn<int>("result");
        // What the service counted and what arrived since are added, up to the 3 unread known
        // here: 1 + 2 = 3, 0 + 1 = 1, but 2 + 3 = 5 is cut to 3.
        QTest::newRow("all since") << 1 << 2 << 3;
        QTest::newRow("read on another device before") << 0 << 1 << 1;
        QTest::newRow("never more than is known here") << 2 << 3 << 3;
    }
    void countsWhatCameAfterTheAnswerWasMade()
    {
        QFETCH(int, server);
        QFETCH(int, arrived);
        // Arrivals are reported only for message 100, the last one the service knew of. Asking
        // from the local last message, 103, would yield 0 and fail the rows.
        const ChatMerge merge{
            .myUserId = me,
            .watchedChatId = {},
            .readUpTo = [](qint64) { return std::optional<qint64>(); },
            .isRecentlyDeleted = [](qint64) { return false; },
            .newestReadable = [](qint64) { return MessagePtr(); },
            .arrivedSince = [=](qint64, qint64 messageId) { return messageId == 100 ? arrived : 0; },
        };
        const auto result = merge.merge(std::make_shared<const Chat>(chat(3, message(103, 6))), chat(server, message(100, 5)));
        QTEST(result.chat->unreadCount, "result");
        QCOMPARE(result.chat->lastMessage->id, 103);
    }

    void choosesThePreview_data()
    {
        QTest::addColumn<std::optional<Message>>("local");
        QTest::addColumn<std::optional<Message>>("server");
        QTest::addColumn<qint64>("held");
        QTest::addColumn<bool>("isDeleted");
        QTest::addColumn<qint64>("result");
        QTest::addColumn<bool>("lacksPreview");

        const std::optional<Message> none, early = message(10, 1), late = message(20, 2), notice = message(30, 3, "system");
        QTest::newRow("the service's is newer") << early << late << qint64(0) << false << qint64(20) << false;
        QTest::newRow("the local one is newer") << late << early << qint64(0) << false << qint64(20) << false;
        // The lambda calls whatever id it is asked about deleted, yet message 10 of the service is
        // expected: the deletion counts against the local preview.
        QTest::newRow("the local one was just deleted") << late << early << qint64(0) << true << qint64(10) << false;
        QTest::newRow("the service has none") << late << none << qint64(0) << false << qint64(20) << false;
        QTest::newRow("a notice does not replace a message") << early << notice << qint64(0) << false << qint64(10) << false;
        QTest::newRow("a message in memory replaces a notice") << none << notice << qint64(5) << false << qint64(5) << false;
        // With no text on either side or in memory the notice stays as the preview, and
        // lacksPreview tells the caller that a better one is still to be found.
        QTest::newRow("a notice alone is looked into later") << notice << notice << qint64(0) << false << qint64(30) << true;
    }
    void choosesThePreview()
    {
        QFETCH(std::optional<Message>, local);
        QFETCH(std::optional<Message>, server);
        QFETCH(qint64, held);
        QFETCH(bool, isDeleted);
        const ChatMerge merge{
            .myUserId = me,
            .watchedChatId = {},
            .readUpTo = [](qint64) { return std::optional<qint64>(); },
            .isRecentlyDeleted = [&](qint64) { return isDeleted; },
            .newestReadable = [&](qint64) { return held ? std::make_shared<const Message>(message(held, 1)) : MessagePtr(); },
        };
        const auto result = merge.merge(std::make_shared<const Chat>(chat(0, local)), chat(0, server));
        QTEST(result.chat->lastMessage->id, "result");
        QTEST(result.lacksPreview, "lacksPreview");
    }

    void keepsTheLocalRecordWhenNothingThatShowsHasChanged()
    {
        const ChatMerge merge{.myUserId = me, .watchedChatId = {}, .readUpTo = {}, .isRecentlyDeleted = {}, .newestReadable = {}};
        const auto local = std::make_shared<const Chat>(chat(1, message(1, 1)));
        Chat server = *local;
        server.description = "more";
        server.members = {User{.id = other}};
        // This compares shared pointers, so the very same object must come back; an equal copy
        // would fail. The description and the members differ, and neither counts as a change that
        // shows.
        QCOMPARE(merge.merge(local, server).chat, local);
    }
};

QTEST_GUILESS_MAIN(ChatMergeTest)
#include "chat_merge_test.moc"
