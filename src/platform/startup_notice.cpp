#include "startup_notice.h"

#include <QGuiApplication>

#include <xcb/xcb.h>

#include <cstring>

namespace {

constexpr const char *token = "XDG_ACTIVATION_TOKEN";       // Qt looks for it there

void endNotice(xcb_connection_t *connection, QByteArray id)
{
    const auto atom = [connection](const char *name) {
        const auto cookie = xcb_intern_atom(connection, false, quint16(std::strlen(name)), name);
        const std::unique_ptr<xcb_intern_atom_reply_t, void (*)(void *)> reply(xcb_intern_atom_reply(connection, cookie, nullptr), std::free);
        return reply ? reply->atom : quint32(XCB_ATOM_NONE);
    };
    const quint32 root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    const QByteArray text = "remove: ID=\"" + id.replace('\\', "\\\\").replace('"', "\\\"") + "\"" + '\0';
    constexpr qsizetype length = 20;                            // of a part
    xcb_client_message_event_t part{.response_type = XCB_CLIENT_MESSAGE, .format = 8, .window = xcb_generate_id(connection),
                                    .type = atom("_NET_STARTUP_INFO_BEGIN")};
    for (qsizetype sent = 0; sent < text.size(); sent += length) {
        std::ranges::copy(text.mid(sent, length).leftJustified(length, '\0'), part.data.data8);
        xcb_send_event(connection, false, root, XCB_EVENT_MASK_PROPERTY_CHANGE, reinterpret_cast<const char *>(&part));
        part.type = atom("_NET_STARTUP_INFO");
    }
    xcb_flush(connection);
}

} // namespace

QByteArray startupId()
{
    return qgetenv(qEnvironmentVariableIsEmpty(token) ? "DESKTOP_STARTUP_ID" : token);     // Debian 12's GNOME has only the first
}

void useStartupId(const QByteArray &id)
{
    if (QGuiApplication::platformName() == "xcb")
        endNotice(qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->connection(), id);
    else
        qputenv(token, id);
}
