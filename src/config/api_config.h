#pragma once

#include <QProcessEnvironment>
#include <QString>

// Every address, key and product text in one place. Each has a variable of its own in the environment
// (the name in the comment); KOLTA_SERVICE alone aims the whole program at another service.
struct ApiConfig
{
    QString serviceOrigin;          // KOLTA_SERVICE          https://host, without a trailing "/"
    QString baseUrl;                // KOLTA_API_URL          <origin>/api
    QString storageUrl;             // KOLTA_MEDIA_URL        <origin>/media: attachments, avatars
    QString stickerUrl;             // KOLTA_STORAGE_URL      <origin>/storage: stickers
    QString updateFeedUrl;          // KOLTA_UPDATE_FEED_URL  <origin>/versions.json
    QString termsUrl;               // KOLTA_TERMS_URL        <origin>/terms
    QString socketUrl;              // KOLTA_SOCKET_URL       wss://host/app
    QString socketKey;              // KOLTA_SOCKET_KEY
    QString publicDomain;           // KOLTA_PUBLIC_DOMAIN    host of links that carry a public handle

    static const ApiConfig &current();
    static void setCurrent(const ApiConfig &config);
    static ApiConfig fromEnvironment(const QProcessEnvironment &environment);

    static QString mediaAddress(const QString &path);      // absolute addresses stay as they are
    static QString stickerAddress(const QString &path);    // the same, below the sticker address
};
