#include "chat_screen_item.h"

#include "l10n/texts.h"
#include "platform/clipboard.h"
#include "providers/account/auth_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/people/public_profiles.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/games/games.h"
#include "providers/games/sea_battle_tracker.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "providers/session_providers.h"
#include "screens/chat/recipients/forwarding.h"
#include "services/sync/v2_stack.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/text/typed_key.h"
#include "widgets/window/attendance.h"
#include "widgets/window/keyboard_focus.h"
#include "widgets/window/sticker_effects.h"

#include <QGuiApplication>
#include <QQuickWindow>

using namespace std::chrono_literals;

static constexpr int warmPictures = 16;

ChatScreenItem::ChatScreenItem(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemIsFocusScope);
}

ChatScreenItem::~ChatScreenItem()
{
    if (!isOpen())
        return;
    close();
    m_screens->remove(*this);
}

ChatProvider &ChatScreenItem::chats() const
{
    return m_providers->chat;
}

const Texts &ChatScreenItem::texts() const
{
    return *engineObject<Texts>(qmlEngine(this));
}

ChatPtr ChatScreenItem::chat() const
{
    const ChatPtr current = chats().list().getChat(chatId());
    return current ? current : m_record;
}

// Opening

void ChatScreenItem::componentComplete()
{
    QQuickItem::componentComplete();
    if (!m_record)
        return;
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_screens = engineObject<OpenScreens>(qmlEngine(this));
    if (m_isFromNotification)
        chats().memory().saveScrollPosition(chatId(), 0);
    makeParts();
    connectHooks();
    m_session = chats().session().generation.current();
    connect(m_screens, &OpenScreens::chosen, this, &ChatScreenItem::inFrontChanged);
    connect(m_screens, &OpenScreens::chosen, this, [this] {
        if (m_screens->isRead(*this))
            m_screens->letWrite(*this);
        else
            m_voice->recorder()->rest();
    });
    connect(this, &QQuickItem::activeFocusChanged, this, [this](bool hasFocus) {
        if (hasFocus && !m_isClosed)
            m_screens->letWrite(*this);                     // at once: what lies over it may still be going
    });
    const auto *attendance = engineObject<Attendance>(qmlEngine(this));
    const auto restUnseen = [this, attendance] {
        if (!attendance->isOnScreen())
            m_voice->recorder()->rest();
    };
    connect(window(), &QWindow::visibilityChanged, this, restUnseen);
    connect(attendance, &Attendance::lockChanged, this, restUnseen);
    m_screens->add(*this);
    chats().list().noteOpened(chatId());
    connect(this, &QQuickItem::visibleChanged, m_screens, &OpenScreens::choose, Qt::QueuedConnection);     // the next may follow at once
    updateBar();
    emit opened();
    afterNextFrame([this] {
        m_rest.arm(m_isArriving);
        m_messages->reactions()->open();
        inBackground(load());
    });
}

void ChatScreenItem::makeParts()
{
    AppToast &toast = *engineObject<AppToast>(qmlEngine(this));

    m_list = std::make_unique<ConversationList>(*m_providers, m_screens->glideWindow, texts(), chatId(), isJumping());
    m_list->setHeld(true);
    connect(&m_rest, &PageRest::changed, this, [this] {
        m_list->setHeld(!m_rest.isResting());
        m_messages->inlineVideos().holdsLoading = !m_rest.isResting();
    });
    connect(this, &ChatScreenItem::arrivingChanged, this, [this] {
        if (!m_isArriving)
            m_rest.settle();
    });

    m_messages = std::make_unique<ConversationMessages>(*m_providers, toast, texts(), *m_list, *m_record);
    m_messages->setTextScale(m_textScale);
    m_messages->inlineVideos().holdsLoading = !m_rest.isResting();
    connect(m_messages.get(), &ConversationMessages::chatOpened, this, &ChatScreenItem::openOnTop);

    m_pins = std::make_unique<PinnedBar>(*m_providers, *m_list, *m_record);
    connect(m_messages.get(), &ConversationMessages::pinToggleWanted, m_pins.get(), &PinnedBar::askToToggle);
    connect(m_messages.get(), &ConversationMessages::forwardWanted, this, [this](const QList<qint64> &ids) { inBackground(forward(ids)); });

    m_search = std::make_unique<ChatSearch>(*m_providers, *m_list, *m_messages, chatId());

    m_composer = std::make_unique<Composer>(chats(), m_providers->api, m_screens->sendLimiter, toast, chatId());
    if (const auto &user = m_providers->auth.user())
        m_composer->userName = user->name;
    connect(m_messages.get(), &ConversationMessages::answerWanted, m_composer.get(), &Composer::setReplyTo);
    connect(m_messages.get(), &ConversationMessages::editWanted, m_composer.get(), &Composer::setEditMessage);
    connect(m_composer.get(), &Composer::sending, m_list.get(), &ConversationList::exitAnchor);
    connect(m_composer.get(), &Composer::sent, this, &ChatScreenItem::takeInSent);
    connect(m_composer.get(), &Composer::effectWanted, engineObject<StickerEffects>(qmlEngine(this)), &StickerEffects::playByItself);
    m_choosers = std::make_unique<Choosers>([&focus = *engineObject<KeyboardFocus>(qmlEngine(this))] { return focus.isEnclosed(); });
    makeWaysOfFiles();

    connect(&chats(), &ChatProvider::changed, this, &ChatScreenItem::updateBar);
    connect(&texts(), &Texts::changed, this, &ChatScreenItem::barChanged);
}

