#include "selected_messages.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/session_providers.h"
#include "screens/chat/bubble/conversation_messages.h"
#include "screens/chat/list/conversation_list.h"
#include "screens/chat/list/day_label.h"
#include "utils/time_text.h"

using namespace Qt::StringLiterals;

SelectedMessages::SelectedMessages(SessionProviders &providers, const Texts &texts, ConversationList &list, ConversationMessages &messages)
    : m_providers(providers), m_texts(texts), m_list(list), m_messages(messages)
{
    connect(&messages.selection(), &MessageSelection::changed, this, &SelectedMessages::follow);
    connect(&list, &ConversationList::shown, this, [this] {
        if (isActive())
            follow();
    });
    connect(&providers.chat, &ChatProvider::changed, this, [this] {
        if (isActive() && m_messages.chat()->isRemovedFromGroup)
            end();
    });
}

bool SelectedMessages::isActive() const
{
    return m_messages.selection().isActive();
}

int SelectedMessages::count() const
{
    return int(m_messages.selection().ids().size());
}

// Meanwhile some may have been sent, and so have got another id, or have been deleted.
void SelectedMessages::follow()
{
    ChatProvider &chats = m_providers.chat;
    MessageSelection &selection = m_messages.selection();
    for (const qint64 id : QSet(selection.ids())) {
        const qint64 realId = id < 0 ? chats.temps().realIdForTemp(id).value_or(id) : id;
        const bool isGone = m_messages.isGone(id);
        if (realId != id || isGone) {
            selection.replace(id, isGone ? 0 : realId);     // and comes here again
            return;
        }
    }
    m_all.removeIf([&](const auto &message) { return !selection.ids().contains(message.key()); });
    if (!selection.ids().isEmpty()) {
        for (const MessagePtr &message : m_list.displayed().messages()) {
            if (selection.ids().contains(message->id))
                m_all.insert(message->id, message);
        }
    }
    emit changed();
}

MessageList SelectedMessages::all() const
{
    MessageList all = m_all.values();
    std::sort(all.begin(), all.end(), [](const MessagePtr &a, const MessagePtr &b) {
        return a->createdAt != b->createdAt ? a->createdAt < b->createdAt : std::abs(a->id) < std::abs(b->id);
    });
    return all;
}

void SelectedMessages::end()
{
    m_messages.selection().end();
}

QString SelectedMessages::takeText()
{
    const QString text = messagesAsText(all(), m_texts);
    end();
    return text;
}

void SelectedMessages::forward()
{
    QList<qint64> ids = m_all.keys();
    std::sort(ids.begin(), ids.end());
    emit m_messages.forwardWanted(ids);
}

DeletionChoice SelectedMessages::deletion() const
{
    const ChatPtr chat = m_messages.chat();
    const std::optional<qint64> me = m_providers.chat.session().currentUserId;
    DeletionChoice choice;
    choice.isMine = std::any_of(m_all.begin(), m_all.end(), [me](const MessagePtr &message) { return message->userId == me; });
    choice.isForEveryone = choice.isMine || chat->isPersonal() || (chat->isGroup() && chat->isAdmin());
    choice.loss = lossOfAlbums();
    return choice;
}

QString SelectedMessages::lossOfAlbums() const
{
    AlbumLoss loss;
    const MessageList &displayed = m_list.displayed().messages();
    for (const MessagePtr &message : m_all) {
        const QList<qint64> album = m_messages.siblings(message->id);
        if (m_messages.selection().contains(album))
            continue;
        MessageList parts;
        for (const qint64 id : album)
            parts.append(displayed[m_list.displayed().indexOf(id)]);
        loss.add(message->id, parts);
    }
    return loss.label(m_texts);
}

DeletionChoice SelectedMessages::deletionOfAlbums()
{
    QSet<qint64> ids = m_messages.selection().ids();
    for (const qint64 id : QSet(ids)) {
        const QList<qint64> album = m_messages.siblings(id);
        ids.unite({album.begin(), album.end()});
    }
    m_messages.selection().begin(ids.values());
    DeletionChoice choice = deletion();
    choice.photos = count();
    return choice;
}

void SelectedMessages::remove(bool forEveryone)
{
    QList<qint64> ids;
    for (const MessagePtr &message : all())
        ids.append(message->id);
    end();
    if (!ids.isEmpty())
        m_messages.deletion()->removeMany(ids, forEveryone);
}

static QString fileSign(const Attachment &file)
{
    if (file.type == "image"_L1)
        return u"📷"_s;
    return file.isVideo() ? u"🎬"_s : u"📎 "_s + (file.filename.isEmpty() ? u"file"_s : file.filename);
}

QString messagesAsText(const MessageList &messages, const Texts &texts)
{
    QStringList lines;
    for (const MessagePtr &message : messages) {
        QStringList content;
        if (!message->text.isEmpty())
            content += message->text;
        for (const Attachment &file : message->attachments)
            content += fileSign(file);
        QString line = u'[' + dayLabel(texts, message->createdAt) + u' ' + time_text::hourAndMinute(message->createdAt) + u"] "_s
            + (message->user ? message->user->name : u"???"_s);
        if (!content.isEmpty())
            line += u": "_s + content.join(u' ');
        lines += line;
    }
    return lines.join(u'\n');
}
