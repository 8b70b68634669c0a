#pragma once

#include "media_room.h"
#include "utils/deferred.h"

#include <QPointer>
#include <QVideoSink>

class ScriptedRooms;

class ScriptedRoom : public MediaRoom
{
public:
    explicit ScriptedRoom(ScriptedRooms &script);
    ~ScriptedRoom() override;

    QCoro::Task<> join(QString address, QString token) override;
    void setMicrophoneOn(bool isOn) override { isMicrophoneOn = isOn; }
    void setCameraOn(bool isOn) override { isCameraOn = isOn; }
    void setSpeakerphoneOn(bool isOn) override { isOnSpeaker = isOn; }
    void sendPicture(const QVideoFrame &) override { ++picturesSent; }
    void showIn(QVideoSink *view, QSize size) override;

    // What the test plays. Only the first answer to a join counts.
    void admit();
    void refuse();
    void setOther(std::optional<Participant> other);        // none: gone
    void setConnection(Connection connection);
    using MediaRoom::set;

    QString address;
    QString token;
    bool isMicrophoneOn = false;
    bool isCameraOn = false;
    bool isOnSpeaker = false;
    int picturesSent = 0;
    QPointer<QVideoSink> view;
    QSize viewSize;

private:
    void answerJoin(bool isAdmitted);

    ScriptedRooms &m_script;
    Deferred<bool> m_admitted;
};
