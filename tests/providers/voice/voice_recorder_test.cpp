/*
 * Follows a voice message from begin() through the moves of the pointer to release(), preview(),
 * send() or cancel(), with a scripted microphone, scripted players and a clock that moves when
 * told. Each test gets new ports, apart from the audio focus, and a recorder whose finished paths
 * land in m_sent. What counts is what is left at the end: a sent path, a file kept for the
 * preview, or nothing in the folder.
 */
#include "kit/full_disk.h"
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "platform/microphone/scripted_audio_input.h"
#include "platform/player/scripted_player.h"
#include "providers/chat/chat_session.h"
#include "providers/voice/voice_recorders.h"

#include <QSignalSpy>
#include <QtEndian>

using namespace std::chrono_literals;

// One voice message from the press on the microphone to its end.
class VoiceRecorderTest : public QObject
{
    Q_OBJECT

    std::optional<ManualClock> m_clock;
    std::optional<QTemporaryDir> m_folder;
    std::optional<ScriptedAudioInput> m_microphone;
    std::optional<ScriptedPlayers> m_players;
    AudioFocus m_focus;
    // Made after everything it is handed and declared below it, so that it is also the first to be
    // destroyed.
    std::optional<VoiceRecorder> m_recorder;
    QStringList m_sent;

    QStringList files() const { return QDir(m_folder->path()).entryList(QDir::Files); }
    // Locks, so that the recording goes on without being held, and leaves 2.5 s of sound in the
    // preview.
    void preview()
    {
        m_recorder->begin();
        m_recorder->lock();
        m_clock->advance(2500ms);
        m_recorder->preview();
    }

private slots:
    void init()
    {
        m_clock.emplace();
        m_folder.emplace();
        m_microphone.emplace();
        m_players.emplace();
        m_recorder.emplace(VoiceRecorder::Ports{*m_microphone, *m_players, m_focus, m_folder->path()});
        m_sent.clear();
        connect(&*m_recorder, &VoiceRecorder::recorded, this, [this](const QString &path) { m_sent << path; });
    }
    void cleanup()
    {
        // The recorder goes before the count is taken, so a microphone that is closed along with
        // it counts as closed.
        m_recorder.reset();
        QCOMPARE(m_microphone->open, 0);                    // whatever happened
    }

    // Negative offsets point to the left and upwards. Up to 30 is at rest; cancelling begins
    // beyond 90 to the left and locking beyond 70 upwards, so -90 and -70 are still near both.
    // Beyond both limits, locking wins.
    void findsThePointer_data()
    {
        QTest::addColumn<QPointF>("offset");
        QTest::addColumn<VoiceRecorder::Place>("place");
        QTest::newRow("at rest") << QPointF(-30, -30) << VoiceRecorder::Here;
        QTest::newRow("to the left") << QPointF(-31, 0) << VoiceRecorder::NearCancel;
        QTest::newRow("up") << QPointF(0, -31) << VoiceRecorder::NearLock;
        QTest::newRow("both") << QPointF(-90, -70) << VoiceRecorder::NearBoth;
        QTest::newRow("far to the left") << QPointF(-91, -70) << VoiceRecorder::Cancel;
        QTest::newRow("locked first") << QPointF(-100, -80) << VoiceRecorder::Lock;
    }
    void findsThePointer()
    {
        QFETCH(QPointF, offset);
        QTEST(VoiceRecorder::placeOf(offset), "place");
    }

    void sendsWhenItIsLetGo()
    {
        m_microphone->loudness = 0.5;
        m_recorder->begin();
        m_clock->advance(1500ms);
        // Whole seconds are counted, so 1.5 s give 1; the 15 levels are one for every 100 ms.
        QCOMPARE(m_recorder->seconds(), 1);
        QCOMPARE(m_recorder->levels().size(), 15);
        // Half the amplitude is 20 * log10(0.5) = -6.02 dB. The level comes out as 0.88 and not as
        // 0.5 because it follows the decibels.
        QCOMPARE(qRound(100 * m_recorder->levels().last()), 88);            // -6 dBFS
        // 50 to the left is near the cancelling but short of the 90 it takes, so letting go still
        // sends.
        m_recorder->follow({-50, -10});
        m_recorder->release();
        QCOMPARE(m_sent.size(), 1);
        QVERIFY(!m_recorder->isOpen());
        QFile file(m_sent.first());
        QVERIFY(file.open(QIODevice::ReadOnly));
        const QByteArray sound = file.readAll();
        // A header of 44 bytes, then 2 bytes for each of 44100 samples a second: 1.5 s make 132300
        // bytes, or 132344 with the header.
        QCOMPARE(sound.size(), 44 + 2 * 44100 * 3 / 2);
        QVERIFY(sound.startsWith("RIFF") && sound.mid(8, 8) == "WAVEfmt ");
        // Numbers in the header are little-endian. Place 4 holds the size without the first 8
        // bytes, 24 the sample rate and 40 the size of the sound. Both sizes depend on the length,
        // which is not known until the recording ends.
        const auto numberAt = [&](int place) { return qFromLittleEndian<quint32>(sound.constData() + place); };
        QCOMPARE(numberAt(4), quint32(sound.size() - 8));
        QCOMPARE(numberAt(24), 44100u);
        QCOMPARE(numberAt(40), quint32(sound.size() - 44));
    }

