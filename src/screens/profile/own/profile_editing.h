/*
 * Offers QML one call for each kind of change to the profile, which returns while the request goes
 * on in a coroutine. Results come back as signals, messages or changes to the user, and `isBusy`
 * follows the provider.
 */
#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QDate>
#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class ProfileProvider;

// What the user changes about themselves. An answer changes only what it was asked for.
class ProfileEditing : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(bool isBusy READ isBusy NOTIFY changed)

public:
    bool isBusy() const;

    Q_INVOKABLE void saveName(const QString &text);
    Q_INVOKABLE void pickAvatar();
    Q_INVOKABLE void deleteAvatar();
    Q_INVOKABLE void saveBirthDate(const QString &date);    // "1990-03-05"
    Q_INVOKABLE void requestEmailChange(const QString &email, const QString &password);
    Q_INVOKABLE void confirmEmailChange(const QString &code);
    Q_INVOKABLE void deleteAccount();

    void classBegin() override;
    void componentComplete() override {}

signals:
    void changed();
    void nameSaved(const QString &name);                    // as it was sent
    void emailCodeSent();

private:
    // These three are members because they come back to this object after an await, to emit a
    // signal or to clear `m_isChoosing`.
    QCoro::Task<> rename(QString name);
    QCoro::Task<> changeAvatar();
    QCoro::Task<> askForEmailCode(QString email, QString password);

    // Set in classBegin(); isBusy() and the requests dereference it, so they have to come later.
    ProfileProvider *m_profile = nullptr;
    bool m_isChoosing = false;              // a picture
    Turns m_life;
};
