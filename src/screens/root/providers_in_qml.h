#pragma once

#include "providers/chat/chat_settings_provider.h"
#include "widgets/engine/engine_object.h"

// The providers that screens read, as singletons of QML by their own names. The program hands them to the engine.

struct ChatSettingsProviderInQml
{
    Q_GADGET
    QML_FOREIGN(ChatSettingsProvider)
    QML_NAMED_ELEMENT(ChatSettingsProvider)
    QML_SINGLETON

public:
    static ChatSettingsProvider *create(QQmlEngine *engine, QJSEngine *) { return engineObject<ChatSettingsProvider>(engine); }
};
