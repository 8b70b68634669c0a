#include "notification_answers.h"

#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"

NotificationQuestions notificationAnswers(SessionProviders &all)
{
    return {
        .notificationMode = [&all] { return all.chatSettings.notificationMode(); },
        .isContactChat = [&all](qint64 chatId) {
            const ChatPtr chat = all.chat.list().getChat(chatId);
            return chat && chat->contactStatus == QLatin1String("accepted");
        },
        .isNotifyReactions = [&all] { return all.chatSettings.notifyReactions(); },
        .isSoundEnabled = [&all] { return all.chatSettings.soundEnabled(); },
        .chatTitleFor = [&all](qint64 chatId, const QString &title) {
            const ChatPtr chat = all.chat.list().getChat(chatId);
            const bool hasName = chat && (chat->isPersonal() || !chat->name.isEmpty());
            return hasName ? all.chat.titleOf(*chat) : title;
        },
        .isAppLocked = [&all] { return all.security.isLocked(); },
        .isChatPinLocked = [&all](qint64 chatId) { return all.security.isChatPinEnabled(chatId); },
        .isChatHidden = [&all](qint64 chatId) { return all.chat.list().isChatHidden(chatId); },
        .isWindowSeen = [&all] { return all.chat.session().isAppFocused; },
    };
}
