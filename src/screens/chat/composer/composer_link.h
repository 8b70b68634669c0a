#pragma once

#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonObject>
#include <QQmlEngine>
#include <QSet>

class ApiService;

// What the composer says of the page that its text names.
struct PagePlate
{
    Q_GADGET
    QML_VALUE_TYPE(pagePlate)
    Q_PROPERTY(bool isShown MEMBER isShown CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString subtitle MEMBER subtitle CONSTANT)
    Q_PROPERTY(QString pictureUrl MEMBER pictureUrl CONSTANT)

public:
    bool isShown = false;
    QString title;
    QString subtitle;
    QString pictureUrl;

    bool operator==(const PagePlate &) const = default;
};

// The first page that the composer's text names, and the preview of it that goes out with the message. Each page is asked
// for once.
class ComposerLink : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a composer")
    Q_PROPERTY(PagePlate plate READ plate NOTIFY changed)

public:
    explicit ComposerLink(ApiService &api) : m_api(api) {}

    void watch(const QString &text);                            // as it is now; looked at when the user pauses
    PagePlate plate() const;
    QJsonObject metaFor(const QString &text) const;             // of a message with that text
    void forget();                                              // the message has gone
    Q_INVOKABLE void dismiss();                                 // this page is to have no preview

signals:
    void changed();

private:
    void setAddress(const QString &address);
    QCoro::Task<> fetch(QString address);
    bool isLoading() const { return !m_address.isEmpty() && !m_previews.contains(m_address); }

    ApiService &m_api;
    QString m_address;                                          // null = the text names none
    bool m_isDismissed = false;
    QHash<QString, QJsonObject> m_previews;                     // by address; empty = there is none
    QSet<QString> m_asked;
    Timer m_pause;
    Turns m_life;
};
