/*
 * Sends shared content to chats of the active account or of another one on the machine. A chosen
 * slot goes through chooseAccount, perhaps a PIN dialog, then enter and take; for another account
 * loadChats fetches the chats, and offer hands the list to the recipient choice. send starts
 * sendTo, whose result finish turns into navigation and a message. A change of slot moves
 * m_choices on, so that an older load is dropped; a turn of m_life tells sendTo after its wait
 * whether this object may still be touched.
 */
#include "share_target_choice.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "screens/account/accounts/account_look.h"
#include "screens/chat/conversation/open_screens.h"
#include "screens/chat/recipients/recipient_choice.h"
#include "services/account/account_privacy.h"
#include "services/chat/chat_service.h"
#include "services/chat/recent_recipients_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/plural.h"
#include "utils/short_text.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

void ShareTargetChoice::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_accounts = m_providers->accounts.accounts();
    m_slot = m_providers->accounts.activeSlot();
    // The topmost page at this moment counts as this one's own; finish compares the key to see
    // whether something has covered it.
    m_page = engineObject<Navigator>(qmlEngine(this))->pages()->lastKey();
    m_chatBelow = m_providers->chat.session().activeChatId;
    m_chatCount = m_providers->chat.list().table().rows().size();
    connect(&m_providers->chat, &ChatProvider::changed, this, &ShareTargetChoice::followChats);
}

// They may come later than this screen. New messages move nothing under the pointer.
void ShareTargetChoice::followChats()
{
    const qsizetype count = m_providers->chat.list().table().rows().size();
    // Only a changed number of rows counts: 0 to 12 is announced, a message that reorders 12 rows
    // is not. The exchange stands first so that the number is kept up even while another account
    // is chosen.
    if (std::exchange(m_chatCount, count) != count && !otherAccount())
        emit chatsChanged();
}

QString ShareTargetChoice::summaryOf(const SharedContent &content)
{
    constexpr int longest = 60;
    if (const qsizetype count = content.filePaths.size()) {
        // The fixed text must hold at least three forms parted by spaces, as forms[2] is read
        // unchecked.
        const QStringList forms = fixedText<"fileForms">().split(u' ');
        return QString::number(count) + u' ' + russianPlural(count, forms[0], forms[1], forms[2]);
    }
    // The pair goes first, so that "a\r\nb" becomes "a b" with one space and no stray carriage
    // return.
    return shortened(content.text.trimmed().replace("\r\n"_L1, " "_L1).replace(u'\n', u' '), longest);
}

QVariantList ShareTargetChoice::accounts() const
{
    QVariantList looks;
    if (m_accounts.size() < 2)
        return looks;
    for (const AccountEntry &account : m_accounts)
        looks.append(QVariant::fromValue(AccountLook::of(account, account.slot == m_providers->accounts.activeSlot())));
    return looks;
}

// Empty also for a slot that isn't in the list. The active slot is asked for anew at each call,
// not remembered from the opening.
std::optional<AccountEntry> ShareTargetChoice::otherAccount() const
{
    const auto isChosen = [this](const AccountEntry &account) { return account.slot == m_slot; };
    const auto chosen = std::find_if(m_accounts.begin(), m_accounts.end(), isChosen);
    return chosen == m_accounts.end() || m_slot == m_providers->accounts.activeSlot() ? std::nullopt : std::optional(*chosen);
}

AccountPrefs ShareTargetChoice::preferencesOf(int slot) const
{
    return {m_providers->preferences, AccountScope(slot)};
}

void ShareTargetChoice::offer(RecipientChoice *choice) const
{
    // The chats of another account are searched for its self chat by that account's own user id;
    // the active list knows its own. An id of 0 means that there is none.
    if (const auto other = otherAccount()) {
        const auto isSelf = [&](const ChatPtr &chat) { return chat->isSelfChat(other->userId); };
        const auto self = std::find_if(m_otherChats.begin(), m_otherChats.end(), isSelf);
        choice->offer({.chats = m_otherChats, .account = other->scope(), .myUserId = other->userId,
                       .selfChatId = self == m_otherChats.end() ? 0 : (*self)->id});
        return;
    }
    const ChatList &list = m_providers->chat.list();
    const ChatPtr self = list.selfChat();
    choice->offer({.chats = list.chats(), .myUserId = m_providers->chat.session().currentUserId, .selfChatId = self ? self->id : 0});
}

// Refused while sending, but not while loading: take makes the running load outdated, so one can
// move on to a third account without waiting.
void ShareTargetChoice::chooseAccount(int slot)
{
    if (slot == m_slot || m_isSending)
        return;
    const auto isChosen = [slot](const AccountEntry &account) { return account.slot == slot; };
    const auto account = std::find_if(m_accounts.begin(), m_accounts.end(), isChosen);
    // An unknown slot has to leave here, since the entry is dereferenced below. The active account
    // and one without a PIN are entered at once.
    if (account == m_accounts.end() || slot == m_providers->accounts.activeSlot() || !account_privacy::hasPin(preferencesOf(slot))) {
        enter(slot);
        return;
    }
    const AccountLook look = AccountLook::of(*account, false);
    engineObject<Navigator>(qmlEngine(this))->showPopup(u"AccountPinDialog"_s, {{u"choice"_s, QVariant::fromValue(this)},
                                                                                {u"account"_s, QVariant::fromValue(look)}});
}

