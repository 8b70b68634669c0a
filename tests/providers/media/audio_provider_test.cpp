#include "kit/manual_clock.h"
#include "kit/test_account.h"
#include "kit/test_providers.h"
#include "platform/player/scripted_player.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/audio_provider.h"
#include "service/domains/files.h"

using namespace std::chrono_literals;

// What becomes of the one sound that is held.
class AudioProviderTest : public QObject
{
    Q_OBJECT

    std::optional<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestAccount> m_account;
    std::unique_ptr<TestProviders> m_providers;
    ScriptedPlayers m_players;
    AudioFocus m_focus;
    std::unique_ptr<AudioProvider> m_audio;
    AudioProvider::Item m_item;

    ScriptedPlayer *player() { return m_players.all.isEmpty() ? nullptr : m_players.all.last().data(); }
    qsizetype asked() { return m_service->requests("GET", "/media/**").size(); }

private slots:
    void init()
    {
        m_clock.emplace();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_account = std::make_unique<TestAccount>(*m_service, m_service->addUser("Anna"));
        m_account->open();
        m_providers = std::make_unique<TestProviders>(*m_account);
        SessionProviders &all = m_providers->all;
        m_audio = std::make_unique<AudioProvider>(all.chat, all.nicknames, AudioProvider::Ports{all.api, all.media, m_players, m_focus});
        m_service->with([](standin::World &world) { world.files->put("/media/sounds/a.ogg", QByteArray(500, 's'), "audio/ogg"); });
        m_item.file.id = 812;
        m_item.file.type = "voice";
        m_item.file.path = "sounds/a.ogg";
        m_item.file.mimeType = "audio/ogg; codecs=opus";
        m_item.chatId = 5;
        m_item.messageId = 70;
    }
    void cleanup()
    {
        m_audio.reset();
        m_players.all.clear();
        m_providers.reset();
        m_account.reset();
        m_service.reset();
        m_clock.reset();
    }

    void isFetchedOnce()
    {
        auto &sounds = m_service->on("GET", "/media/sounds/*").hold();
        m_audio->play(m_item);
        QVERIFY(waitUntil([&] { return sounds.waiting() == 1; }));
        m_audio->play(m_item);                              // an impatient second press
        QVERIFY(m_audio->isLoading());
        sounds.remove();
        sounds.release();
        QVERIFY(waitUntil([&] { return player() && m_audio->isPlaying(); }));
        m_audio->play(m_item);
        QVERIFY(!m_audio->isPlaying());
        m_audio->play(m_item);
        QVERIFY(m_audio->isPlaying());
        m_audio->stop();
        m_audio->play(m_item);
        QVERIFY(waitUntil([&] { return m_audio->isPlaying(); }));
        QCOMPARE(asked(), 1);
    }

    // Somebody else has begun to sound meanwhile.
    void staysSilentWhenItComesTooLate()
    {
        auto &sounds = m_service->on("GET", "/media/sounds/*").hold();
        m_audio->play(m_item);
        QVERIFY(waitUntil([&] { return sounds.waiting() == 1; }));
        m_focus.take(*this, [] {});
        sounds.release();
        QVERIFY(waitUntil([&] { return player() && !player()->source.isEmpty(); }));
        QVERIFY(!m_audio->isPlaying());
        m_audio->toggle();
        QVERIFY(m_audio->isPlaying());
        m_focus.take(*this, [] {});
        QVERIFY(!m_audio->isPlaying());
    }

    void leavesAWhileAfterTheEnd_data()
    {
        QTest::addColumn<bool>("isPlayedAgain");
        QTest::newRow("alone") << false;
        QTest::newRow("played again") << true;
    }
    void leavesAWhileAfterTheEnd()
    {
        QFETCH(bool, isPlayedAgain);
        m_audio->play(m_item);
        QVERIFY(waitUntil([&] { return player() && m_audio->isPlaying(); }));
        player()->change([](auto &state) { state.position = 900ms; state.hasEnded = true; });
        QVERIFY(waitUntil([&] { return m_audio->position() == 0; }));
        player()->change([](auto &state) { state.hasEnded = false; });
        QVERIFY(!m_audio->isPlaying());
        m_clock->advance(2900ms);
        QCOMPARE(m_audio->attachmentId(), 812);
        if (isPlayedAgain)
            m_audio->play(m_item);
        m_clock->advance(200ms);
        QCOMPARE(m_audio->attachmentId(), isPlayedAgain ? 812 : 0);
    }

