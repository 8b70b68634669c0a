#pragma once

#include "engine_object.h"
#include "platform/clipboard.h"

// The desktop's clipboard, for what is copied by a button.
struct ClipboardInQml
{
    Q_GADGET
    QML_FOREIGN(Clipboard)
    QML_NAMED_ELEMENT(Clipboard)
    QML_SINGLETON

public:
    static Clipboard *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Clipboard>(engine); }
};
