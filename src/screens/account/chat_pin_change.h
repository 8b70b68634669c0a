#pragma once

#include "pin_entry.h"

// Gives a chat a PIN, which is typed twice, or takes it away once it has been typed.
class ChatPinChange : public PinEntry
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 chatId MEMBER m_chatId NOTIFY changed)
    Q_PROPERTY(bool hasPin READ hasPin NOTIFY changed)              // when it began: then the PIN is removed
    Q_PROPERTY(bool isForGroup MEMBER m_isForGroup NOTIFY changed)
    Q_PROPERTY(QString title READ title NOTIFY changed)
    Q_PROPERTY(QString subtitle READ subtitle NOTIFY changed)
    Q_PROPERTY(bool asksForBiometrics READ asksForBiometrics NOTIFY changed)        // the PIN is set

public:
    bool hasPin() const { return m_hasPin; }
    QString title() const;
    QString subtitle() const;
    bool asksForBiometrics() const { return m_asksForBiometrics; }

    Q_INVOKABLE void saveBiometrics(bool isEnabled);
    Q_INVOKABLE void abandon() { m_life.next(); }       // a PIN that is still being checked stays

signals:
    void done();

protected:
    void start() override;
    bool isHeldBack() override { return m_isOver; }
    bool keepsErrorOnErasing() const override { return true; }
    QCoro::Task<> complete(QString pin) override;

private:
    bool isConfirming() const { return !m_firstEntry.isEmpty(); }
    QCoro::Task<> set(QString pin);
    QCoro::Task<> remove(QString pin);
    void refuse(const QString &reason);

    qint64 m_chatId = 0;
    bool m_hasPin = false;
    bool m_isForGroup = false;
    bool m_asksForBiometrics = false;
    bool m_isOver = false;
    QString m_firstEntry;
};
