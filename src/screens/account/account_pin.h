#pragma once

#include "pin_entry.h"

// The PIN of another account of this machine, before something is done in its name.
class AccountPin : public PinEntry
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int slot MEMBER m_slot NOTIFY changed)

signals:
    void done();

protected:
    void start() override {}
    bool isHeldBack() override;
    QCoro::Task<> complete(QString pin) override;

private:
    int m_slot = 0;
};
