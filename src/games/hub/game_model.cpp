#include "game_model.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "utils/debug_log_service.h"
#include "widgets/toast/app_toast.h"

void GameModel::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_toast = engineObject<AppToast>(qmlEngine(this));
}

void GameModel::setChatId(qint64 chatId)
{
    if (std::exchange(m_chatId, chatId) != chatId)
        emit chatIdChanged();
}

Games &GameModel::games() const
{
    return m_providers->games;
}

ChatPtr GameModel::chatWith(qint64 chatId) const
{
    return m_providers->chat.list().getChat(chatId);
}

void GameModel::tell(const QString &text) const
{
    m_toast->show(text);
}

void GameModel::tellFailure(const QString &text) const
{
    m_toast->show(text, ToastOptions{.isError = true});
}

QString memberName(const ChatPtr &chat, std::optional<qint64> userId, const QString &otherwise)
{
    if (!chat || !userId)
        return otherwise;
    const auto member = std::ranges::find(chat->members, *userId, &User::id);
    return member == chat->members.end() || member->name.isEmpty() ? otherwise : member->name;
}

void logFailure(const char *what, const std::exception &error)
{
    DebugLogService::general(QStringLiteral("[SeaBattle] %1: %2").arg(QLatin1String(what), QString::fromUtf8(error.what())));
}
