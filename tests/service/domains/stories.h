#pragma once

#include "service/http/form.h"
#include "service/world/world.h"

namespace standin {

struct Story
{
    Id id = 0;
    Id author = 0;
    QString media;                      // path from the service's root
    QString type;                       // "image", "video"
    QString caption;
    QDateTime at;
    int durationMs = 0;
    QMap<Id, QDateTime> views;
    QSet<Id> likes;
    QSet<Id> hiddenFrom;
    bool isArchived = false;            // its file outlasts the day
    Deadlines::Handle end = 0;
};

// Stories: a day long, for the author's contacts except those they are hidden from.
class Stories
{
public:
    explicit Stories(World &world);

    Id publish(Story story, const Upload &media);       // refuses when the author's storage is full
    void removeAll(Id author);

private:
    void addReading(Router &router);
    void addHiding(Router &router);
    void addNotices(Router &router);
    Answer create(const Call &call);
    void view(Story &story, Id viewer);
    QJsonObject feed(Id viewer, int limit) const;
    QJsonArray running(Id author, Id viewer) const;
    QJsonObject record(const Story &story, Id viewer) const;
    QJsonArray viewers(const Story &story) const;
    QJsonObject people(const QSet<Id> &ids, Id viewer) const;
    bool isShownTo(const Story &story, Id viewer) const;
    void tell(const Story &story, const QString &event);
    void end(Id story);
    void remove(Story &story);
    Story &story(const Call &call);                     // refuses what the caller may not see
    Story &own(const Call &call);

    World &m_world;
    std::map<Id, Story> m_stories;
    QHash<Id, QSet<Id>> m_hiddenFrom;                   // all stories of the author
    QHash<Id, QSet<Id>> m_muted;                        // authors without notices, by user
    QSet<Id> m_withoutPushes;
    QHash<QString, Id> m_byKey;
};

}
