/*
 * Asks for the chats to forward to, sends the messages there and tells the outcome in a toast.
 * forwardTo waits for pickForwardRecipients, whose dialog gets its choices through offer() and
 * hands the result back through answer(), and then passes the chosen chats to forward(). The
 * question and its answer meet in m_answer, which holds one open question at a time. An empty list
 * means that nothing was chosen.
 */
#include "forwarding.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "services/chat/recent_recipients_service.h"
#include "utils/plural.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

Forwarding::Forwarding(QQmlEngine &engine, SessionProviders &providers)
    : QObject(&engine), m_engine(engine), m_providers(providers)
{
}

Forwarding::~Forwarding()
{
    m_answer.resolve({});                                   // whoever waits for it may end
}

QCoro::Task<bool> Forwarding::forwardTo(QList<qint64> messageIds, qint64 fromChatId)
{
    const Turn session = m_providers.chat.session().generation.current();
    // Bound to the account before the first wait, so the recipients are recorded for the account
    // in which the question was asked.
    RecentRecipientsService recents(AccountPrefs(m_providers.preferences, m_providers.accounts.scope()));
    const QList<qint64> chatIds = co_await pickForwardRecipients(int(messageIds.size()), fromChatId);
    if (chatIds.isEmpty() || !session.isCurrent())
        co_return false;
    const bool isForwarded = co_await forward(messageIds, chatIds);
    if (isForwarded)
        recents.record(chatIds);
    co_return isForwarded;
}

QCoro::Task<bool> Forwarding::forward(QList<qint64> messageIds, QList<qint64> chatIds)
{
    const Turn life = m_life.current(), session = m_providers.chat.session().generation.current();
    ChatProvider &chats = m_providers.chat;
    messageIds.removeIf([&chats](qint64 id) { return chats.messages().isRecentlyDeleted(id); });        // while the user chose
    // A negative id is a temporary one. It passes if a real id is known for it by now; a single
    // message without one stops the whole forwarding.
    const bool isUnsent = std::any_of(messageIds.begin(), messageIds.end(), [&chats](qint64 id) {
        return id < 0 && !chats.temps().realIdForTemp(id);
    });
    if (messageIds.isEmpty() || isUnsent) {
        const Texts &texts = *engineObject<Texts>(&m_engine);
        engineObject<AppToast>(&m_engine)->show(isUnsent ? texts.get<"notSentYet">() : texts.get<"messagesAreGone">(), {.isError = true});
        co_return false;
    }
    // Counted after the deleted ones are gone, so of three messages with one deleted the toast
    // speaks of two.
    const qsizetype count = messageIds.size();
    std::exception_ptr failure;
    try {
        co_await m_providers.chat.actions().forwardMessages(messageIds, chatIds);
    } catch (const std::exception &) {
        failure = std::current_exception();
    }
    // The session may have changed during the sending. Then no toast is shown, but the caller
    // still learns the result.
    if (!life.isCurrent() || !session.isCurrent())
        co_return !failure;
    const Texts &texts = *engineObject<Texts>(&m_engine);
    AppToast &toast = *engineObject<AppToast>(&m_engine);
    if (failure)
        toast.tell(Errand(&m_engine).reasonOf(failure), true);
    else
        toast.tell(count == 1 ? texts.get<"messageForwarded">() : texts.get<"messagesForwarded">().arg(count));
    co_return !failure;
}

QCoro::Task<QList<qint64>> Forwarding::pickForwardRecipients(int count, qint64 excludedChatId)
{
    m_answer.resolve({});                                   // to an earlier question, which this one replaces
    m_answer = {};
    // The wait is on a copy, because a later question puts a new Deferred into the member.
    const Deferred<QList<qint64>> answer = m_answer;
    engineObject<Navigator>(&m_engine)->showPopup(u"ForwardDialog"_s, {{u"subtitle"_s, count > 0 ? messagesRu(count) : QString()},
                                                                       {u"excludedChatId"_s, excludedChatId}});
    co_return co_await answer;
}

void Forwarding::offer(RecipientChoice *choice, qint64 excludedChatId) const
{
    const ChatList &list = m_providers.chat.list();
    // There may be no such chat; the offer then says 0.
    const ChatPtr self = list.selfChat();
    choice->offer({.chats = list.chats(), .myUserId = m_providers.chat.session().currentUserId,
                   .selfChatId = self ? self->id : 0, .excludedChatId = excludedChatId});
}

void Forwarding::answer(const RecipientChoice *choice)
{
    m_answer.resolve(choice ? choice->chosen() : QList<qint64>());
}

QString messagesRu(qint64 number)
{
    // The text must hold three forms separated by single spaces, since all three are read by
    // index.
    const QStringList forms = fixedText<"messageForms">().split(u' ');
    return QString::number(number) + u' ' + russianPlural(number, forms[0], forms[1], forms[2]);
}
