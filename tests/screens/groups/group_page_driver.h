#pragma once

#include "kit/window/window_driver.h"
#include "screens/groups/members/member_look.h"

// What tests do on the pages of a group.
namespace group_page {

inline QString named(const char *what, qint64 id)
{
    return QLatin1String(what) + QString::number(id);
}

inline QString shown(const WindowDriver &driver, const QString &name, const char *property = "text")      // null: not to be seen
{
    const QQuickItem *item = driver.find(name);
    return item ? item->property(property).toString() : QString();
}

inline MemberLook member(const WindowDriver &driver, qint64 userId)     // without an id: not to be seen
{
    const QQuickItem *row = driver.find(named("member", userId));
    return row ? row->property("member").value<MemberLook>() : MemberLook();
}

// Also what has to be scrolled to, or lies below a toast.
inline void choose(WindowDriver &driver, const QString &name)
{
    driver.placeOf(name);
    driver.item(name).forceActiveFocus();
    driver.press(Qt::Key_Space);
}

inline void open(WindowDriver &driver)
{
    driver.click(QStringLiteral("chatTitleButton"));
    driver.placeOf(QStringLiteral("groupInfoScreen"));
}

inline bool isGone(const WindowDriver &driver, const char *name)
{
    return waitUntil([&] { return !driver.find(QLatin1String(name)); });
}

inline void moderate(WindowDriver &driver, qint64 userId, const char *row)
{
    choose(driver, named("member", userId));
    choose(driver, QLatin1String(row));
    isGone(driver, "memberSheet");
}

inline void scrollTo(WindowDriver &driver, const QString &name)         // to the top of the page, as far as that goes
{
    QQuickItem &view = driver.item(QStringLiteral("groupScroll"));
    const qreal wanted = view.property("contentY").toReal() + driver.item(name).mapToItem(&view, QPointF()).y();
    view.setProperty("contentY", std::min(wanted, view.property("contentHeight").toReal() - view.height()));
}

} // namespace group_page
