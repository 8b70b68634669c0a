#include "models/addressed_file.h"
#include "models/attachment.h"

#include "config/api_config.h"
#include "kit/manual_clock.h"
#include "record_cases.h"

class AttachmentTest : public QObject
{
Q_OBJECT

private slots:
    void json_data()
    {
        addRecordCases({
            {"empty", "{}", R"({"id": 0, "type": "", "path": "", "size": null, "live": null, "track": null})"},
            {"a name that reads backwards", R"({"filename": "\u202Egpj.exe\n"})", R"({"filename": "gpj.exe"})"},
            {"file", R"({"id": "7", "type": "image", "path": "a.jpg", "size": 12.0, "filename": "x/../a.jpg", "width": "640",
                         "duration": 3.9, "thumbnail": "", "waveform": [0.5, 1, "x"], "local_file_path": "C:\u005ca.jpg"})",
             R"({"id": 7, "size": 12, "filename": "x/../a.jpg", "width": 640, "duration": 3, "thumbnail": null,
                 "waveform": [0.5, 1, 0], "local_file_path": null})"},
            {"place", R"({"type": "location", "lat": "55.75", "lng": 37, "accuracy_m": 12.5, "live": 1, "active": true, "title": "Mill\nby the river",
                          "expires_at": "2026-01-31T12:00:00Z", "heading": 90, "track": [[55.7, 37.6, "x"]],
                          "destination": {"lat": 1}, "checkpoint": "none"})",
             R"({"lat": 55.75, "lng": 37, "accuracy_m": 13, "live": true, "active": true, "title": "Mill by the river",
                 "expires_at": "2026-01-31T12:00:00.000Z", "heading": 90, "track": [[55.7, 37.6, "x"]],
                 "destination": {"lat": 1}, "checkpoint": null})"},
        });
    }
    void json() { checkRecordCase<Attachment>(); }

    // Earlier versions had one place for both.
    void tellsAFilmFromItsStillPicture_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("filename");
        QTest::addColumn<QString>("stored");
        QTest::addColumn<bool>("isStill");
        QTest::newRow("film") << "video" << "a.mp4" << "/tmp/1.jpg" << true;
        QTest::newRow("film as a document") << "file" << "a.3gp" << "/tmp/1.jpg" << true;
        QTest::newRow("film without a picture") << "video" << "a.mp4" << "/home/a.mp4" << false;
        QTest::newRow("picture") << "image" << "a.png" << "/home/a.jpg" << false;
        QTest::newRow("picture as a document") << "file" << "a.JPG" << "/home/a.jpg" << false;
    }
    void tellsAFilmFromItsStillPicture()
    {
        QFETCH(QString, type);
        QFETCH(QString, filename);
        QFETCH(QString, stored);
        QFETCH(bool, isStill);
        const QJsonObject row{{"type", type}, {"filename", filename}, {"local_file_path", stored}};
        const Attachment file = Attachment::fromJson(row, json::Author::Program);
        QCOMPARE(file.localFilePath, isStill ? QString() : stored);
        QCOMPARE(file.localPreviewPath, isStill ? stored : QString());
        QCOMPARE(Attachment::fromJson(file.toJson(), json::Author::Program), file);
    }

    void kinds_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("filename");
        QTest::addColumn<QString>("mimeType");
        QTest::addColumn<QString>("kinds");
        QTest::newRow("image") << "image" << "a.png" << "image/png" << "image";
        QTest::newRow("sticker") << "sticker" << "" << "" << "image sticker";
        QTest::newRow("gif by name") << "image" << "A.GIF" << "" << "image gif";
        QTest::newRow("gif by type") << "file" << "a" << "image/GIF" << "gif";
        QTest::newRow("video") << "video" << "a.mp4" << "video/mp4" << "video";
        QTest::newRow("song sent as a video") << "video" << "a.MP3" << "audio/mpeg" << "audio";
        QTest::newRow("song sent as a file") << "file" << "a.flac" << "" << "audio";
        QTest::newRow("voice note sent as a video") << "video" << "a.webm" << "audio/webm" << "voice";
        QTest::newRow("voice note by name") << "file" << "voice_17.m4a" << "audio/mp4" << "voice";
        QTest::newRow("recording by name") << "audio" << "voice_17.m4a" << "audio/mp4" << "voice";
        QTest::newRow("picture with a voice note's name") << "image" << "voice_17.png" << "image/png" << "image";
        QTest::newRow("document with a voice note's name") << "file" << "voice_notes.pdf" << "application/pdf" << "";
        QTest::newRow("document") << "file" << "mp3" << "application/pdf" << "";
        QTest::newRow("name with a query") << "file" << "a.ogg?x=1.pdf" << "" << "audio";
    }
    void kinds()
    {
        QFETCH(QString, type);
        QFETCH(QString, filename);
        QFETCH(QString, mimeType);
        QFETCH(QString, kinds);
        Attachment file;
        file.type = type;
        file.filename = filename;
        file.mimeType = mimeType;
        const std::pair<const char *, bool> found[] = {{"image", file.isImage()}, {"sticker", file.isSticker()},
                                                       {"gif", file.isGif()},     {"video", file.isVideo()},
                                                       {"audio", file.isAudio()}, {"voice", file.isVoice()}};
        QStringList names;
        for (const auto &[name, is] : found) {
            if (is)
                names += name;
        }
        QCOMPARE(names.join(" "), kinds);
    }

    void liveLocationEnds()
    {
        ManualClock clock;
        Attachment place;
        place.type = "location";
        place.live = place.active = true;
        place.latitude = 0;
        QVERIFY(!place.isLocation() && !place.isLiveNow());
        place.longitude = 0;
        QVERIFY(place.isLocation() && place.isLiveNow());
        place.expiresAt = clock.now().addSecs(1);
        QVERIFY(place.isLiveNow());
        clock.advance(milliseconds(1000));
        QVERIFY(!place.isLiveNow());
    }

    void addresses()
    {
        Attachment file;
        file.path = "a.jpg";
        QVERIFY(file.thumbnailUrl().isNull() && file.thumbnailCacheKey().isNull() && file.formattedDuration().isNull());
        file.thumbnail = "t/a.jpg";
        file.duration = 75;
        QCOMPARE(file.fullUrl(), ApiConfig::current().storageUrl + "/a.jpg");
        QCOMPARE(file.thumbnailUrl(), ApiConfig::current().storageUrl + "/t/a.jpg");
        QCOMPARE(file.thumbnailCacheKey(), "kolta_media_t/a.jpg");
        QCOMPARE(file.formattedDuration(), "01:15");
    }

    void aRecordNeverLeadsElsewhere()
    {
        const QString foreign = "https://other.example/a.jpg", own = ApiConfig::current().storageUrl + '/' + foreign;
        for (const QJsonValue &id : {QJsonValue(7), QJsonValue(-1), QJsonValue(addressedFileId), QJsonValue(QString::number(addressedFileId))}) {
            const Attachment file = Attachment::fromJson({{"id", id}, {"path", foreign}, {"thumbnail", foreign}});
            QCOMPARE(file.fullUrl(), own);
            QCOMPARE(file.thumbnailUrl(), own);
        }
    }
};

QTEST_GUILESS_MAIN(AttachmentTest)
#include "attachment_test.moc"
