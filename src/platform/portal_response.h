#pragma once

#include "utils/deferred.h"

#include <QObject>
#include <QVariantMap>

// The answer of a desktop portal, which comes as a signal on an object of its own for each request.
class PortalResponse : public QObject
{
    Q_OBJECT

public:
    PortalResponse();

    QString token() const { return m_token; }                  // goes into the request as "handle_token"
    Deferred<std::optional<QVariantMap>> results;              // none: it was cancelled

    void cancel();                                             // closes what the portal shows

private slots:
    void onResponse(uint code, const QVariantMap &values);

private:
    QString m_token;
    QString m_path;                                            // of the request's object
};
