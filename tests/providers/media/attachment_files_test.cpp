#include "kit/full_disk.h"
#include "kit/test_providers.h"
#include "platform/disk_error.h"
#include "providers/media/attachment_files.h"
#include "providers/media/file_formats.h"
#include "providers/media/kept_files.h"
#include "service/domains/files.h"
#include "utils/file_name.h"
#include "utils/whole_file.h"

#include <QDir>

using namespace Qt::StringLiterals;

class AttachmentFilesTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    std::unique_ptr<TestAccount> m_anna;
    std::unique_ptr<TestProviders> m_providers;
    int m_lastId = 0;

    AttachmentFiles &files() { return m_providers->all.attachmentFiles; }
    QStringList &opened() { return m_anna->machine.opener.opened; }
    Attachment offer(const QString &name, const QByteArray &content, const QString &type = u"file"_s)
    {
        Attachment file;
        file.id = ++m_lastId;
        file.type = type;
        file.path = u"files/%1.bin"_s.arg(file.id);
        file.filename = name;
        file.size = content.size();
        m_service.with([&](standin::World &world) { world.files->put(u"/media/"_s + file.path, content, "application/octet-stream"); });
        return file;
    }
    static QByteArray contentOf(const QString &path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    qsizetype asked() { return m_service.requests(u"GET"_s, u"/media/**"_s).size(); }

private slots:
    void initTestCase() { m_service.start(); }
    void init()
    {
        m_anna = std::make_unique<TestAccount>(m_service, m_service.addUser(u"Анна"_s));
        m_providers = std::make_unique<TestProviders>(*m_anna);
        m_service.forgetRequests();
    }
    void cleanup()
    {
        m_providers.reset();
        m_anna.reset();
    }

    // Two documents may have one name and one size.
    void opensTheFileThatWasMeant()
    {
        const Attachment one = offer(u"../scan.pdf"_s, "first"), other = offer(u"scan.pdf"_s, "other");
        resultOf(files().open(one));
        resultOf(files().open(other));
        resultOf(files().open(one));
        QCOMPARE(asked(), 2);
        QCOMPARE(opened().size(), 3);
        QCOMPARE(contentOf(opened()[0]), "first");
        QCOMPARE(contentOf(opened()[1]), "other");
        QCOMPARE(opened()[2], opened()[0]);
        for (const QString &path : std::as_const(opened())) {
            QVERIFY(path.startsWith(m_anna->folders.temporary + u'/') && path.endsWith("/scan.pdf"_L1) && !path.contains(".."_L1));
            QVERIFY(!QFileInfo(path).isExecutable());
            QVERIFY(!QFile::permissions(path).testFlag(QFile::WriteOwner));         // what is changed is saved elsewhere
        }
        QFile::setPermissions(opened()[0], QFile::ReadOwner | QFile::WriteOwner);
        QFile(opened()[0]).resize(2);                       // a copy that isn't whole
        resultOf(files().open(one));
        QCOMPARE(contentOf(opened()[3]), "first");
    }

    // Where a name says nothing, the system goes by what the file begins with.
    void opensNothingThatIsMadeToBeStarted()
    {
        failureOf<BlockedFile>(files().open(offer(u"invitation"_s, "[Desktop Entry]\nType=Application\nExec=true\n")));
        QVERIFY(opened().isEmpty());
        resultOf(files().open(offer(u"invitation"_s, "Dear Anna,\n")));
        QCOMPARE(opened().size(), 1);
    }

    // Players and other programs go by the ending.
    void namesWhatWasSeen_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("ending");
        QTest::newRow("as it was sent") << u"image"_s << u"Sea.JPG"_s << u".JPG"_s;
        QTest::newRow("without a name") << u"image"_s << QString() << u".jpg"_s;
        QTest::newRow("a video") << u"video"_s << u"film.mov"_s << u".mp4"_s;
        QTest::newRow("out of the folder") << u"image"_s << u"x./../../sea"_s << u".jpg"_s;
        QTest::newRow("as the cache has it") << u"image"_s << u"Sea.BIN"_s << u".bin"_s;
    }
    void namesWhatWasSeen()
    {
        QFETCH(QString, type);
        QFETCH(QString, name);
        auto &outdated = m_service.on(u"GET"_s, u"/media/**"_s).change([](standin::Answer &answer) {
            answer.headers = {{"Accept-Ranges", "bytes"}, {"Cache-Control", "no-cache"}};
        });
        const Attachment file = offer(name, "content", type);
        const QString path = resultOf(files().fetchAttachmentFile(file));
        QFETCH(QString, ending);
        QVERIFY2(path.endsWith(ending), qUtf8Printable(path));
        QCOMPARE(contentOf(path), "content");
        resultOf(files().fetchAttachmentFile(file));        // no second time, though its time is over
        QCOMPARE(asked(), 1);
        outdated.remove();
    }

    void showsHowFarAFileIs()
    {
        const Attachment file = offer(u"film.bin"_s, QByteArray(3 << 20, 'x'));
        auto &pause = m_service.on(u"GET"_s, u"/media/**"_s).pauseAfter(1);
        QStringList statuses;
        connect(&files(), &AttachmentFiles::transferChanged, this, [&](qint64 id) {
            const FileTransfer transfer = files().transferOf(id);
            statuses.append(transfer.isBusy ? transfer.status : u"-"_s);
            if (statuses.last() == u"0 / 3.0 MB")
                pause.release();
        });
        resultOf(files().open(file));
        pause.remove();
        QCOMPARE(statuses.first(), u"Подключение..."_s);
        QVERIFY(statuses.contains(u"0 / 3.0 MB"_s));
        QVERIFY(statuses.contains(u"3.0 MB / 3.0 MB"_s));
        QCOMPARE(statuses.mid(statuses.size() - 2), (QStringList{u"Открытие..."_s, u"-"_s}));

        m_anna->machine.opener.failure = u"no program"_s;
        failureOf<OpenerError>(files().open(file));
        QVERIFY(!files().transferOf(file.id).isBusy);
    }

    void keepsFilesBesideOthersOfTheirName()
    {
        const Attachment file = offer(u"report.pdf"_s, "content");
        const QString first = resultOf(files().keep(file)), second = resultOf(files().keep(file));
        QCOMPARE(first, m_anna->folders.downloads + "/report.pdf");
        QCOMPARE(second, m_anna->folders.downloads + "/report (2).pdf");
        QCOMPARE(contentOf(second), "content");
        const Attachment longest = offer(QString(300, u'ж') + u".pdf"_s, "content");
        resultOf(files().keep(longest));
        QVERIFY(resultOf(files().keep(longest)).endsWith(" (2).pdf"_L1));
    }

    void savesWhereTheUserSays()
    {
        const QDir home(m_anna->home.path());
        const QString target = home.filePath(u"mine.pdf"_s);
        const Attachment file = offer(u"report.pdf"_s, "content");
        QVERIFY(!resultOf(files().save(file, u"Сохранить"_s)));             // cancelled
        m_anna->machine.dialogs.answers = {{target}, {target}, {home.filePath(u"missing/mine.pdf"_s)}};
        QVERIFY(resultOf(files().save(file, u"Сохранить"_s)));
        QCOMPARE(m_anna->machine.dialogs.asked, (QStringList{u"Сохранить"_s, u"report.pdf"_s, u"Сохранить"_s, u"report.pdf"_s}));
        QCOMPARE(contentOf(target), "content");
        QVERIFY(resultOf(files().save(offer(u"report.pdf"_s, "newer"), u"Сохранить"_s)));
        QCOMPARE(contentOf(target), "newer");
        failureOf<DiskError>(files().save(file, u"Сохранить"_s));
        QVERIFY(QDir(m_anna->folders.temporary).isEmpty());
    }

    void aFullDiskTakesNoDocument()
    {
        const QString source = m_anna->home.filePath(u"new.txt"_s), target = m_anna->home.filePath(u"mine.txt"_s);
        for (const QString &path : {source, target})
            QVERIFY(WholeFile(path).put(path.toUtf8()));
        {
            const FullDisk disk;
            QVERIFY_THROWS_EXCEPTION(DiskError, kept_files::copy(source, target));
        }
        QCOMPARE(contentOf(target), target.toUtf8());
    }

    void keepsWhatWasSentAsItWas_data()
    {
        QTest::addColumn<QString>("name");
        QTest::newRow("document that was changed since") << "report.txt";
        QTest::newRow("film as a document") << "film.mp4";
    }
    void keepsWhatWasSentAsItWas()
    {
        QFETCH(QString, name);
        Attachment sent = offer(name, "as it was sent");
        sent.localFilePath = m_anna->home.filePath(name);
        sent.localPreviewPath = m_anna->home.filePath(u"still.jpg"_s);
        for (const QString &path : {sent.localFilePath, sent.localPreviewPath})
            QVERIFY(WholeFile(path).put("something else"));
        m_anna->machine.dialogs.answers = {{sent.localFilePath}};
        QVERIFY(resultOf(files().share({sent})));
        QCOMPARE(contentOf(m_anna->machine.share.shared.value(0)), "as it was sent");
        QVERIFY(resultOf(files().save(sent, u"Сохранить"_s)));
        QCOMPARE(contentOf(sent.localFilePath), "as it was sent");
    }

    void needsNoNetworkForWhatIsHere()
    {
        const QString own = m_anna->home.filePath(u"own.jpg"_s), target = m_anna->home.filePath(u"kept.jpg"_s);
        QFile photo(own);
        QVERIFY(photo.open(QIODevice::WriteOnly));
        photo.write("own");
        photo.close();
        const Attachment waiting{.id = -5, .type = u"image"_s, .path = u""_s, .filename = u"own.jpg"_s, .localFilePath = own};
        const Attachment seen = offer(u"seen.jpg"_s, "seen", u"image"_s);
        resultOf(m_providers->all.media.getFile({.url = seen.fullUrl(), .key = seen.cacheKey()}));
        m_service.forgetRequests();
        QVERIFY(resultOf(files().share({waiting, seen})));
        const QStringList shared = m_anna->machine.share.shared;
        QCOMPARE(shared.size(), 2);
        QCOMPARE(contentOf(shared[0]) + contentOf(shared[1]), "ownseen");
        m_anna->machine.dialogs.answers = {{target}};
        QVERIFY(resultOf(files().save(seen, u"Сохранить"_s)));
        QCOMPARE(contentOf(target), "seen");
        QCOMPARE(asked(), 0);
    }

    void takesTheUsersOwnFileWhereTheServiceIsOutOfReach_data()
    {
        QTest::addColumn<QByteArray>("own");
        QTest::addColumn<bool>("isChanged");
        QTest::addColumn<bool>("isCopied");
        QTest::newRow("as it was sent") << QByteArray("as sent") << false << true;
        QTest::newRow("changed since") << QByteArray("changed") << true << false;
        QTest::newRow("made smaller on its way") << QByteArray("larger than sent") << false << false;
    }
    void takesTheUsersOwnFileWhereTheServiceIsOutOfReach()
    {
        QFETCH(QByteArray, own);
        QFETCH(bool, isChanged);
        Attachment photo = offer(u"photo.jpg"_s, "as sent", u"image"_s);
        photo.localFilePath = m_anna->home.filePath(u"photo.jpg"_s);
        QVERIFY(WholeFile(photo.localFilePath).put(own));
        photo.localFileTime = QFileInfo(photo.localFilePath).lastModified().addSecs(isChanged ? -60 : 0);
        auto &line = m_service.on(u"GET"_s, u"/media/**"_s).dropConnection();
        QTEST(resultOf(files().copyPictures({photo})) == AttachmentFiles::Copied::all, "isCopied");
        QTEST(resultOf(files().share({photo})), "isCopied");
        line.remove();
        QVERIFY(resultOf(files().copyPictures({photo})) == AttachmentFiles::Copied::all);
        QCOMPARE(m_anna->machine.clipboard.content().image, "as sent");
    }

    void copiesPictures()
    {
        ScriptedClipboard &clipboard = m_anna->machine.clipboard;
        Attachment first = offer(u"a.jpg"_s, "one", u"image"_s), second = offer(u"a.jpg"_s, "two", u"image"_s);
        second.mimeType = u"image/jpeg"_s;
        QCOMPARE(resultOf(files().copyPictures({first})), AttachmentFiles::Copied::all);
        QCOMPARE(clipboard.content().image, "one");
        Attachment gone = second;
        gone.path = u"files/gone.bin"_s;
        QCOMPARE(resultOf(files().copyPictures({first, gone, second})), AttachmentFiles::Copied::all);
        const QStringList copied = clipboard.content().files;
        QCOMPARE(copied.size(), 2);
        QCOMPARE(QFileInfo(copied[1]).fileName(), u"copy_%1.jpeg"_s.arg(second.id));
        QCOMPARE(contentOf(copied[1]), "two");
        QCOMPARE(resultOf(files().copyPictures({gone})), AttachmentFiles::Copied::none);
        QCOMPARE(clipboard.content().files, copied);                        // as it was

        auto &slow = m_service.on(u"GET"_s, u"/media/**"_s).hold();
        const auto late = files().copyPictures({offer(u"late.jpg"_s, "late", u"image"_s)});
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        m_anna->machine.clipboard.setText(u"newer"_s);
        slow.remove();
        slow.release();
        QVERIFY(waitUntil([&] { return late.isReady(); }));
        QCOMPARE(m_anna->machine.clipboard.text(), u"newer"_s);
    }

    void sharesEachFileOfAName()
    {
        const Attachment first = offer(u"image.jpg"_s, "one", u"image"_s), second = offer(u"image.jpg"_s, "two", u"image"_s);
        Attachment gone = first;
        gone.path = u"files/gone.bin"_s;
        QVERIFY(resultOf(files().share({first, gone, second})));
        const QStringList shared = m_anna->machine.share.shared;
        QCOMPARE(shared.size(), 2);
        QCOMPARE(contentOf(shared[0]) + contentOf(shared[1]), "onetwo");
        QVERIFY(!resultOf(files().share({gone})));
    }

    void stopsForAnotherAccount()
    {
        auto &rule = m_service.on(u"GET"_s, u"/media/**"_s).hold();
        const auto task = files().share({offer(u"a.jpg"_s, "one"), offer(u"b.jpg"_s, "two")});
        QVERIFY(waitUntil([&] { return rule.waiting() == 1; }));
        files().forgetAccount();
        QVERIFY(waitUntil([&] { return task.isReady(); }));
        rule.remove();
        rule.release();
        QCOMPARE(asked(), 1);
        QVERIFY(m_anna->machine.share.shared.isEmpty());

        auto &film = m_service.on(u"GET"_s, u"/media/**"_s).hold();
        const auto saving = files().saveSeen(offer(u"film.mp4"_s, "film", u"video"_s), u"Сохранить"_s);
        QVERIFY(waitUntil([&] { return film.waiting() == 1; }));
        files().forgetAccount();
        QVERIFY(waitUntil([&] { return saving.isReady(); }));
        film.remove();
        film.release();
        QVERIFY(m_anna->machine.dialogs.asked.isEmpty());
    }

    void suggestsNames_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("mimeType");
        QTest::addColumn<QString>("filename");
        QTest::addColumn<QString>("name");
        const auto row = [](const char *type, const char *mimeType, const char *filename, const char *name) {
            QTest::addRow("%s", name) << type << mimeType << filename << name;
        };
        row("file", "", "report.pdf", "report.pdf");
        row("file", "", "../../.bashrc", ".bashrc");
        row("image", "image/jpeg", "image_picker_4F2A.jpg", "KOLTA_20260303_140509.jpg");
        row("image", "image/webp", "", "KOLTA_20260303_140509.webp");
        row("video", "video/quicktime", "", "KOLTA_20260303_140509.mp4");
        row("voice", "", "", "KOLTA_20260303_140509.m4a");
        row("audio", "", "", "KOLTA_20260303_140509.mp3");
        row("audio", "audio/ogg; codecs=opus", "", "KOLTA_20260303_140509.ogg");
        row("file", "", "", "KOLTA_20260303_140509.file");
        row("file", "", "image_picker_a.torrent", "KOLTA_20260303_140509.torrent");
    }
    void suggestsNames()
    {
        Attachment file;
        QFETCH(QString, type);
        QFETCH(QString, mimeType);
        QFETCH(QString, filename);
        file.type = type;
        file.mimeType = mimeType;
        file.filename = filename;
        QTEST(kept_files::nameFor(file, QDateTime(QDate(2026, 3, 3), QTime(14, 5, 9))), "name");
    }

    void makesNamesSafe()
    {
        for (const char *nothing : {"", ".", "..", "a/..", "folder\\", "\n", " "})
            QCOMPARE(safeFileName(QString::fromLatin1(nothing), u"file_7"_s), u"file_7"_s);
        QCOMPARE(safeFileName(u"C:\\reports/../отчёт.pdf"_s, {}), u"отчёт.pdf"_s);
        const QString turned = u"photo"_s + QChar(0x202E) + u"gpj.desktop "_s;
        QCOMPARE(safeFileName(turned, {}), u"photogpj.desktop"_s);                  // as it will be opened
        const QString cut = safeFileName(QString(300, u'ж') + u".pdf"_s, {});
        QVERIFY(cut.toUtf8().size() > 230 && cut.toUtf8().size() <= 240 && cut.endsWith(".pdf"_L1));
        QCOMPARE(safeFileName(QString(1'000'000, u'a'), {}).size(), 240);           // letter by letter it would take minutes
    }

    void opensNoPrograms()
    {
        QVERIFY(file_formats::isBlocked(fileFormat(u"Setup.EXE"_s)));
        QVERIFY(file_formats::isBlocked(fileFormat(u"nice.desktop"_s)));
        QVERIFY(file_formats::isBlocked(u"kdelnk"_s));                              // the system takes it for the same
        for (const char *document : {"pdf", "txt", "zip", "docx", "html", "xyz", "readme"})
            QVERIFY2(!file_formats::isBlocked(QString::fromLatin1(document)), document);
        QCOMPARE(fileFormat(u"archive.tar.gz"_s), u"gz"_s);
        QCOMPARE(fileFormat(u"README"_s), u"readme"_s);
    }
};

QTEST_MAIN(AttachmentFilesTest)
#include "attachment_files_test.moc"
