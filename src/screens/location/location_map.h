/*
 * Holds the state of the map page and what QML may ask of it. QML calls the invokable methods, and
 * the answers come back as changed properties or as signals that ask for a dialog or say that the
 * chat is hidden. Two things place the map: m_shown follows the provider, and m_camera, when set,
 * holds the view elsewhere.
 */
#pragma once

#include "map_rows.h"
#include "place_search.h"
#include "services/location/map_kit.h"

#include <QQmlParserStatus>

class AppToast;
class LiveLocationProvider;
class SessionProviders;

// The map of one shared place, and what its owner does there.
class LocationMap : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QVariant location MEMBER m_location NOTIFY changed)          // as the page was opened
    Q_PROPERTY(QString mapUrl READ mapUrl NOTIFY changed)
    Q_PROPERTY(QSize mapPixels READ mapPixels CONSTANT)
    Q_PROPERTY(QVariantList rows READ rows NOTIFY rowsChanged)
    Q_PROPERTY(PlaceSearch *search READ search NOTIFY changed)
    Q_PROPERTY(bool isPicking READ isPicking NOTIFY changed)
    Q_PROPERTY(bool isAdjusting READ isAdjusting NOTIFY changed)
    Q_PROPERTY(QString banner READ banner NOTIFY changed)
    Q_PROPERTY(QVariantList radii READ radii CONSTANT)                      // `metres`, 0 = no warning; `label`

public:
    static void open(const QObject &from, const LiveLocation &location);

    // Empty until componentComplete() has run, since the place isn't known before.
    QString mapUrl() const { return m_providers ? MapKit::staticMapUrl(view()) : QString(); }
    QSize mapPixels() const { return view().pixels(); }
    QVariantList rows() const;
    PlaceSearch *search() const { return m_search; }
    bool isPicking() const { return m_isPicking; }
    bool isAdjusting() const { return m_adjusted.has_value(); }
    QString banner() const;
    static QVariantList radii();

    Q_INVOKABLE void choose(const QString &row);
    Q_INVOKABLE void centre();
    Q_INVOKABLE void goToMe();
    Q_INVOKABLE void extend(int seconds);
    Q_INVOKABLE void removeDestination();
    Q_INVOKABLE void startPicking();
    Q_INVOKABLE void stopPicking();
    Q_INVOKABLE void pickHit(int index);
    Q_INVOKABLE void pickAt(QPointF fromCentre);            // in pixels of the map's picture
    Q_INVOKABLE void saveDestination(const QString &title, int radiusM);

    void classBegin() override {}
    void componentComplete() override;

signals:
    void changed();
    void rowsChanged();
    // extend() takes the answer, in seconds.
    void durationWanted();
    void destinationMenuWanted();
    // The answer goes to saveDestination(), which adds the place kept in m_picked.
    void destinationWanted(const QString &title, int radiusM);
    void hidden();                                          // its chat is locked, or gone

private:
    LiveLocationProvider &live() const;
    MapKit::View view() const;
    std::optional<LiveLocation> own() const;                // where it is this chat's
    QString sharer() const;
    void refresh();
    void lookAtChat();
    void adjust(const GeoTarget &target);
    void commit();
    // All parameters are values, since references could dangle once the coroutine waits. An empty
    // text means that nothing is said for that result.
    QCoro::Task<> report(QCoro::Task<bool> deed, QString done, QString failed = {});
    QCoro::Task<bool> prolong(int seconds);
    QCoro::Task<bool> setDestination(GeoTarget target, int radiusM);
    QCoro::Task<bool> clearDestination();
    QCoro::Task<bool> openRoute();
    QCoro::Task<bool> findMe();
    void say(const QString &text, bool isError);

    SessionProviders *m_providers = nullptr;
    AppToast *m_toast = nullptr;
    PlaceSearch *m_search = nullptr;
    QVariant m_location;
    // The last known state, from which the ids of chat, message and user are read.
    LiveLocation m_shown;
    // Kept so that refresh() can compare and signal only a difference.
    QList<MapRow> m_rows;
    std::optional<GeoPoint> m_camera;                       // none: it follows the shown place
    // True from startPicking() until stopPicking(), also while a target is being adjusted.
    bool m_isPicking = false;
    // Set once a target is chosen; commit() does nothing without it.
    std::optional<GeoTarget> m_adjusted;
    GeoPoint m_picked;                                      // of which the dialog asks
    bool m_wasListed = false;                               // its chat
    Timer m_ageing;
    // findMe() takes a turn and checks it after its wait; centre() and adjust() outdate it.
    Turns m_moves;                                          // to another place on the map, by the user
    // Nothing advances it; its turn tells report() whether the page is still there.
    Turns m_life;
};

// open() packs a LiveLocation into a QVariant, and componentComplete() takes it out again.
Q_DECLARE_METATYPE(LiveLocation)
