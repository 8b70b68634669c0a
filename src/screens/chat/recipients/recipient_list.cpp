/*
 * Serves recipients to a view as rows, with the choice kept apart from them. show() takes new rows
 * and resets the model when they differ, while choose() leaves the rows alone and reports only the
 * chosen role, so the view needn't build them again.
 */
#include "recipient_list.h"

void RecipientList::show(const QList<Recipient> &recipients, const QList<qint64> &chosen)
{
    m_chosen = chosen;
    if (recipients == m_recipients)
        return;
    beginResetModel();
    m_recipients = recipients;
    endResetModel();
}

void RecipientList::choose(const QList<qint64> &chosen)
{
    m_chosen = chosen;
    // Without rows there is no first or last index to report.
    if (!m_recipients.isEmpty())
        emit dataChanged(index(0), index(rowCount() - 1), {IsChosenRole});
}

QVariant RecipientList::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const Recipient &recipient = m_recipients.at(index.row());
    switch (role) {
    case ChatIdRole: return recipient.chatId;
    case NameRole: return recipient.name;
    case SubtitleRole: return recipient.subtitle;
    case AvatarUrlRole: return recipient.avatarUrl;
    case IsSelfRole: return recipient.isSelf;
    case IsGroupRole: return recipient.isGroup;
    // Looked up by chat id at each request, so the rows hold no copy of the choice that could grow
    // old.
    case IsChosenRole: return m_chosen.contains(recipient.chatId);
    default: return {};
    }
}

QHash<int, QByteArray> RecipientList::roleNames() const
{
    return {{ChatIdRole, "chatId"}, {NameRole, "name"}, {SubtitleRole, "subtitle"}, {AvatarUrlRole, "avatarUrl"},
            {IsSelfRole, "isSelf"}, {IsGroupRole, "isGroup"}, {IsChosenRole, "isChosen"}};
}
