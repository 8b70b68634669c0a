#include "session_providers.h"

#include "account/account_switcher.h"
#include "account/account_unread_watcher.h"
#include "account/auth_provider.h"
#include "account/logout_service.h"
#include "account/profile_provider.h"
#include "account/security_provider.h"
#include "chat/chat_engine.h"
#include "chat/chat_services.h"
#include "chat/chat_settings_provider.h"
#include "chat/links/linked_places.h"
#include "chat/list/chat_group_provider.h"
#include "database/media_dims_cache.h"
#include "media/attachment_files.h"
#include "media/audio_provider.h"
#include "media/film_playback.h"
#include "media/media_shapes.h"
#include "emoji/own_emoji_status.h"
#include "emoji/reaction_motion.h"
#include "emoji/sticker_provider.h"
#include "platform/machine.h"
#include "services/emoji/emoji_status_registry.h"
#include "services/emoji/emoji_status_service.h"
#include "services/emoji/reaction_animations_service.h"
#include "services/chat/recent_reactions.h"
#include "services/media/app_cache_manager.h"
#include "services/shell/notification_service.h"
#include "services/shell/push_registration.h"
#include "services/shell/update_service.h"
#include "services/transport/connectivity_probe.h"
#include "services/transport/media_cache_proxy.h"
#include "services/voice/transcript_service.h"
#include "shell/cache_settings_provider.h"
#include "shell/content_sharing.h"
#include "transport/network_proxy_provider.h"
#include "utils/background.h"

template<typename T, typename... Args>
T &SessionProviders::own(Args &&...args)
{
    const auto object = std::make_shared<T>(std::forward<Args>(args)...);
    m_owned.push_back(object);
    if constexpr (std::is_base_of_v<AccountPart, T>)
        m_accountParts.push_back(object.get());
    return *object;
}

SessionProviders::SessionProviders(const Ports &ports)
    : preferences(ports.preferences),
      accounts(ports.accounts),
      media(ports.media),
      mediaDims(own<MediaDimsCache>(preferences)),
      engine(ports.engine),
      api(engine.api),
      socket(engine.socket),
      chatService(engine.chatService),
      stack(engine.sync.stack),
      chatLog(engine.debugLog),
      playback(own<MediaCacheProxy>(api, media, ports.machine.folders.cache + "/playback")),
      mediaTools(engine.mediaTools),
      dialogs(*ports.machine.dialogs),
      cameras(*ports.machine.cameras),
      photos(*ports.machine.photos),
      folders(ports.machine.folders),
      players(*ports.machine.players),
      microphone(*ports.machine.microphone),
      crashReporter(*ports.machine.crashReporter),
      downloads(own<FileDownloads>(api)),
      updates(own<UpdateService>(downloads, *ports.machine.installer, ports.machine.folders.temporary)),
      films(own<FilmServices>(api, media, playback, players)),
      reactionAnimations(own<ReactionAnimationsService>(api, ports.machine.folders)),
      mediaShapes(own<MediaShapes>(media, mediaDims)),
      emojiStatusService(own<EmojiStatusService>(api, preferences)),
      transcripts(own<TranscriptService>(api, engine.database, socket)),
      notifications(own<NotificationService>(NotificationService::Ports{*ports.machine.notifier, *ports.machine.push, media, accounts, preferences,
                                                                        ports.machine.folders.temporary})),
      pushRegistration(own<PushRegistration>(*ports.machine.push, api, engine.device, accounts, preferences)),
      chat(engine.chats),
      contacts(engine.contacts),
      pinnedMessages(engine.pins),
      nicknames(engine.nicknames),
      linkedPlaces(own<LinkedPlaces>(chatService)),
      recentReactions(own<RecentReactions>(preferences, accounts)),
      emojiStatuses(own<EmojiStatusRegistry>()),
      chatGroups(own<ChatGroupProvider>()),
      chatSettings(own<ChatSettingsProvider>(preferences, ports.showLiteMode)),
      reactionMotion(own<ReactionMotion>(reactionAnimations, preferences)),
      stickers(own<StickerProvider>(api)),
      cacheSettings(own<CacheSettingsProvider>(preferences, ports.media, engine.janitor)),
      attachmentFiles(own<AttachmentFiles>(ports.machine, api, downloads, media)),
      audio(own<AudioProvider>(chat, nicknames, players, downloads, ports.machine.folders.temporary)),
      sharing(own<ContentSharing>(chat, api, mediaTools)),
      network(own<NetworkProxyProvider>(*ports.machine.connectivity, socket, own<ConnectivityProbe>(), preferences, ports.log)),
      security(own<SecurityProvider>(*ports.machine.secrets, accounts, preferences, *ports.machine.biometrics)),
      auth(own<AuthProvider>(AuthServices{api, engine.device, accounts, preferences, engine.database, mediaDims, chatService,
                                          socket, engine.contactEvents,
                                          {.syncReactionAnimations = [this] { inBackground(reactionAnimations.sync()); },
                                           .registerPushToken = [this] { inBackground(pushRegistration.ensureTokenRegistered()); },
                                           .unregisterPushToken = [this] { return pushRegistration.unregisterToken(); },
                                           .forgetLostPin = [this] { return security.forgetLostPin(); }}})),
      ownEmojiStatus(own<OwnEmojiStatus>(auth, emojiStatusService, emojiStatuses)),
      profile(own<ProfileProvider>(api)),
      unread(own<AccountUnreadWatcher>(api, preferences, accounts)),
      logout(own<LogoutService>(*this)),
      switcher(own<AccountSwitcher>(*this))
{
    QObject::connect(&chat, &ChatProvider::reactionAccepted, &recentReactions, &RecentReactions::record);
    chat.neighbours().absorbEmojiStatuses = [this](const QList<User> &people, milliseconds askedAt) {
        emojiStatuses.absorb(people, askedAt);
    };
    chat.neighbours().noteEmojiStatus = [this](qint64 userId, const std::optional<EmojiStatus> &status) {
        emojiStatuses.note(userId, status);
    };
}

SessionProviders::~SessionProviders()
{
    chat.neighbours().absorbEmojiStatuses = {};
    chat.neighbours().noteEmojiStatus = {};
    while (!m_owned.empty())
        m_owned.pop_back();
}

bool SessionProviders::isSending() const
{
    return std::any_of(m_accountParts.begin(), m_accountParts.end(), [](const AccountPart *part) { return part->isSending(); });
}

void SessionProviders::forgetAccount()
{
    for (AccountPart *part : m_accountParts)
        part->forgetAccount();
    inBackground(notifications.cancelAll());            // a click on one would lead nowhere
}
