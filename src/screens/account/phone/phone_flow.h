#pragma once

#include "utils/turns.h"
#include "widgets/engine/engine_object.h"

#include <QCoroTask>

class Navigator;
class AppToast;
class SessionProviders;
class Texts;

// Leads from dialog to dialog until another phone number belongs to the account.
class PhoneFlow : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    PhoneFlow(QQmlEngine &engine, SessionProviders &providers);
    static PhoneFlow *create(QQmlEngine *engine, QJSEngine *) { return engineObject<PhoneFlow>(engine); }

    Q_INVOKABLE static QString masked(const QString &text);             // while it is typed
    Q_INVOKABLE static QString shown(const QString &phone);
    Q_INVOKABLE static QString numberIn(const QString &text);           // "+79123456789"; "" unless it is whole

    // Where there is a number already, it is proved before a new one is. Nothing opens any more once `page` is gone.
    Q_INVOKABLE void startChange(const QString &phone, QObject *page);
    Q_INVOKABLE void confirmCurrent(const QString &code);
    Q_INVOKABLE void askForNew(const QString &phone);
    Q_INVOKABLE void confirmNew(const QString &phone, const QString &code);

private:
    void leave() { m_steps.next(); }
    QCoro::Task<> requestChange(QString phone);
    QCoro::Task<> proveCurrent(QString code);
    QCoro::Task<> requestNew(QString phone);
    QCoro::Task<> proveNew(QString phone, QString code);
    void showError();

    QQmlEngine &m_engine;
    SessionProviders &m_providers;
    Turns m_steps;
};
