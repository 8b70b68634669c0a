#include "kit/waiting.h"
#include "platform/desktop_entry.h"
#include "platform/single_instance.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

// What the desktop asks the program to open, and its way to the one copy that runs.
class OpenRequestTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        qunsetenv("LOCALAPPDATA");
        qunsetenv("XDG_ACTIVATION_TOKEN");
        qunsetenv("DESKTOP_STARTUP_ID");
    }

    void argumentsAreRead()
    {
        QTemporaryDir folder;
        const QString picture = folder.filePath("два слова.png");
        QVERIFY(QFile(picture).open(QIODevice::WriteOnly));
        const OpenRequest request = OpenRequest::of({"--quiet", "kolta://chat/4101", "https://example.org", folder.path(),
                                                     QDir::current().relativeFilePath(picture), QUrl::fromLocalFile(picture).toString(),
                                                     folder.filePath("gone.png")});
        QCOMPARE(request.links, QList<QUrl>{QUrl("kolta://chat/4101")});
        QCOMPARE(request.files, QStringList({picture, picture}));
        QVERIFY(OpenRequest::of({}).isEmpty());
    }

    void aSecondStartHandsItsRequestOver()
    {
        QTemporaryDir home;
        const QString picture = home.filePath("a \"b\"\n.png");
        QVERIFY(QFile(picture).open(QIODevice::WriteOnly));
        QVERIFY(QFile(home.filePath("kolta_messenger.socket")).open(QIODevice::WriteOnly));     // an earlier one ended badly
        SingleInstance first(home.path()), second(home.path());
        QVERIFY(first.begin());
        QList<OpenRequest> taken;
        first.listen([&](const OpenRequest &request) { taken.append(request); });
        QVERIFY(!second.begin());
        second.handOver({});
        second.handOver({{QUrl("kolta://group/a%2Fb")}, {picture}});
        QTRY_COMPARE(taken.size(), 1);
        QCOMPARE(taken[0].links, QList<QUrl>{QUrl("kolta://group/a%2Fb")});
        QCOMPARE(taken[0].files, QStringList{picture});
        const auto others = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;
        QVERIFY(!(QFile::permissions(home.filePath("kolta_messenger.socket")) & others));

        qputenv("XDG_ACTIVATION_TOKEN", "from the desktop");
        second.handOver({});
        qunsetenv("XDG_ACTIVATION_TOKEN");
        QTRY_COMPARE(taken.size(), 2);                          // the window comes to the front
        QVERIFY(taken[1].isEmpty());
        QCOMPARE(qgetenv("XDG_ACTIVATION_TOKEN"), "from the desktop");
    }

    void theDesktopLearnsWhoOpensLinks()
    {
        const QByteArray plain = DesktopEntry::content("/opt/kolta", "/home/anna/icon.svg", {});
        QVERIFY(plain.contains("\nMimeType=x-scheme-handler/kolta;\n"));
        QVERIFY(plain.contains("\nExec=/opt/kolta %U\n"));
        QVERIFY(plain.contains("\nIcon=/home/anna/icon.svg\n"));
        const QByteArray aimed = DesktopEntry::content("/opt/a $b 100%/kolta", "", "https://host");
        QVERIFY(aimed.contains("\nExec=env KOLTA_SERVICE=https://host \"/opt/a \\\\$b 100%%/kolta\" %U\n"));
    }
};

QTEST_GUILESS_MAIN(OpenRequestTest)
#include "open_request_test.moc"
