/*
 * Keeps the running stories in one map and answers the requests to post, read, like, hide and mute
 * them. Requests for a single story pass through story(), or own() when only the author may act,
 * and both rest on isShownTo(), which also picks who hears of events and what a feed contains.
 * publish() stores the file, sets the timer for the end and spreads the news; end() is the one
 * place where a story leaves the map, reached by that timer or through remove(). Hiding, muting
 * and switched-off pushes are kept by user, outside the stories, and so outlast them.
 */
#include "stories.h"

#include "contacts.h"
#include "files.h"
#include "pushes.h"
#include "service/world/records.h"

using namespace std::chrono_literals;

namespace standin {

namespace {

// In bytes: 51200 kilobytes of 1024 each, the figure in the refusal below. A file of exactly this
// size still passes.
const qint64 largest = 52'428'800;

}

Stories::Stories(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/stories", [this](const Call &call) { return create(call); });
    router.add("PATCH", "/stories/{story}", [this](const Call &call) {
        Story &changed = own(call);
        changed.caption = call.text("caption");
        // Sent after the change, because tell() builds the records from the story as it stands.
        tell(changed, "story.updated");
        return record(changed, call.me);
    });
    router.add("DELETE", "/stories/{story}", [this](const Call &call) {
        remove(own(call));
        return Answer();
    });
    addReading(router);
    addHiding(router);
    addNotices(router);
}

void Stories::addReading(Router &router)
{
    router.add("GET", "/stories/feed", [this](const Call &call) {
        // A limit that isn't a number becomes 0 and gives an empty feed.
        return feed(call.me, call.query("limit").isEmpty() ? 50 : call.query("limit").toInt());
    });
    router.add("GET", "/stories/user/{user}", [this](const Call &call) {
        return QJsonObject{{"stories", running(call.id("user"), call.me)}};
    });
    router.add("POST", "/stories/{story}/view", [this](const Call &call) {
        view(story(call), call.me);
        return Answer();
    });
    router.add("POST", "/stories/{story}/like", [this](const Call &call) {
        Story &liked = story(call);
        if (liked.author == call.me)
            throw Refusal(403, "Nobody likes a story of their own");
        // Asked before the like is stored, or it would never look new. Liking again sends no push,
        // unless the like was taken back in between.
        if (!liked.likes.contains(call.me) && !m_withoutPushes.contains(liked.author))
            m_world.pushes->send({liked.author, {{"type", "story.liked"}, {"user_id", QString::number(liked.author)},
                                                 {"story_id", QString::number(liked.id)}}});
        liked.likes << call.me;
        // A like counts as a view too, so whoever likes a story also appears among its viewers.
        view(liked, call.me);
        return Answer();
    });
    router.add("DELETE", "/stories/{story}/like", [this](const Call &call) {
        // Only the like goes; the view that came with it stays.
        story(call).likes.remove(call.me);
        return Answer();
    });
    router.add("GET", "/stories/{story}/viewers", [this](const Call &call) { return viewers(own(call)); });
    router.add("POST", "/stories/{story}/report", [this](const Call &call) {
        if (story(call).author == call.me)
            throw Refusal(400, "This story is yours");
        return Answer();
    });
}

void Stories::addHiding(Router &router)
{
    router.add("GET", "/stories/hidden-from", [this](const Call &call) { return people(m_hiddenFrom[call.me], call.me); });
    router.add("POST", "/stories/hidden-from", [this](const Call &call) {
        // Keeps the id of the user record that was found, since people() looks ids up with at(),
        // which throws for an unknown one.
        const Id user = m_world.user(call.body["user_id"].toInteger()).id;
        // Covers running and later stories alike, because isShownTo() reads this set anew each
        // time.
        m_hiddenFrom[call.me] << user;
        m_world.hub.toUser(user, "story.author_hidden", {{"author_id", call.me}});
        return Answer();
    });
    router.add("DELETE", "/stories/hidden-from/{user}", [this](const Call &call) {
        m_hiddenFrom[call.me].remove(call.id("user"));
        m_world.hub.toUser(call.id("user"), "story.author_unhidden", {{"author_id", call.me}});
        return Answer();
    });
    router.add("GET", "/stories/{story}/hidden-from", [this](const Call &call) { return people(own(call).hiddenFrom, call.me); });
    router.add("POST", "/stories/{story}/hidden-from", [this](const Call &call) {
        const Id user = m_world.user(call.body["user_id"].toInteger()).id;
        // own() refuses before the set changes, so the notice below goes out only for the caller's
        // own story.
        own(call).hiddenFrom << user;
        m_world.hub.toUser(user, "story.hidden_for_me", {{"story_id", call.id("story")}, {"author_id", call.me}});
        return Answer();
    });
    router.add("DELETE", "/stories/{story}/hidden-from/{user}", [this](const Call &call) {
        own(call).hiddenFrom.remove(call.id("user"));
        m_world.hub.toUser(call.id("user"), "story.unhidden_for_me", {{"story_id", call.id("story")}, {"author_id", call.me}});
        return Answer();
    });
}

void Stories::addNotices(Router &router)
{
    router.add("POST", "/stories/mute/{user}", [this](const Call &call) {
        // Muting stops the push about a new story and marks the author in the feed; the stories
        // and their live events still arrive.
        m_muted[call.me] << call.id("user");
        return Answer();
    });
    router.add("DELETE", "/stories/mute/{user}", [this](const Call &call) {
        m_muted[call.me].remove(call.id("user"));
        return Answer();
    });
    router.add("GET", "/stories/push", [this](const Call &call) {
        // The set holds those who opted out, so a user who never chose has pushes on.
        return QJsonObject{{"enabled", !m_withoutPushes.contains(call.me)}};
    });
    router.add("PATCH", "/stories/push", [this](const Call &call) {
        // A missing or non-boolean "enabled" reads as false and switches the pushes off.
        if (call.body["enabled"].toBool())
            m_withoutPushes.remove(call.me);
        else
            m_withoutPushes << call.me;
        return Answer();
    });
}

void Stories::view(Story &story, Id viewer)
{
    // Authors don't count as viewers, and a second view keeps the time of the first and sends
    // nothing.
    if (story.author == viewer || story.views.contains(viewer))
        return;
    story.views[viewer] = QDateTime::currentDateTimeUtc();
    const QJsonObject what{{"story_id", story.id}, {"viewer", QJsonObject{{"id", viewer}}}};
    for (const Id user : {story.author, viewer})
        m_world.hub.toUser(user, "story.viewed", what);
}

Answer Stories::create(const Call &call)
{
    const Form form(call.request);
    // The user id keeps equal keys of two users apart. The space is needed too: without it user 1
    // with key "23" and user 12 with key "3" would both give "123".
    const QString key = QString::number(call.me) + ' ' + form.fields["idempotency_key"];
    // A repetition gets the story it made before, but once that story has ended the same key
    // publishes a new one.
    if (!form.fields["idempotency_key"].isEmpty() && m_byKey.contains(key) && m_stories.contains(m_byKey[key]))
        return record(m_stories.at(m_byKey[key]), call.me);
    const Upload &media = form.file("file");
    if (media.data.size() > largest) {
        const QString reason = "The file must not be greater than 51200 kilobytes.";
        throw Refusal(413, reason, {{"error", reason}});
    }
    Story story;
    story.author = call.me;
    story.type = form.fields["media_type"];
    story.caption = form.fields["caption"];
    story.durationMs = form.fields["duration_ms"].toInt();
    story.isArchived = form.fields["archive_in_profile"] == u"1";
    // Stops at the first index that is missing: fields [0], [1] and [3] hide the story from two
    // users.
    for (int i = 0; form.fields.contains(QString("hidden_from_user_ids[%1]").arg(i)); ++i)
        story.hiddenFrom << form.fields[QString("hidden_from_user_ids[%1]").arg(i)].toLongLong();
    // publish() runs before the entry is made, so a refusal leaves no key behind. Posts without a
    // key share one entry per user, which serves only the next line, as the check above ignores
    // empty keys.
    m_byKey[key] = publish(story, media);
    return record(m_stories.at(m_byKey[key]), call.me);
}

Id Stories::publish(Story story, const Upload &media)
{
    // Comes first because it may refuse: at this point there is no id, file or timer to undo.
    m_world.files->take(story.author, media.data.size());
    story.id = m_world.newId();
    story.media = "/media/" + m_world.files->add(media, "stories").path;
    story.at = QDateTime::currentDateTimeUtc();
    // Captures the id, not the story, which may be gone by then. The handle must be set before the
    // story is copied into the map, or end() would find none to cancel.
    story.end = m_world.deadlines.after(24h, [this, id = story.id] { end(id); });
    m_stories[story.id] = story;
    tell(story, "story.created");
    // Pushes go only to contacts, never to the author, while tell() reaches the author as well.
    // Being a contact isn't enough, as the story may be hidden from that user.
    for (const Id user : m_world.contacts->of(story.author)) {
        if (isShownTo(story, user) && !m_muted[user].contains(story.author) && !m_withoutPushes.contains(user))
            m_world.pushes->send({user, {{"type", "story.created"}, {"user_id", QString::number(story.author)},
                                         {"story_id", QString::number(story.id)}}});
    }
    return story.id;
}

// Authors always see their own. Anyone else must be a contact, be on neither hidden list, the
// story's or the author's, and not be blocked by the author.
bool Stories::isShownTo(const Story &story, Id viewer) const
{
    return viewer == story.author || (m_world.contacts->areContacts(viewer, story.author)
        && !story.hiddenFrom.contains(viewer) && !m_hiddenFrom.value(story.author).contains(viewer)
        && !m_world.contacts->hasBlocked(story.author, viewer));
}

void Stories::tell(const Story &story, const QString &event)
{
    const bool isDeleted = event == u"story.deleted";
    // Each user gets a record of their own, since viewed_by_me and liked_by_me depend on the
    // viewer. Visibility is judged now, so someone the story was hidden from meanwhile doesn't
    // hear of its deletion.
    for (const auto &[id, user] : m_world.users) {
        if (isShownTo(story, id))
            m_world.hub.toUser(id, event, isDeleted ? QJsonObject{{"story_id", story.id}, {"user_id", story.author}}
                                                    : record(story, id));
    }
}

void Stories::end(Id id)
{
    // Taking the node out keeps the story alive until this method returns, while requests no
    // longer find it. A second call for the same id finds nothing and stops.
    auto gone = m_stories.extract(id);
    if (!gone)
        return;
    Story &story = gone.mapped();
    // Matters when the author deletes early and the timer is still waiting.
    m_world.deadlines.cancel(story.end);
    if (!story.isArchived)
        m_world.files->remove(story.media, story.author);
    tell(story, "story.deleted");
}

void Stories::remove(Story &story)
{
    // Archiving spares the file only when the day runs out; a deletion takes the file too. The
    // reference is dead after end().
    story.isArchived = false;
    end(story.id);
}

void Stories::removeAll(Id author)
{
    for (auto next = m_stories.begin(); next != m_stories.end();) {
        // Steps on before the removal, which invalidates only the iterator of the story removed.
        Story &story = next++->second;
        if (story.author == author)
            remove(story);
    }
}

Story &Stories::story(const Call &call)
{
    const auto found = m_stories.find(call.id("story"));
    if (found == m_stories.end())
        throw Refusal(404, "Story not found");
    if (!isShownTo(found->second, call.me))
        throw Refusal(403, "This story is not for you");
    return found->second;
}

Story &Stories::own(const Call &call)
{
    // Unknown and hidden stories are refused here already; what remains is a visible story by
    // someone else.
    Story &found = story(call);
    if (found.author != call.me)
        throw Refusal(403, "This story is not yours");
    return found;
}

QJsonObject Stories::record(const Story &story, Id viewer) const
{
    // The expiry is computed from the time of posting and must agree with the 24 hours of the
    // timer in publish().
    QJsonObject record{{"id", story.id}, {"user_id", story.author}, {"media_url", story.media}, {"media_type", story.type},
        {"created_at", timeText(story.at)}, {"expires_at", timeText(story.at.addDays(1))},
        {"caption", story.caption.isEmpty() ? QJsonValue() : story.caption}, {"view_count", story.views.size()},
        {"like_count", story.likes.size()}, {"viewed_by_me", story.views.contains(viewer)},
        {"liked_by_me", story.likes.contains(viewer)}};
    if (story.type == u"image")
        record["thumbnail_url"] = story.media;
    if (story.durationMs > 0)
        record["duration_ms"] = story.durationMs;
    return record;
}

QJsonArray Stories::running(Id author, Id viewer) const
{
    QJsonArray list;
    for (const auto &[id, story] : m_stories) {
        if (story.author == author && isShownTo(story, viewer))
            list << record(story, viewer);
    }
    return list;
}

// Own stories first, then authors with something new.
QJsonObject Stories::feed(Id viewer, int limit) const
{
    QJsonArray groups, seen;
    QList<Id> authors{viewer};
    // Goes from the highest id down, so authors stand in the order of their latest story: with 1
    // by A, 2 by B and 3 by A, A comes before B.
    for (auto it = m_stories.rbegin(); it != m_stories.rend(); ++it) {
        if (!authors.contains(it->second.author))
            authors << it->second.author;
    }
    for (const Id author : authors) {
        const QJsonArray stories = running(author, viewer);
        // Skips authors whose stories are all hidden from the viewer, and the viewer too when they
        // have none.
        if (stories.isEmpty())
            continue;
        const bool hasNew = author != viewer && std::any_of(stories.begin(), stories.end(),
            [](const QJsonValue &story) { return !story["viewed_by_me"].toBool(); });
        (author == viewer || hasNew ? groups : seen) << QJsonObject{
            {"user", userRecord(m_world, m_world.users.at(author), viewer)}, {"stories", stories}, {"has_unviewed", hasNew},
            {"is_self", author == viewer}, {"notifications_muted", m_muted.value(viewer).contains(author)}};
    }
    for (const QJsonValue group : seen)
        groups << group;
    // Cuts from the end, so groups already seen go first: with a limit of 2, own stories and one
    // new author stay and a seen author drops out.
    while (groups.size() > limit)
        groups.removeLast();
    return {{"groups", groups}};
}

QJsonArray Stories::viewers(const Story &story) const
{
    QJsonArray list;
    // In order of user id, not of time, because the views are a map by user.
    for (const auto &[user, time] : story.views.asKeyValueRange()) {
        const User &viewer = m_world.users.at(user);
        const QJsonObject person{{"id", user}, {"name", viewer.name}, {"avatar_url", viewer.avatar}};
        list << QJsonObject{{"user", person}, {"viewed_at", timeText(time)}, {"liked", story.likes.contains(user)}};
    }
    return list;
}

QJsonObject Stories::people(const QSet<Id> &ids, Id viewer) const
{
    QJsonArray list;
    for (const Id id : ids)
        list << userRecord(m_world, m_world.users.at(id), viewer);
    return {{"users", list}};
}

}
