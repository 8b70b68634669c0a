/*
 * Checks a chat Service that runs inside the test program by talking to it over HTTP and a
 * WebSocket. init() gives every test a fresh Service with two users and their chat. The tests then
 * act from two sides: through RawClient, which sends requests and collects socket frames, and
 * directly through m_service, which writes messages, acts for a user or sets rules for answers and
 * events. A RawClient needs a token before connectSocket(), because the subscriptions are
 * authorized by a request. Its frames form a queue that wait() eats from the front, so the order
 * of waits in a test is part of what it checks.
 */
#include "service/service.h"

#include "kit/waiting.h"
#include "service/http/router.h"

#include <QCryptographicHash>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTest>
#include <QUuid>
#include <QWebSocket>

using namespace standin;

namespace {

// Outlives the reply it was read from. A body that is not JSON, or is JSON of the other kind,
// gives an empty object or list, so a missing field shows up as a default value in the
// comparisons.
struct Result
{
    int status = 0;                     // 0 = no answer
    QByteArray body;
    QNetworkReply::NetworkError error = QNetworkReply::NoError;
    QJsonObject object() const { return QJsonDocument::fromJson(body).object(); }
    QJsonArray list() const { return QJsonDocument::fromJson(body).array(); }
};

// start() sends this id with every request. Tests that register a device or issue a token for one
// use it too, so that both sides mean the same device.
const QString someDevice = "6f1c2f8e-9f0a-4f7e-8d3b-0a1b2c3d4e5f";

// A client without any comfort: requests as they are, with all headers that any call wants, and every frame of its socket.
class RawClient
{
public:
    // Keeps the origin as it is now, so the client survives a restart of the service only if that
    // comes back at the same origin.
    explicit RawClient(const Service &service) : m_origin(service.origin()) {}

    // An empty object is sent as no body at all, not as "{}". That is also what a call without a
    // body gets.
    QNetworkReply *start(const QByteArray &method, const QString &path, const QJsonObject &body = {},
                         const QList<std::pair<QByteArray, QByteArray>> &headers = {})
    {
        return start(method, path, body.isEmpty() ? QByteArray() : QJsonDocument(body).toJson(), "application/json", headers);
    }

    // Returns at once with the request under way. The caller hands the reply to finish(), which
    // also disposes of it.
    QNetworkReply *start(const QByteArray &method, const QString &path, const QByteArray &body, const QByteArray &type,
                         const QList<std::pair<QByteArray, QByteArray>> &headers = {})
    {
        QNetworkRequest request(QUrl(m_origin + path));
        request.setHeader(QNetworkRequest::ContentTypeHeader, type);
        request.setRawHeader("Accept", "application/json");
        request.setRawHeader("X-Kolta-Device-Id", someDevice.toLatin1());
        request.setRawHeader("X-Kolta-Caps", "events,idempotency,seq,deltas");
        request.setRawHeader("X-Kolta-Protocol-Version", "2");
        // A new key for each request keeps two equal calls from counting as one write. A test that
        // wants a repetition passes its own key in headers.
        request.setRawHeader("Idempotency-Key", QUuid::createUuid().toByteArray(QUuid::WithoutBraces));
        // With an empty token the header is left out altogether, which is how a test calls as
        // nobody.
        if (!token.isEmpty())
            request.setRawHeader("Authorization", "Bearer " + token.toUtf8());
        // Comes last so that a test can replace any of the headers above. A null value takes the
        // header out.
        for (const auto &[name, value] : headers)
            request.setRawHeader(name, value);
        return m_network.sendCustomRequest(request, method, body);
    }

    // Ends the whole test program if no answer comes. A connection that breaks before a status
    // line leaves the attribute unset, which toInt() turns into 0. deleteLater() may stand before
    // the reads, as the reply goes only when the event loop runs again.
    static Result finish(QNetworkReply *reply)
    {
        if (!waitUntil([=] { return reply->isFinished(); }))
            qFatal("no answer to %s", qPrintable(reply->url().toString()));
        reply->deleteLater();
        return {reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), reply->readAll(), reply->error()};
    }

    // The arguments after the path choose the overload of start(): none or a QJsonObject takes the
    // JSON one, a body with a content type takes the raw one.
    template<typename... Rest>
    Result call(const QByteArray &method, const QString &path, Rest... rest) { return finish(start(method, path, rest...)); }

