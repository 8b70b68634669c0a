/*
 * Keeps the people known so far, who of them is chosen and whom the service found, and turns that
 * into sorted rows. People come in through know() and setFound(), choose() marks ids, and listed()
 * filters and orders. `m_places` maps an id to its index in `m_known`, so the two have to change
 * together.
 */
#include "hide_from_list.h"

void HideFromList::know(const User &person)
{
    if (m_places.contains(person.id))
        return;
    m_places.insert(person.id, m_known.size());
    m_known.append(person);
}

void HideFromList::setFound(const QList<User> &people)
{
    m_found.clear();
    for (const User &person : people) {
        know(person);
        // know() leaves somebody who is already there as they were, so the service's data is
        // written over them here; their place stays.
        m_known[m_places[person.id]] = person;
        m_found.insert(person.id);
    }
}

void HideFromList::choose(qint64 userId, bool isChosen)
{
    if (isChosen)
        m_chosen.insert(userId);
    else
        m_chosen.remove(userId);
}

void HideFromList::keepChosenOnly()
{
    // Copied before the clearing, since chosen() reads `m_known`. The marks in `m_chosen` stay.
    const QList<User> people = chosen();
    m_known.clear();
    m_places.clear();
    m_found.clear();
    for (const User &person : people)
        know(person);
}

std::optional<User> HideFromList::person(qint64 userId) const
{
    return m_places.contains(userId) ? std::optional(m_known[m_places[userId]]) : std::nullopt;
}

QList<User> HideFromList::chosen() const
{
    QList<User> people;
    std::copy_if(m_known.begin(), m_known.end(), std::back_inserter(people), [this](const User &person) { return isChosen(person.id); });
    return people;
}

QList<ListedPerson> HideFromList::listed(const QString &query, const NameOf &nameOf) const
{
    const QString sought = query.trimmed().toLower();
    std::vector<std::pair<QString, ListedPerson>> rows;     // by what they are sorted
    for (const User &person : m_known) {
        const QString name = nameOf(person), lowered = name.toLower();
        const bool matches = m_found.contains(person.id) || lowered.contains(sought) || person.name.toLower().contains(sought)
                             || person.zid.toLower().contains(sought);
        if (!sought.isEmpty() && !matches)
            continue;
        // Without a query the chosen share an empty key, so the stable sort leaves them in the
        // order in which they became known. If Zoe and then Adam are chosen, and Carl and bob
        // aren't, the rows are Zoe, Adam, bob, Carl. With a query the chosen go by name too.
        const bool keepsItsPlace = isChosen(person.id) && sought.isEmpty();
        rows.emplace_back(keepsItsPlace ? QString() : lowered, ListedPerson{person.id, name, person.fullAvatarUrl(), person.zid, isChosen(person.id)});
    }
    std::stable_sort(rows.begin(), rows.end(), [](const auto &one, const auto &other) {
        return one.second.isChosen != other.second.isChosen ? one.second.isChosen : one.first < other.first;
    });
    QList<ListedPerson> people;
    for (const auto &[key, person] : rows)
        people.append(person);
    return people;
}
