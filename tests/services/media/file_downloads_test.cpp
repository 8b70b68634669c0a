#include "kit/full_disk.h"
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "platform/disk_error.h"
#include "service/domains/files.h"
#include "service/service.h"
#include "services/media/file_downloads.h"

#include <QDir>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

class FileDownloadsTest : public QObject
{
    Q_OBJECT

    const QString m_path = u"/media/files/report.pdf"_s;
    standin::Service m_service;
    std::unique_ptr<TestClient> m_client;
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<FileDownloads> m_downloads;

    FileRequest request(FileRequest::Token token = FileRequest::AtOnce) const
    {
        return {.url = m_service.origin() + m_path, .path = m_folder->filePath(u"report.pdf"_s), .token = token};
    }
    QByteArray content() const
    {
        QFile file(request().path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    bool isFolderEmpty() const                              // soon: another thread tidies up
    {
        return waitUntil([this] { return QDir(m_folder->path()).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot); });
    }

private slots:
    void initTestCase()
    {
        m_service.start();
        m_client = std::make_unique<TestClient>(m_service.origin(), u"secret"_s);
        m_service.with([&](standin::World &world) { world.files->put(m_path, QByteArray(200'000, 'x'), "application/pdf"); });
    }
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_downloads = std::make_unique<FileDownloads>(m_client->api);
        m_service.forgetRequests();
    }
    void cleanup() { m_downloads.reset(); }

    void showsTheTokenWhereItIsMeant_data()
    {
        QTest::addColumn<bool>("atOnce");
        QTest::addColumn<int>("refusal");                   // of the first request
        QTest::addColumn<QList<bool>>("shown");             // with each request
        QTest::addColumn<bool>("arrives");
        QTest::newRow("at once") << true << 0 << QList{true} << true;
        QTest::newRow("refused with it") << true << 403 << QList{true} << false;
        QTest::newRow("not needed") << false << 0 << QList{false} << true;
        QTest::newRow("unauthorised") << false << 401 << QList{false, true} << true;
        QTest::newRow("forbidden") << false << 403 << QList{false, true} << true;
        QTest::newRow("gone") << false << 404 << QList{false} << false;
    }
    void showsTheTokenWhereItIsMeant()
    {
        QFETCH(bool, atOnce);
        QFETCH(int, refusal);
        QFETCH(bool, arrives);
        if (refusal > 0)
            m_service.on(u"GET"_s, m_path).once().answer(refusal);
        const FileRequest wanted = request(atOnce ? FileRequest::AtOnce : FileRequest::WhenAsked);
        if (arrives)
            resultOf(m_downloads->fetch(wanted));
        else
            QCOMPARE(failureOf<ApiException>(m_downloads->fetch(wanted)).status, std::optional(refusal));
        QCOMPARE(content().size(), arrives ? 200'000 : 0);
        QVERIFY(arrives || isFolderEmpty());
        QList<bool> shown;
        for (const standin::Request &sent : m_service.requests(u"GET"_s, m_path))
            shown.append(sent.header("authorization") == "Bearer secret");
        QTEST(shown, "shown");
    }

    // Whoever stands at the end of a redirect gets no token, however often it asks.
    void keepsTheTokenFromOthers()
    {
        standin::Service other;
        other.start();
        other.on(u"GET"_s, u"/media/**"_s).answer(401);
        ApiConfig config = ApiConfig::current();
        config.staticMapUrl = other.origin();               // may be fetched from, but isn't the service
        ApiConfig::setCurrent(config);
        FileRequest wanted = request(FileRequest::WhenAsked);
        wanted.url = other.origin() + m_path;
        QCOMPARE(failureOf<ApiException>(m_downloads->fetch(wanted)).status, std::optional(401));
        QCOMPARE(other.requests(u"GET"_s, m_path).size(), 1);

        m_service.on(u"GET"_s, m_path).once().answer([&](const standin::Request &) {
            standin::Answer answer(302, {});
            answer.headers << std::pair("Location", other.origin().toLatin1() + "/media/elsewhere");
            return answer;
        });
        failureOf<ApiException>(m_downloads->fetch(request()));
        QVERIFY(other.requests(u"GET"_s, u"/media/elsewhere"_s).first().header("authorization").isEmpty());
    }

    void leavesNothingOfWhatBroke_data()
    {
        QTest::addColumn<QString>("fault");
        for (const char *fault : {"line", "stop", "disk", "empty"})
            QTest::newRow(fault) << fault;
    }
    void leavesNothingOfWhatBroke()
    {
        QFETCH(QString, fault);
        QFile earlier(request().path);
        (void)earlier.open(QIODevice::WriteOnly);
        FileRequest wanted = request();
        std::stop_source stop;
        wanted.stop = stop.get_token();
        if (fault == "line"_L1) {
            auto &rule = m_service.on(u"GET"_s, m_path).breakAfter(100'000);        // also when Qt asks once more by itself
            QCOMPARE(failureOf<TransportException>(m_downloads->fetch(wanted)).kind, TransportException::Closed);
            rule.remove();
        } else if (fault == "stop"_L1) {
            auto &rule = m_service.on(u"GET"_s, m_path).pauseAfter(100'000);
            wanted.progress = [&](qint64, qint64) { QTimer::singleShot(0, this, [&] { stop.request_stop(); }); };
            QCOMPARE(failureOf<TransportException>(m_downloads->fetch(wanted)).kind, TransportException::Cancelled);
            rule.release();
            rule.remove();
        } else if (fault == "empty"_L1) {
            m_service.on(u"GET"_s, m_path).once().answer(200, QByteArray(), "application/pdf");
            QCOMPARE(failureOf<TransportException>(m_downloads->fetch(wanted)).kind, TransportException::BadAnswer);
        } else {
            const FullDisk disk(100'000);
            QCOMPARE(failureOf<DiskError>(m_downloads->fetch(wanted)).what(), std::strerror(EFBIG));
        }
        QVERIFY(isFolderEmpty());
    }

    // The window goes on drawing.
    void arrivesWithoutTheProgramsThread()
    {
        standin::Service busy(standin::Service::OwnThread);
        busy.start();
        busy.with([this](standin::World &world) { world.files->put(m_path, QByteArray(200'000, 'x'), "application/pdf"); });
        ApiConfig config = ApiConfig::current();
        config.staticMapUrl = busy.origin();                // may be fetched from
        ApiConfig::setCurrent(config);
        auto &rule = busy.on(u"GET"_s, m_path).hold();
        FileRequest wanted = request(FileRequest::Never);
        wanted.url = busy.origin() + m_path;
        const auto download = m_downloads->fetch(wanted);
        QVERIFY(waitUntil([&] { return rule.waiting() == 1; }));
        rule.release();
        const auto isWritten = [this] {
            const QFileInfoList files = QDir(m_folder->path()).entryInfoList(QDir::Files);
            return files.size() == 1 && files.first().size() == 200'000;
        };
        for (const QDeadlineTimer end(patienceMs); !isWritten() && !end.hasExpired();)
            QThread::msleep(1);                             // and runs no events
        QVERIFY(isWritten());
        QVERIFY(waitUntil([&] { return download.isReady(); }));
        QCOMPARE(content().size(), 200'000);
    }

    void waitsHalfAMinuteForTheService()
    {
        ManualClock clock;
        auto &rule = m_service.on(u"GET"_s, m_path).once().hold();
        const auto download = m_downloads->fetch(request());
        QVERIFY(waitUntil([&] { return rule.waiting() == 1; }));
        clock.advance(29s);
        QVERIFY(!download.isReady());
        clock.advance(1s);
        QVERIFY(waitUntil([&] { return download.isReady(); }));
        rule.release();
        QVERIFY(isFolderEmpty());
    }

    void tellsOfItsProgressWithCalm()
    {
        ManualClock clock;                                  // stands still: between the first word and the last is none
        QList<std::pair<qint64, qint64>> told;
        FileRequest wanted = request();
        auto &rule = m_service.on(u"GET"_s, m_path).once().pauseAfter(100'000);
        wanted.progress = [&](qint64 received, qint64 size) {
            told.append({received, size});
            rule.release();
        };
        resultOf(m_downloads->fetch(wanted));
        QCOMPARE(told, (QList<std::pair<qint64, qint64>>{{0, 200'000}, {200'000, 200'000}}));
    }
};

QTEST_GUILESS_MAIN(FileDownloadsTest)
#include "file_downloads_test.moc"
