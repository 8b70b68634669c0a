#pragma once

#include <QJsonObject>

namespace standin {

// What the service has sent to a mailbox or a telephone.
struct Letter
{
    QString to;
    QString subject;
    QString code;
    QString link;                       // below the service's root
};

// One push: who it is for, and a map of texts.
struct Push
{
    qint64 recipient = 0;
    QJsonObject data;
    QJsonObject notification = {};      // "title", "body"; may be empty
};

}
