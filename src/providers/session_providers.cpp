#include "session_providers.h"

#include "account/account_switcher.h"
#include "account/account_unread_watcher.h"
#include "account/auth_provider.h"
#include "account/logout_service.h"
#include "account/profile_provider.h"
#include "account/security_provider.h"
#include "calls/calls.h"
#include "chat/chat_engine.h"
#include "chat/chat_notices.h"
#include "chat/chat_settings_provider.h"
#include "chat/links/linked_places.h"
#include "chat/list/chat_group_provider.h"
#include "database/database_service.h"
#include "database/media_dims_cache.h"
#include "media/attachment_files.h"
#include "media/audio_provider.h"
#include "media/film_playback.h"
#include "media/media_shapes.h"
#include "emoji/own_emoji_status.h"
#include "emoji/reaction_motion.h"
#include "emoji/sticker_provider.h"
#include "games/games.h"
#include "location/locations.h"
#include "news/news.h"
#include "platform/machine.h"
#include "services/emoji/emoji_status_registry.h"
#include "services/emoji/emoji_status_service.h"
#include "services/emoji/reaction_animations_service.h"
#include "services/chat/recent_reactions.h"
#include "services/media/app_cache_manager.h"
#include "services/shell/notification_service.h"
#include "services/shell/push_registration.h"
#include "services/shell/update_service.h"
#include "services/sync/event_sync.h"
#include "services/transport/arriving_films.h"
#include "services/transport/connectivity_probe.h"
#include "services/voice/transcript_service.h"
#include "shell/cache_settings_provider.h"
#include "shell/content_sharing.h"
#include "shell/notification_answers.h"
#include "stories/stories.h"
#include "transport/network_proxy_provider.h"
#include "utils/background.h"
#include "voice/voice_recorders.h"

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
      arrivingFilms(own<ArrivingFilms>(api, media, ports.machine.folders.cache + "/playback")),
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
      films(own<FilmServices>(api, media, arrivingFilms, players)),
      reactionAnimations(own<ReactionAnimationsService>(api, ports.machine.folders)),
      mediaShapes(own<MediaShapes>(media, mediaDims)),
      emojiStatusService(own<EmojiStatusService>(api, preferences)),
      transcripts(own<TranscriptService>(api, engine.database, socket)),
      notifications(own<NotificationService>(NotificationService::Ports{*ports.machine.notifier, *ports.machine.push, media, accounts, preferences,
                                                                        ports.machine.folders.temporary},
                                             notificationAnswers(*this))),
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
      audioFocus(own<AudioFocus>()),
      audio(own<AudioProvider>(chat, nicknames, AudioProvider::Ports{api, media, players, audioFocus})),
      voiceRecorders(own<VoiceRecorders>(chat.session(), VoiceRecorder::Ports{microphone, players, audioFocus, folders.temporary})),
      sharing(own<ContentSharing>(chat, api, accounts, mediaTools)),
      network(own<NetworkProxyProvider>(*ports.machine.connectivity, socket, own<ConnectivityProbe>(), preferences, ports.log)),
      security(own<SecurityProvider>(*ports.machine.secrets, accounts, preferences, *ports.machine.biometrics)),
      auth(own<AuthProvider>(AuthServices{api, engine.device, accounts, preferences, engine.database, mediaDims, chatService,
                                          socket, engine.contactEvents,
                                          {.unregisterPushToken = [this](const QString &session) { return pushRegistration.unregisterToken(session); },
                                           .slotIsFree = [this] { return logout.finished(); },
                                           .forgetLostPin = [this] { return security.forgetLostPin(); }}})),
      ownEmojiStatus(own<OwnEmojiStatus>(auth, emojiStatusService, emojiStatuses)),
      profile(own<ProfileProvider>(api)),
      unread(own<AccountUnreadWatcher>(api, preferences, accounts)),
      logout(own<LogoutService>(*this)),
      switcher(own<AccountSwitcher>(*this)),
      news(own<News>(*this)),
      stories(own<Stories>(*this)),
      calls(own<Calls>(*this, ports.machine)),
      locations(own<Locations>(*this, ports.machine)),
      games(own<Games>(*this))
{
    connect(&auth, &AuthProvider::changed, this, &SessionProviders::followAccount);
    connect(&auth, &AuthProvider::emptied, this, &SessionProviders::endAccount);
    connect(&auth, &AuthProvider::pushesWanted, this, [this] { inBackground(pushRegistration.ensureTokenRegistered()); });
    connect(&auth, &AuthProvider::animationsWanted, this, [this] { inBackground(reactionAnimations.sync()); });
    connect(&chat.notices(), &ChatNotices::peopleTold, &emojiStatuses, &EmojiStatusRegistry::absorb);
    connect(&chat.notices(), &ChatNotices::emojiStatusTold, &emojiStatuses, &EmojiStatusRegistry::note);
    connect(&network, &NetworkProxyProvider::offlineChanged, &chat, &ChatProvider::setOffline);
    connect(&chat, &ChatProvider::reactionAccepted, &recentReactions, &RecentReactions::record);
    connect(&chat, &ChatProvider::messageDeleted, &transcripts, [this](qint64, qint64 messageId) { transcripts.noteDeleted(messageId); });
    connect(&engine.database, &DatabaseService::mediaOrphaned, &arrivingFilms, &ArrivingFilms::end);
    connect(&security, &SecurityProvider::changed, &audio, [this] {
        if (security.isChatLocked(audio.chatId()))          // it would read the chat aloud, with its player below the lock
            audio.stop();
        else if (security.isLocked())
            audio.pause();
        if (security.isLocked())
            voiceRecorders.rest();
    });
}

SessionProviders::~SessionProviders()
{
    while (!m_owned.empty())
        m_owned.pop_back();
}

AccountHold SessionProviders::accountHold() const
{
    AccountHold hold = AccountHold::none;
    for (const AccountPart *part : m_accountParts)
        hold = std::max(hold, part->accountHold());
    return hold;
}

void SessionProviders::forgetAccount() { leave(&AccountPart::forgetAccount); }
void SessionProviders::endAccount() { leave(&AccountPart::endAccount); }

void SessionProviders::leave(void (AccountPart::*end)())
{
    tellParts(end);
    inBackground(notifications.cancelAll());            // a click on one would lead nowhere
}

// A switch, a sign-out and a sign-in all pass through a moment in which nobody is there.
void SessionProviders::followAccount()
{
    const bool isSignedIn = auth.state() == AuthState::authenticated && !auth.inAccountTransition();
    if (std::exchange(m_isSignedIn, isSignedIn) == isSignedIn || !isSignedIn)
        return;
    tellParts(&AccountPart::resumeAccount);
    inBackground(notifications.cancelUnread());
}

// None keeps the others from hearing of it.
void SessionProviders::tellParts(void (AccountPart::*event)())
{
    for (AccountPart *part : m_accountParts) {
        try {
            (part->*event)();
        } catch (const std::exception &error) {
            reportUncaught(error);
        }
    }
}
