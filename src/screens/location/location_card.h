/*
 * Gives QML one look for a message's location, made anew from the message and width that QML sets
 * and from the live state, and an action that opens the map.
 */
#pragma once

#include "location_look.h"
#include "providers/chat/messages/message_order.h"
#include "utils/timer.h"

#include <QQmlParserStatus>

class SessionProviders;

// The map card of one message, as its place is now.
class LocationCard : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(MessagePtr message MEMBER m_message NOTIFY messageChanged)
    Q_PROPERTY(qreal width MEMBER m_width NOTIFY widthChanged)
    Q_PROPERTY(LocationLook look READ look NOTIFY changed)

public:
    const LocationLook &look() const { return m_look; }
    Q_INVOKABLE void openMap();

    void classBegin() override {}
    void componentComplete() override;

signals:
    void messageChanged();
    void widthChanged();
    void changed();

private:
    const Attachment *file() const;
    void refresh();
    QString avatarUrl() const;

    // Null until componentComplete().
    SessionProviders *m_providers = nullptr;
    MessagePtr m_message;
    // The message last handed to the provider's seed(); another id leads to a new seeding.
    qint64 m_seededId = 0;
    qreal m_width = 0;
    qreal m_mapWidth = 0;                                   // for which the picture was asked
    LocationLook m_look;
    // Started once a look is live, it renews ages and remaining times, which change without a
    // signal.
    Timer m_ageing;
};
