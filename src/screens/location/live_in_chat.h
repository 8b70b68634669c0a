#pragma once

#include "utils/timer.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class LiveLocationProvider;

// Whether somebody shares a running location in a chat.
class LiveInChat : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 chatId MEMBER m_chatId WRITE setChatId NOTIFY changed)
    Q_PROPERTY(bool isAny READ isAny NOTIFY changed)

public:
    void setChatId(qint64 chatId);
    bool isAny() const { return m_isAny; }
    Q_INVOKABLE void openMap();                             // at the one that moved last

signals:
    void changed();

private:
    void refresh();

    LiveLocationProvider *m_live = nullptr;
    qint64 m_chatId = 0;
    bool m_isAny = false;
    Timer m_nextEnd;
};