    // Overwrites token and id. A refused login leaves them empty and 0, so the failure shows in
    // the next call or comparison.
    void signIn(const QString &email)
    {
        const QJsonObject answer = call("POST", "/api/login", QJsonObject{{"email", email}, {"password", "password"}, {"platform", "windows"}}).object();
        token = answer["token"].toString();
        id = answer["user"]["id"].toInteger();
    }

    // Returns when all channels are confirmed, so an event raised after it can't be missed. Call
    // it once per client: a second call would connect the handler again and record every frame
    // twice.
    void connectSocket(const QStringList &channels)
    {
        QObject::connect(&m_socket, &QWebSocket::textMessageReceived, &m_socket, [this](const QString &text) {
            QJsonObject frame = QJsonDocument::fromJson(text.toUtf8()).object();
            // In this protocol the data of a frame is a string that holds JSON itself, hence the
            // second parse. The result is put back so that tests can read fields directly.
            frame["data"] = QJsonDocument::fromJson(frame["data"].toString().toUtf8()).object();
            frames << frame;
        });
        m_socket.open(QUrl(QString(m_origin).replace("http", "ws") + "/app/key?protocol=7"));
        // The id from the greeting goes into each authorization below, so nothing can be
        // subscribed before it has come.
        const QString socketId = wait("pusher:connection_established")["socket_id"].toString();
        for (const QString &channel : channels) {
            const QJsonObject wish{{"socket_id", socketId}, {"channel_name", channel}};
            QJsonObject data = call("POST", "/api/broadcasting/auth", wish).object();
            // The answer to the authorization becomes the data of the subscription and lacks
            // nothing but the channel name.
            data["channel"] = channel;
            m_socket.sendTextMessage(QJsonDocument(QJsonObject{{"event", "pusher:subscribe"}, {"data", data}}).toJson());
            wait("pusher_internal:subscription_succeeded");
        }
        // What came in during subscribing, such as news on an earlier channel, must not satisfy a
        // later wait().
        frames.clear();
    }

    // The data of the next frame with that name; frames before it are dropped.
    QJsonValue wait(const QString &event)
    {
        // Empty means not found yet. A recorded frame can't be empty, since the handler puts
        // "data" into each. The loop stops at the first hit, so later frames stay queued for the
        // next wait().
        QJsonObject found;
        if (!waitUntil([&] {
                while (!frames.isEmpty() && found.isEmpty()) {
                    const QJsonObject frame = frames.takeFirst();
                    if (frame["event"] == event)
                        found = frame;
                }
                return !found.isEmpty();
            }))
            qFatal("no %s", qPrintable(event));
        return found["data"];
    }

    // Sees what has arrived and was not taken by wait(). It doesn't wait itself, so 0 says nothing
    // about frames still on their way.
    int count(const QString &event) const
    {
        return std::count_if(frames.begin(), frames.end(), [&](const QJsonObject &frame) { return frame["event"] == event; });
    }

    QString token;
    Id id = 0;
    QList<QJsonObject> frames;

private:
    QString m_origin;
    QNetworkAccessManager m_network;
    QWebSocket m_socket;
};

}

