#pragma once

#include <QNetworkAccessManager>

#include <memory>
#include <optional>

// Connections for downloads, six to a host at most; each file of a foreign host has its own. All such networks work on one
// thread beside the program's, which only makes and keeps them.
class MediaNetwork : public QObject
{
public:
    static std::shared_ptr<MediaNetwork> make();

    QNetworkReply *get(const QNetworkRequest &request);     // for that thread

private:
    std::optional<QNetworkAccessManager> m_connections;     // from the first request on
};