void ChatScreenItem::makeWaysOfFiles()
{
    QQmlEngine *engine = qmlEngine(this);
    m_previews = std::make_unique<SendPreviews>(*engineObject<Navigator>(engine), *m_composer, m_providers->folders.temporary);
    m_files = std::make_unique<FileSending>(*m_providers, *engineObject<AppToast>(engine), *m_composer, chatId());
    connect(m_previews.get(), &SendPreviews::opened, m_files.get(), &FileSending::lookAhead);
    connect(m_files.get(), &FileSending::uploading, m_list.get(), &ConversationList::exitAnchor);
    connect(m_files.get(), &FileSending::uploaded, this, &ChatScreenItem::takeInSent);
    m_picking = std::make_unique<FilePicking>(*m_providers, texts(), *m_files, *m_previews);
    m_voice = std::make_unique<VoiceMessages>(*m_providers, *engineObject<AppToast>(engine), texts(), m_record);
    connect(m_voice.get(), &VoiceMessages::recorded, this, [this](const QString &path) {
        if (m_screens->isNewestOfChat(*this))
            inBackground(m_files->uploadFile({.path = path, .type = QStringLiteral("voice")}));
    });
    m_fileDrop = std::make_unique<FileDrop>(*m_files, *m_previews, m_providers->mediaTools, *engineObject<AppToast>(engine), texts());
    m_pasting = std::make_unique<Pasting>(*m_providers, *engineObject<Clipboard>(engine), *m_composer, *m_files, *m_fileDrop);
}

void ChatScreenItem::connectHooks()
{
    connect(&chats(), &ChatProvider::editFailed, this, &ChatScreenItem::takeBackEdits);
    connect(&chats(), &ChatProvider::removedFromGroup, this, [this](qint64 chatId) {
        engineObject<Navigator>(qmlEngine(this))->popToFirst();
        if (chatId == this->chatId()) {
            m_session = {};                     // nothing is read here while the page goes
            m_screens->choose();
        }
    });
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive || m_isClosed)
            return;
        m_rest.hold();
        afterNextFrame([this] { m_rest.release(); });
        inBackground(refresh());
    });
}

