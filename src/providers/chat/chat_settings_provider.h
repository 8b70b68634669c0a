#pragma once

#include "models/notification_mode.h"
#include "models/performance_mode.h"
#include "platform/preferences.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

#include <functional>

// How this machine sends, notifies and draws, whoever is signed in.
class ChatSettingsProvider : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool sendOnEnter READ sendOnEnter WRITE setSendOnEnter NOTIFY changed)
    Q_PROPERTY(bool showInMenuBar READ showInMenuBar WRITE setShowInMenuBar NOTIFY changed)
    Q_PROPERTY(bool soundEnabled READ soundEnabled WRITE setSoundEnabled NOTIFY changed)
    Q_PROPERTY(bool notifyReactions READ notifyReactions WRITE setNotifyReactions NOTIFY changed)
    Q_PROPERTY(bool notifyStories READ notifyStories WRITE setNotifyStories NOTIFY changed)
    Q_PROPERTY(bool fullscreenImages READ fullscreenImages WRITE setFullscreenImages NOTIFY changed)
    Q_PROPERTY(bool autoTranscribe READ autoTranscribe WRITE setAutoTranscribe NOTIFY changed)
    Q_PROPERTY(bool isShakeMode READ isShakeMode NOTIFY changed)
    Q_PROPERTY(bool liteMode READ liteMode NOTIFY changed)

public:
    // `showLiteMode` hands the lite mode to what draws: at once, and with every change before changed() is emitted.
    ChatSettingsProvider(Preferences &preferences, std::function<void(bool)> showLiteMode, QObject *parent = nullptr);

    bool sendOnEnter() const { return m_sendOnEnter.isOn; }
    PerformanceMode performanceMode() const { return m_performanceMode; }
    NotificationMode notificationMode() const { return m_notificationMode; }
    bool showInMenuBar() const { return m_showInMenuBar.isOn; }
    bool soundEnabled() const { return m_soundEnabled.isOn; }
    bool notifyReactions() const { return m_notifyReactions.isOn; }
    bool notifyStories() const { return m_notifyStories.isOn; }
    bool fullscreenImages() const { return m_fullscreenImages.isOn; }
    bool autoTranscribe() const { return m_autoTranscribe.isOn; }
    QString hiddenChatsRevealMode() const { return m_hiddenChatsRevealMode; }       // "swipe" or "shake"
    bool isShakeMode() const { return m_hiddenChatsRevealMode == QLatin1String("shake"); }
    bool koltaSound() const { return m_notificationSound == QLatin1String("kolta"); }  // and not the system's own
    bool liteMode() const { return m_performanceMode == PerformanceMode::On; }

    void setSendOnEnter(bool isOn) { set(m_sendOnEnter, isOn); }
    void setPerformanceMode(PerformanceMode mode);
    void setNotificationMode(NotificationMode mode);
    void setShowInMenuBar(bool isOn) { set(m_showInMenuBar, isOn); }
    void setSoundEnabled(bool isOn) { set(m_soundEnabled, isOn); }
    void setNotifyReactions(bool isOn) { set(m_notifyReactions, isOn); }
    void setNotifyStories(bool isOn);
    void setFullscreenImages(bool isOn) { set(m_fullscreenImages, isOn); }
    void setAutoTranscribe(bool isOn) { set(m_autoTranscribe, isOn); }
    void setHiddenChatsRevealMode(const QString &mode);

    // Takes over whether the service sends pushes about stories.
    QCoro::Task<> syncNotifyStoriesFromServer();
    std::function<QCoro::Task<std::optional<bool>>()> getStoryPushEnabled;      // absent: the service didn't say

signals:
    void changed();

private:
    struct Switch
    {
        Switch(const Preferences &preferences, const char *key);

        QString key;
        bool isOn;
    };

    void set(Switch &setting, bool isOn);

    Preferences &m_preferences;
    std::function<void(bool)> m_showLiteMode;
    Switch m_sendOnEnter{m_preferences, "send_on_enter"};
    PerformanceMode m_performanceMode;
    NotificationMode m_notificationMode;
    Switch m_showInMenuBar{m_preferences, "show_in_menu_bar"};
    Switch m_soundEnabled{m_preferences, "sound_enabled"};
    QString m_notificationSound;
    Switch m_notifyReactions{m_preferences, "notify_reactions"};
    Switch m_notifyStories{m_preferences, "notify_stories"};
    Switch m_fullscreenImages{m_preferences, "fullscreen_images"};
    Switch m_autoTranscribe{m_preferences, "auto_transcribe"};
    QString m_hiddenChatsRevealMode;
    Turns m_storyChoices;
};
