#pragma once

#include "services/account/account_part.h"

#include <QObject>

#include <functional>
#include <memory>
#include <vector>

struct Machine;
class AppCacheManager;
class FileLogger;

// All state that screens show and act through, with the services under it, in one hand. It knows them by name alone:
// whoever uses one includes its header. A new provider gets a line in its domain's struct and, at the same place in that
// one's constructor, the one that builds it; the program's and the tests' windows have it then.
class SessionProviders : public QObject
{
    Q_OBJECT

public:
    struct Ports                                            // they outlive the providers
    {
        Machine &machine;
        class Preferences &preferences;
        class AccountRegistry &accounts;
        AppCacheManager &media;
        FileLogger &log;
        class ChatEngine &engine;
        std::function<void(bool)> showLiteMode;             // to what draws
    };

    explicit SessionProviders(const Ports &ports);
    ~SessionProviders() override;

    // Builds something that lives as long as this, and goes before what was there earlier.
    template<typename T, typename... Args>
    T &own(Args &&...args)
    {
        const auto object = std::make_shared<T>(std::forward<Args>(args)...);
        m_owned.push_back(object);
        if constexpr (std::is_base_of_v<AccountPart, T>)
            m_accountParts.push_back(object.get());
        return *object;
    }

    // The account's life, for all parts. They are resumed without a word, as soon as somebody is signed in.
    AccountHold accountHold() const;
    void forgetAccount();
    void endAccount();

private:
    void followAccount();
    void leave(void (AccountPart::*end)());
    void tellParts(void (AccountPart::*event)());

    std::vector<std::shared_ptr<void>> m_owned;             // the newest goes first
    std::vector<AccountPart *> m_accountParts;              // of these
    bool m_isSignedIn = false;

public:
    // Services
    class Preferences &preferences;
    class AccountRegistry &accounts;
    class MediaFileCache &media;
    class MediaDimsCache &mediaDims;
    class ChatEngine &engine;                               // opens the account; its parts are these:
    class ApiService &api;
    class WebSocketService &socket;
    class ChatService &chatService;
    class V2Stack &stack;
    class ChatDebugLog &chatLog;
    class ArrivingFilms &arrivingFilms;
    class MediaTools &mediaTools;
    class FileDialogs &dialogs;
    class Cameras &cameras;
    class PhotoLibrary &photos;
    const struct Folders &folders;
    class MediaPlayers &players;
    class AudioInput &microphone;
    class CrashReporter &crashReporter;
    class FileDownloads &downloads;
    class UpdateService &updates;
    struct FilmServices &films;
    class ReactionAnimationsService &reactionAnimations;
    class MediaShapes &mediaShapes;
    class EmojiStatusService &emojiStatusService;
    class TranscriptService &transcripts;
    class NotificationService &notifications;
    class PushRegistration &pushRegistration;

    // State. While one is built, those above it are there.
    class ChatProvider &chat;
    class ContactProvider &contacts;
    class PinnedMessagesProvider &pinnedMessages;
    class NicknameProvider &nicknames;
    class LinkedPlaces &linkedPlaces;
    class RecentReactions &recentReactions;
    class EmojiStatusRegistry &emojiStatuses;
    class ChatGroupProvider &chatGroups;
    class ChatSettingsProvider &chatSettings;
    class ReactionMotion &reactionMotion;
    class StickerProvider &stickers;
    class CacheSettingsProvider &cacheSettings;
    class AttachmentFiles &attachmentFiles;
    class AudioFocus &audioFocus;
    class AudioProvider &audio;
    class VoiceRecorders &voiceRecorders;
    class ContentSharing &sharing;
    class NetworkProxyProvider &network;
    class SecurityProvider &security;
    class AuthProvider &auth;
    class OwnEmojiStatus &ownEmojiStatus;
    class ProfileProvider &profile;
    class AccountUnreadWatcher &unread;                     // of the other accounts
    class LogoutService &logout;
    class AccountSwitcher &switcher;

    // Domains. Each has a struct in its own folder, so that what joins it concerns its own users alone.
    struct News &news;
    struct Stories &stories;
    struct Calls &calls;
    struct Locations &locations;
    struct Games &games;
};
