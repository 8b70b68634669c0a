#pragma once

#include "utils/clock.h"

#include <QtQml/qqmlregistration.h>

// What the program says of itself, and the hidden way to the diagnostic tools.
class AboutProgram : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString version READ version CONSTANT)
    Q_PROPERTY(QString supportEmail READ supportEmail CONSTANT)
    Q_PROPERTY(QString rightsNotice READ rightsNotice CONSTANT)

public:
    static QString version();
    static QString supportEmail();
    static QString rightsNotice();

    Q_INVOKABLE void tapVersion();

signals:
    void toolsWanted();                     // by six quick taps

private:
    int m_taps = 0;
    milliseconds m_lastTap{0};
};
