#pragma once

#include <QProcessEnvironment>
#include <QString>

// Every address, key and product text in one place. Each has a variable of its own in the environment
// (the name in the comment); KOLTA_SERVICE alone aims the whole program at another service.
struct ApiConfig
{
    // The messaging service. No address ends in "/".
    QString serviceOrigin;          // KOLTA_SERVICE          https://host
    QString baseUrl;                // KOLTA_API_URL          <origin>/api
    QString storageUrl;             // KOLTA_MEDIA_URL        <origin>/media: attachments, avatars
    QString stickerUrl;             // KOLTA_STORAGE_URL      <origin>/storage: stickers
    QString socketUrl;              // KOLTA_SOCKET_URL       wss://host/app
    QString socketKey;              // KOLTA_SOCKET_KEY
    QString webUrl;                 // KOLTA_WEB_URL          <origin>: pages for people, sign-in codes
    QString updateFeedUrl;          // KOLTA_UPDATE_FEED_URL  <web address>/versions.json
    QString updatePlatform;         // KOLTA_UPDATE_PLATFORM  this program's member of the feed
    QString updateKey;              // KOLTA_UPDATE_KEY       Ed25519, in base64: updates signed with another aren't started
    QString termsUrl;               // KOLTA_TERMS_URL        <web address>/terms
    QString publicDomain;           // KOLTA_PUBLIC_DOMAIN    host of links that carry a public handle

    // Other services
    QString emojiImageUrl;          // KOLTA_EMOJI_IMAGE_URL  pictures of ordinary emoji
    QString staticMapUrl;           // KOLTA_STATIC_MAP_URL   pictures of maps
    QString mapsPageUrl;            // KOLTA_MAPS_PAGE_URL    routes, in the browser
    QString geocoderUrl;            // KOLTA_GEOCODER_URL     places by name
    QString geocoderUserAgent;      // KOLTA_GEOCODER_AGENT

    // The push service, for platforms that have one: on a desktop nothing asks for them.
    QString pushApiKey;             // KOLTA_PUSH_API_KEY
    QString pushAppId;              // KOLTA_PUSH_APP_ID
    QString pushSenderId;           // KOLTA_PUSH_SENDER_ID
    QString pushProjectId;          // KOLTA_PUSH_PROJECT_ID
    QString pushStorageBucket;      // KOLTA_PUSH_STORAGE_BUCKET
    QString pushBundleId;           // KOLTA_PUSH_BUNDLE_ID

    // Product texts
    QString makerCredit;            // KOLTA_MAKER_CREDIT
    QString makerUrl;               // KOLTA_MAKER_URL
    QString supportEmail;           // KOLTA_SUPPORT_EMAIL
    QString rightsNotice;           // KOLTA_RIGHTS_NOTICE    %1 = the year

    static const ApiConfig &current();
    static void setCurrent(const ApiConfig &config);
    static ApiConfig fromEnvironment(const QProcessEnvironment &environment);

    // Absolute addresses stay as they are, an empty path gives none.
    static QString mediaAddress(const QString &path);
    static QString stickerAddress(const QString &path);     // below the sticker address
    static QString storyAddress(const QString &path);       // from "/" on below the service's root

    // Whether an address lies on a host of the service's own. Whoever writes a message can name any.
    static bool isOfService(const QString &address);
};
