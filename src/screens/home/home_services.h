#pragma once

#include "widgets/engine/engine_object.h"

class AuthProvider;
class ChatEngine;
class ChatSettingsProvider;
class Clipboard;
class Preferences;
class SecurityProvider;

// What the signed-in screens read and act through; the program hands it to its QML engine.
class HomeServices : public QObject
{
    Q_OBJECT

public:
    HomeServices(ChatEngine &engine, AuthProvider &auth, SecurityProvider &security, ChatSettingsProvider &settings,
                 Preferences &preferences, Clipboard &clipboard)
        : engine(engine), auth(auth), security(security), settings(settings), preferences(preferences),
          clipboard(clipboard)
    {
    }

    ChatEngine &engine;
    AuthProvider &auth;
    SecurityProvider &security;
    ChatSettingsProvider &settings;
    Preferences &preferences;
    Clipboard &clipboard;
};
