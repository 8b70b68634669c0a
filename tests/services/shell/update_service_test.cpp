/*
 * Follows an update from the version comparison through the offer to the started installer, using
 * a local service and Ed25519 keys generated on the spot. Maker yields a public key and
 * signatures; the lambdas offer and start put a key into the process-wide ApiConfig and then run
 * checkForUpdate() or performUpdate(). The update found by the first is the input of the second.
 * The refused starts come before the accepted one, so that the installer can be shown to have
 * started nothing until then.
 */
#include "kit/test_client.h"
#include "platform/installer.h"
#include "service/domains/outside.h"
#include "service/service.h"
#include "service/world/world.h"
#include "services/media/file_downloads.h"
#include "services/shell/update_service.h"

#include <QBuffer>

#include <openssl/evp.h>

class UpdateServiceTest : public QObject
{
    Q_OBJECT

    // Signs as the makers of the program do.
    struct Maker
    {
        // Generated anew for each Maker, so two makers have different keys; the unique_ptr frees
        // the key through EVP_PKEY_free.
        std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY *)> key{EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free};

        QString publicKey() const
        {
            // A raw Ed25519 public key has 32 bytes. The size goes in as the room available and
            // comes back as the length written; the Base64 text is the form the configuration
            // takes.
            QByteArray raw(32, 0);
            size_t size = 32;
            EVP_PKEY_get_raw_public_key(key.get(), reinterpret_cast<uchar *>(raw.data()), &size);
            return QString::fromLatin1(raw.toBase64());
        }
        // Taken by value because QBuffer needs a pointer to a byte array it may modify. The
        // version goes into the signed bytes along with the file, so a signature fits one version
        // only.
        QByteArray sign(QByteArray installer, const QString &version = "99.1.0") const
        {
            QBuffer file(&installer);
            (void)file.open(QIODevice::ReadOnly);
            const QByteArray bytes = UpdateService::signedText(version, file);
            QByteArray signature(64, 0);
            size_t size = 64;
            const std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX *)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
            // No digest is named because Ed25519 does its own hashing; for the same reason the
            // message is signed in a single EVP_DigestSign call. The signature is 64 bytes long.
            EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get());
            EVP_DigestSign(context.get(), reinterpret_cast<uchar *>(signature.data()), &size,
                           reinterpret_cast<const uchar *>(bytes.constData()), size_t(bytes.size()));
            return signature;
        }
    };

    // Really starts them, too.
    struct StartingInstaller : ScriptedInstaller
    {
        // The scripted part runs first, and if it returns false the desktop installer is not
        // reached.
        bool start(const QString &path) override { return ScriptedInstaller::start(path) && DesktopInstaller().start(path); }
    };

private slots:
    void versions_data()
    {
        QTest::addColumn<QString>("remote");
        QTest::addColumn<QString>("current");
        QTest::addColumn<bool>("isNewer");
        const auto row = [](const char *remote, const char *current, bool isNewer) { QTest::addRow("%s over %s", remote, current) << remote << current << isNewer; };
        // Parts compare as numbers: 10 is above 9, though as text "10" would sort before "9".
        row("2.14.10", "2.14.9", true);
        row("2.15", "2.14.9", true);
        // A fourth part does not make a version newer, and neither does 2.14.10 once it carries a
        // suffix, as the next row shows.
        row("2.14.9.1", "2.14.9", false);
        row("2.14.10-beta", "2.14.9", false);
        row("2.14.9", "2.14.9", false);
        row("1.99.99", "2.0.0", false);
    }
    void versions()
    {
        QFETCH(QString, remote);
        QFETCH(QString, current);
        QTEST(UpdateService::isNewerVersion(remote, current), "isNewer");
    }

    void startsOnlyWhatItsMakersHaveSigned()
    {
        standin::Service service;
        service.start();
        TestClient client(service.origin());
        const Maker maker, stranger;
        ApiConfig config = ApiConfig::current();
        FileDownloads downloads(client.api);
        StartingInstaller installer;
        UpdateService updates(downloads, installer, client.home.path());
        QVERIFY(!resultOf(updates.checkForUpdate()));
        const QByteArray program("#!/bin/sh\necho new\n");
        // The key is set before the check because checkForUpdate() takes it into account: without
        // a key, or without a signature, the same version is not reported at all.
        const auto offer = [&](const QString &key, const QByteArray &signature) {
            config.updateKey = key;
            ApiConfig::setCurrent(config);
            service.with([&](standin::World &world) { world.outside->offerUpdate("99.1.0", program, signature); });
            return resultOf(updates.checkForUpdate());
        };
        QVERIFY(!offer({}, maker.sign(program)));                   // it would never be started
        QVERIFY(!offer(maker.publicKey(), {}));
        const auto found = offer(maker.publicKey(), maker.sign(program));
        QVERIFY(found && found->version == "99.1.0");

        // A copy, since start() replaces its signature and the steps below change its version.
        UpdateInfo update = *found;
        double progress = 0;
        const auto start = [&](const QString &key, const QByteArray &signature) {
            config.updateKey = key;
            ApiConfig::setCurrent(config);
            update.signature = signature;
            return resultOf(updates.performUpdate(update, [&](double fraction) { progress = fraction; }, {}));
        };
        QVERIFY(!start({}, maker.sign(program)));                   // nobody has given this program a key
        QVERIFY(!start(maker.publicKey(), {}));
        QVERIFY(!start(maker.publicKey(), stranger.sign(program)));
        QVERIFY(!start(maker.publicKey(), maker.sign("other bytes")));
        QVERIFY(!start(maker.publicKey(), maker.sign(program, "1.0.0")));       // an old one, offered as a new one
        // Now version and signature agree and the key is right, yet the start is refused: a
        // matching signature does not suffice for 1.0.0.
        update.version = "1.0.0";
        QVERIFY(!start(maker.publicKey(), maker.sign(program, "1.0.0")));
        update.version = "99.1.0";
        QVERIFY(installer.started.isEmpty());
        QVERIFY(QDir(client.home.path()).entryList({"update-*"}).isEmpty());        // nothing is left of them
        QVERIFY(start(maker.publicKey(), maker.sign(program)));
        QCOMPARE(progress, 1.0);
        QFile started(installer.started.value(0));
        QVERIFY(started.open(QFile::ReadOnly));
        QCOMPARE(started.readAll(), program);
        // Looks at the directory that holds the installer, not at the file: group and others may
        // not read it.
        QVERIFY(!(QFileInfo(QFileInfo(started).path()).permissions() & (QFile::ReadGroup | QFile::ReadOther)));

        // A successful answer holding an empty array makes the check throw, whereas a 404 below
        // simply means that there is no update.
        service.on("GET", "/versions.json").answer(200, "[]");
        QVERIFY_EXCEPTION_THROWN(resultOf(updates.checkForUpdate()), std::exception);
        service.on("GET", "/versions.json").answer(404);
        QVERIFY(!resultOf(updates.checkForUpdate()));
    }
};

QTEST_GUILESS_MAIN(UpdateServiceTest)
#include "update_service_test.moc"
