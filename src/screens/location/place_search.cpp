/*
 * Searches for places once typing pauses and hands the hits to QML. setText() restarts the pause
 * with each change, search() asks the service, and show() publishes the result. A turn makes sure
 * that only the latest search is shown.
 */
#include "place_search.h"

#include "utils/background.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

void PlaceSearch::setText(const QString &text)
{
    if (std::exchange(m_text, text) == text)
        return;
    emit textChanged();
    m_pause.stop();
    // The pause starts anew with each letter, so only text that has stood for 450 ms is searched
    // for.
    if (text.trimmed().size() >= GeoSearch::leastLetters)
        return m_pause.start(450ms, [this] { inBackground(search()); });
    m_hits.clear();
    emit hitsChanged();
    if (text.isEmpty()) {                                   // the search is over: what comes now isn't wanted
        m_searches.next();
        show({});
    }
}

QCoro::Task<> PlaceSearch::search()
{
    const Turn turn = m_searches.next();
    m_isSearching = true;
    emit searchingChanged();
    const QList<GeoHit> hits = co_await m_places.search(m_text, m_near);
    // An answer overtaken by a newer search, or by an emptied text, is dropped.
    if (turn.isCurrent())
        show(hits);
}

void PlaceSearch::show(const QList<GeoHit> &hits)
{
    m_hits = hits;
    m_isSearching = false;
    emit hitsChanged();
    emit searchingChanged();
}

QVariantList PlaceSearch::hitsInQml() const
{
    QVariantList rows;
    for (const GeoHit &hit : m_hits)
        rows.append(QVariantMap{{u"title"_s, hit.title}, {u"subtitle"_s, hit.subtitle}});
    return rows;
}
