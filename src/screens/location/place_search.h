/*
 * Holds the typed text, the hits for it and whether a search is running. QML writes the text and
 * reads titles and subtitles, while LocationMap reads the hits with their places and picks one by
 * index.
 */
#pragma once

#include "services/location/geo_search.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

// Places for what is being typed.
class PlaceSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a map")
    Q_PROPERTY(QString text MEMBER m_text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(QVariantList hits READ hitsInQml NOTIFY hitsChanged)         // `title`, `subtitle`
    Q_PROPERTY(bool isSearching READ isSearching NOTIFY searchingChanged)

public:
    // The places are kept as a reference, so they must outlive this object.
    PlaceSearch(GeoSearch &places, GeoPoint near, QObject *parent) : QObject(parent), m_places(places), m_near(near) {}

    void setText(const QString &text);
    const QList<GeoHit> &hits() const { return m_hits; }
    bool isSearching() const { return m_isSearching; }

signals:
    void textChanged();
    void hitsChanged();
    void searchingChanged();

private:
    QCoro::Task<> search();
    void show(const QList<GeoHit> &hits);
    // Keeps the order of m_hits, so an index from QML fits hits().
    QVariantList hitsInQml() const;

    GeoSearch &m_places;
    // Fixed at creation; it doesn't follow a share that moves.
    const GeoPoint m_near;
    QString m_text;
    QList<GeoHit> m_hits;
    bool m_isSearching = false;
    Timer m_pause;
    // Advanced by each search and by an emptied text.
    Turns m_searches;
};
