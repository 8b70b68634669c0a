/*
 * Makes a group from a name and perhaps a picture. choosePicture() and pastePicture() both end in
 * takePicture(), which keeps just the path, for the upload has to wait until createGroup() has an
 * id for the group. The requests run as coroutines in the background, so createGroup() takes a
 * turn of m_life first and asks it before it touches this object again.
 */
#include "new_group.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/people/group_actions.h"
#include "providers/session_providers.h"
#include "screens/groups/group_notices.h"
#include "screens/groups/group_picture.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

void NewGroup::choosePicture()
{
    inBackground(takePicture(group_picture::choose(qmlEngine(this), m_life.current())));
}

void NewGroup::pastePicture()
{
    inBackground(takePicture(group_picture::paste(qmlEngine(this), m_life.current())));
}

QCoro::Task<> NewGroup::takePicture(QCoro::Task<QString> choice)
{
    const QString path = co_await choice;
    // A null path means that no picture came of it; the one chosen before stays.
    if (path.isNull())
        co_return;
    m_picturePath = path;
    emit changed();
}

void NewGroup::create(const QString &name)
{
    // A name of blanks alone makes no group. m_isCreating is cleared only after a failure, so once
    // a group has been made this object makes no second one.
    if (!name.trimmed().isEmpty() && !m_isCreating)
        inBackground(createGroup(name.trimmed()));
}

// It belongs to no object and takes its arguments by value, since it goes on after createGroup()
// has returned.
static QCoro::Task<> sendPicture(GroupNotices notices, qint64 groupId, QString path)
{
    const QString address = co_await notices.providers().chat.groups().uploadGroupAvatar(groupId, path);
    if (address.isNull())
        notices.pictureFailed();
}

QCoro::Task<> NewGroup::createGroup(QString name)
{
    ChatProvider &chats = engineObject<SessionProviders>(qmlEngine(this))->chat;
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    QList<qint64> members;
    if (const auto me = chats.session().currentUserId)
        members.append(*me);

    setCreating(true);
    Chat group;
    try {
        // Each try hands over the same m_lost, so a later try finds what an earlier one left
        // there.
        group = co_await chats.groups().createGroupChat(name, members, m_lost);
    } catch (const std::exception &error) {
        qWarning("Create group error: %s", error.what());
        notices.failed(error);
        if (life.isCurrent())
            setCreating(false);
        co_return;
    }
    if (!life.isCurrent() || !notices.counts())
        co_return;
    if (!m_picturePath.isEmpty())
        inBackground(sendPicture(notices, group.id, m_picturePath));    // the group needn't wait for it
    emit created();
    emit chats.openChatRequested(group, 0);
}

void NewGroup::setCreating(bool isCreating)
{
    m_isCreating = isCreating;
    emit changed();
}
