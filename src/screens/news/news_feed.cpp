#include "news_feed.h"

#include "database/media_dims_cache.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/news/news.h"
#include "providers/news/post_content.h"
#include "providers/news/post_copier.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "services/news/news_service.h"
#include "services/transport/failure_words.h"
#include "services/transport/refusal.h"
#include "shown_channel.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

static constexpr int fullPage = 20;

void NewsFeed::show(QQmlEngine *engine, const NewsChannel &channel)
{
    engineObject<Navigator>(engine)->push(u"NewsChannelScreen"_s, {{u"channel"_s, QVariant::fromValue(channel)}});
}

void NewsFeed::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
}

void NewsFeed::componentComplete()
{
    inBackground(loadPage());
}

void NewsFeed::setChannel(const QVariant &channel)
{
    m_channel = channel.value<NewsChannel>();
    emit channelChanged();
}

QVariant NewsFeed::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const ShownPost &post = m_posts[index.row()];
    return role == PostRole ? QVariant::fromValue(post) : role == ReactionsRole ? QVariant(post.reactions()) : QVariant();
}

int NewsFeed::rowOf(qint64 postId) const
{
    const auto found = std::find_if(m_posts.begin(), m_posts.end(), [postId](const ShownPost &post) { return post.id == postId; });
    return found == m_posts.end() ? -1 : int(found - m_posts.begin());
}

// Paging

void NewsFeed::loadMore()
{
    if (m_isLoading || m_isLoadingMore || !m_hasMore)
        return;
    m_isLoadingMore = true;
    emit loadingChanged();
    inBackground(loadPage());
}

QCoro::Task<> NewsFeed::loadPage()
{
    const Turn life = m_life.current();
    const QList<NewsPost> posts = co_await m_providers->news.service.getChannelPosts(m_channel.id, ++m_page);
    if (!life.isCurrent())
        co_return;
    m_hasMore = posts.size() >= fullPage;
    seedDimsFromPosts(posts);
    append(posts);
    m_isLoading = m_isLoadingMore = false;
    emit loadingChanged();
}

void NewsFeed::seedDimsFromPosts(const QList<NewsPost> &posts)
{
    MediaDimsCache &dims = m_providers->mediaDims;
    for (const NewsPost &post : posts) {
        for (const NewsMedia &media : post.media) {
            if (const qreal ratio = PostMedium{media}.ratio(); ratio > 0 && !dims.get(media.url))
                dims.put(media.url, ratio);
        }
    }
}

// Each post that is published meanwhile pushes one that is shown already into the next page.
void NewsFeed::append(QList<NewsPost> posts)
{
    posts.removeIf([this](const NewsPost &post) { return post.id != 0 && rowOf(post.id) >= 0; });
    if (posts.isEmpty())
        return;
    beginInsertRows({}, rowCount(), rowCount() + int(posts.size()) - 1);
    for (const NewsPost &post : std::as_const(posts))
        m_posts.append(ShownPost::of(post));
    endInsertRows();
}

// The channel

void NewsFeed::openProfile()
{
    const ChatPtr chat = m_channel.chatId ? m_providers->chat.list().getChat(*m_channel.chatId) : nullptr;
    openChannelProfile(qmlEngine(this), &m_channel, chat.get());
}

void NewsFeed::toggleMute()
{
    inBackground(mute(!m_channel.isMuted));
}

QCoro::Task<> NewsFeed::mute(bool isMuted)
{
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    try {
        co_await m_providers->news.service.mute(m_channel.id, isMuted);
    } catch (const std::exception &error) {
        qWarning("[News] mute ERROR: %s", error.what());
        const std::exception_ptr refusal = std::current_exception();
        if (refusalStatus(refusal) == 403)
            errand.complain(fixedText<"feedTellsFollowers">());
        else
            errand.complainOf(refusal);
        co_return;
    }
    if (!life.isCurrent())
        co_return;
    m_channel.isMuted = isMuted;
    emit channelChanged();
}

// A post

void NewsFeed::toggleReaction(qint64 postId, const QString &emoji)
{
    inBackground(react(postId, emoji));
}

QCoro::Task<> NewsFeed::react(qint64 postId, QString emoji)
{
    const Turn life = m_life.current();
    std::optional<QList<PostReaction>> reactions;
    try {
        reactions = co_await m_providers->news.service.toggleReaction(postId, emoji);
    } catch (const std::exception &error) {
        qWarning("[News] toggleReaction ERROR: %s", error.what());
    }
    const int row = life.isCurrent() && reactions ? rowOf(postId) : -1;
    if (row < 0)
        co_return;
    m_posts[row].post.reactions = *reactions;
    emit dataChanged(index(row), index(row), {ReactionsRole});
}

void NewsFeed::copyToChat(const ShownPost &post, qint64 chatId)
{
    inBackground(copy(post.post, chatId));
}

// A failure is told wherever the user is by then.
QCoro::Task<> NewsFeed::copy(NewsPost post, qint64 chatId)
{
    const Turn life = m_life.current();
    const Errand errand(qmlEngine(this));
    const qsizetype count = shownMedia(post).size();
    errand.say(count < 2 ? fixedText<"copyingPost">() : fixedText<"copyingPostFiles">().arg(count));
    try {
        const PostCopier::Outcome outcome = co_await m_providers->news.copier.copyPostToChat(post, chatId);
        if (outcome == PostCopier::Outcome::withoutMedia)
            errand.complain(fixedText<"couldNotFetchPostMedia">());
        else if (outcome == PostCopier::Outcome::sent && life.isCurrent())
            errand.say(fixedText<"postCopied">());
    } catch (const std::exception &error) {
        errand.complain(fixedText<"fileError">().arg(failureWords(error)));
    }
}
