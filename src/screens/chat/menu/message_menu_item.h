#pragma once

#include "screens/chat/bubble/message_surroundings.h"
#include "texts/interface_text.h"

#include <QtQml/qqmlregistration.h>

// One of the things that can be done with a message, as its menu names it.
struct MessageMenuItem
{
    Q_GADGET
    QML_VALUE_TYPE(messageMenuItem)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString label MEMBER label CONSTANT)
    Q_PROPERTY(QString icon MEMBER icon CONSTANT)
    Q_PROPERTY(bool isDanger MEMBER isDanger CONSTANT)
    Q_PROPERTY(bool runsAtOnce MEMBER runsAtOnce CONSTANT)

public:
    // In the order of the menu
    enum Action { ShowReaders, SendAgain, Answer, Pin, Unpin, StopSharing, Edit, Copy, CopyMedia, Forward, Share, Save, Open, Report, Delete, Select };

    Action action = Copy;
    QString name;                           // for tests: "answer"
    QString label;                          // none for the readers: theirs has to be fetched
    QString icon;
    bool isDanger = false;
    bool runsAtOnce = false;                // else when the menu has gone
};

// Those that the program can do so far.
const QSet<MessageMenuItem::Action> &supportedActions();

QList<MessageMenuItem> messageMenu(const Message &message, const MessageSurroundings &around, bool isPinned, Language language,
                                   const QSet<MessageMenuItem::Action> &supported = supportedActions(),
                                   bool hasTranscript = false, bool canStopSharing = false);
