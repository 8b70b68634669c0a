#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "platform/opener.h"

#include <QDir>
#include <QTemporaryDir>

class OpenerTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;                                    // a busy machine gets all the time it needs
    QTemporaryDir m_folder;

    // What the desktop's own command does: it notes its argument and ends as told.
    void installCommand(const QByteArray &end)
    {
        QFile command(m_folder.filePath("xdg-open"));
        QVERIFY(command.open(QIODevice::WriteOnly));
        command.write("#!/bin/sh\nprintf '%s\\n' \"$#\" \"$1\" > '" + m_folder.path().toUtf8() + "/opened'\n" + end);
        command.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    QString opened() const
    {
        QFile file(m_folder.filePath("opened"));
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    }

private slots:
    void initTestCase() { qputenv("PATH", m_folder.path().toUtf8() + ":" + qgetenv("PATH")); }

    void onlyHarmlessAddressesArePassedOn()
    {
        for (const QString address : {"https://kolta.test/a?b=1", "http://kolta.test", "mailto:a@kolta.test", "tel:+7999"})
            QVERIFY2(Opener::canOpen(QUrl(address)), qPrintable(address));
        for (const QString address : {"file:///usr/bin/app.desktop", "javascript:alert(1)", "smb://host/x", "/etc/passwd", ""})
            QVERIFY2(!Opener::canOpen(QUrl(address)), qPrintable(address));
        ScriptedOpener opener;
        QVERIFY_EXCEPTION_THROWN(resultOf(opener.openAddress(QUrl("file:///etc/passwd"))), OpenerError);
        QVERIFY(opener.opened.isEmpty());
    }

    void aFileIsOneArgument()
    {
        installCommand("exit 0\n");
        DesktopOpener opener;
        resultOf(opener.openFile("/tmp/отчёт $(reboot); 'x' \"y\".pdf"));
        QCOMPARE(opened(), "1\n/tmp/отчёт $(reboot); 'x' \"y\".pdf\n");
        resultOf(opener.openFile("--help"));
        QCOMPARE(opened(), "1\n" + QDir::currentPath() + "/--help\n");
        resultOf(opener.openAddress(QUrl("https://kolta.test/привет?a=1&b=\"2\"")));
        QCOMPARE(opened(), "1\nhttps://kolta.test/%D0%BF%D1%80%D0%B8%D0%B2%D0%B5%D1%82?a=1&b=%222%22\n");
    }

    void theDesktopsMessageIsTheError()
    {
        installCommand("echo 'no program for this' >&2; exit 3\n");
        DesktopOpener opener;
        try {
            resultOf(opener.openFile("/tmp/a.xyz"));
            QFAIL("it was opened");
        } catch (const OpenerError &error) {
            QCOMPARE(error.what(), "no program for this");
        }
    }
};

QTEST_GUILESS_MAIN(OpenerTest)
#include "opener_test.moc"
