/*
 * Runs the page of a group: its look and storage, the editing, the picture, and leaving or
 * deleting. Whatever changes comes together in refresh(), which works out m_look and m_storage
 * anew and announces them only if they differ. The page ends once, through end(), when the group
 * is lost, locked or parted from. Coroutines that touch this object after a wait ask a turn of
 * m_life first.
 */
#include "group_info.h"

#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/session_providers.h"
#include "screens/chat/conversation/open_screens.h"
#include "screens/groups/group_notices.h"
#include "screens/groups/group_picture.h"
#include "services/transport/api_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

#include <QQmlEngine>

using namespace std::chrono_literals;

void GroupInfo::componentComplete()
{
    GroupFollower::componentComplete();
    inBackground(reread());
    // Without storage in the look, neither the figures are loaded nor deletions followed.
    if (!m_look.hasStorage)
        return;
    inBackground(loadStorage());
    const auto followDeletion = [this](qint64 chat) {
        // The figures are loaded half a second later, not at the deletion itself.
        if (chat == chatId())                               // to make room, perhaps, and seldom alone
            m_deletions.start(500ms, [this] { inBackground(loadStorage()); });
    };
    connect(&providers().chat, &ChatProvider::messageDeleted, this, followDeletion);
    connect(&providers().chat, &ChatProvider::chatCleared, this, followDeletion);
}

void GroupInfo::refresh()
{
    const ChatPtr before = std::exchange(m_listed, listed());
    // Only a group that was listed before and now isn't counts as lost; one not listed on the
    // first call doesn't end the page. Below this line m_listed is there whenever `before` is.
    if (m_hasEnded || (before && !m_listed) || providers().security.isChatLocked(chatId()))
        return end();
    // The service tells those whom it silences no more than that: their own row has to be asked for.
    if (before && before->isMutedInGroup != m_listed->isMutedInGroup)
        inBackground(reread());
    else if (before && before->members.size() != m_listed->members.size())
        providers().chat.presence().fetchGroupMemberStatuses(m_listed);

    const ChatPtr chat = group();
    const GroupLook look = GroupLook::of(*chat, providers().chat.presence().getGroupOnlineCount(chatId()));
    const GroupStorage storage = GroupStorage::of(*chat, m_figures);
    // Many refreshes alter nothing that is shown, and those stop here without a signal.
    if (look == m_look && storage == m_storage)
        return;
    m_look = look;
    m_storage = storage;
    emit changed();
    // Somebody who is no longer an administrator is taken out of editing.
    if (!look.isAdmin)
        setEditing(false);
}

void GroupInfo::end()
{
    // The flag is set before the signal goes out, so a refresh that the signal sets off can't send
    // it again.
    if (!std::exchange(m_hasEnded, true))
        emit ended();
}

QCoro::Task<> GroupInfo::loadStorage()
{
    const Turn life = m_life.current();
    try {
        const QJsonObject answer = co_await providers().api.getChatStorageBytes(chatId());
        if (!life.isCurrent())
            co_return;
        // An answer that can't be read leaves the earlier figures as they are.
        if (const auto figures = StorageFigures::fromJson(answer))
            m_figures = figures;
        refresh();
    } catch (const std::exception &error) {
        // Nobody is told of a failure; the page goes on with the figures it has.
        qInfo("The group's storage isn't known: %s", error.what());
    }
}

bool GroupInfo::hasPin() const
{
    return providers().security.isChatPinEnabled(chatId());
}

bool GroupInfo::isLeftForChat() const
{
    // Where no chat is open, the group's own id stands in and the answer is no.
    return engineObject<OpenScreens>(qmlEngine(this))->newestChat().value_or(chatId()) != chatId();
}

void GroupInfo::toggleMute()
{
    inBackground(providers().chat.list().toggleMute(chatId()));
}

// Editing

void GroupInfo::startEditing(bool ofDescription)
{
    if (!m_look.isAdmin)
        return;
    setEditing(true);
    // Sent on each call, while editingChanged comes only at a real change.
    emit editingWanted(ofDescription);
}

