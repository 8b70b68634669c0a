/*
 * Sends files through the client's upload calls to a service run by the test, and checks the
 * multipart body, the texts of refusals, the time limits and cancelling. Most tests make a file
 * with file(), start it with send() and then script what the service does. send() notes each
 * progress report together with the manual clock's time, which the tests of stalled links measure
 * from. No limit is waited for in real time.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/service.h"

#include <QTest>

using namespace std::chrono_literals;
using standin::Request;

class ApiUploadsTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        m_clock = std::make_unique<ManualClock>();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_token = m_service->issueToken(m_service->addUser("Анна"));
        m_program = std::make_unique<TestClient>(m_service->origin(), m_token);
        m_progress = 0;
    }

    void cleanup()
    {
        m_program.reset();
        m_service.reset();
        m_clock.reset();
    }

    void aFileArrivesWithAllThatBelongsToIt()
    {
        m_service->on("POST", "/chats/7/media").answer(200, R"({"id":5})");
        // The quotes and the Cyrillic letters are there to show how a file name is written into
        // the part's header.
        MediaUpload upload = file("отчёт \"май\".txt", 100000);
        upload.type = "voice";
        upload.text = "Смотри";
        upload.customEmoji = {QJsonObject{{"o", 0}}};
        upload.replyToId = 44;
        // A width is set without a height, so the body must carry neither field; this is looked
        // for at the end.
        upload.width = 10;
        upload.idempotencyKey = "key";
        QCOMPARE(resultOf(send(upload)), (QJsonObject{{"id", 5}}));
        QCOMPARE(m_progress, 1.0);

        const Request request = m_service->requests("POST", "/chats/7/media").value(0);
        QCOMPARE(request.header("Idempotency-Key"), "key");
        QCOMPARE(request.header("X-Kolta-Device-Id"), m_program->device.cached().toUtf8());
        QCOMPARE(request.token(), m_token);
        // The boundary is what follows the first '=' of the header: "multipart/form-data;
        // boundary=abc" gives the delimiter "--abc".
        const QByteArray boundary = "--" + request.header("Content-Type").split('=').value(1);
        // Matches a part from its delimiter to the next one, so a body that is one byte too long
        // or too short is not found. head continues right after "name=", which lets the file's
        // part bring its file name and content type along.
        const auto part = [&](const QByteArray &head, const QByteArray &body) {
            return request.body.contains(boundary + "\r\nContent-Disposition: form-data; name=" + head + "\r\n\r\n" + body
                                         + "\r\n" + boundary);
        };
        QVERIFY(part("\"text\"", "Смотри"));
        QVERIFY(part("\"is_voice\"", "true"));
        QVERIFY(part("\"custom_emoji\"", R"([{"o":0}])"));
        QVERIFY(part("\"reply_to_id\"", "44"));
        // Quotes in the name become %22, while the other letters go as plain UTF-8.
        QVERIFY(part("\"file\"; filename=\"отчёт %22май%22.txt\"\r\nContent-Type: application/octet-stream",
                     QByteArray(100000, 'x')));
        QVERIFY(!request.body.contains("\"width\""));           // only together with a height
        QVERIFY(!request.body.contains("media_group_id"));
    }

    void refusals_data()
    {
        // The first two columns are what the service answers, the last two what the caller's
        // exception must hold.
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("seenStatus");
        QTest::addColumn<QString>("text");
        // The "error" field wins over "message" when both are there.
        QTest::newRow("storage full") << 413 << QByteArray(R"({"error":"Полно","message":"m"})") << 413 << "Полно";
        // A body that is no JSON leaves just the status to go by, so the text is a fixed one.
        QTest::newRow("storage full, by a proxy") << 413 << QByteArray("<html>") << 413 << "Превышен лимит хранилища";
        // An empty message is handed on as it is, without a text in its place.
        QTest::newRow("no voice here") << 422 << QByteArray(R"({"code":"voice_not_allowed","message":""})") << 422 << "";
        QTest::newRow("unknown") << 500 << QByteArray("<html>") << 500 << "Ошибка загрузки файла";
        QTest::newRow("no token") << 401 << QByteArray("{}") << 401 << "Unauthorized";
        // A success whose body is an array and not an object counts as a failure, and is told as a
        // 502 though the service said 200.
        QTest::newRow("accepted, but no message") << 200 << QByteArray("[]") << 502 << "upload: bad response";
    }

    void refusals()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        m_service->on("POST", "/chats/*/media").answer(status, body);
        const auto refusal = failureOf<ApiException>(send(file("a.txt", 10)));
        // A refusal without a status would compare as 0, which no row expects.
        QTEST(refusal.status.value_or(0), "seenStatus");
        QTEST(refusal.message, "text");
    }

    void aStalledUploadEndsAfter45Seconds()
    {
        m_service->on("POST", "/chats/*/media").stopReadingAfter(100000);
        // Far larger than the 100000 bytes that the service reads, so that the sending gets stuck
        // part of the way.
        auto upload = send(file("large.bin", 40'000'000));
        QTRY_VERIFY(m_progress > 0);
        // Buffers may still take some bytes while the loop runs, so the limit is measured from the
        // last progress and not from the start. With steps of one second the end is seen between
        // 45 and 46 s after it.
        while (!upload.isReady())
            m_clock->advance(1s);
        const auto failure = failureOf<TransportException>(std::move(upload));
        QCOMPARE(failure.kind, TransportException::TimedOut);
        QCOMPARE(failure.what(), "upload: idle link");
        QVERIFY(m_progress < 1);
        QVERIFY(m_clock->elapsed() - m_progressAt >= 45s);
        QVERIFY(m_clock->elapsed() - m_progressAt <= 46s);
    }

    void aServiceThatFallsSilentIsWaitedForLonger()
    {
        auto &silence = m_service->on("POST", "/chats/*/media").hold();
        auto upload = send(file("a.txt", 10));
        QTRY_COMPARE(silence.waiting(), 1);
        // The file is out completely, so the limit of 45 s for a stalled link no longer applies.
        // The wait for the answer ends at 179 + 1 = 180 s.
        QTRY_COMPARE(m_progress, 1.0);
        m_clock->advance(179s);
        QVERIFY(!upload.isReady());
        m_clock->advance(1s);
        QCOMPARE(failureOf<TransportException>(std::move(upload)).what(), "upload: no server response");
    }

    void aPictureTakesItsTimeButNotOnADeadConnection()
    {
        auto &silence = m_service->on("POST", "/profile/avatar").hold();
        MultipartForm picture;
        picture.addFile("avatar", file("a.jpg", 10).filePath);
        // A limit of 0ms lets the answer take as long as it likes: after 600 s the upload is still
        // waiting.
        auto upload = m_program->api.postForm("/profile/avatar", picture, 0ms, [this](double progress) { m_progress = progress; });
        QTRY_COMPARE(silence.waiting(), 1);
        QTRY_COMPARE(m_progress, 1.0);
        m_clock->advance(600s);
        QVERIFY(!upload.isReady());
        // From here the wait is bounded to 180 s. The second call at 100 s neither cancels the
        // upload nor starts the count anew: 100 + 79 = 179 s is still in time, and one more second
        // ends it.
        m_program->api.leaveConnections();
        m_clock->advance(100s);
        m_program->api.leaveConnections();                      // all of it is sent: the answer may still come
        m_clock->advance(79s);
        QVERIFY(!upload.isReady());
        m_clock->advance(1s);
        QCOMPARE(failureOf<TransportException>(std::move(upload)).what(), "upload: no server response");
    }

    void closingItsClientCancelsAnUpload()
    {
        m_service->on("POST", "/chats/*/media").stopReadingAfter(1000);
        const auto client = std::make_shared<UploadClient>();
        auto upload = send(file("large.bin", 40'000'000), client);
        QTRY_VERIFY(m_progress > 0);
        client->close();
        QVERIFY(!upload.isReady());                             // nobody goes on within the call that cancels
        QCOMPARE(failureOf<TransportException>(std::move(upload)).kind, TransportException::Cancelled);
        // A closed client stays closed: a new upload through it is cancelled too, even a small
        // one.
        QCOMPARE(failureOf<TransportException>(send(file("a.txt", 10), client)).kind, TransportException::Cancelled);
    }

    void aMissingFileIsNoNetworkFailure()
    {
        MediaUpload upload = file("a.txt", 10);
        // Removed after the upload was described, so the path is well formed but leads to nothing.
        // The failure must be of its own type, since a network failure would suggest that trying
        // again helps.
        QFile::remove(upload.filePath);
        failureOf<UploadFileError>(send(upload));
    }

    void aRoundVideoClosesItsClient()
    {
        m_service->on("POST", "/messages/honeycomb").answer(413, "<html>");
        const auto client = std::make_shared<UploadClient>();
        // In order: the chat, the video, its thumbnail, the duration and the idempotency key.
        const HoneycombUpload video{7, file("a.mp4", 10).filePath, file("a.jpg", 5).filePath, 12, "key"};
        const auto refusal = failureOf<ApiException>(m_program->api.uploadHoneycomb(video, {}, client));
        // The same 413 with the same body gives another text here than uploadMedia does.
        QCOMPARE(refusal.message, "Storage limit exceeded");
        // The test never closes the client; the upload has done it by the time the refusal is
        // seen.
        QVERIFY(client->isClosed());
        const QByteArray body = m_service->requests("POST", "/messages/honeycomb").value(0).body;
        QVERIFY(body.contains("name=\"chat_id\"\r\n\r\n7\r\n"));
        QVERIFY(body.contains("name=\"duration\"\r\n\r\n12\r\n"));
        QVERIFY(body.contains("name=\"thumbnail\"; filename=\"a.jpg\""));
    }

    void aSixthPhotoIsRefused()
    {
        // The status alone brings up the text about the limit: the answer has no body, and a
        // single photo is sent.
        m_service->on("POST", "/user/photos").answer(422);
        const auto refusal = failureOf<ApiException>(m_program->api.uploadProfilePhoto(file("a.jpg", 5).filePath));
        QCOMPARE(refusal.message, "Максимум 5 фотографий");
    }

    void anotherAccountSendsWithItsOwnTokenAndDevice()
    {
        // Account 1 is now the current one, so token and device id have to come from the scope
        // that is passed, not from whoever is signed in.
        m_program->signIn(1, m_service->issueToken(m_service->addUser("Борис")));
        m_service->on("POST", "/chats/7/media").answer(200, R"({"id":5})");
        resultOf(m_program->api.uploadMediaForAccount(AccountScope(0), file("a.txt", 10)));
        const Request request = m_service->requests("POST", "/chats/7/media").value(0);
        QCOMPARE(request.token(), m_token);
        QCOMPARE(request.header("X-Kolta-Background"), "1");
        QCOMPARE(request.header("X-Kolta-Device-Id"), resultOf(m_program->device.getFor(AccountScope(0))).toUtf8());
    }

