#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class SecurityProvider;

// Four digits from the keyboard, checked as soon as the last one is there.
class PinEntry : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    QML_UNCREATABLE("one for the program or for a chat")
    Q_PROPERTY(int enteredDigits READ enteredDigits NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)

public:
    static constexpr int length = 4;

    int enteredDigits() const { return int(m_digits.size()); }
    QString error() const { return m_error; }

    // A key went down. Answers whether it was one of these.
    Q_INVOKABLE bool press(int key, const QString &text, bool isRepeated);

    Q_INVOKABLE bool isBusy() const { return m_isBusy; }        // with the four that have been entered

    void classBegin() override {}
    void componentComplete() override;

signals:
    void changed();
    void refused();                         // to be felt as well as read

protected:
    virtual void start() = 0;               // the pad is shown
    virtual bool isHeldBack() = 0;          // no digit is taken now
    virtual bool keepsErrorOnErasing() const { return false; }
    virtual QCoro::Task<> complete(QString pin) = 0;

    void restart(const QString &error = {});        // from the first digit
    void setError(const QString &error);

    SecurityProvider &security() const { return *m_security; }
    Turns m_life;

private:
    QCoro::Task<> finish();

    SecurityProvider *m_security = nullptr;
    QString m_digits;
    QString m_error;
    bool m_isBusy = false;
};
