/*
 * Checks what a chat's shared attachments show while the service answers fully, in part, late or
 * not at all. Some tests load a SharedAttachmentsStore directly and look at its pages and counts;
 * the others open() a SharedAttachments, which shows at once what the client has loaded already
 * and is then followed until the service has answered. Rules on m_service script the answers, and
 * as the client works on its own, such a view is awaited with waitUntil. init() has to come before
 * each test, since it creates the client that m_client refers to.
 */
#include "kit/manual_clock.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/shared/shared_attachments.h"
#include "providers/chat/signed_in.h"
#include "services/chat/chat_service.h"
#include "services/sync/event_sync.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

class SharedAttachmentsTest : public QObject
{
    Q_OBJECT

    AnnaAndBoris m_given;
    // References into m_given, which is declared first and so exists before them. They show the
    // ids that begin() assigns later, not the zeros from the start.
    standin::Service &m_service = m_given.service;
    const standin::Id &m_boris = m_given.boris, &m_chat = m_given.chat;
    std::unique_ptr<SignedIn> &m_client = m_given.client;

    ChatService &service() { return m_client->engine->chatService; }
    // The view is started before it is returned, so a rule that is to catch its first request has
    // to be set before the call.
    std::unique_ptr<SharedAttachments> open()
    {
        auto files = std::make_unique<SharedAttachments>(
            SharedAttachments::Sources{m_client->chats(), service(), m_client->engine->sync.stack}, m_chat);
        files->start();
        return files;
    }
    standin::Id send(const QString &name) { return m_service.sendFile(m_boris, m_chat, name, "content of " + name.toUtf8()); }
    int asked(const QString &path) const { return int(m_service.requests("GET", path).size()); }

private slots:
    void init() { m_given.begin(); }
    void cleanup() { m_client.reset(); }

