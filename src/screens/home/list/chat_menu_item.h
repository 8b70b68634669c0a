#pragma once

#include "providers/chat/list/chat_table.h"
#include "texts/interface_text.h"

#include <QtQml/qqmlregistration.h>

// One of the things that can be done with a chat from the list.
struct ChatMenuItem
{
    Q_GADGET
    QML_VALUE_TYPE(chatMenuItem)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString label MEMBER label CONSTANT)
    Q_PROPERTY(QString icon MEMBER icon CONSTANT)
    Q_PROPERTY(bool isOutlined MEMBER isOutlined CONSTANT)
    Q_PROPERTY(bool isDanger MEMBER isDanger CONSTANT)
    Q_PROPERTY(bool isHiding MEMBER isHiding CONSTANT)

public:
    QString name;                           // "pin", "rename", "mute", "hide" or "unhide", "clear", "delete"
    QString label;
    QString icon;
    bool isOutlined = false;                // of the icon only the edge is drawn
    bool isDanger = false;
    bool isHiding = false;

    bool operator==(const ChatMenuItem &) const = default;
};

QList<ChatMenuItem> chatMenu(const Chat &chat, std::optional<qint64> myUserId, bool isPinned, bool isHidden, Language language);
