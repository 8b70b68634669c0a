#include "message_deletion.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/album.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/session_providers.h"
#include "screens/chat/list/conversation_list.h"
#include "screens/chat/recipients/forwarding.h"
#include "theme/motion.h"
#include "utils/background.h"
#include "utils/waiting.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;

namespace {
constexpr int mostBurning = 8;

// As the rows do it; the last frame may be late.
milliseconds foldingTime(bool isSlow)
{
    return milliseconds(Motion::ms(isSlow ? 750 : 300) + 30);
}

milliseconds untilFolding(milliseconds burning)
{
    return milliseconds(std::llround(0.65 * double(burning.count())));
}
}

MessageDeletion::MessageDeletion(SessionProviders &providers, AppToast &toast, const Texts &texts, ConversationList &list, qint64 chatId)
    : m_providers(providers), m_toast(toast), m_texts(texts), m_list(list), m_chatId(chatId),
      m_session(providers.chat.session().generation.current())
{
    connect(&providers.chat, &ChatProvider::deleteFailed, this, &MessageDeletion::onRefused);
    providers.chat.actions().beforeLeaving(this, [this] { finish(); });
}

MessageDeletion::~MessageDeletion() = default;

// A message that was sent meanwhile has got another id.
MessageDeletion::Leaving MessageDeletion::leaving(qint64 messageId) const
{
    if (m_leaving.isEmpty())
        return {};
    const auto found = m_leaving.find(messageId);
    return found != m_leaving.end() ? *found : m_leaving.value(m_providers.chat.temps().tempIdForReal(messageId).value_or(0));
}

// One message

void MessageDeletion::removeOne(const QList<qint64> &ids, bool forEveryone)
{
    m_decided.insert(++m_lastNumber, {ids, forEveryone});
    inBackground(burnOne(m_lastNumber));
}

QCoro::Task<> MessageDeletion::burnOne(int number)
{
    const Turn life = m_life.current();
    const QList<qint64> ids = m_decided.value(number).ids;
    const milliseconds burning = burn(ids);
    co_await sleepFor(untilFolding(burning));
    if (!life.isCurrent())
        co_return;
    const bool isSlow = burning > 0ms;
    fold(ids, isSlow);
    co_await sleepFor(foldingTime(isSlow));
    if (!life.isCurrent())
        co_return;
    carryOut(m_decided.take(number));
    hide();
}

// Many

void MessageDeletion::removeMany(const QList<qint64> &ids, bool forEveryone)
{
    m_decided.insert(++m_lastNumber, {ids, forEveryone});
    inBackground(burnMany(m_lastNumber));
}

QCoro::Task<> MessageDeletion::burnMany(int number)
{
    const Turn life = m_life.current();
    co_await sleepFor(270ms);                               // the marks go first
    if (!life.isCurrent())
        co_return;
    const QList<qint64> whole = wholeOnes(m_decided.value(number).ids);
    const milliseconds burning = burn(whole);
    co_await sleepFor(untilFolding(burning));
    if (!life.isCurrent())
        co_return;
    if (!whole.isEmpty()) {
        fold(whole, true);
        co_await sleepFor(foldingTime(true));
        if (!life.isCurrent())
            co_return;
    }
    commit();
    offerUndo(m_decided.take(number));
}

void MessageDeletion::offerUndo(const Decision &decision)
{
    constexpr auto time = 3s;
    m_undoable = decision;
    hide();
    m_committing.start(time, [this] { commit(); });

    const qsizetype count = decision.ids.size();
    const QString what = count == 1 ? fixedText<"messageDeleted">() : fixedText<"messagesDeleted">().arg(messagesRu(count));
    const auto onAction = [this, life = m_life.current()] {
        if (life.isCurrent())
            undo();
    };
    m_toast.show(what + u' ' + (decision.isForEveryone ? fixedText<"fromEveryone">() : fixedText<"fromMe">()),
                 {.action = m_texts.get<"undo">(), .onAction = onAction, .duration = time});
    m_undoToast = m_toast.toasts()->lastKey();
}

