#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/service.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>

using namespace std::chrono_literals;
using standin::Answer;
using standin::Request;

class ApiServiceTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_user = m_service->addUser("Анна");
        m_token = m_service->issueToken(m_user);
        m_program = std::make_unique<TestClient>(m_service->origin(), m_token);
    }

    void cleanup()
    {
        m_program.reset();
        m_service.reset();
    }

    void refusalsCarryTheServicesWords_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("text");

        QTest::newRow("message") << 403 << QByteArray(R"({"message":"No","error":"x"})") << "No";
        QTest::newRow("error") << 404 << QByteArray(R"({"error":"Gone","message":null})") << "Gone";
        QTest::newRow("first field as the service orders them")
            << 422 << QByteArray(R"({"message":"m","errors": {"zid": ["Taken", "x"],"email":["Wrong"]}})") << "Taken";
        QTest::newRow("422 without fields") << 422 << QByteArray(R"({"message":"m","errors":{}})") << "m";
        QTest::newRow("odd fields") << 422 << QByteArray(R"({"message":"m","errors":{"zid":[]}})") << "m";
        QTest::newRow("page of a proxy") << 502 << QByteArray("<html>Bad gateway</html>") << "Server error";
        QTest::newRow("list") << 500 << QByteArray("[1]") << "Server error";
        QTest::newRow("empty") << 503 << QByteArray() << "Server error";
        QTest::newRow("empty message") << 500 << QByteArray(R"({"message":""})") << "";
        QTest::newRow("401") << 401 << QByteArray(R"({"message":"m"})") << "Unauthorized";
    }

    void refusalsCarryTheServicesWords()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        m_service->on("GET", "/chats").answer(status, body);
        const auto refusal = failureOf<ApiException>(api().get("/chats"));
        QTEST(refusal.message, "text");
        QCOMPARE(refusal.status, status);
    }

    void anyJsonIsAnAnswer_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QJsonValue>("value");
        QTest::newRow("list") << QByteArray(" [1,2]\n") << QJsonValue(QJsonArray{1, 2});
        QTest::newRow("empty") << QByteArray() << QJsonValue(QJsonValue::Undefined);
        QTest::newRow("null") << QByteArray("null") << QJsonValue();
        QTest::newRow("large number") << QByteArray("9007199254740993") << QJsonValue(qint64(9007199254740993));
    }

    void anyJsonIsAnAnswer()
    {
        QFETCH(QByteArray, body);
        m_service->on("GET", "/chats").answer(200, body);
        QTEST(resultOf(api().get("/chats")), "value");
    }

    void aPageInPlaceOfTheAnswerIsNoSuccess()
    {
        m_service->on("POST", "/chats/read").answer(200, "<html>Sign in to this network</html>");
        QCOMPARE(failureOf<TransportException>(api().post("/chats/read")).kind, TransportException::BadAnswer);
    }

    void callersMayReplaceHeaders()
    {
        m_service->on("POST", "/files/check-hash").answer(200);
        resultOf(api().post("/files/check-hash", QJsonObject{{"file_size", 1}}, {{"accept", "text/plain"}}));
        const Request request = m_service->requests("POST", "/files/check-hash").value(0);
        QCOMPARE(request.header("Accept"), "text/plain");
        QCOMPARE(request.header("Content-Type"), "application/json");
        QCOMPARE(request.token(), m_token);
        QCOMPARE(request.json(), (QJsonObject{{"file_size", 1}}));
    }

    void silenceEndsWithTheTimeLimit()
    {
        ManualClock clock;
        auto &silence = m_service->on("GET", "/chats").hold();
        auto chats = api().get("/chats");
        QTRY_COMPARE(silence.waiting(), 1);
        clock.advance(29s);
        QVERIFY(!chats.isReady());
        clock.advance(1s);
        QCOMPARE(failureOf<TransportException>(std::move(chats)).kind, TransportException::TimedOut);
        silence.remove();
        QVERIFY(resultOf(api().get("/me")).isObject());
    }

    // The connections are dead, but nobody says so.
    void afterASleepNobodyWaitsForDeadConnections()
    {
        ManualClock clock;
        auto &reading = m_service->on("GET", "/chats").once().hold();
        auto &writing = m_service->on("POST", "/messages/forward").hold();
        auto chats = api().get("/chats");
        auto forwarded = api().post("/messages/forward", QJsonObject{{"message_ids", QJsonArray{1}}, {"chat_ids", QJsonArray{1}}});
        QTRY_COMPARE(reading.waiting() + writing.waiting(), 2);
        api().leaveConnections();
        QVERIFY(resultOf(std::move(chats)).isArray());
        clock.advance(2s);
        QCOMPARE(failureOf<TransportException>(std::move(forwarded)).kind, TransportException::Closed);
    }

    void aCallEndsWithItsAccount()
    {
        const auto other = m_service->addUser("Борис");
        auto &slow = m_service->on("GET", "/me").once().hold();
        auto me = api().get("/me");
        QTRY_COMPARE(slow.waiting(), 1);
        m_program->signIn(1, m_service->issueToken(other));
        slow.release();
        failureOf<AccountSwitchedException>(std::move(me));
        QCOMPARE(resultOf(api().get("/me"))["id"].toInteger(), other);
    }

    void nobodyGoesOnAfterTheProgramHasEnded()
    {
        auto &slow = m_service->on("GET", "/me").hold();
        bool wentOn = false;
        auto ask = [](ApiService &api, bool &wentOn) -> QCoro::Task<> {
            const auto end = qScopeGuard([&] { wentOn = true; });
            co_await api.get("/me");
        };
        const auto asking = ask(api(), wentOn);
        QTRY_COMPARE(slow.waiting(), 1);
        m_program = std::make_unique<TestClient>(m_service->origin());
        slow.remove();
        QVERIFY(!resultOf(api().fetchLinkPreview("https://example.org")));
        QVERIFY(!wentOn);
    }

    void aBrokenConnectionEndsNoReading()
    {
        m_service->on("GET", "/chats").once().dropAnswer();
        QVERIFY(resultOf(api().get("/chats")).isArray());
    }

    // A write that the service has taken must not be made twice behind the caller's back.
    void aBrokenConnectionRepeatsNoWrite()
    {
        QTcpServer server;
        int requests = 0;
        connect(&server, &QTcpServer::newConnection, this, [&] {
            auto *socket = server.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, socket, [&requests, socket] {
                requests += int(socket->readAll().count("HTTP/1.1"));
                socket->disconnectFromHost();
            });
        });
        server.listen(QHostAddress::LocalHost);
        ApiConfig config = ApiConfig::current();
        config.baseUrl = QStringLiteral("http://127.0.0.1:%1/api").arg(server.serverPort());
        ApiConfig::setCurrent(config);
        QCOMPARE(failureOf<TransportException>(api().post("/messages/forward")).kind, TransportException::Closed);
        QCOMPARE(requests, 1);
    }

    void theTokenStaysWithTheService()
    {
        standin::Service foreign;
        foreign.start();
        const auto redirectTo = [this](const QString &address) {
            m_service->on("GET", "/chats").once().answer([address](const Request &) {
                Answer answer(302, "");
                answer.headers.append({"Location", address.toUtf8()});
                return answer;
            });
        };
        redirectTo("/api/me");
        QCOMPARE(resultOf(api().get("/chats"))["id"].toInteger(), m_user);

        foreign.on("GET", "/me").answer(200);
        redirectTo(foreign.origin() + "/api/me");
        resultOf(api().get("/chats", {{"X-Kolta-Device-Id", "secret"}}));
        const Request request = foreign.requests("GET", "/me").value(0);
        QVERIFY(!request.path.isEmpty());
        QVERIFY(request.header("Authorization").isEmpty());
        QVERIFY(request.header("X-Kolta-Device-Id").isEmpty());

        QVERIFY(api().mediaHeaders()(QUrl(foreign.origin() + "/media/a.png")).isEmpty());
        QCOMPARE(api().mediaHeaders()(QUrl(m_service->origin() + "/media/a.png")), api().imageHeaders());
    }

    void otherAccountsCallInTheBackground()
    {
        const auto other = m_service->addUser("Борис");
        m_program->signIn(2, m_service->issueToken(other));
        QVERIFY(resultOf(api().getForAccount(AccountScope(0), "/me"))["id"] == m_user);
        QVERIFY(resultOf(api().getForAccount(AccountScope(2), "/me"))["id"] == other);
        const auto requests = m_service->requests("GET", "/me");
        QCOMPARE(requests.value(0).header("X-Kolta-Background"), "1");
        QCOMPARE(requests.value(1).header("X-Kolta-Background"), "");

        const auto signedOut = failureOf<ApiException>(api().getForAccount(AccountScope(1), "/me"));
        QCOMPARE(signedOut.message, "Not signed in");
        QCOMPARE(m_service->requests("GET", "/me").size(), 2);
        m_service->on("GET", "/me").answer(500, "<html>");
        QCOMPARE(failureOf<ApiException>(api().getForAccount(AccountScope(0), "/me")).message, "HTTP 500");
    }

    void statusesAreAskedOneByOneWhenTheListIsRefused()
    {
        const auto status = [](int id) { return QJsonObject{{"user_id", id}}; };
        m_service->on("POST", "/users/statuses").answer(404);
        m_service->on("GET", "/users/*/status").answer([&](const Request &request) {
            const int id = request.path.section('/', 2, 2).toInt();
            return id == 2 ? Answer(500, "{}") : Answer(status(id));
        });
        QCOMPARE(resultOf(api().getUserStatusesBatch({1, 2, 3})), (QList<QJsonObject>{status(1), status(3)}));
    }

    void aLinkPreviewNeverFails()
    {
        const QString address = "https://example.org/?a=1&b=ё";
        auto &preview = m_service->on("GET", "/link-preview").answer(200, R"({"data":{"title":"T"}})");
        QCOMPARE(resultOf(api().fetchLinkPreview(address)), (QJsonObject{{"title", "T"}, {"url", address}}));
        QCOMPARE(m_service->requests("GET", "/link-preview").value(0).value("url"), address);
        preview.answer(200, "[]");
        QVERIFY(!resultOf(api().fetchLinkPreview(address)));
        preview.answer(500);
        QVERIFY(!resultOf(api().fetchLinkPreview(address)));
    }

private:
    ApiService &api() { return m_program->api; }

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_program;
    standin::Id m_user = 0;
    QString m_token;
};

QTEST_GUILESS_MAIN(ApiServiceTest)
#include "api_service_test.moc"
