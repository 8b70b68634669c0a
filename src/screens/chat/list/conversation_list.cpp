/*
 * Keeps the rows of an open chat equal to its messages and decides what the screen shows in their
 * place while there are none. Changes from the source, the chat, the socket and the screen end in
 * DisplayedMessages, which gets the current state through facts() and answers with an Outcome;
 * apply() carries that out, and showRows() passes the messages on to the model. Content and the
 * revealed state are derived here too, while scrolling and jumps share the same members from the
 * other half of the class.
 */
#include "conversation_list.h"

#include "database/chat_debug_log.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/media/media_shapes.h"
#include "providers/session_providers.h"
#include "services/transport/web_socket_service.h"
#include "theme/motion.h"
#include "utils/background.h"

using namespace std::chrono_literals;

static constexpr int warmPictures = 16;

// With nothing in memory that is shown at once, and no place to go back to.
static bool beginsAtTheEnd(ChatProvider &chats, qint64 chatId)
{
    return !chats.messages().hasCachedMessages(chatId) && !chats.memory().savedScrollPlace(chatId);
}

ConversationList::ConversationList(SessionProviders &providers, GlideWindow &glideWindow, const Texts &texts, qint64 chatId,
                                   bool isJumping)
    : m_providers(providers), m_glideWindow(glideWindow), m_chatId(chatId),
      m_displayed([log = &providers.chatLog](const QString &line) { log->add(line); }),
      m_source(providers.chat, providers.stack, chatId, !isJumping && beginsAtTheEnd(providers.chat, chatId)),
      m_rows([this](const Message &message) { return m_displayed.formerId(message, facts()); }),
      m_dateBadge(texts), m_isJumping(isJumping)
{
    // A jump on opening has its own target, so the saved place is left out and restorePlace() does
    // nothing.
    if (!isJumping)
        m_place = providers.chat.memory().savedScrollPlace(chatId);
    connect(&m_source, &MessageSource::changed, this, qOverload<>(&ConversationList::merge));
    connect(&providers.chat, &ChatProvider::changed, this, [this] {
        updateContent();
        // The empty list brings no newly read messages: the anchored ones are only checked again
        // against the current facts. The second condition matters because the sign for older
        // messages is a row of its own.
        const bool hasLost = m_displayed.anchorMessageId() && m_displayed.refreshAnchor({}, facts());
        if (hasLost || m_source.hasOlder() != m_hadOlder)
            showRows();
    });
    const auto followFarAway = [this](qint64 chatId) {
        if (chatId == m_chatId && m_displayed.anchorMessageId())
            inBackground(refreshAnchor());                  // the database tells nothing of what isn't stored
    };
    connect(&providers.chat, &ChatProvider::messageChanged, this, followFarAway);
    connect(&providers.chat, &ChatProvider::messageDeleted, this, followFarAway);
    connect(&providers.socket, &WebSocketService::connectionChanged, this, [this] {
        updateContent();
        if (m_providers.socket.isConnected() && m_view && !m_view->builtRows().isEmpty())
            onOffsetChanged();                              // older messages may have been out of reach
    });
    connect(&glideWindow, &GlideWindow::changed, this, [this] {
        if (!m_glideWindow.isOpen())
            m_displayed.closeGlideWindow();
    });
    // While this timer runs, an empty list counts as Loading. The content is worked out again at
    // its end, since nothing else may happen in a chat without messages.
    m_opening.start(800ms, [this] { updateContent(); });
    // Shows the list even if the jump is still loading; jumpThenReveal() then finds m_isJumping
    // cleared.
    if (isJumping)
        m_jumpLimit.start(2500ms, [this] { reveal(); });
    if (!isJumping && providers.chat.messages().hasCachedMessages(chatId)) {
        providers.chat.warmUp().warmChatPixels(chatId, warmPictures);
        m_displayed.open(providers.chat.messages().getMessages(chatId));
        showRows();
        if (!m_place || m_displayed.indexOf(m_place->messageId) >= 0)
            reveal();                                       // else the place comes with the stored messages
    }
    // Does nothing as long as the source still awaits its first messages.
    merge();
    updateContent();
}

