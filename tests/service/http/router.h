#pragma once

#include "answer.h"
#include "terms.h"

#include <functional>

namespace standin {

// Who did something, on which device, under which key.
struct Cause
{
    Id user = 0;
    QString key;
    QString device;
};

// A request as its handler sees it.
struct Call
{
    const Request &request;
    Id me = 0;                              // 0 = signed out
    QHash<QString, QString> steps;          // "{chat}" of the pattern, by name
    QJsonObject body;                       // of a form too
    QString device;

    Id id(const QString &step) const;       // refuses what is no number
    QString text(const QString &key) const { return body[key].toString(); }
    QString query(const QString &key) const { return request.value(key); }
    bool flag(const QString &key) const { return query(key) == u"1" || query(key) == u"true"; }
    QString key() const { return QString::fromLatin1(request.header("Idempotency-Key")); }
    Cause cause() const { return {me, key(), device}; }
};

// Finds the handler of a request. Where several patterns fit, the one with the fewest "{…}" counts.
class Router
{
public:
    using Handler = std::function<Answer(const Call &)>;

    void add(const QString &method, const QString &pattern, Handler handler);       // for who is signed in
    void addOpen(const QString &method, const QString &pattern, Handler handler);   // for everybody
    void addRoot(const QString &method, const QString &pattern, Handler handler);   // outside the REST base, open

    Answer route(const Request &request, const QString &device) const;

    // A client has sent what it may not send. Told where the service runs; otherwise it is printed.
    static inline std::function<void(const QString &)> onFault = [](const QString &fault) { qWarning("%s", qPrintable(fault)); };

private:
    struct Route
    {
        QString method;
        QStringList pattern;
        Handler handler;
        bool isRest;
        bool isOpen;
        int names = 0;
        const Terms *terms = nullptr;               // none outside the REST base
    };

    void insert(Route route);
    Answer refuse(const Request &request, const QString &fault) const;

    QList<Route> m_routes;
};

}
