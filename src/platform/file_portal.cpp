#include "file_portal.h"

#include "portal_response.h"
#include "qt/platform_plugin.h"

#include <QCoroDBusPendingCall>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QFile>
#include <QGuiApplication>
#include <QRegularExpression>
#include <QStandardPaths>
#include <QUrl>
#include <QWindow>

// The portal's own records: a filter has a name and patterns, each with its kind (0: by name).
struct PortalPattern
{
    uint kind = 0;
    QString pattern;
};

struct PortalFilter
{
    QString name;
    QList<PortalPattern> patterns;
};

Q_DECLARE_METATYPE(PortalPattern)
Q_DECLARE_METATYPE(PortalFilter)

static QDBusArgument &operator<<(QDBusArgument &out, const PortalPattern &pattern)
{
    out.beginStructure();
    out << pattern.kind << pattern.pattern;
    out.endStructure();
    return out;
}

static const QDBusArgument &operator>>(const QDBusArgument &in, PortalPattern &pattern)
{
    in.beginStructure();
    in >> pattern.kind >> pattern.pattern;
    in.endStructure();
    return in;
}

static QDBusArgument &operator<<(QDBusArgument &out, const PortalFilter &filter)
{
    out.beginStructure();
    out << filter.name << filter.patterns;
    out.endStructure();
    return out;
}

static const QDBusArgument &operator>>(const QDBusArgument &in, PortalFilter &filter)
{
    in.beginStructure();
    in >> filter.name >> filter.patterns;
    in.endStructure();
    return in;
}

namespace {

QString parentWindow()
{
    QWindow *window = QGuiApplication::focusWindow();
    if (!window)
        return {};
    return QGuiApplication::platformName() == "xcb" ? "x11:" + QString::number(window->winId(), 16) : platform_plugin::portalName(*window);
}

// "Pictures (*.png *.jpg)" in the portal's form, where letters count.
QList<PortalFilter> filtersOf(const QString &text)
{
    static const QRegularExpression form("^(.*?)\\s*\\((.*)\\)$");
    const auto match = form.match(text);
    if (!match.hasMatch())
        return {};
    PortalFilter filter{match.captured(1), {}};
    for (const QString &pattern : match.captured(2).split(' ', Qt::SkipEmptyParts))
        filter.patterns << PortalPattern{0, pattern} << PortalPattern{0, pattern.toUpper()};
    return {filter};
}

QVariantMap optionsOf(const FileQuestion &question, const QString &token)
{
    QVariantMap options{{"handle_token", token}, {"modal", true}};
    switch (question.kind) {
    case FileQuestion::ExistingFile: break;
    case FileQuestion::ExistingFiles: options["multiple"] = true; break;
    case FileQuestion::Folder: options["directory"] = true; break;
    case FileQuestion::NewFile:
        options["current_name"] = question.suggestedName;
        options["current_folder"] =
            QFile::encodeName(QStandardPaths::writableLocation(QStandardPaths::DownloadLocation)) + '\0';
    }
    if (const auto filters = filtersOf(question.filter); !filters.isEmpty())
        options["filters"] = QVariant::fromValue(filters);
    return options;
}

void registerTypes()
{
    qDBusRegisterMetaType<PortalPattern>();
    qDBusRegisterMetaType<QList<PortalPattern>>();
    qDBusRegisterMetaType<PortalFilter>();
    qDBusRegisterMetaType<QList<PortalFilter>>();
}

} // namespace

QCoro::Task<std::optional<QStringList>> askFilePortal(FileQuestion question, QPointer<FileDialogs> dialogs)
{
    registerTypes();
    PortalResponse response;
    QObject::connect(dialogs, &FileDialogs::dismissed, &response, &PortalResponse::cancel);
    auto call = QDBusMessage::createMethodCall("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop",
                                               "org.freedesktop.portal.FileChooser",
                                               question.kind == FileQuestion::NewFile ? "SaveFile" : "OpenFile");
    call << parentWindow() << question.title << optionsOf(question, response.token());
    const QDBusPendingCall asking = QDBusConnection::sessionBus().asyncCall(call);
    const QDBusMessage accepted = co_await asking;
    if (accepted.type() == QDBusMessage::ErrorMessage)
        co_return std::nullopt;
    if (!dialogs || dialogs->isLocked())
        response.cancel();                                     // the portal may not have known the request before

    const auto results = co_await response.results;
    QStringList paths;
    if (results)
        for (const QString &address : results->value("uris").toStringList())
            paths << QUrl(address).toLocalFile();
    co_return paths;
}
