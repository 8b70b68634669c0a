#include "database/database_service.h"
#include "database/storage_janitor.h"
#include "kit/manual_clock.h"
#include "kit/test_account.h"
#include "providers/stories/stories_upload_provider.h"
#include "repositories/upload_rows.h"
#include "service/http/form.h"
#include "services/media/story_compressor.h"
#include "services/stories/stories_service.h"
#include "services/transport/api_service.h"
#include "utils/json.h"

using namespace std::chrono_literals;
using Status = StoryUploadStatus;

namespace {

const QString noConnection = "Нет связи. Попробуй ещё раз когда появится сеть.";

// Stands in for video compression. With held empty a run gives copy at once; with held set it
// stays open until cancelCompression fails it.
struct ScriptedCompressor : StoryCompressor
{
    QString copy;
    std::optional<Deferred<QString>> held;
    QList<std::optional<VideoTrim>> runs;
    int cancelled = 0;

    QCoro::Task<QString> compressStory(QString, std::optional<VideoTrim> trim, MediaTools::Progress) override
    {
        runs.append(trim);
        // The run waits on a copy of held, so both must share one state for a later cancel to
        // reach it.
        Deferred<QString> result = held.value_or(Deferred<QString>());
        if (!held)
            result.resolve(copy);
        return result.task();
    }
    void cancelCompression() override
    {
        ++cancelled;
        // held is emptied before the run fails, so whatever the failure sets off finds the
        // compressor free, and a second cancel has nothing left to fail.
        if (auto run = std::exchange(held, {}))
            run->fail(std::make_exception_ptr(DamagedVideo("cancelled")));
    }
};

} // namespace

class StoriesUploadTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0;
    std::unique_ptr<TestAccount> m_account;
    ScriptedCompressor m_compressor;
    std::unique_ptr<StoriesService> m_calls;
    std::unique_ptr<StoriesUploadProvider> m_queue;
    QStringList m_failures;

    // Also serves as the second launch after kill: the reload picks up the tasks stored by the
    // queue before.
    void start()
    {
        m_account->open();
        ChatEngine &engine = *m_account->engine;
        m_calls = std::make_unique<StoriesService>(engine.api);
        m_queue = std::make_unique<StoriesUploadProvider>(StoriesUploadProvider::Ports{
            *m_calls, engine.api, m_compressor, engine.database, engine.janitor, m_account->preferences, m_account->accounts});
        // Connected before the reload, so failures of restored tasks are caught too. Each is kept
        // as the retry count, a space and the text.
        connect(m_queue.get(), &StoriesUploadProvider::uploadFailed, this,
                [this](const QString &error, int retries) { m_failures.append(QString::number(retries) + ' ' + error); });
        resultOf(m_queue->reloadForAccount());
    }
    // The queue refers to the calls and the engine, so it goes first. The account object and its
    // folder stay, and with them the database that start opens again.
    void kill()
    {
        m_queue.reset();
        m_calls.reset();
        m_account->close();
    }
    // Only the size matters to these tests, so the file is stretched to it and gets no real
    // content.
    QString file(const QString &name, qint64 size = 2000)
    {
        QFile file(m_account->home.filePath(name));
        if (!file.open(QIODevice::WriteOnly) || !file.resize(size))
            qFatal("no file");
        return file.fileName();
    }
    void addPhoto(qint64 size = 2000) { resultOf(m_queue->enqueue({.path = file("photo.jpg", size)})); }
    void addFilm() { resultOf(m_queue->enqueue({.path = file("film.mp4"), .isVideo = true})); }
    // The newest task comes first, so after a second enqueue this means the later one. An empty
    // queue gives a default task instead of a crash.
    StoryUploadTask task() { return m_queue->tasks().value(0); }
    // Waits for the queue to be idle as well, so that the next step of a test doesn't meet an
    // upload still finishing.
    bool becomes(Status status) { return waitUntil([&] { return task().status == status && !m_queue->hasActiveUpload(); }); }
    qsizetype published() { return resultOf(m_calls->getUserStories(m_anna)).size(); }
    qsizetype attempts() { return m_service->requests("POST", "/stories").size(); }
    QStringList rows() { return resultOf(m_account->engine->database.getStoryUploadJsons()); }
    // Plays one round of an attempt and three retries, spaced 2, 4 and 8 s. A millisecond before
    // each is due nothing may have changed, and at the due time one more failure must come. A
    // round adds 4 failures and moves the clock 14 s.
    void failFourTimes()
    {
        const qsizetype before = m_failures.size();
        for (const milliseconds wait : {2s, 4s, 8s}) {
            // The first pass also waits for the failure that opens the round; later passes start
            // from the one already counted.
            const qsizetype failures = m_failures.size() + (wait == 2s && m_failures.size() == before);
            QTRY_COMPARE(m_failures.size(), failures);
            m_clock->advance(wait - 1ms);
            rest();
            QCOMPARE(task().status, Status::failed);
            m_clock->advance(1ms);
            QTRY_COMPARE(m_failures.size(), failures + 1);
        }
        QVERIFY(becomes(Status::failed));
    }