ConversationList::~ConversationList()
{
    // The view may outlive this list, and onSkipped holds a bare pointer to it, so the callback
    // has to be taken away here.
    if (m_view) {
        m_view->stop();
        m_view->glide().onSkipped = {};
    }
    m_glideWindow.close();
}

void ConversationList::setView(EndlessList *view)
{
    if (view == m_view)
        return;
    m_view = view;
    if (view) {
        connect(view, &EndlessList::offsetChanged, this, &ConversationList::onOffsetChanged);
        connect(view, &EndlessList::scrolled, this, &ConversationList::onScrolled);
        view->glide().onSkipped = [this](const QList<qint64> &ids) {
            m_displayed.onGlideSkipped(ids, [this](qint64 id) { return m_view && m_view->isBuilt(id); });
        };
        // Rows may have been shown before there was a view; the saved place can only be applied
        // now.
        restorePlace();
        if (!m_source.isFirstAwaited())
            m_place.reset();                                // or it would be jumped to when an older page brings it
    }
    emit viewChanged();
}

MessagePtr ConversationList::find(qint64 messageId) const
{
    const int place = m_displayed.indexOf(messageId);
    return place >= 0 ? m_displayed.messages()[place] : m_providers.chat.messages().findLoadedMessage(m_chatId, messageId);
}

MergeFacts ConversationList::facts() const
{
    // Read afresh for each call, as offset, dragging and loading change between merges. A 0 stands
    // for no current user or no temporary id, and without a view the fields about movement keep
    // their defaults.
    ChatProvider &chats = m_providers.chat;
    MergeFacts facts;
    facts.myUserId = chats.session().currentUserId.value_or(0);
    facts.tempIdForReal = [&chats](qint64 id) { return chats.temps().tempIdForReal(id).value_or(0); };
    facts.isRecentlyDeleted = [&chats, chatId = m_chatId](qint64 id) { return chats.messages().isGone(chatId, id); };
    facts.isLoading = chats.messages().isLoadingMessages(m_chatId);
    facts.followsDatabase = m_source.followsDatabase();
    facts.isHeld = m_isHeld;
    facts.prefersStillness = Motion::isStill();
    facts.pendingDeletion = m_pendingDeletion;
    if (m_view) {
        facts.offset = m_view->offset();
        facts.isTakingIn = m_view->glide().isBusy() || m_isScrollingToBottom;
        facts.isDragged = m_view->isDragged();
        facts.isCoasting = m_view->isCoasting();
    }
    return facts;
}

void ConversationList::seed()
{
    if (m_displayed.seed(m_providers.chat.messages().getMessages(m_chatId), facts()))
        showRows();
    // A list that follows the database isn't revealed here but by the outcome of a merge, and one
    // that is jumping waits for its jump or for the time limit.
    if (!m_source.followsDatabase() && !m_isJumping)
        reveal();
    updateContent();
}

void ConversationList::merge()
{
    if (!m_source.isFirstAwaited())
        merge(m_source.followsDatabase() ? m_displayed.withReplies(m_source.latest(), facts()) : m_source.latest());
}

void ConversationList::merge(const MessageList &incoming)
{
    apply(m_displayed.sync(incoming, facts()));
    if (m_displayed.anchorMessageId())
        inBackground(refreshAnchor());
}

void ConversationList::showSent(const QString &text)
{
    constexpr qsizetype latest = 3;
    const MessageList known = m_providers.chat.messages().getMessages(m_chatId);
    // Only the last three are searched, or fewer in a shorter chat, and from the end, so that of
    // two equal texts the newer one is found. With 10 messages these are the ones at 9, 8 and 7.
    const MessageList newest = known.last(std::min(latest, known.size()));
    const auto sent = std::find_if(newest.rbegin(), newest.rend(), [&](const MessagePtr &message) { return message->isTemporary() && message->text == text; });
    // Appended to what is displayed and sent through merge(), so it is treated like any other
    // arrival. One that is already displayed isn't added twice.
    if (sent != newest.rend() && m_displayed.indexOf((*sent)->id) < 0)
        merge(m_displayed.messages() + MessageList{*sent});
}

