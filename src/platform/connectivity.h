#pragma once

#include <QObject>

// Tells whether the machine is on a network at all.
class Connectivity : public QObject
{
    Q_OBJECT
public:
    virtual bool isOnline() const = 0;      // true also when the machine can't tell

signals:
    void changed(bool isOnline);
};

// Goes on and off line as told: for tests.
class ScriptedConnectivity : public Connectivity
{
public:
    bool isOnline() const override { return m_isOnline; }
    void setOnline(bool isOnline)
    {
        if (std::exchange(m_isOnline, isOnline) != isOnline)
            emit changed(isOnline);
    }

private:
    bool m_isOnline = true;
};
