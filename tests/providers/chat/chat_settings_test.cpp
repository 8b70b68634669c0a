/*
 * Checks that chat settings survive in the preferences file, that they announce real changes only,
 * and how they settle with the service's answer about story notifications. Each test uses a file
 * of its own in one temporary folder, so values do not leak between them. The provider gets a
 * callback for lite mode, which writes to a field that the tests compare with the setting.
 */
#include "kit/waiting.h"
#include "providers/chat/chat_settings_provider.h"

#include <QTemporaryDir>

class ChatSettingsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;
    bool m_isLite = false;
    bool m_storyPush = false;

    // The callback stands for the screen: m_isLite holds what it was last told. The preferences
    // are taken by reference and must outlive the provider.
    std::unique_ptr<ChatSettingsProvider> open(Preferences &preferences)
    {
        return std::make_unique<ChatSettingsProvider>(preferences, [this](bool isLite) { m_isLite = isLite; });
    }

private slots:
    void settingsLastAndReachTheScreenFirst()
    {
        {
            Preferences preferences(m_home.filePath("a.json"));
            const auto settings = open(preferences);
            QVERIFY(settings->sendOnEnter() && settings->notifyStories() && settings->koltaSound());
            QVERIFY(!m_isLite && !settings->isShakeMode());
            QVERIFY(settings->notificationMode() == NotificationMode::All);

            int changes = 0;
            // Runs inside each change signal, so it fails if listeners are told before the
            // callback has set the new lite mode.
            connect(settings.get(), &ChatSettingsProvider::changed, this, [&] {
                ++changes;
                QCOMPARE(m_isLite, settings->liteMode());
            });
            settings->setPerformanceMode(PerformanceMode::On);
            settings->setNotificationMode(NotificationMode::Contacts);
            settings->setSendOnEnter(false);
            settings->setSendOnEnter(false);
            settings->setHiddenChatsRevealMode("shake");
            // Five calls give four signals, because setting sendOnEnter to false a second time
            // changes nothing.
            QCOMPARE(changes, 4);
            // A default that was merely read is not written to the file.
            QVERIFY(!preferences.contains("sound_enabled"));
        }
        // Cleared so that the true expected below can only come from the new provider, which must
        // call back with the stored mode when it is built.
        m_isLite = false;
        Preferences preferences(m_home.filePath("a.json"));
        QCOMPARE(preferences.getString("performance_mode"), "on");
        QCOMPARE(preferences.getString("notification_mode"), "contacts");
        const auto settings = open(preferences);
        QVERIFY(m_isLite && settings->isShakeMode() && !settings->sendOnEnter() && settings->soundEnabled());
        QVERIFY(settings->notificationMode() == NotificationMode::Contacts);
    }

    // Names are matched exactly, case included: "ON" is not "on" and gives Auto, and "friends"
    // gives All.
    void anUnknownNameIsTheDefault()
    {
        Preferences preferences(m_home.filePath("b.json"));
        preferences.setString("performance_mode", "ON");
        preferences.setString("notification_mode", "friends");
        const auto settings = open(preferences);
        QVERIFY(settings->performanceMode() == PerformanceMode::Auto);
        QVERIFY(settings->notificationMode() == NotificationMode::All);
    }

    void theStorySwitchFollowsTheServiceUnlessTheUserWasFaster()
    {
        Preferences preferences(m_home.filePath("c.json"));
        const auto settings = open(preferences);
        Deferred<std::optional<bool>> answer;
        // Captures the variable by reference, so assigning a fresh Deferred below serves the next
        // call without setting this again.
        settings->getStoryPushEnabled = [&] { return answer.task(); };
        auto sync = settings->syncNotifyStoriesFromServer();
        answer.resolve(false);
        resultOf(std::move(sync));
        QVERIFY(!settings->notifyStories());
        QCOMPARE(preferences.getBool("notify_stories"), false);

        // The user switches on while the question is still open. The false that arrives afterwards
        // is older than that choice and must not undo it.
        answer = {};
        sync = settings->syncNotifyStoriesFromServer();
        settings->setNotifyStories(true);
        answer.resolve(false);
        resultOf(std::move(sync));
        QVERIFY(settings->notifyStories());

        // An empty optional means the service gave no value, so the setting keeps the true from
        // before.
        answer = {};
        answer.resolve(std::nullopt);
        resultOf(settings->syncNotifyStoriesFromServer());
        QVERIFY(settings->notifyStories());
    }
};

QTEST_GUILESS_MAIN(ChatSettingsTest)
#include "chat_settings_test.moc"