void GroupInfo::setEditing(bool isEditing)
{
    // Kept only as editing begins. Were they taken again while it goes on, saveChanges() would
    // compare the user's text with names that they never started from.
    if (isEditing && !m_isEditing) {
        m_editedName = m_look.name;
        m_editedDescription = m_look.description;
    }
    if (std::exchange(m_isEditing, isEditing) != isEditing)
        emit editingChanged();
}

void GroupInfo::setSaving(bool isSaving)
{
    m_isSaving = isSaving;
    emit savingChanged();
}

void GroupInfo::save(const QString &name, const QString &description)
{
    // A second press during the saving is ignored.
    if (!m_isSaving)
        inBackground(saveChanges(name.trimmed(), description.trimmed()));
}

QCoro::Task<> GroupInfo::saveChanges(QString name, QString description)
{
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    GroupActions::GroupChange change;           // another administrator may have changed the rest since
    // Say editing began with "Team", the user alters only the description, and somebody else
    // renames the group "Crew" meanwhile. The name still equals "Team", so it isn't sent and
    // "Crew" stays.
    if (name != m_editedName.trimmed())
        change.name = name;
    if (description != m_editedDescription.trimmed())
        change.description = description;
    // With nothing altered, editing closes without a request.
    if (!change.name && !change.description) {
        setEditing(false);
        co_return;
    }
    setSaving(true);
    const GroupActions::Outcome outcome = co_await actions().updateGroupChat(chatId(), change);
    const bool isSaved = outcome == GroupActions::Outcome::Done;
    // A refusal gets a text of its own here; the other outcomes are worded by the notices.
    if (outcome == GroupActions::Outcome::Refused)
        notices.complain(fixedText<"groupNotSaved">());
    else
        notices.tell(outcome);
    if (!life.isCurrent())
        co_return;
    setSaving(false);
    // After a failure editing stays open, with m_editedName and m_editedDescription as they were,
    // so that the user can try again.
    if (!isSaved)
        co_return;
    refresh();                              // the old name doesn't come back for a frame
    setEditing(false);
    co_await reread();
}

void GroupInfo::toggleVisibility()
{
    inBackground(changeType(!m_look.isPublic));
}

// Takes no turn, since after the wait it uses only its own notices.
QCoro::Task<> GroupInfo::changeType(bool isPublic)
{
    const GroupNotices notices(*this);
    const GroupActions::GroupChange change{.isPublic = isPublic};
    const GroupActions::Outcome outcome = co_await actions().updateGroupChat(chatId(), change);
    notices.tell(outcome);
}

// The picture

void GroupInfo::clickPicture()
{
    switch (m_look.pictureClick(m_isEditing)) {
    case GroupLook::PicturePress::Enlarge: return emit enlargingWanted();
    case GroupLook::PicturePress::Replace: return replacePicture();
    case GroupLook::PicturePress::Nothing: return;
    }
}

void GroupInfo::replacePicture()
{
    // QML can call this without clickPicture(), so the right is checked here as well.
    if (m_look.isAdmin)
        inBackground(pickAvatar());
}

QCoro::Task<> GroupInfo::pickAvatar()
{
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    const QString path = co_await group_picture::choose(qmlEngine(this), life);
    if (path.isNull())
        co_return;
    const QString address = co_await actions().uploadGroupAvatar(chatId(), path);
    // The failure is told even if the page has gone; the group is read again only while the turn
    // lasts.
    if (address.isNull())
        notices.pictureFailed();
    if (life.isCurrent())
        co_await reread();
}

// Parting

void GroupInfo::leave()
{
    inBackground(part(actions().leaveGroup(chatId())));
}

void GroupInfo::deleteGroup()
{
    inBackground(part(actions().deleteGroupChat(chatId())));
}

// Leaving and deleting differ only in the request, which the caller has already made.
QCoro::Task<> GroupInfo::part(QCoro::Task<GroupActions::Outcome> request)
{
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    const GroupActions::Outcome outcome = co_await request;
    notices.tell(outcome);
    // Any other outcome is told and the page stays. If refresh() has noticed the loss first, end()
    // does nothing more.
    if (outcome == GroupActions::Outcome::Done && life.isCurrent())
        end();
}
