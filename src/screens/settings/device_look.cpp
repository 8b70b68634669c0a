/*
 * Turns a device session into the icon and texts of its row, measured against the moment that the
 * caller passes in.
 */
#include "device_look.h"

#include "texts/interface_text.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

QString iconOf(const QString &platform)
{
    static const QHash<QString, QString> icons{{u"web"_s, u"language"_s}, {u"macos"_s, u"laptop_mac"_s},
                                               {u"windows"_s, u"desktop_windows"_s}, {u"linux"_s, u"desktop_windows"_s},
                                               {u"android"_s, u"phone_android"_s}};
    // A platform missing from the table, or an empty one, gets the phone icon.
    return icons.value(platform, u"phone_iphone"_s);
}

QString timeOf(const DeviceSession &session, const QDateTime &now)
{
    const std::optional<QDateTime> &time = session.lastActiveAt ? session.lastActiveAt : session.createdAt;
    if (!time)
        return {};
    // 119,999 ms ago is still active now, 120,000 is not; a time ahead of now gives a negative
    // span and counts as active too.
    if (std::chrono::milliseconds(time->msecsTo(now)) < 120s)
        return fixedText<"deviceIsActiveNow">();
    return time->toLocalTime().toString(u"dd.MM, HH:mm");
}

} // namespace

DeviceLook DeviceLook::of(const DeviceSession &session, const QDateTime &now)
{
    QStringList details{session.subtitle(), timeOf(session, now)};
    // Empty parts go before the join, so no separator is left hanging.
    details.removeAll(QString());
    return {session.id, iconOf(session.platform), session.title(), details.join(u" · "_s)};
}
