/*
 * Checks what the chat service sends for its calls and what it makes of the answers. A local
 * service takes the requests: some tests let it answer by itself, others put a fixed answer in its
 * place to try odd shapes and failures. The client's calls are coroutines, and resultOf() runs one
 * to its end and hands over its value or its exception. Service and client are new for each test
 * and data row, so the request log and replaced answers don't carry over.
 */
#include "kit/test_client.h"
#include "service/service.h"
#include "repositories/outbox_repository.h"
#include "services/chat/chat_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/json.h"

class ChatServiceTest : public QObject
{
    Q_OBJECT

    struct Client : TestClient
    {
        using TestClient::TestClient;

        // Api comes from the base class and is ready before these two. Chats takes the socket, so
        // the socket has to come first.
        WebSocketService socket{api};
        ChatService chats{api, socket};
    };

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<Client> m_client;
    standin::Id m_anna = 0;
    standin::Id m_chat = 0;

    ChatService &chats() { return m_client->chats; }

    // What the call sent: "POST /chats/5/clear?for_all=0", its body, and "device" when it named the device.
    template<typename T>
    QStringList sentBy(QCoro::Task<T> call)
    {
        // The result itself doesn't matter here, but a call that fails throws at this point and
        // ends the test.
        resultOf(std::move(call));
        // Takes the last request in the whole log, so a call that sends several is judged by its
        // final one.
        const standin::Request request = m_service->requests("*", "/**").last();
        QStringList sent{request.method + ' ' + request.path};
        if (!request.query.isEmpty())
            sent[0] += '?' + request.query.toString();
        if (!request.body.isEmpty())
            sent.append(QString::fromUtf8(request.body));
        // The device id's value isn't compared, just whether one was sent.
        if (!request.header("X-Kolta-Device-Id").isEmpty())
            sent.append("device");
        return sent;
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Anna");
        // Boris is needed merely as the other side of the chat, so his id isn't kept.
        m_chat = m_service->personalChat(m_anna, m_service->addUser("Boris"));
        m_client = std::make_unique<Client>(m_service->origin(), m_service->issueToken(m_anna));
    }

    void cleanup()
    {
        // The client goes first, while the service it talks to still exists.
        m_client.reset();
        m_service.reset();
    }

    void callsSayWhatTheServiceNeedsToKnow()
    {
        // With every request answered alike, chat 5 and message 7 don't have to exist.
        m_service->on("*", "/**").answer(200, "{}");
        // Clearing states for_all even when it is 0, whereas deleting leaves it out unless it is
        // wanted.
        QCOMPARE(sentBy(chats().clearChat(5, false)), QStringList({"POST /chats/5/clear?for_all=0", "device"}));
        QCOMPARE(sentBy(chats().deleteChat(5)), QStringList("DELETE /chats/5"));
        QCOMPARE(sentBy(chats().deleteChat(5, true)), QStringList("DELETE /chats/5?for_all=1"));
        QCOMPARE(sentBy(chats().deleteMessage(7, true)), QStringList("DELETE /messages/7?for_all=1"));
        QCOMPARE(sentBy(chats().markRead(5)), QStringList({"POST /chats/5/read", "{}"}));
        QCOMPARE(sentBy(chats().unfocus("1.2")), QStringList({"POST /chats/unfocus", R"({"socket_id":"1.2"})", "device"}));
        QCOMPARE(sentBy(chats().getChatAttachments(5, "media", 60, 9)),
                 QStringList("GET /chats/5/attachments?kind=media&limit=60&before_id=9"));
    }

    void aHandleFromALinkStaysOneSegment()
    {
        m_service->on("*", "/**").answer(200, "{}");
        QCOMPARE(sentBy(chats().resolveByZid("12345")), QStringList("GET /resolve/12345"));
        // The handle holds a slash, a question mark and a hash, each of which would change the
        // address if it were sent unescaped.
        QCOMPARE(sentBy(chats().resolveByZid("../me?a=1&b#c")), QStringList("GET /resolve/../me?a=1&b#c"));
        // Needed on top of the line above: sentBy() joins path and query with a question mark, so
        // its text can't tell whether "?a=1" was part of the path. An empty query shows that it
        // was.
        QVERIFY(m_service->requests("GET", "/**").last().query.isEmpty());
    }

    void aKeyWritesOneMessage()
    {
        const QString key = OutboxRepository::newOpId();
        const ChatService::NewMessage hello{.text = "hello", .idempotencyKey = key, .meta = QJsonObject{{"effect", "slam"}}};
        const Message sent = resultOf(chats().sendMessage(m_chat, hello));
        // Sending again with the same key gives back the message already written, which is what
        // makes a retry harmless. The list of one confirms that no second message was stored.
        QCOMPARE(resultOf(chats().sendMessage(m_chat, hello)).id, sent.id);
        QCOMPARE(resultOf(chats().getMessages(m_chat, 50)).size(), 1);

        // A sticker goes out without text, and under a new key, as the old one would bring back
        // "hello".
        const ChatService::NewMessage sticker{.idempotencyKey = OutboxRepository::newOpId(), .stickerPath = "stickers/1.webp"};
        QVERIFY(resultOf(chats().sendMessage(m_chat, sticker)).isSticker());
    }

