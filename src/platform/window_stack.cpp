#include "window_stack.h"

#include "platform/qt/platform_plugin.h"

#include <QGuiApplication>

#include <xcb/xcb.h>

#include <cstring>

namespace {

xcb_connection_t *connectionToX11()
{
    const auto *x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

template<typename T>
std::unique_ptr<T, void (*)(void *)> owned(T *reply)
{
    return {reply, std::free};
}

quint32 atom(xcb_connection_t *connection, const char *name)
{
    const auto cookie = xcb_intern_atom(connection, false, quint16(std::strlen(name)), name);
    const auto reply = owned(xcb_intern_atom_reply(connection, cookie, nullptr));
    return reply ? reply->atom : quint32(XCB_ATOM_NONE);
}

// Left, right, top and bottom, as windows tell them.
QMargins marginsOf(const QList<quint32> &sides)
{
    return sides.size() < 4 ? QMargins() : QMargins(int(sides[0]), int(sides[2]), int(sides[1]), int(sides[3]));
}

} // namespace

WindowStack::WindowStack() : m_connection(connectionToX11())
{
    if (!m_connection)
        return;
    m_root = xcb_setup_roots_iterator(xcb_get_setup(m_connection)).data->root;
    m_order = atom(m_connection, "_NET_CLIENT_LIST_STACKING");
    m_active = atom(m_connection, "_NET_ACTIVE_WINDOW");
    m_workspace = atom(m_connection, "_NET_CURRENT_DESKTOP");
    m_workspaceOfWindow = atom(m_connection, "_NET_WM_DESKTOP");
    m_state = atom(m_connection, "_NET_WM_STATE");
    m_isHidden = atom(m_connection, "_NET_WM_STATE_HIDDEN");
    m_frame = atom(m_connection, "_NET_FRAME_EXTENTS");
    m_shadow = atom(m_connection, "_GTK_FRAME_EXTENTS");
    m_manager = atom(m_connection, "_NET_SUPPORTING_WM_CHECK");
    m_name = atom(m_connection, "_NET_WM_NAME");
    qApp->installNativeEventFilter(this);
}

std::optional<bool> WindowStack::hides(quint32 window) const
{
    if (!m_connection)
        return std::nullopt;
    if (isElsewhere(window))                                    // it may keep its place among the others
        return true;
    const QList<quint32> order = property(m_root, m_order);     // the highest last
    const qsizetype place = order.indexOf(window);
    if (place < 0)
        return std::nullopt;
    QRegion seen = areaOf(window) & areaOf(m_root);
    for (qsizetype above = place + 1; above < order.size() && !seen.isEmpty(); ++above) {
        if (!isElsewhere(order[above]))                         // there it may stay mapped
            seen -= areaOf(order[above]);
    }
    return seen.isEmpty();
}

bool WindowStack::isElsewhere(quint32 window) const
{
    if (!m_connection)
        return false;
    constexpr quint32 all = 0xFFFFFFFF;
    const quint32 own = property(window, m_workspaceOfWindow).value(0, all);
    if (own == all || own == property(m_root, m_workspace).value(0, own))
        return false;
    return !showsSeveralWorkspaces() || !isViewable(window);
}

// One on each monitor, and only one of them is named. What lies on a hidden one isn't mapped there, as it is elsewhere.
bool WindowStack::showsSeveralWorkspaces() const
{
    static const QSet<QByteArray> managers{"awesome", "bspwm", "herbstluftwm", "i3", "LG3D", "qtile", "spectrwm", "xmonad"};
    return managers.contains(bytes(property(m_root, m_manager).value(0), m_name, 8));
}

std::optional<bool> WindowStack::isActive(quint32 window) const
{
    const QList<quint32> active = m_connection ? property(m_root, m_active) : QList<quint32>();
    return active.isEmpty() ? std::nullopt : std::optional(active.first() == window);
}

bool WindowStack::activate(quint32 window) const
{
    if (!isActive(window))
        return false;
    constexpr quint32 fromTheUser = 2;
    const quint32 now = platform_plugin::x11Time();     // the last event may be older than a key elsewhere
    if (isElsewhere(window))                                    // not every manager goes there by itself
        ask(m_root, m_workspace, {property(window, m_workspaceOfWindow).value(0), now});
    ask(window, m_active, {fromTheUser, now});
    return true;
}

void WindowStack::ask(quint32 window, quint32 name, std::initializer_list<quint32> values) const
{
    xcb_client_message_event_t wish{.response_type = XCB_CLIENT_MESSAGE, .format = 32, .window = window, .type = name};
    std::ranges::copy(values, wish.data.data32);
    xcb_send_event(m_connection, false, m_root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char *>(&wish));
    xcb_flush(m_connection);
}

bool WindowStack::isViewable(quint32 window) const
{
    const auto attributes = owned(xcb_get_window_attributes_reply(m_connection, xcb_get_window_attributes(m_connection, window), nullptr));
    return attributes && attributes->map_state == XCB_MAP_STATE_VIEWABLE;
}

QRegion WindowStack::areaOf(quint32 window) const
{
    const auto attributes = owned(xcb_get_window_attributes_reply(m_connection, xcb_get_window_attributes(m_connection, window), nullptr));
    const auto size = owned(xcb_get_geometry_reply(m_connection, xcb_get_geometry(m_connection, window), nullptr));
    if (!attributes || !size || attributes->map_state != XCB_MAP_STATE_VIEWABLE || property(window, m_state).contains(m_isHidden))
        return {};
    if (attributes->your_event_mask == 0) {                     // another program's: its moves are told from now on
        constexpr quint32 moves = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
        xcb_change_window_attributes(m_connection, window, XCB_CW_EVENT_MASK, &moves);
    }
    const auto place = owned(xcb_translate_coordinates_reply(
        m_connection, xcb_translate_coordinates(m_connection, window, size->root, 0, 0), nullptr));
    if (!place)
        return {};
    const QRect area(place->dst_x, place->dst_y, size->width, size->height);
    return area + marginsOf(property(window, m_frame)) - marginsOf(property(window, m_shadow));
}

QList<quint32> WindowStack::property(quint32 window, quint32 name) const
{
    const QByteArray found = bytes(window, name, 32);
    const auto *values = reinterpret_cast<const quint32 *>(found.constData());
    return {values, values + found.size() / qsizetype(sizeof(quint32))};
}

QByteArray WindowStack::bytes(quint32 window, quint32 name, int format) const
{
    constexpr quint32 most = 4096;
    const auto cookie = xcb_get_property(m_connection, false, window, name, XCB_GET_PROPERTY_TYPE_ANY, 0, most);
    const auto reply = owned(xcb_get_property_reply(m_connection, cookie, nullptr));
    if (!reply || reply->format != format)
        return {};
    return {static_cast<const char *>(xcb_get_property_value(reply.get())), xcb_get_property_value_length(reply.get())};
}

bool WindowStack::nativeEventFilter(const QByteArray &, void *message, qintptr *)
{
    const auto *event = static_cast<const xcb_generic_event_t *>(message);
    const int type = event->response_type & 0x7F;
    const auto tellsOf = [&](std::initializer_list<quint32> properties) {
        return type == XCB_PROPERTY_NOTIFY
            && std::ranges::count(properties, reinterpret_cast<const xcb_property_notify_event_t *>(event)->atom) > 0;
    };
    if (tellsOf({m_active}))
        onActivation();
    // Who is minimised may keep its place in the order.
    if (type == XCB_CONFIGURE_NOTIFY || tellsOf({m_order, m_active, m_workspace, m_workspaceOfWindow}))
        onChanged();
    return false;
}