// Qt Test runs each private slot as a test of its own, apart from initTestCase(), init() and the
// one ending in _data, which supplies rows to its namesake.
class ServiceTest : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase() { Router::onFault = [](const QString &) {}; }           // what it refuses is what is tested

    // Runs before each test. The former Service is destroyed by the assignment, before the new one
    // starts, so no users, messages or rules carry over.
    void init()
    {
        m_service = std::make_unique<Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна", "anna@example.org");
        m_boris = m_service->addUser("Борис", "boris@example.org");
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_messages = QString("/api/chats/%1/messages").arg(m_chat);
    }

    // Sends one text three times under one key, through the first and the second generation of the
    // API. One message, one event and one log entry must come of it.
    void aKeyWritesOnceThroughBothGenerations()
    {
        RawClient anna(*m_service), boris(*m_service);
        anna.signIn("anna@example.org");
        boris.signIn("boris@example.org");
        QCOMPARE(anna.id, m_anna);
        const QString chat = "private-chat." + QString::number(m_chat);
        anna.connectSocket({chat, "private-user." + QString::number(m_anna)});
        boris.connectSocket({"private-user." + QString::number(m_boris)});     // doesn't know the chat yet

        const QByteArray key = QUuid::createUuid().toByteArray(QUuid::WithoutBraces);
        const QList<std::pair<QByteArray, QByteArray>> headers{{"Idempotency-Key", key}};
        const QJsonObject text{{"text", "привет"}};
        // The message is stored although its answer gets lost, which is the case that keys exist
        // for. once() lets the repetitions through.
        m_service->on("POST", "/chats/*/messages").once().dropAnswer();
        QCOMPARE(anna.call("POST", m_messages, text, headers).error, QNetworkReply::RemoteHostClosedError);
        const QString second = QString("/api/v2/chats/%1/messages").arg(m_chat);
        const Result repeated = anna.call("POST", second, text, headers);
        // A new message through this path gives 201, as the "nothing wrong" row below expects. 200
        // tells that the key was known.
        QCOMPARE(repeated.status, 200);
        const Result third = anna.call("POST", m_messages, text, headers);

        const QJsonObject event = repeated.object()["event"].toObject();
        const Id id = event["payload"]["message_id"].toInteger();
        // The first generation answers with the message itself, the second with an event whose
        // payload names the message.
        QCOMPARE(third.object()["id"].toInteger(), id);
        QCOMPARE(boris.call("GET", m_messages + "?limit=50").list().size(), 1);

        // Boris holds just his user channel, so the event has to reach him there.
        const QJsonValue frame = boris.wait("message.sent");
        QCOMPARE(frame["message"]["id"].toInteger(), id);
        QCOMPARE(frame["message"]["meta"]["client_op_id"].toString().toLatin1(), key);
        QCOMPARE(frame["event_id"], event["id"]);
        // Takes the one event of the three calls. Had a repetition raised another, the next wait
        // would find "привет" instead of "и тебе".
        anna.wait("message.sent");
        m_service->write(m_boris, m_chat, "и тебе");
        QCOMPARE(anna.wait("message.sent")["message"]["text"].toString(), "и тебе");
        QCOMPARE(anna.count("message.sent"), 0);

        const QJsonArray log = boris.call("GET", "/api/v2/sync?since_event_id=0&limit=500").object()["events"].toArray();
        // One entry for the text under the key and one for the reply from Boris.
        QCOMPARE(log.size(), 2);
        QCOMPARE(log[0]["id"], event["id"]);
    }

    void countsAndMarksFollowWhatPeopleDo()
    {
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        anna.connectSocket({"private-chat." + QString::number(m_chat), "private-user." + QString::number(m_anna)});
        const Id first = m_service->write(m_boris, m_chat, "раз");
        const Id own = m_service->write(m_anna, m_chat, "два");
        m_service->write(m_boris, m_chat, "три");
        // Asks the service anew at every use, so each comparison sees the state after the step
        // before it.
        const auto chat = [&] { return QJsonValue(anna.call("GET", "/api/chats").list()[0]); };
        // "раз" and "три" count. Her own "два" does not.
        QCOMPARE(chat()["unread_count"].toInt(), 2);
        QCOMPARE(chat()["last_message"]["text"].toString(), "три");

        m_service->call(m_boris, "POST", QString("/messages/%1/react").arg(own), {{"emoji", "🔥"}});
        QCOMPARE(anna.wait("message.reaction")["reactions"].toArray().first()["user_id"].toInteger(), m_boris);
        QCOMPARE(chat()["unseen_reactions_count"].toInt(), 1);
        m_service->call(m_boris, "POST", QString("/chats/%1/read").arg(m_chat));
        // Boris read the whole chat, but the event lists just the message that Anna wrote, as the
        // others are his own.
        QCOMPARE(anna.wait("message.read")["message_ids"].toArray(), QJsonArray{own});

        // Reading up to "раз" leaves "три" as the one unread message.
        QCOMPARE(anna.call("POST", QString("/api/v2/chats/%1/read").arg(m_chat), QJsonObject{{"up_to_message_id", first}}).status, 200);
        QCOMPARE(chat()["unread_count"].toInt(), 1);
        m_service->call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(first));
        QCOMPARE(anna.wait("message.deleted")["message_id"].toInteger(), first);
        QCOMPARE(anna.call("GET", m_messages + "?limit=50").list().size(), 2);
    }

    // While a device has the chat in focus, a new message is read on arrival and raises no push.
    // Before and after that it counts as unread.
    void aLookingDeviceReadsAtOnceAndGetsNoPush()
    {
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        // The device is registered under the id that start() sends as header, so the focus request
        // below comes from the same device.
        anna.call("POST", "/api/device-token", QJsonObject{{"token", "t"}, {"platform", "android"}, {"app_version", "1"}, {"device_id", someDevice}});
        m_service->write(m_boris, m_chat, "раз");
        QCOMPARE(m_service->pushes().size(), 1);
        anna.call("POST", QString("/api/chats/%1/focus").arg(m_chat), QJsonObject{});
        m_service->write(m_boris, m_chat, "два");
        // Still the one push for "раз". The count of 0 below shows that the focus has read that
        // message as well.
        QCOMPARE(m_service->pushes().size(), 1);
        QCOMPARE(anna.call("GET", "/api/chats/unread-count").object()["unread"].toInt(), 0);
        anna.call("POST", "/api/chats/unfocus", QJsonObject{});
        m_service->write(m_boris, m_chat, "три");
        QCOMPARE(anna.call("GET", "/api/chats/unread-count").object()["unread"].toInt(), 1);
    }

    // A DELETE on the pin path that names no message removes both pins, not just the latest.
    void oneKeyTakesAllPinsAway()
    {
        RawClient anna(*m_service);
        anna.signIn("anna@example.org");
        const QString pins = QString("/api/chats/%1/pin").arg(m_chat);
        for (const char *text : {"one", "two"}) {
            const QJsonObject pinned{{"message_id", m_service->write(m_anna, m_chat, text)}};
            QCOMPARE(anna.call("POST", pins, pinned).status, 200);
        }
        QCOMPARE(anna.call("DELETE", pins).status, 200);
        QVERIFY(anna.call("GET", "/api/chats/pins").object()["pins"].toObject().isEmpty());
    }

    void whatIsNotDescribedIsRefused_data()
    {
        QTest::addColumn<QByteArray>("method");
        QTest::addColumn<QString>("path");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QByteArray>("missingHeader");
        QTest::addColumn<int>("status");
        const QByteArray hi = R"({"text":"hi"})";
        const QString texts = "/api/v2/chats/%1/messages";
        // The sound request comes first: the rows after it differ from it in one point, so a 422
        // there can be put down to that point.
        QTest::newRow("nothing wrong") << QByteArray("POST") << texts << hi << QByteArray() << 201;
        QTest::newRow("no key") << QByteArray("POST") << texts << hi << QByteArray("Idempotency-Key") << 422;
        QTest::newRow("no device") << QByteArray("POST") << texts << hi << QByteArray("X-Kolta-Device-Id") << 422;
        // The body serves as the name of its row, so a failure shows which one was let through.
        for (const char *body : {"", "[]", R"({"text":null})", R"({"text":5})", R"({"text":"hi","mood":"good"})",
                                 R"({"text":"hi","reply_to_id":-5})", R"({"text":"hi","reply_to_id":"5"})", R"({"text":"hi","mentions":[]})",
                                 R"({"text":"hi","meta":{"mentions":null}})", R"({"text":"hi","meta":{"custom_emoji":[{"o":0}]}})",
                                 R"({"text":"hi","meta":{"effect":"wobble"}})", R"({"text":"hi","meta":{"no_link_preview":true,"link_preview":{}}})",
                                 R"({"text":"hi","meta":{"custom_emoji":[{"o":1,"l":2,"id":5,"thumb":"a"}]}})"})
            QTest::newRow(body) << QByteArray("POST") << texts << QByteArray(body) << QByteArray() << 422;
        for (const char *path : {"/api/chats/-5", "/api/chats/%1/messages?limit=50&before_id=-5", "/api/chats/%1/messages?limit=few",
                                 "/api/chats/%1/messages?limit=50&after_id=5"})
            QTest::newRow(path) << QByteArray("GET") << QString(path) << QByteArray() << QByteArray() << 422;
        // Both sides of the limit: 50 ids are accepted, 51 are refused. The list holds the numbers
        // from 1 to count.
        for (const int count : {50, 51}) {
            QJsonArray people;
            while (people.size() < count)
                people << people.size() + 1;
            const QByteArray body = QJsonDocument(QJsonObject{{"user_ids", people}}).toJson();
            QTest::addRow("%d people", count) << QByteArray("POST") << QString("/api/users/statuses") << body << QByteArray() << (count > 50 ? 422 : 200);
        }
    }
    void whatIsNotDescribedIsRefused()
    {
        QFETCH(QByteArray, method);
        QFETCH(QString, path);
        QFETCH(QByteArray, body);
        QFETCH(QByteArray, missingHeader);
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        QList<std::pair<QByteArray, QByteArray>> headers;
        if (!missingHeader.isEmpty())
            headers.append({missingHeader, QByteArray()});
        // QString::arg() warns when there is no place marker, and some rows have none.
        const QString address = path.contains("%1") ? path.arg(m_chat) : path;
        // QTEST compares with the "status" column of the current row.
        QTEST(anna.call(method, address, body, QByteArray("application/json"), headers).status, "status");
    }

    void whatNobodyServesIsToldToo()
    {
        QStringList faults;
        // Collects faults for one request and keeps the usual handler, which is shared by all
        // tests.
        const auto usual = std::exchange(Router::onFault, [&](const QString &fault) { faults << fault; });
        const int status = RawClient(*m_service).call("GET", "/api/chat").status;
        // Must come before the comparisons: a failed QCOMPARE leaves the function, and the handler
        // would go on pointing to a list that is gone.
        Router::onFault = usual;
        QCOMPARE(status, 404);
        QCOMPARE(faults, QStringList{"unknown: GET /chat"});
    }

    void rulesHoldRefuseAndBreakAnswers()
    {
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        Rule &held = m_service->on("GET", "/me").once().hold();
        QNetworkReply *slow = anna.start("GET", "/api/me");
        // The first request must have reached the rule before the second is sent. Otherwise the
        // second could use up once() and be held in its place.
        QTRY_COMPARE(held.waiting(), 1);
        QCOMPARE(anna.call("GET", "/api/me").status, 200);      // a later one is answered first
        QVERIFY(!slow->isFinished());
        held.release();
        QCOMPARE(RawClient::finish(slow).status, 200);

        m_service->on("GET", "/chats").once().breakAfter(1);
        QCOMPARE(anna.call("GET", "/api/chats").error, QNetworkReply::RemoteHostClosedError);
        // The rule covers two requests and lets the first pass, so the first call gets the real
        // list and the second the 502 page.
        m_service->on("GET", "/chats").times(2).skip(1).answer(502, "<html>", "text/html");
        QCOMPARE(anna.call("GET", "/api/chats").status, 200);
        QCOMPARE(anna.call("GET", "/api/chats").body, QByteArray("<html>"));
        // Without a stated length and in slow pieces the list must still arrive whole.
        m_service->on("GET", "/chats").once().unknownLength().pace(10, 1);
        QCOMPARE(anna.call("GET", "/api/chats").list().size(), 1);
        anna.token = "gone";
        QCOMPARE(anna.call("GET", "/api/me").status, 401);
        // The held request, the one that overtook it and the one refused with 401 are all
        // recorded.
        QCOMPARE(m_service->requests("GET", "/me").size(), 3);
    }

    void eventsAreHeldRepeatedAndStripped()
    {
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        anna.connectSocket({"private-chat." + QString::number(m_chat)});
        EventRule &held = m_service->events("message.sent").times(2).without({"event_id", "client_op_id"}).hold();
        m_service->write(m_boris, m_chat, "раз");
        m_service->write(m_boris, m_chat, "два");
        // The rule above has used up its two events, so "три" falls to this one and goes out twice
        // at once, unstripped.
        m_service->events("message.sent").once().repeat(2);
        m_service->write(m_boris, m_chat, "три");
        held.releaseReversed();
        QStringList texts;
        for (int i = 0; i < 4; ++i) {
            const QJsonValue data = anna.wait("message.sent");
            texts << data["message"]["text"].toString();
            // The two copies of "три" come first and have their event_id. The two released after
            // them were stripped of it.
            QCOMPARE(!data["event_id"].isUndefined(), i < 2);
        }
        QCOMPARE(texts, (QStringList{"три", "три", "два", "раз"}));

        Rule &answer = m_service->on("POST", "/chats/*/messages").once().hold();
        m_service->events("message.sent").once().afterAnswer();
        QNetworkReply *written = anna.start("POST", m_messages, QJsonObject{{"text", "четыре"}});
        // Once the answer is held, the write of "четыре" has been handled, so "пять" is certainly
        // the later message and yet arrives first.
        QTRY_COMPARE(answer.waiting(), 1);
        m_service->write(m_boris, m_chat, "пять");
        QCOMPARE(anna.wait("message.sent")["message"]["text"].toString(), "пять");
        answer.release();
        QCOMPARE(anna.wait("message.sent")["message"]["text"].toString(), "четыре");
        QCOMPARE(RawClient::finish(written).status, 200);

        m_service->cutSockets();
        QTRY_COMPARE(m_service->socketCount(), 0);
        // The service must come back at this origin, since the client goes on using it. The last
        // call shows that the token outlives the stop as well.
        const QString origin = m_service->origin();
        m_service->stop();
        QCOMPARE(anna.call("GET", "/api/me").status, 0);
        QCOMPARE(m_service->start(), origin);
        QCOMPARE(anna.call("GET", "/api/me").status, 200);
    }

    void filesComeBackWholeOrInParts()
    {
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        // Line breaks and a line that looks like a boundary stand inside the file, so a parser may
        // split at nothing but its own "--b". It has 18 + 5000 bytes.
        const QByteArray file = "%PDF-1.4\r\n--edge\r\n" + QByteArray(5000, 'x');
        // The file name holds escaped quotes, a slash and a Cyrillic letter, and must come back
        // unescaped and otherwise unchanged.
        const QByteArray form = "--b\r\nContent-Disposition: form-data; name=\"text\"\r\n\r\nподпись\r\n--b\r\n"
            "Content-Disposition: form-data; name=\"file\"; filename=\"a \\\"b\\\"/ц.pdf\"\r\n"
            "Content-Type: application/octet-stream\r\n\r\n" + file + "\r\n--b--\r\n";
        const auto upload = [&] {
            return anna.call("POST", QString("/api/chats/%1/media").arg(m_chat), form, "multipart/form-data; boundary=\"b\"");
        };
        const Result sent = upload();
        const QJsonValue attached = sent.object()["attachments"].toArray().first();
        QCOMPARE(sent.object()["text"].toString(), "подпись");
        QCOMPARE(attached["filename"].toString(), "a \"b\"/ц.pdf");
        QCOMPARE(attached["type"].toString(), "file");
        const QString address = "/media/" + attached["path"].toString();
        // Files are served without a token, so the downloads below go out with none.
        anna.token.clear();
        QCOMPARE(anna.call("GET", address).body, file);
        using Headers = QList<std::pair<QByteArray, QByteArray>>;
        const Result part = anna.call("GET", address, QJsonObject(), Headers{{"Range", "bytes=5-9"}});
        QCOMPARE(part.status, 206);
        // Both ends of a range are included: bytes 5 to 9 are five bytes, here "1.4" and the line
        // break. "bytes=-3" below means the last three.
        QCOMPARE(part.body, file.mid(5, 5));
        QCOMPARE(anna.call("GET", address, QJsonObject(), Headers{{"Range", "bytes=-3"}}).body, QByteArray("xxx"));

        anna.token = m_service->issueToken(m_anna);
        const QByteArray hash = QCryptographicHash::hash(file, QCryptographicHash::Sha256).toHex();
        const QJsonObject known{{"sha256", QString(hash)}, {"file_size", file.size()}};
        QVERIFY(anna.call("POST", "/api/files/check-hash", known).object()["exists"].toBool());
        // Less than the 5018 bytes of the file, so the same upload is now refused. The list then
        // still holds the one message from before.
        m_service->setFreeStorage(m_anna, 100);
        QCOMPARE(upload().status, 413);
        QCOMPARE(anna.call("GET", m_messages + "?limit=50").list().size(), 1);
    }

    // Storage is given back with the file, for a story as for a message.
    void whatIsDeletedLeavesItsRoom()
    {
        RawClient anna(*m_service);
        anna.token = m_service->issueToken(m_anna);
        const auto room = [&] { return anna.call("GET", "/api/me/storage").object()["free"].toInteger(); };
        // Puts the given fields before a file of 5000 bytes and returns the answer as an object.
        const auto send = [&](const QString &path, const QList<std::pair<QByteArray, QByteArray>> &fields) {
            QByteArray form;
            for (const auto &[name, value] : fields)
                form += "--b\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n" + value + "\r\n";
            form += "--b\r\nContent-Disposition: form-data; name=\"file\"; filename=\"a.png\"\r\n\r\n" + QByteArray(5000, 'x') + "\r\n--b--\r\n";
            return anna.call("POST", path, form, "multipart/form-data; boundary=\"b\"").object();
        };
        const qint64 before = room();
        const QJsonObject message = send(QString("/api/chats/%1/media").arg(m_chat), {});
        const QJsonObject story = send("/api/stories", {{"media_type", "image"}, {"archive_in_profile", "1"}, {"idempotency_key", "1"}});
        // Two files of 5000 bytes each. They have the same content and still count twice; the form
        // around them doesn't count.
        QCOMPARE(room(), before - 10'000);
        const QString picture = story["media_url"].toString();
        QCOMPARE(anna.call("GET", picture).status, 200);
        anna.call("DELETE", QString("/api/stories/%1").arg(story["id"].toInteger()));
        QCOMPARE(anna.call("GET", picture).status, 404);
        // The message keeps its own 5000 bytes although the story with equal content is gone.
        QCOMPARE(room(), before - 5000);
        anna.call("DELETE", QString("/api/messages/%1?for_all=1").arg(message["id"].toInteger()));
        QCOMPARE(room(), before);
    }

    void peopleAreOnlineWhileTheirWindowShows()
    {
        m_service->makeContacts(m_anna, m_boris);
        RawClient anna(*m_service), boris(*m_service);
        anna.token = m_service->issueToken(m_anna);
        boris.token = m_service->issueToken(m_boris, someDevice);
        // Anna subscribes first, so that she is there to hear Boris come online.
        anna.connectSocket({"presence-online"});
        boris.connectSocket({"presence-online"});
        QCOMPARE(anna.wait("user.status")["online"].toBool(), true);
        boris.call("POST", "/api/v2/sessions/visibility", QJsonObject{{"device_id", someDevice}, {"visible", false}});
        const QJsonValue gone = anna.wait("user.status");
        QCOMPARE(gone["user_id"].toInteger(), m_boris);
        // The default is the opposite of what is expected, so a missing field fails the test too.
        QCOMPARE(gone["online"].toBool(true), false);
        m_service->setOnline(m_boris);
        const QString status = QString("/api/users/%1/status").arg(m_boris);
        QCOMPARE(anna.call("GET", status).object()["online_via"].toString(), "mobile");
        m_service->call(m_boris, "DELETE", QString("/contacts/%1").arg(m_anna));
        // Boris is still set online. What changed is that he dropped Anna from his contacts, so
        // she no longer sees it.
        QCOMPARE(anna.call("GET", status).object()["online"].toBool(true), false);
    }

    // The blocking socket calls run no event loop here, so a service living in this thread could
    // not answer them.
    void itAnswersABlockedTestFromItsOwnThread()
    {
        Service service(Service::OwnThread);
        service.start();
        const Id anna = service.addUser("Анна");
        QTcpSocket socket;
        socket.connectToHost("127.0.0.1", QUrl(service.origin()).port());
        QVERIFY(socket.waitForConnected());
        socket.write("GET /api/me HTTP/1.1\r\nAccept: application/json\r\nContent-Type: application/json\r\nAuthorization: Bearer " + service.issueToken(anna).toLatin1() + "\r\n\r\n");
        QVERIFY(socket.waitForReadyRead());
        QVERIFY(socket.readAll().startsWith("HTTP/1.1 200"));
        // A direct call() that the service refuses throws instead of returning. This service has
        // no chats.
        QVERIFY_EXCEPTION_THROWN(service.call(anna, "GET", "/chats/1"), std::runtime_error);
    }

private:
    std::unique_ptr<Service> m_service;
    Id m_anna = 0;
    Id m_boris = 0;
    Id m_chat = 0;
    QString m_messages;
};

// Provides the event loop that the network classes need, without a GUI.
QTEST_GUILESS_MAIN(ServiceTest)
#include "service_test.moc"
