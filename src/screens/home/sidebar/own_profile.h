#pragma once

#include "models/custom_emoji.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class AuthProvider;
class Clipboard;

// The signed-in user, as the head of the sidebar shows them.
class OwnProfile : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(bool isKnown READ isKnown NOTIFY changed)
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString handle READ handle NOTIFY changed)                   // under which others find them; "" = none
    Q_PROPERTY(QString avatarUrl READ avatarUrl NOTIFY changed)
    Q_PROPERTY(EmojiStatus emojiStatus READ emojiStatus NOTIFY changed)
    Q_PROPERTY(bool isHiddenFromSearch READ isHiddenFromSearch NOTIFY changed)
    Q_PROPERTY(bool hasNoPhone READ hasNoPhone NOTIFY changed)

public:
    OwnProfile(AuthProvider &auth, Clipboard &clipboard);

    bool isKnown() const;
    QString name() const;
    QString handle() const;
    QString avatarUrl() const;
    EmojiStatus emojiStatus() const;
    bool isHiddenFromSearch() const;
    bool hasNoPhone() const;

    // Copies the public link and answers it; "" without one.
    Q_INVOKABLE QString copyLink();

signals:
    void changed();

private:
    AuthProvider &m_auth;
    Clipboard &m_clipboard;
};