void MessageDeletion::undo()
{
    m_committing.stop();
    if (m_toast.toasts()->lastKey() == m_undoToast)
        m_toast.dismiss();
    if (!m_undoable)
        return;
    const Decision decision = *std::exchange(m_undoable, {});
    showAgain({decision.ids.begin(), decision.ids.end()});
}

void MessageDeletion::commit()
{
    m_committing.stop();
    if (m_undoable)
        carryOut(*std::exchange(m_undoable, {}));
}

// The user has seen it go, so leaving the chat or the account takes nothing back.
void MessageDeletion::finish()
{
    m_life.next();
    if (m_undoable && m_toast.toasts()->lastKey() == m_undoToast)
        m_toast.dismiss();
    commit();
    for (const Decision &decision : std::exchange(m_decided, {}))
        carryOut(decision);
}

// With the service

// All at once, so that nothing is left undone when the program ends now.
void MessageDeletion::carryOut(const Decision &decision)
{
    if (!m_session.isCurrent())
        return;
    ChatProvider &chats = m_providers.chat;
    m_deleted.unite({decision.ids.begin(), decision.ids.end()});
    for (const qint64 id : decision.ids) {
        const bool isGone = chats.messages().isRecentlyDeleted(chats.temps().realIdForTemp(id).value_or(id));     // by somebody else
        if (!isGone)
            inBackground(chats.actions().deleteMessage(m_chatId, id, decision.isForEveryone));
    }
}

// The chat has these again; its screen says why.
void MessageDeletion::onRefused(qint64 chatId)
{
    if (chatId != m_chatId)
        return;
    const MessageStore &messages = m_providers.chat.messages();
    QSet<qint64> back = m_deleted;
    back.removeIf([&](qint64 id) { return messages.isRecentlyDeleted(id); });
    showAgain(back);
}

// In the list

milliseconds MessageDeletion::burn(const QList<qint64> &ids)
{
    EndlessList *view = m_list.view();
    if (!view || !m_burnEffect)
        return 0ms;
    milliseconds longest{0};
    int burning = 0;
    for (const EndlessList::BuiltRow &row : view->builtRows()) {
        const bool isSeen = row.rect.bottom() > 0 && row.rect.top() < view->height();
        if (!isSeen || !ids.contains(row.id) || burning == mostBurning)
            continue;
        const auto time = m_burnEffect->disintegrate(*view->rowItem(row.id));
        if (!time)
            continue;
        m_leaving[row.id].isBurnt = true;
        longest = std::max(longest, *time);
        ++burning;
    }
    if (burning > 0)
        emit changed();
    return longest;
}

void MessageDeletion::fold(const QList<qint64> &ids, bool isSlow)
{
    for (const qint64 id : ids) {
        Leaving &leaving = m_leaving[id];
        leaving.isFolding = true;
        leaving.isSlow = isSlow;
    }
    emit changed();
}

QList<qint64> MessageDeletion::wholeOnes(const QList<qint64> &ids) const
{
    const QSet<qint64> going(ids.begin(), ids.end());
    const auto isGoing = [&going](const MessagePtr &message) { return going.contains(message->id); };
    const MessageList &messages = m_list.displayed().messages();
    const QHash<qint64, MessageList> albums = albumsAmong(messages);
    QList<qint64> whole;
    for (const MessagePtr &message : messages) {
        if (isGoing(message) && std::ranges::all_of(albums.value(message->id), isGoing))
            whole.append(message->id);
    }
    return whole;
}

void MessageDeletion::hide()
{
    QSet<qint64> hidden = m_deleted;
    if (m_undoable)
        hidden.unite({m_undoable->ids.begin(), m_undoable->ids.end()});
    m_list.setPendingDeletion(hidden);
}

void MessageDeletion::showAgain(const QSet<qint64> &ids)
{
    if (ids.isEmpty())
        return;
    m_deleted.subtract(ids);
    for (const qint64 id : ids)
        m_leaving.remove(id);
    emit changed();
    hide();
}
