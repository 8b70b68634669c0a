/*
 * Plain record of one account in the test service, with fields that say what a new account is like
 * before anything is set.
 */
#pragma once

#include "service/http/request.h"

#include <QDateTime>

namespace standin {

struct User
{
    // World hands out ids from 101 up, so 0 never names a stored user.
    Id id = 0;
    QString name;
    QString zid;
    QString username;
    QString email;
    QString password;
    QString avatar;
    QString phone;
    QString birthDate;
    QDateTime createdAt;
    QJsonObject emojiStatus;
    QList<Id> pinnedChats;              // top first
    bool isPhoneHidden = false;
    bool isSearchable = true;
    bool takesVoice = true;             // voice messages
    bool isOfficial = false;
    bool isSmart = false;
    bool isConfirmed = true;            // the mailed link was opened
    bool isDeleted = false;
};

}
