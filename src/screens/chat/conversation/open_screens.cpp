#include "open_screens.h"

#include "chat_screen_item.h"
#include "providers/account/security_provider.h"
#include "providers/session_providers.h"
#include "utils/background.h"

OpenScreens::OpenScreens(SessionProviders &providers) : glideWindow(providers.mediaDims), m_providers(providers)
{
    connect(&providers.security, &SecurityProvider::changed, this, &OpenScreens::choose);
}

void OpenScreens::add(const ChatScreenItem &screen)
{
    m_all.append(&screen);
    choose();
}

void OpenScreens::remove(const ChatScreenItem &screen)
{
    m_all.removeOne(&screen);
    choose();
}

void OpenScreens::choose()
{
    const SecurityProvider &security = m_providers.security;
    const auto canBeRead = [&security](const ChatScreenItem *screen) {
        return screen->canBeSeen() && !security.isLocked() && !security.isChatLocked(screen->chatId());
    };
    const auto newest = std::find_if(m_all.rbegin(), m_all.rend(), canBeRead);
    const ChatScreenItem *read = newest == m_all.rend() ? nullptr : *newest;
    const auto chatId = read ? std::optional(read->chatId()) : std::nullopt;
    if (chatId != m_providers.chat.session().activeChatId)
        m_providers.chat.setActiveChat(chatId);
    if (std::exchange(m_read, read) != read)
        emit chosen();
}

bool OpenScreens::holdWork() const
{
    return std::any_of(m_otherWork.begin(), m_otherWork.end(), [](const auto &other) { return !other.isNull(); })
        || std::any_of(m_all.begin(), m_all.end(), [](const ChatScreenItem *screen) { return screen->holdsWork(); });
}

void OpenScreens::holdWorkOf(const QObject &other)
{
    m_otherWork.removeIf([](const auto &earlier) { return earlier.isNull(); });
    m_otherWork.append(QPointer<const QObject>(&other));
}

void OpenScreens::letWrite(const ChatScreenItem &screen) const
{
    bool isBegun = screen.composer()->hasLeft();
    for (const ChatScreenItem *other : m_all) {
        if (other != &screen && other->chatId() == screen.chatId())
            isBegun |= other->composer()->leaveDraft();
    }
    if (isBegun)
        screen.composer()->takeDraft();
}

void OpenScreens::showMessage(qint64 messageId) const
{
    if (m_read && m_read->isOpen())
        inBackground(m_read->list()->scrollToMessage(messageId));
}

bool OpenScreens::isOpen(qint64 chatId) const
{
    return std::ranges::find(m_all, chatId, &ChatScreenItem::chatId) != m_all.end();
}

std::optional<qint64> OpenScreens::newestChat() const
{
    return m_all.isEmpty() ? std::nullopt : std::optional(m_all.last()->chatId());
}

const ChatScreenItem *OpenScreens::newestOf(qint64 chatId) const
{
    const auto newest = std::find_if(m_all.rbegin(), m_all.rend(), [chatId](const auto *screen) { return screen->chatId() == chatId; });
    return newest == m_all.rend() ? nullptr : *newest;
}

bool OpenScreens::isNewestOfChat(const ChatScreenItem &screen) const
{
    return newestOf(screen.chatId()) == &screen;
}