void ShareTargetChoice::enter(int slot)
{
    take(slot);
    if (const auto other = otherAccount())
        inBackground(loadChats(*other));
}

void ShareTargetChoice::take(int slot)
{
    m_choices.next();                                       // what is still on its way comes too late
    // An outdated loadChats returns without resetting this, so it is done here; a new load sets it
    // again.
    setLoading(false);
    m_otherChats.clear();
    m_slot = slot;
    emit slotChanged();
    emit chatsChanged();
}

void ShareTargetChoice::setLoading(bool isLoading)
{
    m_isLoading = isLoading;
    emit busyChanged();
}

// The entry is taken by value, because the caller's own is gone by the time the wait is over.
QCoro::Task<> ShareTargetChoice::loadChats(AccountEntry account)
{
    // Not next(): take has already opened this turn, and the next change of slot ends it.
    const Turn choice = m_choices.current();
    setLoading(true);
    try {
        const QList<Chat> chats = co_await m_providers->chatService.getChatsOf(account.scope());
        if (!choice.isCurrent())
            co_return;
        const AccountPrefs preferences = preferencesOf(account.slot);
        for (const Chat &chat : chats) {
            if (!account_privacy::isKept(preferences, chat.id))
                m_otherChats.append(std::make_shared<const Chat>(chat));
        }
        setLoading(false);
        emit chatsChanged();
    } catch (const std::exception &error) {
        if (!choice.isCurrent())
            co_return;
        qInfo("📎 the chats of slot %d can't be loaded: %s", account.slot, error.what());
        engineObject<AppToast>(qmlEngine(this))->show(fixedText<"couldNotLoadChatsOf">().arg(account.name), {.isError = true});
        // Back to the active account, whose chats need no loading, so take is enough and enter
        // isn't needed.
        take(m_providers->accounts.activeSlot());
    }
}

void ShareTargetChoice::send(RecipientChoice *choice)
{
    if (!isBusy() && choice->count() > 0)
        inBackground(sendTo(choice->chosen()));
}

QCoro::Task<> ShareTargetChoice::sendTo(QList<qint64> chatIds)
{
    const Turn life = m_life.current();
    // Settled before the wait, so that the result is reported for the account that really sent.
    const std::optional<AccountEntry> sender = otherAccount();
    const AccountScope account = sender ? sender->scope() : m_providers->accounts.scope();
    m_isSending = true;
    emit busyChanged();
    // Recorded under the sending account and before the outcome is known, so a failed attempt
    // counts as well.
    RecentRecipientsService(AccountPrefs(m_providers->preferences, account)).record(chatIds);
    ContentSharing &sharing = m_providers->sharing;
    auto sending = sender ? sharing.sendAs(account, m_content, chatIds) : sharing.send(m_content, chatIds);
    // Fetched before the wait: afterwards this object may be gone, and m_providers with it, while
    // a refusal still has to be reported.
    ChatProvider &chats = m_providers->chat;
    const ContentSharing::Result result = co_await sending;
    if (life.isCurrent())
        finish(result, sender);
    else if (result.chatIds.isEmpty())                      // who has left thinks that it was sent
        emit chats.uploadRefused(0, fixedText<"couldNotShare">());
}

void ShareTargetChoice::finish(const ContentSharing::Result &result, const std::optional<AccountEntry> &sender)
{
    AppToast &toast = *engineObject<AppToast>(qmlEngine(this));
    const qsizetype count = result.chatIds.size();
    // Nothing was sent, so the page stays and can be used again. After a success m_isSending stays
    // set, which keeps a second send from starting.
    if (count == 0) {
        m_isSending = false;
        emit busyChanged();
        toast.show(fixedText<"couldNotShare">(), {.isError = true});
        return;
    }
    ChatProvider &chats = m_providers->chat;
    Navigator &navigator = *engineObject<Navigator>(qmlEngine(this));
    const bool isCovered = navigator.pages()->lastKey() != m_page;      // by what was opened meanwhile: that stays
    // Set only for a single chat reached by the active account with nothing lying over this page;
    // that chat is then opened. With two chats or another sender it is null, and a toast tells the
    // outcome.
    const ChatPtr only = count == 1 && !sender && !isCovered ? chats.list().getChat(result.chatIds[0]) : nullptr;
    if (isCovered) {
        navigator.pages()->gone(m_page);
    } else if (engineObject<OpenScreens>(qmlEngine(this))->holdWork()) {       // which stays open
        // If the chat already lies below, popping is enough; replacing would put a second page of
        // it on top.
        if (only && only->id != m_chatBelow)
            navigator.replace(u"ChatPage"_s, {{u"record"_s, QVariant::fromValue(only)}});
        else
            navigator.pop();
        // The chat itself is on view now, so no toast is needed.
        if (only)
            return;
    } else {
        navigator.popToFirst();
    }
    if (sender)
        toast.show(fixedText<"sharedAsAccount">().arg(sender->name, QString::number(count)));
    else if (only)
        emit chats.openChatRequested(*only, 0);
    else if (result.fileCount > 0)
        toast.show(fixedText<"sharedFilesUnderWay">().arg(result.fileCount).arg(count));
    else
        toast.show(fixedText<"sharedTextSent">().arg(count));
}
