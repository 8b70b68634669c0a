#include "conversation_stage.h"
#include "database/database_service.h"

using namespace std::chrono_literals;

// What the user looks at never moves by itself: the place of every row is compared from frame to frame, and now and
// then the picture of the window, while all sorts of things happen to the chat.
class ConversationStressTest : public QObject
{
    Q_OBJECT

    // Follows every frame of the list.
    struct Watch
    {
        explicit Watch(ConversationStage &chat) : chat(chat)
        {
            connection = QObject::connect(chat.stage.window.get(), &QQuickWindow::afterAnimating, &chat, [this] { look(); });
        }
        ~Watch() { QObject::disconnect(connection); }

        // All rows that were there before have moved by what the list was scrolled.
        void look()
        {
            QMap<qint64, qreal> now;
            for (const auto &row : chat.view().builtRows()) {
                if (row.id > 0 && row.rect.bottom() > 0 && row.rect.top() < chat.view().height())
                    now.insert(row.id, row.rect.top());
            }
            const qreal way = scrolled - scrolledBefore;
            scrolledBefore = scrolled;
            ++frames;
            int known = 0;
            for (auto row = now.begin(); row != now.end(); ++row) {
                if (!before.contains(row.key()))
                    continue;
                ++known;
                const qreal moved = *row - before.value(row.key());
                const bool isAtOldest = chat.view().offset() >= chat.view().maximumOffset();      // and can go no further
                if (isAtOldest && moved >= 0 && moved <= way)
                    continue;
                if (std::abs(moved - way) > (way == 0 ? 0 : 1.01))
                    faults.append(QString("frame %1: message %2 moved by %3 instead of %4").arg(frames).arg(row.key()).arg(moved).arg(way));
            }
            if (known == 0 && !before.isEmpty())
                faults.append(QString("frame %1: all messages are others").arg(frames));
            before = now;
        }

        ConversationStage &chat;
        QMetaObject::Connection connection;
        QMap<qint64, qreal> before;
        qreal scrolled = 0;
        qreal scrolledBefore = 0;
        int frames = 0;
        QStringList faults;
    };

    // The same to the eye: smooth edges may differ by a shade.
    static bool areAlike(const QImage &one, const QImage &other)
    {
        constexpr int shade = 12;
        const auto isNear = [](uchar a, uchar b) { return std::abs(a - b) <= shade; };
        return one.size() == other.size() && std::equal(one.constBits(), one.constBits() + one.sizeInBytes(), other.constBits(), isNear);
    }
    static bool looksLike(ConversationStage &chat, const QImage &picture)
    {
        if (areAlike(chat.stage.window->grabWindow(), picture))
            return true;
        chat.stage.driver.picture("conversation-moved");
        return false;
    }

    // The window once nothing fades or slides in it any more.
    static QImage picture(ConversationStage &chat)
    {
        QImage last = chat.stage.window->grabWindow();
        for (bool isStill = false; !isStill;) {
            pass(300);
            const QImage now = chat.stage.window->grabWindow();
            isStill = areAlike(std::exchange(last, now), now);
        }
        return last;
    }

