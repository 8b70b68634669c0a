/*
 * Declares a QML object that collects its report by itself once its properties are set. The engine
 * calls classBegin(), which finds the providers, and then componentComplete(), which starts the
 * first reading. Rows and loading state share the signal changed().
 */
#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlParserStatus>
#include <QVariantList>
#include <QtQml/qqmlregistration.h>

class SessionProviders;

// Everything that decides whether pushes reach this installation, as labels with values.
class PushReport : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QVariantList rows READ rows NOTIFY changed)          // { label, value }
    Q_PROPERTY(bool isLoading MEMBER m_isLoading NOTIFY changed)
    Q_PROPERTY(bool canCrash READ canCrash CONSTANT)

public:
    QVariantList rows() const;
    bool canCrash() const;                                          // somebody would hear of it
    Q_INVOKABLE void collect();
    Q_INVOKABLE void resend();                                      // the token, and collects again
    Q_INVOKABLE void crash();
    Q_INVOKABLE QString text() const;

    void classBegin() override;
    void componentComplete() override { collect(); }

signals:
    void changed();

private:
    using Rows = QList<std::pair<QString, QString>>;
    QCoro::Task<> read();
    QCoro::Task<> sendAgain();
    QCoro::Task<QString> permission();
    QCoro::Task<QString> token();
    void addRegistration(Rows &rows) const;
    void addMode(Rows &rows) const;
    QCoro::Task<Rows> machine();
    void setLoading(bool isLoading);

    // Null until classBegin(); not owned here.
    SessionProviders *m_providers = nullptr;
    Rows m_rows;
    // True from the start, so that QML shows loading before the first reading begins.
    bool m_isLoading = true;
    // Moved on by each reading, so only the newest publishes its rows.
    Turns m_readings;
    // Tells a coroutine after a wait whether this object is still there.
    Turns m_life;
};