private:
    // Writes size bytes of 'x' into the client's home folder and describes them as an upload to
    // chat 7, with a fresh idempotency key. The same name again overwrites the earlier file. Some
    // tests use just the path.
    MediaUpload file(const QString &name, qint64 size)
    {
        MediaUpload upload;
        upload.idempotencyKey = QUuid::createUuid().toString(QUuid::WithoutBraces);
        upload.chatId = 7;
        upload.filePath = m_program->home.filePath(name);
        QFile file(upload.filePath);
        // Stops the whole run, since a test with a short file would report something misleading.
        if (!file.open(QFile::WriteOnly) || file.write(QByteArray(size, 'x')) != size)
            qFatal("no room for the test's files");
        return upload;
    }

    // Starts the upload and returns its task without waiting. The progress callback writes to this
    // object and reads m_clock, so the upload has to end before cleanup drops the clock.
    QCoro::Task<QJsonObject> send(MediaUpload upload, std::shared_ptr<UploadClient> client = {})
    {
        const auto note = [this](double progress) {
            m_progress = progress;
            m_progressAt = m_clock->elapsed();
        };
        return m_program->api.uploadMedia(upload, note, client);
    }

    std::unique_ptr<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_program;
    QString m_token;
    double m_progress = 0;
    // The manual clock's time at the latest progress; it means something once send() has reported
    // progress in the current test.
    milliseconds m_progressAt{0};
};

QTEST_GUILESS_MAIN(ApiUploadsTest)
#include "api_uploads_test.moc"
