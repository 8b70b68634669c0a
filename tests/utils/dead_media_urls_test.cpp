/*
 * Checks the memory of media addresses that failed to load: how long an address is skipped, which
 * addresses count as the same, and how avatar addresses are built and withheld. The memory is
 * static and outlives a slot, so the slots that mark addresses use different ones. ManualClock
 * lets them pass the waiting times at once.
 */
#include "utils/dead_media_urls.h"

#include "config/api_config.h"
#include "kit/manual_clock.h"
#include "models/chat.h"

#include <QTest>

using namespace std::chrono_literals;

class DeadMediaUrlsTest : public QObject
{
Q_OBJECT

private slots:
    void forgottenAfterAWhile()
    {
        ManualClock clock;
        const QString avatar = "https://a.example/media/avatars/1.jpg", picture = "https://a.example/media/files/1.jpg";
        // Marked with a query but asked without it below: the query does not tell addresses apart.
        DeadMediaUrls::markDead(avatar + "?v=2");
        DeadMediaUrls::markDead(picture);
        QVERIFY(DeadMediaUrls::shouldSkip(avatar) && DeadMediaUrls::shouldSkip(picture));
        // After two minutes an ordinary file may be tried again, while an avatar stays skipped
        // until 2 + 28 = 30 minutes have passed.
        clock.advance(2min);
        QVERIFY(DeadMediaUrls::shouldSkip(avatar) && !DeadMediaUrls::shouldSkip(picture));
        clock.advance(28min);
        QVERIFY(!DeadMediaUrls::shouldSkip(avatar));
    }

    void otherHostsMayHaveIt()
    {
        ManualClock clock;
        DeadMediaUrls::markDead("https://a.example/favicon.ico");
        QVERIFY(DeadMediaUrls::shouldSkip("https://a.example/favicon.ico"));
        QVERIFY(!DeadMediaUrls::shouldSkip("https://b.example/favicon.ico"));
        // The port belongs to the host, so the same name on port 8443 is another place.
        QVERIFY(!DeadMediaUrls::shouldSkip("https://a.example:8443/favicon.ico"));
    }

    void addressesWithoutAFile()
    {
        // These name no file or can't be parsed; they are skipped without ever being marked.
        for (const char *url : {"", "https://a.example", "https://a.example/media/", "http://[bad/x.jpg"})
            QVERIFY2(DeadMediaUrls::shouldSkip(url), url);
    }

    void avatars()
    {
        ManualClock clock;
        const QString address = ApiConfig::current().storageUrl + "/avatars/7.jpg";
        // Spaces around a relative path are trimmed before the storage address is put in front.
        // Complete addresses pass unchanged, and a path without a file name gives a null string.
        QCOMPARE(DeadMediaUrls::avatarUrl(" avatars/7.jpg "), address);
        QCOMPARE(DeadMediaUrls::avatarUrl("https://b.example/7.jpg"), "https://b.example/7.jpg");
        QVERIFY(DeadMediaUrls::avatarUrl("  ").isNull() && DeadMediaUrls::avatarUrl("avatars/").isNull());

        Chat chat;
        chat.avatar = "avatars/7.jpg";
        QCOMPARE(chat.fullAvatarUrl(), address);
        DeadMediaUrls::markDead(address);
        // The chat asks the memory at each call, so marking hides its avatar and forgetting brings
        // it back without touching the chat.
        QVERIFY(chat.fullAvatarUrl().isNull());
        DeadMediaUrls::forget(address);
        QCOMPARE(chat.fullAvatarUrl(), address);
    }
};

QTEST_GUILESS_MAIN(DeadMediaUrlsTest)
#include "dead_media_urls_test.moc"
