#pragma once

#include <QObject>

// The desktop's own lock, or its screen saver: while it is up nobody sees any window. Most desktops tell of it.
class ScreenLock : public QObject
{
    Q_OBJECT
public:
    ScreenLock();

    bool isUp() const { return m_isUp; }

public slots:
    void setUp(bool isUp);

signals:
    void changed();

private:
    bool m_isUp = false;
};
