#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/desktop_address_book.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusObjectPath>
#include <QDBusVirtualObject>
#include <QDir>

using Source = QMap<QString, QVariantMap>;
using Sources = QMap<QDBusObjectPath, Source>;
Q_DECLARE_METATYPE(Source)
Q_DECLARE_METATYPE(Sources)

// The desktop's data server, with a book that holds two people and one that can't be opened.
class DataServer : public QDBusVirtualObject
{
public:
    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &message, const QDBusConnection &connection) override
    {
        const QString method = message.member();
        if (method == "OpenAddressBook" && message.arguments().first() != "near")
            return connection.send(message.createErrorReply(QDBusError::Failed, "out of reach"));
        QVariantList answer;
        if (method == "GetManagedObjects")
            answer = {QVariant::fromValue(sources())};
        else if (method == "OpenAddressBook")
            answer = {"/book", "org.gnome.evolution.dataserver.AddressBook10"};
        else if (method == "GetContactList")
            answer = {QStringList{"BEGIN:VCARD\nTEL:111\nEND:VCARD", "BEGIN:VCARD\nTEL:222\nEND:VCARD"}};
        return connection.send(message.createReply(answer));
    }

private:
    static Sources sources()
    {
        Sources sources;
        for (const QString id : {"far", "near", "off", "mail"}) {
            const QString kind = id == "mail" ? "[Mail Account]" : "[Address Book]";
            const QString state = id == "off" ? "false" : "true";
            const QString data = "\n[Data Source]\nEnabled=" + state + "\n\n" + kind + "\nBackendName=local\n";
            sources[QDBusObjectPath("/source/" + id)] = {
                {"org.gnome.evolution.dataserver.Source", {{"UID", id}, {"Data", data}}}};
        }
        return sources;
    }
};

class AddressBookTest : public QObject
{
    Q_OBJECT

    PrivateBus m_bus;
    QTemporaryDir m_home;
    DesktopAddressBook m_book;

private slots:
    void initTestCase()
    {
        QVERIFY(m_bus.isRunning());
        qputenv("XDG_DATA_HOME", m_home.path().toUtf8());
        qDBusRegisterMetaType<Source>();
        qDBusRegisterMetaType<Sources>();
    }

    void allBooksOfTheDesktopAreRead()
    {
        QVERIFY(!resultOf(m_book.requestAccess()));

        DataServer server;
        QDBusConnection desktop = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
        desktop.registerVirtualObject("/", &server, QDBusConnection::SubPath);
        QVERIFY(desktop.registerService("org.gnome.evolution.dataserver.AddressBook10"));
        QVERIFY(desktop.registerService("org.gnome.evolution.dataserver.Sources5"));
        QVERIFY(resultOf(m_book.requestAccess()));
        QCOMPARE(resultOf(m_book.phoneNumbers()), QStringList({"111", "222"}));

        QVERIFY(QDir(m_home.path()).mkpath("contacts/friends"));
        QFile card(m_home.filePath("contacts/friends/a.vcf"));
        QVERIFY(card.open(QIODevice::WriteOnly) && card.write("BEGIN:VCARD\nTEL:333\nEND:VCARD") > 0);
        card.close();
        QCOMPARE(resultOf(m_book.phoneNumbers()), QStringList({"333", "111", "222"}));
    }
};

QTEST_GUILESS_MAIN(AddressBookTest)
#include "address_book_test.moc"
