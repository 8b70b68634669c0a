/*
 * Holds a finished shot and its caption for QML until send() is called. sendNow() then marks it as
 * sending, waits for a cropped file where the shot has one, and emits sent() with the result.
 */
#pragma once

#include "camera_result.h"
#include "utils/turns.h"

#include <QObject>

// A photo or video that was just made, before it is sent.
class ShotPreview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(CameraShot shot MEMBER m_shot WRITE setShot NOTIFY changed)
    Q_PROPERTY(QString caption MEMBER m_caption NOTIFY changed)
    Q_PROPERTY(bool isSending MEMBER m_isSending NOTIFY changed)

public:
    using QObject::QObject;

    void setShot(const CameraShot &shot);
    Q_INVOKABLE void send() { sendNow(); }

signals:
    void changed();
    void sent(const CameraResult &result);

private:
    QCoro::Task<> sendNow();

    CameraShot m_shot;
    QString m_caption;
    bool m_isSending = false;
    Turns m_life;
};