    void counts_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<int>("media");                 // -1: not told
        QTest::addColumn<int>("sounds");
        QTest::addColumn<int>("files");
        // Without a media count, images and videos are added, 3 + 2 = 5, as are audio and voice, 2
        // + 1 = 3.
        QTest::newRow("parts of media") << QByteArray(R"({"counts": {"image": 3, "video": 2, "audio": 2, "voice": 1, "files": 7}})") << 5 << 3 << 7;
        // A media count is taken as it is, 4, without the 3 images on top, and file goes before
        // files, so 1 and not 7.
        QTest::newRow("media itself") << QByteArray(R"({"counts": {"media": 4, "image": 3, "voice": 4, "file": 1, "files": 7}})") << 4 << 4 << 1;
        // An empty answer is a success, but the counts stay without a value, which isn't the same
        // as zero.
        QTest::newRow("nothing") << QByteArray(R"({"counts": {}})") << -1 << -1 << -1;
    }
    void counts()
    {
        QFETCH(QByteArray, answer);
        m_service.on("GET", "/chats/*/attachments/counts").once().answer(200, answer);
        SharedAttachmentsStore store(service(), m_chat);
        QVERIFY(resultOf(store.load()));
        QTEST(int(store.mediaCount.value_or(-1)), "media");
        QTEST(int(store.audioCount.value_or(-1)), "sounds");
        QTEST(int(store.fileCount.value_or(-1)), "files");
    }

    void mediaComeInPages()
    {
        // One more than the first page holds, so that a single photo is left for the second.
        for (int i = 0; i < 61; ++i)
            send(u"photo%1.png"_s.arg(i));
        SharedAttachmentsStore store(service(), m_chat);
        QVERIFY(resultOf(store.load()));
        QCOMPARE(store.media.size(), 60);
        QVERIFY(!store.mediaExhausted);
        const qint64 newest = store.media.first().id;
        store.remove({newest});
        // The total follows the removal, 61 - 1 = 60, while 59 photos are listed.
        QCOMPARE(store.mediaCount, 60);
        m_service.on("GET", "/chats/*/attachments").once().answer(503);
        QVERIFY(!resultOf(store.loadMoreMedia()));
        QVERIFY(resultOf(store.loadMoreMedia()));       // the failure was none for good
        QCOMPARE(store.media.size(), 60);
        QVERIFY(store.mediaExhausted);
        // At the end of the list the call gives no result and sends no request either.
        const int before = asked("/chats/*/attachments");
        QVERIFY(!resultOf(store.loadMoreMedia()));
        QCOMPARE(asked("/chats/*/attachments"), before);
    }

    void aFurtherPageKeepsWhatIsListed()
    {
        for (int i = 0; i < 61; ++i)
            send(u"photo%1.png"_s.arg(i));
        const auto files = open();
        QVERIFY(waitUntil([&] { return files->isFromServer(); }));
        // The result is the whole list, 60 + 1, and not the further page alone.
        QCOMPARE(resultOf(files->loadMoreMedia())->size(), 61);
        QCOMPARE(files->media().size(), 61);
    }

    void aServiceWithoutListsLeavesWhatIsHere()
    {
        ManualClock clock;
        const standin::Id photo = send(u"photo.png"_s);
        send(u"letter.pdf"_s);
        resultOf(m_client->chats().loader().loadMessages(m_chat));
        auto &missing = m_service.on("GET", "/chats/*/attachments/counts").answer(404);
        const auto files = open();
        QCOMPARE(files->media().size(), 1);             // at once
        QCOMPARE(files->messageOf(files->media().first().id)->id, photo);
        QVERIFY(waitUntil([&] { return files->fileCount() == 1 && m_client->chats().warmUp().recentlyEagerLoadedAttachments(m_chat); }));

        m_service.forgetRequests();
        // The mark of a recent loading lasts 300 seconds: at 299 it still holds and the second
        // view asks for no messages, and one second more ends it.
        clock.advance(299s);
        const auto again = open();
        QVERIFY(waitUntil([&] { return asked("/chats/*/attachments/counts") == 1; }));
        QVERIFY(m_client->chats().warmUp().recentlyEagerLoadedAttachments(m_chat));
        clock.advance(1s);
        QVERIFY(!m_client->chats().warmUp().recentlyEagerLoadedAttachments(m_chat));
        QCOMPARE(asked("/chats/*/messages"), 0);
        missing.remove();
    }

    // The service's lists replace what is here, whichever comes first; what is deleted meanwhile stays away.
    void aDeletionWins()
    {
        const standin::Id photo = send(u"photo.png"_s);
        send(u"other.png"_s);
        resultOf(m_client->chats().loader().loadMessages(m_chat));
        auto &late = m_service.on("GET", "/chats/*/attachments").hold();
        const auto files = open();
        QCOMPARE(files->media().size(), 2);
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        // The service isn't told, so its held list still names both photos; without the shielded
        // one, 1 is left.
        m_client->store().shieldRecentlyDeleted(photo);
        // The rule goes before its held answer does, so that later requests aren't caught by it.
        late.remove();
        late.release();
        QVERIFY(waitUntil([&] { return files->mediaCount() == 1; }));
        QCOMPARE(files->media().size(), 1);

        QSignalSpy removed(files.get(), &SharedAttachments::removed);
        emit m_client->chats().messageDeleted(m_chat, files->messageOf(files->media().first().id)->id);
        QCOMPARE(removed.size(), 1);
        QVERIFY(files->media().isEmpty());
        QCOMPARE(files->mediaCount(), 0);
    }

    void nobodyIsToldAfterThePageHasGone()
    {
        auto &late = m_service.on("GET", "/chats/*/attachments/counts").hold();
        auto files = open();
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        // Destroyed while its first request hangs. The late answer must not reach it, nor lead to
        // a request for the lists.
        files.reset();
        late.remove();
        late.release();
        rest();
        QCOMPARE(asked("/chats/*/attachments"), 0);
    }
};

QTEST_GUILESS_MAIN(SharedAttachmentsTest)
#include "shared_attachments_test.moc"