void ChatScreenItem::afterNextFrame(const std::function<void()> &then)
{
    const auto go = [this, then] {
        if (!m_isClosed)
            then();
    };
    connect(window(), &QQuickWindow::frameSwapped, this, go,
            Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
    window()->update();
}

// Loading

QCoro::Task<> ChatScreenItem::load()
{
    const Turn life = m_life.current();
    const bool isKnown = chats().messages().hasCachedMessages(chatId());
    inBackground(m_providers->locations.live.loadChat(chatId()));
    inBackground(m_providers->calls.settings.refreshSettings());
    askAboutPeople();
    if (!isKnown) {
        co_await chats().loader().loadMessages(chatId());
        if (!life.isCurrent())
            co_return;
        chats().warmUp().warmChatPixels(chatId(), warmPictures);
    }
    markRead();
    connect(m_screens, &OpenScreens::chosen, this, &ChatScreenItem::markRead);
    connect(m_screens, &OpenScreens::chosen, this, &ChatScreenItem::takeBackEdits);
    m_list->seed();
    m_composer->takeBackEdits();                            // refused while the chat was closed
    if (isJumping()) {
        const Deferred<> settled = m_rest.settled();
        co_await settled;
        if (life.isCurrent())
            co_await m_list->jumpThenReveal(m_targetMessageId);
        if (!life.isCurrent())
            co_return;
    }
    if (isKnown)
        inBackground(refresh());
    if (m_isFromNotification && m_targetMessageId != 0)
        afterNextFrame([this] { m_list->settleOnNotifiedMessage(m_targetMessageId); });
}

void ChatScreenItem::askAboutPeople()
{
    if (const User *other = chat()->otherMember(chats().session().currentUserId))
        inBackground(chats().profiles().fetchUserInfo(other->id));
    if (chat()->isBlocked)                                  // or not any more: nobody tells when another device ends it
        chats().list().askAbout(chatId());
    if (!chat()->isGroup())
        return;
    inBackground(chats().list().refreshChatInfo(chatId()));
    inBackground(m_providers->games.tracker.checkChat(chatId()));
}

QCoro::Task<> ChatScreenItem::refresh()
{
    const Turn life = m_life.current();
    co_await chats().loader().refreshMessages(chatId());
    if (life.isCurrent())
        markRead();
}

void ChatScreenItem::takeBackEdits()
{
    if (m_screens->isRead(*this))
        m_composer->takeBackEdits();
}

void ChatScreenItem::markRead()
{
    if (m_screens->isRead(*this))
        inBackground(chats().reads().markRead(chatId()));
}

// While it is open

bool ChatScreenItem::canType() const
{
    return isOpen() && !m_isClosed && isInFront() && isWritable() && !m_showsRoundRecorder && !m_voice->recorder()->isOpen()
        && !m_messages->selection().isActive() && !m_screens->sendLimiter.isBlocked();
}

void ChatScreenItem::enterText() const
{
    if (canType())
        emit m_composer->focusWanted();
}

// What the text would take gives it the keyboard: the first character, and all that follow.
void ChatScreenItem::keyPressEvent(QKeyEvent *event)
{
    if (!typed_key::writes(*event) || !canType()) {
        event->ignore();
        return;
    }
    emit m_composer->focusWanted();
    typed_key::type(*event, *window());
}

void ChatScreenItem::takeInSent(const QString &text)
{
    m_list->showSent(text);
    m_screens->glideWindow.open(600ms);
    m_list->scrollToBottom();
}

void ChatScreenItem::sendRoundVideo(const QString &path, int seconds)
{
    m_list->exitAnchor();
    chats().uploads().sendHoneycombInBubble(chatId(), path, seconds);
    takeInSent({});
}

QCoro::Task<> ChatScreenItem::forward(QList<qint64> messageIds)
{
    const Turn life = m_life.current();
    const bool isForwarded = co_await engineObject<Forwarding>(qmlEngine(this))->forwardTo(messageIds, chatId());
    if (isForwarded && life.isCurrent() && m_messages->selection().isActive())
        m_messages->selection().end();
}

void ChatScreenItem::openOnTop(const Chat &chat)
{
    const ChatPtr record = std::make_shared<const Chat>(chat);
    engineObject<Navigator>(qmlEngine(this))->push(QStringLiteral("ChatPage"), {{QStringLiteral("record"), QVariant::fromValue(record)}});
}

void ChatScreenItem::updateBar()
{
    if (const ChatPtr listed = chats().list().getChat(chatId()))
        m_listed = listed;
    Chat shown = m_listed ? *m_listed : *chat();            // it may have been cleared before it left the list
    const bool hasEnded = m_session.isCurrent() && chats().list().hasEnded(shown, bool(m_listed));
    shown.isBlocked = chats().list().isBlocked(shown);
    const BottomBar bar = bottomBarOf(shown, chats().session().currentUserId);
    if (std::tie(m_bar, m_hasEnded) == std::tie(bar, hasEnded))
        return;
    m_bar = bar;
    m_hasEnded = hasEnded;
    if (!isWritable())
        m_voice->recorder()->rest();
    emit barChanged();
}

QString ChatScreenItem::plate() const
{
    switch (m_bar) {
    case BottomBar::Blocked: return texts().get<"youBlockedContact">();
    case BottomBar::DeletedAccount: return texts().get<"accountDeletedChatUnavailable">();
    case BottomBar::Removed: return texts().get<"removedFromGroup">();
    case BottomBar::Muted: return texts().get<"mutedInGroup">();
    default: return {};
    }
}

QString ChatScreenItem::plateIcon() const
{
    return m_bar == BottomBar::Muted ? QStringLiteral("block") : QString();
}

// Closing

bool ChatScreenItem::holdsWork() const
{
    return isOpen() && (m_showsRoundRecorder || m_voice->recorder()->isOpen() || m_previews->areOpen());
}

void ChatScreenItem::close()
{
    if (!isOpen() || std::exchange(m_isClosed, true))
        return;
    disconnect(&chats(), nullptr, this, nullptr);
    disconnect(qGuiApp, nullptr, this, nullptr);
    disconnect(m_screens, nullptr, this, nullptr);
    m_messages->deletion()->finish();
    engineObject<StickerEffects>(qmlEngine(this))->stop();
    m_list->savePlace();
    shrinkWindows();
    m_voice->close();
    m_previews->close();                                    // gives back what was written
    m_files->close();
    m_composer->leaveDraft();
    m_life.next();
    m_rest.settle();                                        // whoever waits for it may end
}

// A chat that grew long while it was read opens at its newest end again.
void ChatScreenItem::shrinkWindows()
{
    constexpr int longest = 800;
    const V2Stack &stack = m_providers->stack;
    const bool followsDatabase = chats().session().repositoryReadsEnabled && stack.isReady();
    if (!isJumping() && !(followsDatabase && stack.messages().windowSizeFor(chatId()) > longest))
        return;
    if (followsDatabase)
        stack.messages().resetWindow(chatId());
    chats().messages().resetWindow(chatId());
    chats().memory().saveScrollPosition(chatId(), 0);
}
