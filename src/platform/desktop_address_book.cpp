#include "desktop_address_book.h"

#include "utils/debug_log_service.h"
#include "utils/vcard.h"

#include <QCoroDBusPendingCall>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDirIterator>
#include <QStandardPaths>

namespace {

using ManagedObjects = QMap<QDBusObjectPath, QMap<QString, QVariantMap>>;

const QString serverName = QStringLiteral("org.gnome.evolution.dataserver.");
const QString serverPath = QStringLiteral("/org/gnome/evolution/dataserver/");

// Throws AddressBookError for a refusal.
QCoro::Task<QDBusMessage> call(QString service, QString path, QString interface, QString method,
                              QVariantList arguments = {})
{
    QDBusMessage message = QDBusMessage::createMethodCall(service, path, interface, method);
    message.setArguments(arguments);
    const QDBusPendingCall pending = QDBusConnection::sessionBus().asyncCall(message);
    const QDBusMessage reply = co_await pending;
    if (reply.type() == QDBusMessage::ErrorMessage)
        throw AddressBookError(method + ": " + reply.errorMessage());
    co_return reply;
}

// The data server's names end in the number of their version: "AddressBook10".
QCoro::Task<QString> findService(QString kind)
{
    for (const char *method : {"ListNames", "ListActivatableNames"}) {
        const QDBusMessage reply =
            co_await call("org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus", method);
        const QStringList names = reply.arguments().value(0).toStringList().filter(serverName + kind);
        if (!names.isEmpty())
            co_return names.first();
    }
    co_return QString();
}

QCoro::Task<QStringList> bookIds(QString registry)
{
    const QDBusMessage reply = co_await call(registry, serverPath + "SourceManager",
                                             "org.freedesktop.DBus.ObjectManager", "GetManagedObjects");
    QStringList ids;
    for (const auto &interfaces : qdbus_cast<ManagedObjects>(reply.arguments().value(0))) {
        const QVariantMap source = interfaces.value(serverName + "Source");
        const QString settings = source.value("Data").toString();
        if (settings.contains("\n[Address Book]\n") && !settings.contains("\nEnabled=false\n"))
            ids.append(source.value("UID").toString());
    }
    co_return ids;
}

QCoro::Task<QStringList> phonesInBook(QString factory, QString id)
{
    const QVariantList book{id};
    const QDBusMessage opened = co_await call(factory, serverPath + "AddressBookFactory",
                                              serverName + "AddressBookFactory", "OpenAddressBook", book);
    const QString path = opened.arguments().value(0).toString();
    const QString service = opened.arguments().value(1).toString();
    const QString interface = serverName + "AddressBook";
    co_await call(service, path, interface, "Open");
    const QVariantList query{R"((exists "phone"))"};
    const QDBusMessage people = co_await call(service, path, interface, "GetContactList", query);
    call(service, path, interface, "Close");
    co_return phonesInVCards(people.arguments().value(0).toStringList().join(u'\n'));
}

QStringList cardFiles()
{
    QStringList files;
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/contacts";
    for (QDirIterator file(folder, {"*.vcf"}, QDir::Files, QDirIterator::Subdirectories); file.hasNext();)
        files.append(file.next());
    return files;
}

} // namespace

QCoro::Task<bool> DesktopAddressBook::requestAccess()
{
    if (!cardFiles().isEmpty())
        co_return true;
    try {
        const QString factory = co_await findService("AddressBook");
        co_return !factory.isNull();
    } catch (const AddressBookError &error) {
        DebugLogService::general(QStringLiteral("no address book: ") + error.what());
    }
    co_return false;
}

QCoro::Task<QStringList> DesktopAddressBook::phoneNumbers()
{
    QStringList numbers;
    for (const QString &path : cardFiles()) {
        QFile file(path);
        if (!file.open(QIODevice::ReadOnly))
            throw AddressBookError(path + ": " + file.errorString());
        numbers.append(phonesInVCards(QString::fromUtf8(file.readAll())));
    }
    const QString factory = co_await findService("AddressBook");
    const QString registry = co_await findService("Sources");
    if (factory.isNull() || registry.isNull())
        co_return numbers;
    const QStringList books = co_await bookIds(registry);
    for (const QString &id : books) {
        try {
            const QStringList found = co_await phonesInBook(factory, id);
            numbers.append(found);
        } catch (const AddressBookError &error) {       // one that is far away, say; the others still count
            DebugLogService::general(QStringLiteral("an address book can't be read: ") + error.what());
        }
    }
    co_return numbers;
}
