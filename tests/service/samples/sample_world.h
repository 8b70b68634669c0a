#pragma once

#include "service/service.h"

namespace standin {

struct SignIn
{
    QString name;
    QString email;
    QString password;
};

// People, chats, groups, channels, stories and several hundred messages to look at. Answers who can sign in.
QList<SignIn> addSampleWorld(Service &service);

// The file of that name beside this one: "video.mp4", "round.mp4" and their still pictures with ".jpg".
QByteArray sampleFile(const QString &name);

}
