#pragma once

#include <QAbstractNativeEventFilter>
#include <QRegion>

#include <functional>

struct xcb_connection_t;

// The windows of an X11 desktop, one above the other, as its window manager lists them. On other desktops nothing is
// known of them.
class WindowStack : public QAbstractNativeEventFilter
{
public:
    WindowStack();

    std::function<void()> onChanged = [] {};                    // something has moved, come to the front, or gone
    std::function<void()> onActivation = [] {};                 // another window has the keyboard now, or none

    // Whether nothing of the window can be seen; none = unknown.
    std::optional<bool> hides(quint32 window) const;
    bool isElsewhere(quint32 window) const;                     // on another workspace
    std::optional<bool> isActive(quint32 window) const;         // none = nobody tells
    bool activate(quint32 window) const;                        // as the user wishes; false: nobody takes such wishes

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *) override;

private:
    void ask(quint32 window, quint32 name, std::initializer_list<quint32> values) const;       // the window manager
    QRegion areaOf(quint32 window) const;                       // empty where it isn't on the screen
    bool isViewable(quint32 window) const;
    bool showsSeveralWorkspaces() const;
    QList<quint32> property(quint32 window, quint32 name) const;
    QByteArray bytes(quint32 window, quint32 name, int format) const;      // of a property

    xcb_connection_t *const m_connection;                       // null on other desktops
    quint32 m_root = 0;
    quint32 m_order = 0, m_active = 0, m_workspace = 0, m_workspaceOfWindow = 0;
    quint32 m_state = 0, m_isHidden = 0, m_frame = 0, m_shadow = 0;
    quint32 m_manager = 0, m_name = 0;
};
