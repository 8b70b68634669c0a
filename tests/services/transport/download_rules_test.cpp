/*
 * Lists addresses that downloads may or may not go to, and asks wayTo about each. The service's
 * own origin is open even on loopback; otherwise local, private and link-local targets are closed,
 * in whatever notation they come.
 */
#include "services/transport/download_rules.h"

#include "kit/test_client.h"

#include <QNetworkInterface>

class DownloadRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void strangersLeadNowhereNear_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<bool>("isOpen");
        const auto row = [](const char *address, bool isOpen) { QTest::newRow(address) << address << isOpen; };
        row("http://127.0.0.1:8080/media/a.png", true);             // the service itself
        // Another port or another scheme on the same host is no longer the service.
        row("http://127.0.0.1:8081/media/a.png", false);
        row("https://127.0.0.1:8080/media/a.png", false);
        row("http://localhost/", false);
        row("http://2130706433/", false);
        row("http://0.0.0.0/", false);
        row("http://10.1.2.3/", false);
        row("http://172.31.0.1/", false);
        row("http://192.168.1.1/reboot", false);
        row("http://169.254.169.254/", false);
        row("http://[::1]/", false);
        row("http://[::ffff:192.168.1.1]/", false);
        row("http://[::ffff:c0a8:101]/", false);
        row("http://[64:ff9b::a01:203]/", false);
        row("http://[2002:7f00:1::]/", false);
        row("http://[fd00::1]/", false);
        row("http://[fe80::1]/", false);
        row("file:///etc/passwd", false);
        // Just past the private range, which ends with 172.31.255.255.
        row("http://172.32.0.1/", true);
        row("https://8.8.8.8/a.png", true);
        row("http://[2001:4860:4860::8888]/", true);
        row("http://[::ffff:8.8.8.8]/", true);
        for (const QHostAddress &own : QNetworkInterface::allAddresses()) {
            // IPv4 addresses take their mapped form ::ffff:a.b.c.d here, so the brackets fit each
            // row.
            const QString text = QHostAddress(own.toIPv6Address()).toString();
            row(qPrintable("http://[" + text + "]/"), false);
        }
    }
    void strangersLeadNowhereNear()
    {
        TestClient client("http://127.0.0.1:8080");
        QFETCH(QString, address);
        QTEST(resultOf(wayTo(QUrl(address))).has_value(), "isOpen");
    }
};

QTEST_GUILESS_MAIN(DownloadRulesTest)
#include "download_rules_test.moc"
