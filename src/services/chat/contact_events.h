#pragma once

#include "user_patch.h"

#include <QObject>

// Tells the rest of the program what the conversation state hears about people.
class ContactEvents : public QObject
{
    Q_OBJECT
public:
    using QObject::QObject;

signals:
    void accepted(qint64 userId);           // a contact request was
    void removed(qint64 userId);            // no longer a contact
    void userPatched(const UserPatch &patch);
};
