#include "story_watcher.h"

#include "texts/interface_text.h"
#include "utils/clock.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"
#include "utils/plural.h"
#include "utils/shown_name.h"
#include "utils/time_text.h"

using namespace Qt::StringLiterals;

namespace {

bool tellsOfLike(const QJsonObject &json)
{
    return json::isTrue(json[u"liked"]) || json::isTrue(json[u"is_liked"]) || json::isTrue(json[u"has_liked"])
        || (json::has(json, "liked_at") && json[u"liked_at"] != u""_s);
}

} // namespace

QList<StoryWatcher> StoryWatcher::listOf(const QList<QJsonObject> &entries)
{
    if (!entries.isEmpty())
        DebugLogService::upload(u"[Viewers] sample keys="_s + entries.first().keys().join(u','));
    QList<StoryWatcher> watchers;
    for (const QJsonObject &entry : entries) {
        const QJsonObject person = json::object(entry[u"user"]).value_or(entry);
        watchers.append({json::strictInt(person[u"id"]).value_or(0), shownName(json::text(person[u"name"])), json::text(person[u"avatar_url"]),
                         json::text((json::has(entry, "viewed_at") ? entry : person)[u"viewed_at"]),
                         tellsOfLike(entry) || tellsOfLike(person)});
    }
    std::ranges::stable_sort(watchers, std::greater(), [](const StoryWatcher &one) { return std::tie(one.hasLiked, one.viewedAt); });
    return watchers;
}

QString StoryWatcher::when() const
{
    const auto time = json::time(viewedAt);
    if (!time)
        return {};
    const QString hour = time_text::hourAndMinute(*time);
    const QDateTime local = time->toLocalTime();
    switch (local.date().daysTo(Clock::current().now().date())) {
    case 0: return fixedText<"storyViewedToday">().arg(hour);
    case 1: return fixedText<"storyViewedYesterday">().arg(hour);
    default: return fixedText<"storyViewedOn">().arg(local.toString(u"dd.MM"), hour);
    }
}

QString watchersTitle(int count)
{
    const QString many = fixedText<"manyStoryViewers">();
    return u"%1 %2"_s.arg(count).arg(russianPlural(count, fixedText<"oneStoryViewer">(), many, many));
}