    // The rows differ in what comes first, the microphone or the release. With a delay of 2000 and
    // a release at 1000 nothing has been heard yet; in the first row 950 ms have been heard, but
    // they are too few.
    void sendsNothing_data()
    {
        QTest::addColumn<int>("delay");                     // in ms, until the microphone hears
        QTest::addColumn<int>("time");                      // until the end
        QTest::addColumn<QPointF>("last");                  // place of the pointer
        QTest::newRow("too short") << 0 << 950 << QPointF();
        QTest::newRow("slid to the left") << 0 << 3000 << QPointF(-91, 0);
        QTest::newRow("let go too early") << 2000 << 1000 << QPointF();
        QTest::newRow("slid away too early") << 2000 << 1000 << QPointF(-91, 0);
    }
    void sendsNothing()
    {
        QFETCH(int, delay);
        QFETCH(int, time);
        QFETCH(QPointF, last);
        m_microphone->delay = milliseconds(delay);
        m_recorder->begin();
        m_clock->advance(milliseconds(time));
        QCOMPARE(m_recorder->isRunning(), time >= delay);
        QCOMPARE(m_recorder->levels().isEmpty(), time < delay);
        m_recorder->follow(last);
        m_recorder->release();
        QVERIFY(!m_recorder->isOpen());
        QCOMPARE(m_microphone->open, 0);                    // and doesn't open later
        // 5 s reach well past the delay of 2000 ms, so a microphone that was still being opened
        // gets its chance to start late, and must not take it.
        m_clock->advance(5s);
        QVERIFY(!m_recorder->isRunning() && m_sent.isEmpty());
        QCOMPARE(files(), QStringList());
    }

    // 71 upwards is past the limit of 70. 40 is merely near it, yet letting go there locks as well
    // instead of sending.
    void goesOnAlone_data()
    {
        QTest::addColumn<QPointF>("place");
        QTest::newRow("locked") << QPointF(0, -71);
        QTest::newRow("let go where the bar promises it") << QPointF(0, -40);
    }
    void goesOnAlone()
    {
        QFETCH(QPointF, place);
        m_recorder->begin();
        m_recorder->follow(place);
        m_recorder->release();
        // Once locked, the pointer has no say: neither a slide far past the cancelling limit nor a
        // second release ends the recording.
        m_recorder->follow({-200, 0});
        m_recorder->release();
        m_clock->advance(3s);
        QVERIFY(m_recorder->isOpen() && m_recorder->isLocked());
        m_recorder->preview();
        QVERIFY(m_recorder->isPreviewing() && m_sent.isEmpty());
        QCOMPARE(m_microphone->open, 0);
        // Sending also works from the preview, with the microphone closed already.
        m_recorder->send();
        QCOMPARE(m_sent.size(), 1);
    }

    // Only the bin deletes it.
    void keepsWhatIsInterrupted_data()
    {
        // The rows hold functions because the data is made before init() builds the recorder for a
        // row; each looks up m_recorder when it is called.
        QTest::addColumn<std::function<void()>>("interrupt");
        QTest::newRow("Escape") << std::function<void()>([this] { m_recorder->preview(); });
        QTest::newRow("something else begins to sound") << std::function<void()>([this] { m_focus.take(*this, [] {}); });
        QTest::newRow("the microphone is pulled out") << std::function<void()>([this] {
            // The loss is not told by a call, so the clock moves on by 100 ms for the recorder to
            // notice it.
            m_microphone->isLost = true;
            m_clock->advance(100ms);
        });
        QTest::newRow("let go as the chat is left") << std::function<void()>([this] {
            // With nobody connected to recorded(), a sent path would be lost. So release() has to
            // keep the recording, although 1.5 s are long enough to be sent.
            disconnect(&*m_recorder, nullptr, this, nullptr);
            m_recorder->release();
        });
    }
    void keepsWhatIsInterrupted()
    {
        QFETCH(std::function<void()>, interrupt);
        m_recorder->begin();
        m_clock->advance(1500ms);
        interrupt();
        QVERIFY(m_recorder->isPreviewing() && m_sent.isEmpty());
        QCOMPARE(m_microphone->open, 0);
        QCOMPARE(files().size(), 1);
        m_recorder->cancel();
        QVERIFY(files().isEmpty());
    }

