#pragma once

#include "pin_entry.h"

// The PIN that opens one locked chat.
class ChatPin : public PinEntry
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 chatId MEMBER m_chatId NOTIFY changed)

protected:
    void start() override;
    bool isHeldBack() override;
    QCoro::Task<> complete(QString pin) override;

private:
    qint64 m_chatId = 0;
};