    void staysWithItsMessageAndGoesWithItsChat()
    {
        const standin::Id chat = m_service->personalChat(m_account->user, m_service->addUser("Boris"));
        const QString path = m_account->home.filePath("voice_1.ogg");
        QFile file(path);
        QVERIFY(file.open(QFile::WriteOnly) && file.write(QByteArray(500, 's')) == 500);
        file.close();
        auto &upload = m_service->on("POST", "/chats/*/media").hold();
        ChatProvider &chats = m_account->chats();
        chats.uploads().sendMediaInBubble({.chatId = chat, .filePath = path, .attachmentType = "voice",
                                           .fileSize = 500, .fileName = "voice_1.ogg", .uploadType = "voice"});
        const auto attachment = [&] { return chats.messages().getMessages(chat).first()->attachments.first(); };
        m_audio->play({attachment(), chat});
        QVERIFY(waitUntil([&] { return m_audio->isPlaying(); }));
        QVERIFY(waitUntil([&] { return upload.waiting() == 1; }));
        upload.release();
        QVERIFY(waitUntil([&] { return attachment().id > 0 && m_audio->attachmentId() == attachment().id; }));
        QVERIFY(m_audio->isPlaying());

        resultOf(chats.list().loadChats());
        resultOf(chats.list().deleteChat(chat));
        QVERIFY(waitUntil([&] { return m_audio->attachmentId() == 0; }));
    }

    void anOwnOneSoundsAsItWasSent()
    {
        AudioProvider::Item own = m_item;
        own.file.localFilePath = m_account->home.filePath("mix.ogg");
        QFile file(own.file.localFilePath);
        QVERIFY(file.open(QFile::WriteOnly) && file.write("another mix") > 0);
        file.close();
        const QString sent = m_account->home.filePath("sent.ogg");
        QVERIFY(file.copy(sent));
        resultOf(m_providers->all.media.putFile({}, sent, own.file.cacheKey(), "ogg"));
        m_audio->play(own);
        QVERIFY(waitUntil([&] { return m_audio->isPlaying(); }));
        QVERIFY(player()->source != own.file.localFilePath);
    }

    // Also while it pauses, with its bar above the chat.
    void goesWithItsMessage()
    {
        m_audio->play(m_item);
        QVERIFY(waitUntil([&] { return m_audio->isPlaying(); }));
        m_audio->toggle();
        resultOf(m_account->chats().actions().deleteMessage(m_item.chatId, m_item.messageId, false));
        QVERIFY(waitUntil([&] { return m_audio->attachmentId() == 0; }));
    }

    void goesOnWhenSomethingKillsItsPlayer()
    {
        int failures = 0;
        connect(&*m_audio, &AudioProvider::failed, this, [&] { ++failures; });
        m_audio->play(m_item);
        QVERIFY(waitUntil([&] { return m_audio->isPlaying(); }));
        for (const int place : {30, 40, 50}) {
            QCOMPARE(failures, 0);
            player()->seek(place * 1s);
            player()->change([](auto &state) {
                state.error = "gone";
                state.blame = Trial::Perhaps;
            });
            QCOMPARE(m_audio->isPlaying(), place < 50);
            QCOMPARE(player()->sought, place * 1s);
        }
        QCOMPARE(failures, 1);
    }

    void letsGoOfWhatCannotBePlayed()
    {
        m_item.file.path = "sounds/gone.ogg";
        m_audio->play(m_item);
        QVERIFY(m_audio->isLoading());
        QVERIFY(waitUntil([&] { return m_audio->attachmentId() == 0; }));
        QVERIFY(!m_audio->isLoading() && !player());
    }
};

QTEST_MAIN(AudioProviderTest)
#include "audio_provider_test.moc"
