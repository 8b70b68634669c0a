#pragma once

#include <QObject>

// What the machine knows of its way to others.
class Connectivity : public QObject
{
    Q_OBJECT
public:
    virtual bool isOnline() = 0;            // on a network at all; true also when the machine can't tell

signals:
    void changed(bool isOnline);
    // The machine has slept, or is on another network: connections of before may be dead without a word.
    void interrupted();
};

// Goes on and off line as told: for tests.
class ScriptedConnectivity : public Connectivity
{
public:
    bool isOnline() override { return m_isOnline; }
    void setOnline(bool isOnline)
    {
        if (std::exchange(m_isOnline, isOnline) == isOnline)
            return;
        emit changed(isOnline);
        if (isOnline)
            emit interrupted();
    }

private:
    bool m_isOnline = true;
};