    // A full disk cuts the recording off. What was written before is kept for the preview, and the
    // loss is told once, whether the disk fills 3 s before the release or 20 ms before it. If it
    // is full from the start, there is nothing to keep.
    void sendsNothingCutOff_data()
    {
        QTest::addColumn<int>("before");                    // in ms, until the disk is full
        QTest::addColumn<int>("after");                     // until it is let go
        QTest::addColumn<bool>("isKept");
        QTest::newRow("full meanwhile") << 1500 << 3000 << true;
        QTest::newRow("full in the last moment") << 1500 << 20 << true;
        QTest::newRow("full already") << 0 << 3000 << false;
    }
    void sendsNothingCutOff()
    {
        QFETCH(int, before);
        QFETCH(int, after);
        QFETCH(bool, isKept);
        const QSignalSpy told(&*m_recorder, &VoiceRecorder::cutOff);
        m_recorder->begin();
        m_clock->advance(milliseconds(before));
        const QString path = m_folder->filePath(files().value(0));
        {
            // The limit is the size reached so far, so the file cannot grow any more. The braces
            // end the full disk before the file is read below.
            const FullDisk disk(rlim_t(QFileInfo(path).size()));
            m_clock->advance(milliseconds(after));
            m_recorder->release();
        }
        QVERIFY(m_sent.isEmpty());
        QCOMPARE(told.size(), 1);
        QCOMPARE(m_recorder->isPreviewing(), isKept);
        if (!isKept)
            return;
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        const QByteArray sound = file.readAll();
        QCOMPARE(qFromLittleEndian<quint32>(sound.constData() + 40), quint32(sound.size() - 44));       // all there is can be heard
    }

    // Recorders are kept by account and chat. User 2 does not see the recording of user 1 in the
    // same chat 5, and user 1 finds it again, now in the preview. endAccount() deletes it together
    // with its file.
    void belongsToItsAccount()
    {
        ChatSession session;
        session.currentUserId = 1;
        VoiceRecorders all(session, {*m_microphone, *m_players, m_focus, m_folder->path()});
        all.of(5)->begin();
        m_clock->advance(1500ms);
        // Called while the session still names user 1, whose recording is running; it is stopped
        // and not thrown away.
        all.forgetAccount();
        session.currentUserId = 2;
        QVERIFY(!all.of(5)->isOpen());
        session.currentUserId = 1;
        QVERIFY(all.of(5)->isPreviewing());
        all.endAccount();
        QVERIFY(!all.of(5)->isOpen() && files().isEmpty());
    }

    void canBeHeardBeforeItIsSent()
    {
        preview();
        // The reference stays with the first player; after the error below, the recorder makes a
        // second one.
        ScriptedPlayer &player = *m_players->all.last();
        QCOMPARE(player.source, m_folder->filePath(files().value(0)));
        QVERIFY(!m_recorder->isPlaying());
        player.change([](auto &state) { state.duration = 2500ms; });
        m_recorder->togglePlayback();
        // Seeking takes a fraction: 0.5 of the 2500 ms that the player reports is 1250 ms.
        m_recorder->seek(0.5);
        QCOMPARE(player.sought, 1250ms);
        QVERIFY(m_recorder->isPlaying());
        QCOMPARE(m_recorder->progress(), 0.5);
        // At its end the sound is set back to 0, so the next playback starts from the beginning.
        player.change([](auto &state) { state.hasEnded = true; });
        QVERIFY(!m_recorder->isPlaying());
        QCOMPARE(player.sought, 0ms);

        player.change([](auto &state) { state.error = "no such sound"; });
        m_recorder->togglePlayback();                       // tries again
        QCOMPARE(m_players->all.size(), 2);
        QVERIFY(m_recorder->isPlaying());
        m_recorder->cancel();
        QVERIFY(m_sent.isEmpty() && files().isEmpty());
    }

    // Either the microphone refuses, or it takes 11 s to be ready, longer than the 10 s that the
    // clock moves. Both have to be told exactly once, close the recorder and leave no file.
    void tellsThatThereIsNoMicrophone_data()
    {
        QTest::addColumn<QString>("refusal");
        QTest::addColumn<int>("delay");
        QTest::newRow("none, or not allowed") << "there is no microphone" << 0;
        QTest::newRow("never ready") << "" << 11000;
    }
    void tellsThatThereIsNoMicrophone()
    {
        QFETCH(QString, refusal);
        QFETCH(int, delay);
        m_microphone->refusal = refusal.toStdString();
        m_microphone->delay = milliseconds(delay);
        const QSignalSpy failures(&*m_recorder, &VoiceRecorder::failed);
        m_recorder->begin();
        m_clock->advance(10s);
        QCOMPARE(failures.size(), 1);
        QVERIFY(!m_recorder->isOpen());
        QCOMPARE(files(), QStringList());
    }
};

QTEST_GUILESS_MAIN(VoiceRecorderTest)
#include "voice_recorder_test.moc"
