/*
 * Reports films at various distances to InlinePlayback and moves a manual clock on to see which
 * one plays: the choice falls 200 ms after the last report and waits while the list scrolls or
 * playback is suspended.
 */
#include "screens/chat/media/inline_playback.h"

#include "kit/manual_clock.h"

#include <QTest>

using namespace std::chrono_literals;

class InlinePlaybackTest : public QObject
{
    Q_OBJECT

    struct Film : InlinePlayback::Film
    {
        bool isPlaying = false;
        void playInline() override { isPlaying = true; }
        void pauseInline() override { isPlaying = false; }
    };

private slots:
    void playsTheNearest()
    {
        ManualClock clock;
        InlinePlayback playback;
        Film first, second, third;
        // Both films are equally near, and the one reported first wins.
        playback.report(first, 100);
        clock.advance(199ms);
        playback.report(second, 100);
        clock.advance(199ms);
        QVERIFY(!first.isPlaying);                          // each report puts it off
        clock.advance(1ms);
        QVERIFY(first.isPlaying && !second.isPlaying);

        playback.setScrollActive(true);
        playback.report(third, 10);
        clock.advance(5s);
        QVERIFY(first.isPlaying && !third.isPlaying);
        playback.setScrollActive(false);
        clock.advance(200ms);
        QVERIFY(!first.isPlaying && third.isPlaying);

        playback.suspend(true);
        // Suspending pauses at once, without the delay that starting has.
        QVERIFY(!third.isPlaying);
        playback.report(first, 1);
        clock.advance(5s);
        QVERIFY(!first.isPlaying);
        playback.suspend(false);
        clock.advance(200ms);
        QVERIFY(first.isPlaying);
        // With the nearer films gone, the second plays by its old report of 100; it need not
        // report again.
        playback.unregister(first);
        playback.unregister(third);
        clock.advance(200ms);
        QVERIFY(second.isPlaying);

        playback.report(third, 1);
        // Starts without the 200 ms, but only until the next choice, which the third film wins
        // with its distance of 1.
        playback.playAtOnce(first);                         // it comes back from the whole window
        QVERIFY(first.isPlaying && !second.isPlaying);
        clock.advance(200ms);
        QVERIFY(third.isPlaying && !first.isPlaying);
    }
};

QTEST_GUILESS_MAIN(InlinePlaybackTest)
#include "inline_playback_test.moc"