private slots:
    void init()
    {
        m_clock = std::make_unique<ManualClock>();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис");
        m_account = std::make_unique<TestAccount>(*m_service, m_anna);
        m_compressor = {};
        // At 4 MiB the copy is far larger than the 1000 bytes after which the sending steps stop
        // reading, so the kill falls in the middle of the body.
        m_compressor.copy = file("copy.mp4", 4 << 20);
        m_failures.clear();
        start();
    }
    void cleanup()
    {
        kill();
        m_account.reset();
        m_service.reset();
        m_clock.reset();
    }

    void sendsWhatTheEditorMadeOneAtATime()
    {
        standin::Rule &slow = m_service->on("POST", "/stories").once().hold();
        // The trim from 1000 to 6000 ms becomes the duration of 5000 sent below.
        resultOf(m_queue->enqueue({file("film.mp4"), true, "море", 1000, 6000, {m_boris}, false}));
        const QString id = task().id;
        QTRY_COMPARE(slow.waiting(), 1);
        addPhoto();
        rest();
        QCOMPARE(attempts(), 1);
        QCOMPARE(m_queue->accountHold(), AccountHold::sending);
        // The film, its compressed copy and the waiting photo: the janitor must know all three, or
        // it could delete a file before it is sent.
        QCOMPARE(m_account->engine->janitor.filesInUse().size(), 3);
        slow.release();
        QVERIFY(becomes(Status::done));

        const QList<standin::Request> sent = m_service->requests("POST", "/stories");
        const standin::Form film(sent[0]), photo(sent[1]);
        // The task's id travels as the idempotency key, by which the service can tell a repeat
        // from a new story.
        QCOMPARE(film.fields, (QHash<QString, QString>{{"media_type", "video"}, {"duration_ms", "5000"}, {"caption", "море"},
            {"hidden_from_user_ids[0]", QString::number(m_boris)}, {"archive_in_profile", "0"}, {"idempotency_key", id}}));
        QCOMPARE(film.file("file").name, "copy.mp4");
        QCOMPARE(photo.fields, (QHash<QString, QString>{{"media_type", "image"}, {"archive_in_profile", "1"}, {"idempotency_key", task().id}}));
        // Only the film went through the compressor; the photo is sent as it is.
        QCOMPARE(m_compressor.runs.size(), 1);
        QCOMPARE(m_compressor.runs.first()->start, 1s);
        // Removes the photo, the newest task, by its id at the service. The row of the finished
        // film stays.
        resultOf(m_queue->removeByServerId(task().serverStory->id));
        QCOMPARE(rows().size(), 1);
    }

    // Each row names the moment of the kill and how many compressions both launches need together.
    // A finished copy is used again, so 2 appears only where the first run was cut short or the
    // copy was lost.
    void aStoryAppearsOnceWhereverTheProgramIsKilled_data()
    {
        QTest::addColumn<int>("compressions");
        QTest::newRow("compressing") << 2;
        QTest::newRow("asking for room") << 1;
        QTest::newRow("sending") << 1;
        QTest::newRow("sending, and the copy is lost") << 2;
        QTest::newRow("before the answer") << 1;
        QTest::newRow("waiting to try again") << 1;
        QTest::newRow("done") << 1;
    }
    void aStoryAppearsOnceWhereverTheProgramIsKilled()
    {
        QFETCH(int, compressions);
        const QString step = QTest::currentDataTag();
        standin::Rule &rule = (step == "asking for room" ? m_service->on("GET", "/me/storage") : m_service->on("POST", "/stories")).once();
        // Holds for the steps that stop a request at the service; the branches below replace it
        // where the moment shows itself otherwise.
        std::function<bool()> isThere = [&] { return rule.waiting() == 1; };
        if (step == "compressing") {
            m_compressor.held.emplace();
            isThere = [&] { return !m_compressor.runs.isEmpty(); };
        } else if (step.startsWith("sending")) {
            rule.stopReadingAfter(1000);
            isThere = [&] { return rule.count() == 1; };
        } else if (step == "waiting to try again") {
            // The request goes out but its answer never comes, so the kill falls into the wait
            // before the retry.
            rule.dropAnswer();
            isThere = [&] { return !m_failures.isEmpty(); };
        } else if (step == "done") {
            isThere = [&] { return task().isDone() && !m_queue->hasActiveUpload(); };
        } else {
            rule.hold();
        }
        addFilm();
        QVERIFY(waitUntil(isThere));
        kill();
        // Only after the kill, so that the second launch, and not the first, gets a compression
        // that ends at once.
        m_compressor.held.reset();
        if (step.endsWith("lost")) {
            // The stored task still points at the deleted copy, so the queue has to notice that
            // and compress anew.
            QFile::remove(m_compressor.copy);
            m_compressor.copy = file("second copy.mp4");
        }
        start();
        QVERIFY(becomes(Status::done));
        // Also holds where the service may have had the story before the kill: sending it again
        // must not make a second one.
        QCOMPARE(published(), 1);
        QCOMPARE(m_compressor.runs.size(), compressions);
    }

    // The digit before each text is the retry count told with it. 3 is what failFourTimes ends on,
    // so these failures are final from the start; with 0 a retry is still to come.
    void tellsWhyItFailed_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("body");
        QTest::addColumn<QString>("told");
        QTest::newRow("limit") << 429 << "" << "3 Лимит сторис на сегодня исчерпан";
        QTest::newRow("limit in its words") << 429 << R"({"error":"Хватит"})" << "3 Хватит";
        QTest::newRow("large") << 413 << "{}" << "3 Файл слишком большой";
        // The service's own words are replaced here, while the 429 above keeps them.
        QTest::newRow("invalid") << 422 << R"({"message":"It must not be greater than 5 kilobytes"})"
                                 << "3 Видео слишком большое (>50 МБ). Сожми сильнее или возьми покороче.";
        QTest::newRow("session") << 401 << "{}" << "3 Unauthorized";
        QTest::newRow("often") << 503 << R"({"message":"Too Many Requests"})" << "0 Слишком часто — подожди немного и попробуй снова.";
        QTest::newRow("service") << 500 << "" << "0 Не удалось загрузить сторис";
        QTest::newRow("proxy") << 403 << "<html>" << "0 FormatException: The answer (403) is no JSON object";
    }
    void tellsWhyItFailed()
    {
        QFETCH(int, status);
        QFETCH(QString, body);
        QFETCH(QString, told);
        m_service->on("POST", "/stories").once().answer(status, body.toUtf8());
        addPhoto();
        QTRY_COMPARE(m_failures, QStringList{told});
        resultOf(m_queue->retry(task().id));                // at once, whatever it waited for
        QVERIFY(becomes(Status::done));
        // A retry by hand starts the count anew, even from 3.
        QCOMPARE(task().retries, 0);
    }

    void sendsNothingThatHasNoRoom()
    {
        // One byte less than the default photo of 2000 has.
        m_service->setFreeStorage(m_anna, 1999);
        // One byte over 50 MiB fails by size. Exactly 50 MiB passes that check and fails for lack
        // of room instead. Neither gets as far as a request to publish.
        addPhoto((50 << 20) + 1);
        QVERIFY(becomes(Status::failed));
        addPhoto(50 << 20);
        QVERIFY(becomes(Status::failed));
        QCOMPARE(m_failures, QStringList({"3 Видео слишком большое (>50 МБ). Сожми сильнее или возьми покороче.", "3 Превышен лимит хранилища"}));
        QCOMPARE(attempts(), 0);
        // When the room can't be learned, the upload goes ahead and leaves the decision to the
        // service.
        m_service->on("GET", "/me/storage").answer(500);
        addPhoto(1000);
        QVERIFY(becomes(Status::done));
    }

    void triesAgainUntilItIsTooOld()
    {
        m_service->on("POST", "/stories").dropConnection();
        addPhoto();
        failFourTimes();
        QCOMPARE(m_failures.last(), "3 " + noConnection);
        // Being told of a connection that was never reported lost starts nothing. Only the change
        // from offline to online opens a new round.
        m_queue->setOffline(false);
        QVERIFY(!m_queue->hasActiveUpload());
        m_queue->setOffline(true);
        m_queue->setOffline(false);
        failFourTimes();
        // Two rounds took 28 s, so this brings the clock to 90 s, where a third round begins by
        // itself.
        m_clock->advance(90s - 28s);
        failFourTimes();
        // Three rounds of four attempts.
        QCOMPARE(attempts(), 12);
        // The third round ended at 104 s. Another 590 s make the task too old, and it leaves both
        // the list and the database.
        m_clock->sleep(500s);
        m_clock->advance(90s);
        QVERIFY(m_queue->tasks().isEmpty());
        QVERIFY(rows().isEmpty());
    }

    void givesUpACompressionThatHangs()
    {
        m_compressor.held.emplace();
        addFilm();
        // The time limit can only run once the compression has begun, so the clock must not move
        // before that.
        QTRY_COMPARE(m_compressor.runs.size(), 1);
        m_clock->advance(300s);
        QVERIFY(becomes(Status::failed));
        // Giving up cancels the compressor, whose run then fails with an error of its own. The
        // user is told of the hang and not of that error, and no retry follows.
        QCOMPARE(m_failures, QStringList{"3 Сжатие зависло (>5 мин). Попробуй видео покороче."});
        QCOMPARE(m_compressor.cancelled, 1);
    }

    // left is the number of stories at the service afterwards. A cancel can't call back a request
    // that is already there, so its story stays; withdrawing also deletes it.
    void whatIsRemovedOnItsWay_data()
    {
        QTest::addColumn<int>("left");
        QTest::newRow("cancelled while it is compressed") << 0;
        QTest::newRow("cancelled while it is sent") << 1;
        QTest::newRow("withdrawn while it is sent") << 0;
    }
    void whatIsRemovedOnItsWay()
    {
        QFETCH(int, left);
        const QString how = QTest::currentDataTag();
        standin::Rule &slow = m_service->on("POST", "/stories").hold();
        if (how.endsWith("compressed"))
            m_compressor.held.emplace();
        addFilm();
        // The film stops in the compressor if that is held, otherwise in the request.
        QTRY_VERIFY(m_compressor.held ? !m_compressor.runs.isEmpty() : slow.waiting() == 1);
        resultOf(how.startsWith("withdrawn") ? m_queue->withdraw(task().id) : m_queue->cancel(task().id));
        // The answer arrives for a task that is already gone. It must not bring back a row, nor
        // tell a failure.
        slow.release();
        QTRY_VERIFY(!m_queue->hasActiveUpload());
        QCOMPARE(published(), left);
        QVERIFY(m_failures.isEmpty() && rows().isEmpty());
    }

    void anotherAccountLeavesItStored()
    {
        standin::Rule &slow = m_service->on("POST", "/stories").once().hold();
        addPhoto();
        QTRY_COMPARE(slow.waiting(), 1);
        m_queue->forgetAccount();
        // Set up after the account was left, so it counts only what the late answer and the later
        // resumption tell.
        QSignalSpy told(m_queue.get(), &StoriesUploadProvider::storyPublished);
        slow.release();
        QTRY_VERIFY(!m_queue->hasActiveUpload());
        QVERIFY(told.isEmpty() && m_queue->tasks().isEmpty());
        // The row still says uploading, as if the program had been killed. Resuming sends it
        // again, and the one published story shows that the repeat made no second.
        QVERIFY(rows().first().contains("\"uploading\""));
        m_queue->resumeAccount();
        QTRY_COMPARE(told.size(), 1);
        QCOMPARE(published(), 1);
    }

    void restoresWhatCanBeRead()
    {
        const auto row = [this](const QString &id, const QString &path) {
            const QJsonObject task{{"id", id}, {"localPath", path}, {"isVideo", false}, {"createdAt", "2026-01-15T11:59:00"}, {"status", "new"}};
            return DbStoryUpload{id, json::compact(task), m_clock->now()};
        };
        const DbStoryUpload sound = row("3", file("photo.jpg"));
        // One row with broken JSON, one whose file is gone and a sound one. The bad ones are
        // dropped and must not keep the third from being sent.
        resultOf(m_account->engine->database.replaceStoryUploads({{"1", "{", m_clock->now()}, row("2", "/gone.jpg"), sound}));
        m_queue->resumeAccount();
        addPhoto();                                         // before they are read
        QTRY_COMPARE(attempts(), 2);
        QTRY_VERIFY(!m_queue->hasActiveUpload());
        // The restored photo and the one just added: reading the rows must not push out a task
        // enqueued meanwhile.
        QCOMPARE(rows().size(), 2);

        resultOf(m_account->engine->database.replaceStoryUploads({}));
        // Tasks may also lie in the preferences as a JSON list. A reload moves them to the
        // database and removes the key, so they aren't taken over twice.
        m_account->preferences.setString("stories_upload_tasks_v1", '[' + sound.json + ']');
        resultOf(m_queue->reloadForAccount());
        QCOMPARE(rows().size(), 1);
        QVERIFY(!m_account->preferences.getString("stories_upload_tasks_v1"));
    }
};

QTEST_GUILESS_MAIN(StoriesUploadTest)
#include "stories_upload_test.moc"
