#include "kit/test_providers.h"
#include "providers/chat/list/chat_list.h"
#include "providers/shell/content_sharing.h"
#include "service/world/world.h"

// What another program has shared goes to chats, as the signed-in account or as another one.
class ContentSharingTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0, m_second = 0;
    std::unique_ptr<TestAccount> m_account;
    std::unique_ptr<TestProviders> m_providers;
    QTemporaryDir m_folder;

    // Names depend only on index and suffix, so a second call with the same suffix gives the same
    // paths and writes the files anew. Each file holds its own number as text.
    QStringList files(int count, const QString &suffix)
    {
        QStringList paths;
        for (int i = 0; i < count; ++i) {
            paths.append(m_folder.filePath(QString("%1.%2").arg(i).arg(suffix)));
            QFile file(paths.last());
            (void)file.open(QIODevice::WriteOnly);
            file.write(QByteArray::number(i));
        }
        return paths;
    }
    ContentSharing::Result share(bool asOther, const SharedContent &content, const QList<qint64> &chats)
    {
        ContentSharing &sharing = m_providers->all.sharing;
        return resultOf(asOther ? sharing.sendAs(AccountScope(1), content, chats) : sharing.send(content, chats));
    }
    // Copies the messages out inside the service's callback, so tests work on a snapshot. System
    // messages are left out, which lets the counts stand for what was shared.
    QList<standin::Message> messages(standin::Id chat)
    {
        return m_service->with([&](standin::World &world) {
            QList<standin::Message> messages;
            for (const auto &[id, message] : world.chat(chat).messages) {
                if (message.type != "system")
                    messages.append(message);
            }
            return messages;
        });
    }
    static void addSenders()
    {
        QTest::addColumn<bool>("asOther");
        QTest::newRow("as the active account") << false;
        QTest::newRow("as another one") << true;
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис");
        const standin::Id vera = m_service->addUser("Вера");
        m_chat = m_service->group("Соседи", vera, {m_anna, m_boris});
        m_second = m_service->group("Дача", vera, {m_anna, m_boris});
        m_account = std::make_unique<TestAccount>(*m_service, m_anna);
        // Boris gets no account object of his own: this stored token is what sendAs has to go by.
        m_account->secrets.write(AccountScope(1).tokenKey(), m_service->issueToken(m_boris));
        m_account->open();
        m_providers = std::make_unique<TestProviders>(*m_account);
    }
    // The providers were built on the account and go first. The service stays until the next init
    // replaces it, when nothing refers to it any longer.
    void cleanup()
    {
        m_providers.reset();
        m_account.reset();
    }

    void filesGoInAlbums_data() { addSenders(); }
    void filesGoInAlbums()
    {
        QFETCH(bool, asOther);
        // Thirteen files exist and the fourteenth path does not. The missing one is skipped
        // without failing the rest, so fileCount is 13.
        const auto result = share(asOther, {.text = "смотри", .filePaths = files(13, "txt") << m_folder.filePath("gone.txt")}, {m_chat});
        QCOMPARE(result.chatIds, QList<qint64>{m_chat});
        QCOMPARE(result.fileCount, 13);
        QVERIFY(waitUntil([&] { return messages(m_chat).size() == 13; }));
        QHash<QString, int> albums;
        QStringList texts;
        for (const standin::Message &message : messages(m_chat)) {
            QCOMPARE(message.user, asOther ? m_boris : m_anna);
            ++albums[message.mediaGroupId];
            if (!message.text.isEmpty())
                texts.append(message.text);
        }
        // 13 files make 6 + 6 + 1. The one left over has no album id and is counted under the
        // empty key; taking that out leaves just the two real albums.
        QCOMPARE(albums.take(""), 1);
        QCOMPARE(albums.values(), QList<int>({6, 6}));
        // The caption appears once in all, not once for each album or file.
        QCOMPARE(texts, QStringList{"смотри"});
    }

    void textGoesToEachChat_data() { addSenders(); }
    void textGoesToEachChat()
    {
        QFETCH(bool, asOther);
        // Only the sending as another account meets a refusal here. Its result must leave out the
        // refused chat and still go on to the next one.
        if (asOther)
            m_service->on("POST", QString("/chats/%1/messages").arg(m_second)).answer(403);
        // 99999 is no chat of this service. It drops out of the result for both senders and
        // doesn't stop the others.
        const auto result = share(asOther, {.text = "привет"}, {m_second, m_chat, 99999});
        QCOMPARE(result.chatIds, asOther ? QList<qint64>({m_chat}) : QList<qint64>({m_second, m_chat}));
        QVERIFY(waitUntil([&] { return messages(m_chat).size() == 1; }));
        QCOMPARE(messages(m_chat)[0].text, "привет");
    }

    void nothingIsNotSent_data() { addSenders(); }
    void nothingIsNotSent()
    {
        QFETCH(bool, asOther);
        m_service->forgetRequests();
        // A path that doesn't exist and a folder: neither counts as a file to send.
        QVERIFY(share(asOther, {.filePaths = {m_folder.filePath("gone.png"), m_folder.path()}}, {m_chat}).chatIds.isEmpty());
        QVERIFY(share(asOther, {.text = " \n"}, {m_chat}).chatIds.isEmpty());
        // Without this pause the checks below could pass before a stray request had arrived.
        rest();
        QVERIFY(m_service->requests("POST", "/chats/*/messages").isEmpty());
        QVERIFY(m_service->requests("POST", "/chats/*/media").isEmpty());
    }

    // Boris signs out, and Vera signs in where he was.
    void nobodySendsForAnother()
    {
        AccountRegistry &accounts = m_account->accounts;
        // The record for slot 1 is made while that slot is active. Slot 0 becomes active again
        // afterwards, so that Boris is once more the other account.
        accounts.setActive(1);
        accounts.remember(m_boris, "Борис", {}, {}, {});
        accounts.setActive(0);
        // Only the first request is held. Any later one would pass freely and be counted at the
        // end.
        standin::Rule &first = m_service->on("POST", "/chats/*/media").once().hold();
        const auto sharing = m_providers->all.sharing.sendAs(AccountScope(1), {.filePaths = files(2, "txt")}, {m_chat, m_second});
        QVERIFY(waitUntil([&] { return first.waiting() == 1; }));
        accounts.forget(1);
        // The slot now has a valid token again, but Vera's. Two files for two chats would need
        // more requests after the first; the count of 1 shows that none went out under her name.
        m_account->secrets.write(AccountScope(1).tokenKey(), m_service->issueToken(m_service->addUser("Вера")));
        first.release();
        QVERIFY(waitUntil([&] { return sharing.isReady(); }));
        QCOMPARE(m_service->requests("POST", "/chats/*/media").size(), 1);
    }

    // One file of an album was refused: the second attempt completes it, and doesn't repeat those that are there.
    void aSecondAttemptRepeatsNothing()
    {
        const SharedContent content{.filePaths = files(2, "txt")};
        // The service keeps the file and then answers 503, so the sender takes for failed what has
        // in fact arrived.
        m_service->on("POST", "/chats/*/media").once().afterActing().answer(503);
        QVERIFY(share(true, content, {m_chat}).chatIds.isEmpty());
        QCOMPARE(share(true, content, {m_chat}).chatIds.size(), 1);
        const auto sent = messages(m_chat);
        // Two messages and not three, under one album id: the second attempt must recognise the
        // same content and go on with the album it had begun.
        QCOMPARE(sent.size(), 2);
        QVERIFY(!sent[0].mediaGroupId.isEmpty());
        QCOMPARE(sent[0].mediaGroupId, sent[1].mediaGroupId);
    }
};

QTEST_GUILESS_MAIN(ContentSharingTest)
#include "content_sharing_test.moc"