    void aDeletedMessageIsNotReplacedByTheOneBeforeIt()
    {
        const auto first = m_service->write(m_anna, m_chat, "one");
        const auto second = m_service->write(m_anna, m_chat, "two");
        QCOMPARE(resultOf(chats().fetchSingleMessage(m_chat, second))->text, "two");
        QVERIFY(resultOf(chats().deleteMessage(second, true)));
        // The first message is still there, so taking the nearest one the service returns would
        // wrongly show "one" in place of the deleted "two".
        QVERIFY(!resultOf(chats().fetchSingleMessage(m_chat, second)));
        QVERIFY(resultOf(chats().fetchSingleMessage(m_chat, first)));
        // A failing service also gives no message instead of an exception, even for one that
        // exists.
        m_service->on("GET", "/chats/*/messages").answer(500);
        QVERIFY(!resultOf(chats().fetchSingleMessage(m_chat, first)));
    }

    void thePinnedOrderIsReadFromTheList_data()
    {
        QTest::addColumn<QString>("chats");
        QTest::addColumn<bool>("isTold");
        QTest::addColumn<QList<qint64>>("ids");
        const QList<qint64> none;
        // No pin_order anywhere means that the order is unknown, which isn't the same as an empty
        // one.
        QTest::newRow("nobody says") << R"([{"id":1,"type":"personal"}])" << false << none;
        // A null pin_order does tell something: the service knows the order, and nothing is
        // pinned.
        QTest::newRow("nothing is pinned") << R"([{"id":1,"type":"personal","pin_order":null}])" << true << none;
        // Sorted by pin_order 1, 2, 3 the chats are 2, 4, 1. Chat 3 has none and is left out.
        QTest::newRow("in their order")
            << R"([{"id":1,"type":"group","pin_order":3},{"id":2,"type":"group","pin_order":1},
                   {"id":3,"type":"group"},{"id":4,"type":"group","pin_order":2}])"
            << true << QList<qint64>{2, 4, 1};
    }

    void thePinnedOrderIsReadFromTheList()
    {
        QFETCH(QString, chats);
        QFETCH(bool, isTold);
        m_service->on("GET", "/chats").answer(200, chats.toUtf8());
        // The list itself is not looked at. Reading it is what makes serverPinnedChatIds() know
        // the order, so it has to come first.
        resultOf(m_client->chats.getChats());
        const auto ids = m_client->chats.serverPinnedChatIds();
        QCOMPARE(ids.has_value(), isTold);
        QTEST(ids.value_or(QList<qint64>()), "ids");
    }

    void attachmentsAreCounted_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QMap<QString, qint64>>("counts");
        // "3" counts as 3, while "x" and 2.5 are no whole numbers and their kinds are dropped
        // rather than set to 0.
        QTest::newRow("texts and numbers") << QByteArray(R"({"counts":{"image":"3","video":2,"file":"x","voice":2.5}})")
                                           << QMap<QString, qint64>{{"image", 3}, {"video", 2}};
        // Without a "counts" key the object itself is taken for the counts.
        QTest::newRow("bare") << QByteArray(R"({"image":1})") << QMap<QString, qint64>{{"image", 1}};
        QTest::newRow("a list") << QByteArray("[1]") << QMap<QString, qint64>();
    }

    void attachmentsAreCounted()
    {
        QFETCH(QByteArray, answer);
        m_service->on("GET", "/chats/*/attachments/counts").answer(200, answer);
        QTEST(resultOf(chats().getChatAttachmentCounts(m_chat)), "counts");
    }

    void aDeletionCountsUnlessItIsDenied_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<bool>("isDeleted");
        // An empty body under status 200 is enough to count as deleted.
        QTest::newRow("empty") << QByteArray() << true;
        // Success outweighs the "deleted" that contradicts it.
        QTest::newRow("success alone") << QByteArray(R"({"deleted":false,"success":true})") << true;
        QTest::newRow("denied") << QByteArray(R"({"deleted":false})") << false;
    }

    void aDeletionCountsUnlessItIsDenied()
    {
        QFETCH(QByteArray, answer);
        m_service->on("DELETE", "/messages/*").answer(200, answer);
        QTEST(resultOf(chats().deleteMessage(7, false)), "isDeleted");
    }

    void signalsNeverFail()
    {
        m_client->secrets.failing = true;                   // the device id can't be read
        m_service->on("POST", "/chats/**").answer(500);
        // The request still goes out when the device id can't be read. It merely lacks the header,
        // so "device" is missing from the list, and the 500 is swallowed.
        QCOMPARE(sentBy(chats().focus(m_chat)), QStringList({QString("POST /chats/%1/focus").arg(m_chat), "{}"}));
        // Nothing is compared: the test would end here if the 500 came through as an exception.
        resultOf(chats().markReactionsSeen(m_chat, 1));
        // Typing differs from the two above, as its failure does reach the caller.
        QVERIFY_EXCEPTION_THROWN(resultOf(chats().sendTyping(m_chat)), ApiException);
    }

    void anAnswerOfTheWrongShapeIsAFailure()
    {
        m_service->on("*", "/**").answer(200, R"({"data":7})");
        // A 7 where the list of chats belongs has to fail and not pass for having no chats.
        QVERIFY_EXCEPTION_THROWN(resultOf(chats().getChats()), JsonError);
    }
};

QTEST_GUILESS_MAIN(ChatServiceTest)
#include "chat_service_test.moc"
