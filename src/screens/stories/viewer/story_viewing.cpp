#include "story_viewing.h"

#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_upload_provider.h"
#include "screens/chat/conversation/open_screens.h"
#include "story_people.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

StoryViewing::StoryViewing(const StoryReel &reel, const StorySurroundings &around, Navigator &navigator)
    : m_around(around), m_navigator(navigator), m_sequence(reel, around.providers.stories), m_playback(m_sequence, around.providers),
      m_reply(m_sequence, m_playback, around), m_audience(m_sequence, m_playback, around.providers), m_actions(m_sequence, m_playback, around)
{
    connect(&m_sequence, &StorySequence::changed, this, &StoryViewing::updateLook);
    connect(&m_playback, &StoryPlayback::itemChanged, this, &StoryViewing::updateLook);
    connect(&m_playback, &StoryPlayback::finished, this, &StoryViewing::closeWanted);
    connect(&m_reply, &StoryReply::textChanged, this, &StoryViewing::holdAnswer);
    connect(&m_actions, &StoryActions::removed, this, &StoryViewing::closeWanted);
    updateLook();
}

StoryViewing::~StoryViewing()
{
    m_ending.resolve();
}

void StoryViewing::begin(QObject *screen)
{
    setParent(screen);
    m_aging.startRepeating(1min, [this] { updateLook(); });
    m_playback.start();
}

void StoryViewing::end()
{
    m_chats.next();
    m_playback.stop();
    m_actions.decline();
    m_answer.reset();
    m_ending.resolve();
}

// A clicked notification leaves what was typed: its chat opens over it.
void StoryViewing::holdAnswer()
{
    QQmlEngine *engine = parent() ? qmlEngine(parent()) : nullptr;
    if (m_ending.isReady() || !m_reply.hasText()) {
        m_answer.reset();
    } else if (engine && !m_answer) {
        m_answer = std::make_unique<QObject>();
        engineObject<OpenScreens>(engine)->holdWorkOf(*m_answer);
    }
}

void StoryViewing::updateLook()
{
    if (m_ending.isReady())                                 // it fades as it was
        return;
    const StoryLook look = StoryLook::of(m_sequence, m_playback.index(), m_around.providers);
    if (std::exchange(m_look, look) != look)
        emit lookChanged();
}

void StoryViewing::goNext()
{
    if (!m_reply.dismiss())
        m_playback.next();
}

void StoryViewing::goPrev()
{
    if (!m_reply.dismiss())
        m_playback.previous();
}

void StoryViewing::retryUpload()
{
    if (const auto task = m_sequence.taskAt(m_playback.index()))
        inBackground(m_around.providers.stories.uploads.retry(task->id));
}

void StoryViewing::openChatWithAuthor()
{
    openChatWith(m_sequence.reel().authorUserId.value_or(0));
}

void StoryViewing::openChatWith(qint64 userId)
{
    if (userId != 0 && userId != m_around.providers.chat.session().currentUserId)
        inBackground(showChat(userId));
}

// The viewer makes way for the page, and waits below it.
QCoro::Task<> StoryViewing::showChat(qint64 userId)
{
    const Turn turn = m_chats.next();
    const ChatPtr chat = co_await story_people::chatWith(m_around.providers.chat.list(), userId);
    if (turn.isCurrent() && chat)
        m_navigator.push(u"ChatPage"_s, {{u"record"_s, QVariant::fromValue(chat)}});
}
