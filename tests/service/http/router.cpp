/*
 * Finds the route for a request, checks it and calls its handler. insert() keeps the routes sorted
 * by how many names their patterns hold, so route() can take the first that matches. It then
 * checks sign-in and the route's terms before the handler gets a Call; a Refusal thrown there
 * becomes the answer.
 */
#include "router.h"

namespace standin {

namespace {

bool isName(const QString &step) { return step.startsWith('{'); }

std::optional<QHash<QString, QString>> match(const QStringList &steps, const QStringList &pattern)
{
    QHash<QString, QString> found;
    for (int i = 0; i < pattern.size(); ++i) {
        // Takes the whole rest: for "/media/{**}" the path "/media/a/b.png" gives "a/b.png" under
        // "**".
        if (pattern[i] == u"{**}")
            return found.insert("**", steps.mid(i).join('/')), found;
        if (i >= steps.size() || (!isName(pattern[i]) && pattern[i] != steps[i]))
            return {};
        // Stored without the braces: "{chat}" becomes "chat".
        if (isName(pattern[i]))
            found.insert(pattern[i].mid(1, pattern[i].size() - 2), steps[i]);
    }
    if (steps.size() != pattern.size())
        return {};
    return found;
}

QJsonObject readBody(const Request &request)
{
    if (!request.header("content-type").startsWith("application/x-www-form-urlencoded"))
        return request.json();
    QJsonObject fields;
    for (const auto &[key, value] : QUrlQuery(QString::fromUtf8(request.body)).queryItems(QUrl::FullyDecoded))
        fields[key] = value;
    return fields;
}

}

Id Call::id(const QString &step) const
{
    // A step that is missing or no number throws, and route() answers with 404.
    bool isNumber = false;
    const Id id = steps.value(step).toLongLong(&isNumber);
    if (!isNumber)
        throw Refusal(404, "Not found");
    return id;
}

void Router::add(const QString &method, const QString &pattern, Handler handler)
{
    // The flags are isRest and isOpen; the 0 is replaced by insert().
    insert({method, pattern.split('/'), handler, true, false, 0, &Terms::of(method, pattern)});
}

void Router::addOpen(const QString &method, const QString &pattern, Handler handler)
{
    insert({method, pattern.split('/'), handler, true, true, 0, &Terms::of(method, pattern)});
}

void Router::addRoot(const QString &method, const QString &pattern, Handler handler)
{
    insert({method, pattern.split('/'), handler, false, true});
}

void Router::insert(Route route)
{
    route.names = std::count_if(route.pattern.begin(), route.pattern.end(), isName);
    // The place is before the first route with more names, so "/chats/archived" comes before
    // "/chats/{chat}" whichever was added first. Among equals the earlier one stays ahead.
    const auto place = std::find_if(m_routes.begin(), m_routes.end(), [&](auto &r) { return r.names > route.names; });
    m_routes.insert(place, route);
}

Answer Router::route(const Request &request, const QString &device) const
{
    const QStringList steps = request.path.split('/');
    // HEAD runs the handler for GET; Connection leaves the body out when sending.
    const QString method = request.method == u"HEAD" ? QString("GET") : request.method;
    for (const Route &route : m_routes) {
        if (route.isRest != request.isRest || route.method != method)
            continue;
        const auto found = match(steps, route.pattern);
        if (!found)
            continue;
        // Checked only after a match, so an unknown path gives 404 even to who is signed out.
        if (!route.isOpen && request.user == 0)
            return {401, R"({"message":"Unauthenticated."})"};
        const bool isClients = request.number > 0;      // people whom a test moves have no headers
        // A null text means no fault; an empty one that is not null would still refuse.
        const QString fault = isClients && route.terms ? route.terms->faultIn(request, *found) : QString();
        if (!fault.isNull())
            return refuse(request, fault);
        try {
            // Call refers to the request without copying it, so a handler must not keep the Call
            // beyond its return.
            return route.handler({request, request.user, *found, readBody(request), device});
        } catch (const Refusal &refusal) {
            return {refusal.body, refusal.status};
        }
    }
    // Reported only for REST requests that a client sent; the answer is 404 either way.
    if (request.isRest && request.number > 0)
        onFault("unknown: " + request.method + ' ' + request.path);
    return {404, R"({"message":"The route could not be found."})"};
}

Answer Router::refuse(const Request &request, const QString &fault) const
{
    onFault("refused: " + request.method + ' ' + request.path + ": " + fault);
    return {QJsonObject{{"message", fault}}, 422};
}

}
