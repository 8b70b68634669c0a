#pragma once

#include "request.h"

namespace standin {

// What a call may carry: parameters, body and headers, as the service describes them. Whatever else comes is refused,
// so that a client can't come to rely on a service that is more patient than the real one.
class Terms
{
public:
    // Those of a route ("POST", "/chats/{chat}/typing"). Ends the program when the table has none.
    static const Terms &of(const QString &method, const QString &pattern);

    // What is wrong with the request; null when nothing is.
    QString faultIn(const Request &request, const QHash<QString, QString> &steps) const;

    enum Headers { Json = 0, Device = 1, Key = 2, Keyed = 4 | Device | Key, Multipart = 8, Either = 16, Foreign = 32 };

    QString query;
    QString body;
    int headers = Json;

private:
    QString headerFault(const Request &request) const;
    QString bodyFault(const Request &request) const;
};

}