void ConversationList::apply(const DisplayedMessages::Outcome &outcome)
{
    constexpr auto glideTime = 660ms;
    if (outcome.newestSeen)
        m_providers.chat.messages().noteNewestSeen(m_chatId, *outcome.newestSeen);
    // The glide learns its ids before showRows() below puts their rows into the model.
    if (!outcome.gliding.isEmpty() && m_view)
        m_view->glide().arm(int(outcome.gliding.size()), outcome.gliding);
    if (outcome.opensGlideWindow)
        m_glideWindow.open(glideTime);
    // Merges again when the grace is over, as no other event need come by then to settle the
    // vanished messages.
    if (outcome.hasVanished)
        m_grace.start(DisplayedMessages::grace, [this] { merge(); });
    if (outcome.isChanged)
        showRows();
    // showRows() has had its chance to restore the place. If the message wasn't there, the place
    // is given up, or a later page would pull the user to it; without a view it is kept for
    // setView().
    if (outcome.reveals && !m_isJumping) {
        if (m_view)
            m_place.reset();
        reveal();
    }
    updateContent();
}

void ConversationList::showRows()
{
    const bool isAnchored = m_displayed.anchorMessageId().has_value();
    // Remembered for the handler of ChatProvider::changed, which shows the rows again when this
    // differs.
    m_hadOlder = m_source.hasOlder();
    const bool hasOlder = isAnchored ? m_anchorHasOlder : m_hadOlder;
    const bool isEmpty = m_displayed.messages().isEmpty();
    emit replaced();
    // An empty list gets no signs, so updateContent() alone says whether something is loading.
    // Only an anchored list can have newer messages to fetch.
    m_rows.update(m_displayed.messages(), hasOlder && !isEmpty, isAnchored && m_anchorHasNewer && !isEmpty);
    m_providers.mediaShapes.prefetch(m_displayed.messages());
    // After the update, because the row to return to must be in the model first.
    restorePlace();
    emit shown();
}

void ConversationList::setHeld(bool isHeld)
{
    m_isHeld = isHeld;
    // Only the end of a hold with something deferred needs work; the deferred changes are then
    // applied in one go.
    if (isHeld || !m_displayed.hasDeferred())
        return;
    apply(m_displayed.release(facts()));
    m_providers.chat.warmUp().warmChatPixels(m_chatId, warmPictures);
}

void ConversationList::setPendingDeletion(const QSet<qint64> &ids)
{
    m_pendingDeletion = ids;
    // Anchored messages are checked on their own, since merge() brings the newest part of the chat
    // and not the surroundings of the anchor.
    if (m_displayed.anchorMessageId() && m_displayed.refreshAnchor({}, facts()))
        showRows();
    merge();
    // With all the displayed messages hidden there is nothing left to scroll, and so nothing else
    // that would ask for older ones.
    if (m_displayed.messages().isEmpty() && m_source.hasOlder())
        inBackground(loadMoreMessages());
}

void ConversationList::reveal()
{
    // A list already revealed by the time limit or a merge is left alone; one still jumping
    // passes, so that m_isJumping is cleared.
    if (m_isRevealed && !m_isJumping)
        return;
    m_isRevealed = true;
    m_isJumping = false;
    emit revealedChanged();
    updateContent();
}

void ConversationList::updateContent()
{
    const bool isLoading = m_providers.chat.messages().isLoadingMessages(m_chatId);
    const bool isConnected = m_providers.socket.isConnected();
    // The order decides. Messages win over everything, and a jump counts as messages although none
    // may be there yet. Being offline is told only when nothing is loading: offline during a load
    // gives Loading, offline after it NoConnection. Empty is what remains when no load, first
    // answer or opening delay is pending and no older messages stand behind hidden ones.
    Content content = Empty;
    if (!m_displayed.messages().isEmpty() || m_isJumping)
        content = Messages;
    else if (!isConnected && !isLoading)
        content = NoConnection;
    else if (isLoading || m_opening.isActive() || m_source.isFirstAwaited() || (!m_pendingDeletion.isEmpty() && m_source.hasOlder()))
        content = Loading;
    if (std::exchange(m_content, content) != content)
        emit contentChanged();
}

void ConversationList::setShowsScrollDown(bool isShown)
{
    if (std::exchange(m_showsScrollDown, isShown) != isShown)
        emit showScrollDownChanged();
}
