/*
 * Presents the signed-in user to QML as read-only properties, with actions to copy or share their
 * link. The getters read from AuthProvider each time, so nothing is cached here, and one `changed`
 * signal has QML read the properties again.
 */
#pragma once

#include "models/user.h"
#include "storage_look.h"

#include <QQmlParserStatus>

class AuthProvider;

// The signed-in user, as they see themselves.
class OwnAccount : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QString username READ username NOTIFY changed)
    Q_PROPERTY(QString avatarUrl READ avatarUrl NOTIFY changed)
    Q_PROPERTY(EmojiStatus emojiStatus READ emojiStatus NOTIFY changed)
    Q_PROPERTY(QString zid READ zid NOTIFY changed)
    Q_PROPERTY(QString zidCaption READ zidCaption NOTIFY changed)       // with its rank
    Q_PROPERTY(QString phone READ phone NOTIFY changed)
    Q_PROPERTY(bool isPhoneHidden READ isPhoneHidden NOTIFY changed)
    Q_PROPERTY(QString birthDate READ birthDate NOTIFY changed)         // "1990-03-05"
    Q_PROPERTY(QString shownBirthDate READ shownBirthDate NOTIFY changed)
    Q_PROPERTY(QString email READ email NOTIFY changed)
    Q_PROPERTY(QString link READ link NOTIFY changed)                   // without a scheme
    Q_PROPERTY(StorageLook storage READ storage NOTIFY changed)

public:
    QString name() const { return user().name; }
    QString username() const { return user().username; }
    QString avatarUrl() const { return user().fullAvatarUrl(); }
    EmojiStatus emojiStatus() const { return user().activeEmojiStatus().value_or(EmojiStatus()); }
    QString zid() const { return user().zid; }
    QString zidCaption() const;
    QString phone() const { return user().phone; }
    bool isPhoneHidden() const { return user().phoneHidden; }
    // An unset date becomes an invalid QDate, whose toString() is empty. The fifth of March 1990
    // gives "1990-03-05" here and "05.03.1990" in shownBirthDate().
    QString birthDate() const { return user().birthDate.value_or(QDate()).toString(Qt::ISODate); }
    QString shownBirthDate() const { return user().birthDate.value_or(QDate()).toString(u"dd.MM.yyyy"); }
    QString email() const { return user().email; }
    QString link() const;
    StorageLook storage() const;

    Q_INVOKABLE void fetchStorage();
    Q_INVOKABLE void copyLink();
    Q_INVOKABLE void shareLink();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();

private:
    const User &user() const;
    // Copying and sharing use this one, as a link needs its scheme to be opened elsewhere; `link`
    // stays short for display.
    QString address() const { return QLatin1String("https://") + link(); }

    // Null until classBegin() has run; the getters dereference it, so none of them may be called
    // earlier.
    AuthProvider *m_auth = nullptr;
};