    // Upwards at a steady pace.
    static void scroll(ConversationStage &chat, Watch &watch, qreal speed)
    {
        ListMotion motion;
        motion.remaining = [&watch, speed, start = watch.scrolled](qreal time) { return watch.scrolled = start + time * speed; };
        motion.isOver = [](qreal) { return false; };
        chat.view().run(motion);
    }

private slots:
    void nothingMovesByItself()
    {
        ConversationStage chat(3000);
        QTRY_VERIFY(chat.sees(3000));
        chat.view().jumpTo(4000);
        pass(1500);                                             // the scroll bar has gone
        const QImage picture = this->picture(chat);             // the list is there, the button too
        Watch watch(chat);
        const auto stands = [&] { return looksLike(chat, picture) && watch.faults.isEmpty(); };
        QList<qint64> seen;
        for (const auto &row : chat.view().builtRows())
            seen.append(row.id);

        // New messages come while the user reads
        for (int i = 1; i <= 20; ++i) {
            chat.store({chat.textMessage(3000 + i, chat.clock.now().addSecs(i), chat.textOf(i))});
            pass(5);
            QVERIFY2(stands(), qPrintable(watch.faults.join('\n')));
        }
        QTRY_VERIFY(chat.shows(3020));

        // Messages above and below the view are edited and deleted
        const auto edit = [&](qint64 id, const QString &text) {
            Message edited = chat.messages[int(id) - 1];
            edited.text = text;
            edited.editedAt = chat.clock.now();
            chat.store({edited});
            pass(20);
        };
        edit(seen.constFirst(), QString("a long text after all ").repeated(30));
        QVERIFY2(stands(), qPrintable(watch.faults.join('\n')));
        edit(seen.constLast(), QString("a long text after all ").repeated(30));
        QVERIFY2(stands(), qPrintable(watch.faults.join('\n')));

        // Older pages come in while the user scrolls
        const qsizetype before = chat.list->displayed().messages().size();
        scroll(chat, watch, 4000);
        QTRY_VERIFY(chat.list->displayed().messages().size() > before + 400);
        pass(300);
        chat.view().stop();
        QVERIFY2(watch.faults.isEmpty(), qPrintable(watch.faults.join('\n')));
        QVERIFY(watch.frames > 100);
    }

    void jumpsStraightThereAndHome()
    {
        ConversationStage chat(3000);                           // the oldest is of a year ago
        QTRY_VERIFY(chat.sees(3000));
        const QImage home = picture(chat);
        resultOf(chat.list->scrollToMessage(100));
        Watch watch(chat);
        pass(400);                                              // more comes in around it
        QVERIFY(chat.sees(100));
        QVERIFY2(watch.faults.isEmpty(), qPrintable(watch.faults.join('\n')));
        scroll(chat, watch, 3000);
        QTRY_VERIFY(chat.sees(1));
        QVERIFY2(watch.faults.isEmpty(), qPrintable(watch.faults.join('\n')));
        chat.list->scrollToBottom();
        QVERIFY(waitUntil([&] {
            chat.clock.advance(500ms);                          // the badge of the day goes
            return looksLike(chat, home);
        }));
    }

    void sentMessageIsReplacedInItsPlace()
    {
        ConversationStage chat(300);
        QTRY_VERIFY(chat.sees(300));
        pass(300);
        Message sent = chat.textMessage(-chat.clock.now().toMSecsSinceEpoch(), chat.clock.now(), "on its way");
        sent.userId = chat.given.anna;
        sent.status = MessageStatus::sending;
        sent.meta = QJsonObject{{"client_op_id", "op-1"}};
        const qreal above = chat.view().rowRect(300).top();
        chat.store({sent});
        QTRY_VERIFY(chat.shows(sent.id));
        QTRY_VERIFY(!chat.view().glide().isBusy());             // it has glided in
        chat.stage.window->grabWindow();
        QQuickItem *bubble = chat.view().rowItem(sent.id);
        QCOMPARE(chat.view().rowRect(300).top(), above - chat.view().rowRect(sent.id).height());

        pass(1500);                                             // the scroll bar has gone
        const QImage picture = chat.stage.window->grabWindow();
        Watch watch(chat);
        Message confirmed = sent;
        confirmed.id = 301;
        confirmed.status = MessageStatus::sent;
        resultOf(chat.given.client->engine->database.replaceTempMessage(sent.id, confirmed));
        QTRY_VERIFY(chat.shows(301));
        QVERIFY(looksLike(chat, picture));
        QCOMPARE(chat.view().rowItem(301), bubble);
        QVERIFY(!chat.shows(sent.id));
        QVERIFY2(watch.faults.isEmpty(), qPrintable(watch.faults.join('\n')));
    }
};

QTEST_MAIN(ConversationStressTest)
#include "conversation_stress_test.moc"
#include "moc_conversation_stage.cpp"
#include "providers/chat/messages/message_store.h"
