#include "chat_settings_provider.h"

namespace {

const QString performanceModeKey = QStringLiteral("performance_mode");
const QString notificationModeKey = QStringLiteral("notification_mode");
const QString revealModeKey = QStringLiteral("hidden_chats_reveal_mode");

} // namespace

ChatSettingsProvider::Switch::Switch(const Preferences &preferences, const char *key)
    : key(QString::fromLatin1(key)), isOn(preferences.getBool(this->key).value_or(true))
{
}

ChatSettingsProvider::ChatSettingsProvider(Preferences &preferences, std::function<void(bool)> showLiteMode,
                                           QObject *parent)
    : QObject(parent)
    , m_preferences(preferences)
    , m_showLiteMode(std::move(showLiteMode))
    , m_performanceMode(valueNamed(preferences.getString(performanceModeKey), PerformanceMode::Auto))
    , m_notificationMode(valueNamed(preferences.getString(notificationModeKey), NotificationMode::All))
    , m_notificationSound(preferences.getString("notification_sound").value_or("kolta"))
    , m_hiddenChatsRevealMode(preferences.getString(revealModeKey).value_or("swipe"))
{
    m_showLiteMode(liteMode());
}

void ChatSettingsProvider::set(Switch &setting, bool isOn)
{
    if (setting.isOn == isOn)
        return;
    setting.isOn = isOn;
    emit changed();
    m_preferences.setBool(setting.key, isOn);
}

void ChatSettingsProvider::setPerformanceMode(PerformanceMode mode)
{
    if (m_performanceMode == mode)
        return;
    m_performanceMode = mode;
    m_showLiteMode(liteMode());
    emit changed();
    m_preferences.setString(performanceModeKey, nameOf(mode));
}

void ChatSettingsProvider::setNotificationMode(NotificationMode mode)
{
    if (m_notificationMode == mode)
        return;
    m_notificationMode = mode;
    emit changed();
    m_preferences.setString(notificationModeKey, nameOf(mode));
}

void ChatSettingsProvider::setNotifyStories(bool isOn)
{
    m_storyChoices.next();                  // an answer on its way knows nothing of this choice
    set(m_notifyStories, isOn);
}

void ChatSettingsProvider::setHiddenChatsRevealMode(const QString &mode)
{
    if (m_hiddenChatsRevealMode == mode)
        return;
    m_hiddenChatsRevealMode = mode;
    emit changed();
    m_preferences.setString(revealModeKey, mode);
}

QCoro::Task<> ChatSettingsProvider::syncNotifyStoriesFromServer()
{
    if (!getStoryPushEnabled)
        co_return;
    const Turn choice = m_storyChoices.next();
    const std::optional<bool> isOn = co_await getStoryPushEnabled();
    if (!choice.isCurrent() || !isOn || *isOn == m_notifyStories.isOn)
        co_return;
    m_notifyStories.isOn = *isOn;
    m_preferences.setBool(m_notifyStories.key, *isOn);
    emit changed();
}
