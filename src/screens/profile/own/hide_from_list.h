#pragma once

#include "models/user.h"
#include "screens/settings/listed_person.h"

#include <QSet>

// The people among whom the user chooses those who aren't to see their stories.
class HideFromList
{
public:
    using NameOf = std::function<QString(const User &)>;    // as the user knows them

    void know(const User &person);                          // what is known of them already stays
    void setFound(const QList<User> &people);               // by the service, for the query; they stay known
    void choose(qint64 userId, bool isChosen);
    void keepChosenOnly();

    bool isChosen(qint64 userId) const { return m_chosen.contains(userId); }
    std::optional<User> person(qint64 userId) const;
    QList<User> chosen() const;                             // in the order in which they became known
    QList<ListedPerson> listed(const QString &query, const NameOf &nameOf) const;

private:
    QList<User> m_known;
    QHash<qint64, qsizetype> m_places;                      // among these
    QSet<qint64> m_chosen;
    QSet<qint64> m_found;
};
