#pragma once

#include "media_file_cache.h"
#include "services/transport/media_download.h"
#include "shared_places.h"

// Fetches media files, ten at once. Those that the service has no more, as it said a short while ago, fail at once.
class DeadAwareFileService : public QObject
{
public:
    // Files grow in the folder. One that takes longer than `longest` begins anew when no other waits; none = all stay.
    explicit DeadAwareFileService(const QString &folder, std::optional<milliseconds> longest = {})
        : m_folder(folder), m_places(10, longest) {}

    using Download = std::shared_ptr<const MediaDownload>;                          // its file goes with it
    // A complete one, or throws ApiException for a refusal and TransportException when the way was broken.
    QCoro::Task<Download> fetch(MediaRequest request);
    void leaveConnections();                // they may be dead without a word

private:
    void noteRefusal(const QString &url);

    const QString m_folder;
    std::array<std::shared_ptr<MediaNetwork>, 2> m_networks{MediaNetwork::make(), MediaNetwork::make()};
                                            // each opens six connections to a host at most
    int m_turn = 0;
    QHash<QString, QDateTime> m_refused;    // until then nobody asks for these again
    SharedPlaces m_places;
};
