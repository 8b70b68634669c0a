#include "group_stage.h"

// Marked messages that are deleted.
class MessageDeletionTest : public QObject, GroupStage
{
    Q_OBJECT

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    // From its menu. In lite mode it only closes up.
    void takesOne()
    {
        write(8);
        open();
        const auto remove = [this](standin::Id message) {
            choose(message, u"deleteItem"_s);
            driver().click(u"deleteForMeButton"_s);
        };
        const auto rowOf = [this](standin::Id message) { return screen().list()->view()->rowItem(message); };
        remove(m_messages[6]);
        pass(450);
        driver().picture(u"deletion-burning"_s);
        QCOMPARE(rowOf(m_messages[6])->opacity(), 0.0);
        QVERIFY(m_service->requests(u"DELETE"_s, u"/v2/messages/*"_s).isEmpty());
        QTRY_VERIFY(!isShown(m_messages[6]));
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/%1"_s.arg(m_messages[6])).size(), 1);

        m_home->stage.look.theme.setLite(true);
        remove(m_messages[5]);
        QTRY_VERIFY(rowOf(m_messages[5])->height() < 30);
        QCOMPARE(rowOf(m_messages[5])->opacity(), 1.0);
        QTRY_VERIFY(!isShown(m_messages[5]));
    }

    void canBeUndone()
    {
        write(6);
        open();
        select({m_messages[5], m_messages[3]});
        removeSelected(true);
        QTRY_COMPARE(toast(), u"2 сообщения удалено у всех"_s);
        QVERIFY(!isShown(m_messages[5]) && !isShown(m_messages[3]) && isShown(m_messages[2]));
        const standin::Id newer = m_service->write(m_boris, m_group, u"Ещё одно"_s);
        QTRY_VERIFY(isShown(newer));
        driver().click(u"toastAction"_s);
        QTRY_VERIFY(isShown(m_messages[5]) && isShown(m_messages[3]));
        QCOMPARE(screen().list()->displayed().indexOf(newer), 7);
        QTRY_VERIFY(driver().item(bubble(m_messages[5])).isVisible());
        pass(3200);
        QVERIFY(m_service->requests(u"DELETE"_s, u"/v2/messages/*"_s).isEmpty());
        QVERIFY(isShown(m_messages[5]));
    }

    // An album that stays in part doesn't go as a whole.
    void takesPartOfAnAlbum()
    {
        write(1);
        for (int i = 0; i < 3; ++i)
            m_messages += m_service->sendFile(m_anna, m_group, u"%1.txt"_s.arg(i), "notes", {{"text", "Notes"}, {"media_group_id", "77"}});
        write(1);
        open();
        select({m_messages[1]});
        QCOMPARE(selected().count(), 3);
        screen().messages()->toggleSingleSelection(m_messages[1]);
        removeSelected(false);
        QTRY_VERIFY(!isShown(m_messages[2]) && !isShown(m_messages[3]));
        QVERIFY(isShown(m_messages[1]) && driver().item(bubble(m_messages[1])).isVisible());
    }

    // Everybody in the chat sees the number of her album, and may send it.
    void takesNoAlbumAlongWithAnothersFile()
    {
        write(1);
        for (const standin::Id author : {m_anna, m_anna, m_boris})
            m_messages += m_service->sendFile(author, m_group, u"notes.txt"_s, "notes", {{"media_group_id", "77"}});
        open();
        choose(m_messages[3], u"deleteItem"_s);
        driver().click(u"deleteForMeButton"_s);
        QTRY_VERIFY(!isShown(m_messages[3]));
        QVERIFY(isShown(m_messages[1]) && isShown(m_messages[2]));
    }

    void saysWhatAnAlbumLosesWithItsFirstPart()
    {
        write(1);
        for (int i = 0; i < 3; ++i)
            m_messages += m_service->sendFile(m_anna, m_group, u"%1.txt"_s.arg(i), "notes", {{"text", i == 0 ? "Notes" : ""}, {"media_group_id", "77"}});
        m_service->call(m_boris, u"POST"_s, u"/messages/%1/react"_s.arg(m_messages[1]), {{"emoji", "👍"}});
        write(1);
        open();
        const auto question = [this] { return driver().find(u"deletionQuestion"_s) ? driver().item(u"deletionQuestion"_s).property("text").toString() : QString(); };
        select({m_messages[1]});
        screen().messages()->toggleSingleSelection(m_messages[1]);
        driver().click(u"deleteSelectedButton"_s);
        driver().item(u"deleteForMeButton"_s);
        QCOMPARE(question(), QString());                    // the others take nothing along
        pass(250);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"deleteForMeButton"_s));

        screen().messages()->selection().begin({m_messages[1]});
        driver().click(u"deleteSelectedButton"_s);
        driver().item(u"wholeAlbumButton"_s);
        pass(250);
        driver().picture(u"deletion-album-part"_s);
        QCOMPARE(question(), u"Текст альбома и реакции на него тоже исчезнут"_s);
        driver().click(u"wholeAlbumButton"_s);
        QTRY_COMPARE(question(), u"Удалить 3 фото?"_s);
        driver().picture(u"deletion-album-whole"_s);
        driver().click(u"deleteForMeButton"_s);
        QTRY_VERIFY(!isShown(m_messages[1]) && !isShown(m_messages[3]));
    }

    // Leaving the chat takes nothing back; what the service refuses is there again.
    void isCarriedOut()
    {
        write(6);
        const standin::Id notes = m_service->group(u"Другая"_s, m_boris, {m_anna});
        open();
        select({m_messages[3]});
        removeSelected(false);
        QTRY_COMPARE(toast(), u"Сообщение удалено у меня"_s);
        QVERIFY(m_service->requests(u"DELETE"_s, u"/v2/messages/*"_s).isEmpty());
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/%1"_s.arg(m_messages[3])).size(), 1);

        select({m_messages[0]});
        removeSelected(true);
        pass(400);                                          // it still burns
        driver().click(u"chat%1"_s.arg(notes));
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/%1"_s.arg(m_messages[0])).size(), 1);

        driver().click(u"chat%1"_s.arg(m_group));
        driver().item(bubble(m_messages[5]));
        pass(700);
        m_service->on(u"DELETE"_s, u"/v2/messages/*"_s).answer(403);
        select({m_messages[5], m_messages[4]});
        removeSelected(false);
        QTRY_VERIFY(!isShown(m_messages[5]) && !isShown(m_messages[4]));
        QTRY_COMPARE(toast(), u"Не удалось удалить"_s);
        QTRY_VERIFY(isShown(m_messages[5]) && isShown(m_messages[4]));
        QTRY_VERIFY(driver().item(bubble(m_messages[5])).height() > 0);
        driver().picture(u"selection-refused"_s);
    }

    void isCarriedOutBeforeTheAccountIsLeft()
    {
        write(4);
        open();
        select({m_messages[3]});
        removeSelected(true);
        QTRY_COMPARE(toast(), u"Сообщение удалено у всех"_s);
        resultOf(m_home->account.chats().reset(false));
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/%1"_s.arg(m_messages[3])).size(), 1);
    }

    // The way back stays when an earlier deletion is refused meanwhile.
    void keepsTheUndoBesideARefusal()
    {
        write(6);
        open();
        standin::Rule &refusal = m_service->on(u"DELETE"_s, u"/v2/messages/*"_s).answer(403).hold();
        select({m_messages[5]});
        removeSelected(false);
        QTRY_COMPARE(toast(), u"Сообщение удалено у меня"_s);
        select({m_messages[3], m_messages[2]});
        removeSelected(false);
        QTRY_COMPARE(toast(), u"2 сообщения удалено у меня"_s);
        QTRY_COMPARE(refusal.waiting(), 1);
        refusal.release();
        StagedList &revealed = *m_home->stage.look.toast.revealed();
        QTRY_VERIFY(revealed.last());
        QCOMPARE(revealed.last()->value("message").toString(), u"Не удалось удалить"_s);
        QCOMPARE(toast(), u"2 сообщения удалено у меня"_s);
        pass(900);
        driver().picture(u"deletion-refused-beside-undo"_s);
        driver().click(u"toastAction"_s);
        QTRY_VERIFY(isShown(m_messages[5]) && isShown(m_messages[3]) && isShown(m_messages[2]));
    }

    void takesMany()
    {
        write(240);
        open();
        EndlessList &list = *screen().list()->view();
        while (!isShown(m_messages[40])) {                  // older ones come as one scrolls
            list.jumpTo(list.maximumOffset());
            pass(50);
        }
        list.jumpTo(0);
        MessageSelection &selection = screen().messages()->selection();
        selection.begin({m_messages[40]});
        for (int i = 41; i < 240; ++i)
            screen().messages()->toggleSelection(m_messages[i]);
        driver().item(u"copySelectedButton"_s);
        m_home->stage.window->grabWindow();                 // it has its place
        driver().click(u"copySelectedButton"_s);
        QCOMPARE(m_home->stage.clipboard.text().count(u'\n'), 199);
        selection.begin(m_messages.mid(40));
        removeSelected(false);
        QTRY_COMPARE(toast(), u"200 сообщений удалено у меня"_s);
        QVERIFY(!isShown(m_messages[40]));
        QTRY_VERIFY(isShown(m_messages[39]));               // what is left is fetched
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/*"_s).size(), 200);
    }

    // Whatever goes, the newest message in sight stays where it is, and those above come down without a leap.
    void closesUpWithoutAJump_data()
    {
        QTest::addColumn<qreal>("offset");
        QTest::newRow("at the newest end") << 0.0;
        QTest::newRow("further up") << 700.0;
    }

    void closesUpWithoutAJump()
    {
        QFETCH(const qreal, offset);
        write(40);
        open();
        EndlessList &list = *screen().list()->view();
        list.jumpTo(offset);
        pass(300);
        QList<standin::Id> seen;
        for (const EndlessList::BuiltRow &row : list.builtRows()) {
            if (row.rect.top() > 100 && row.rect.bottom() < list.bottomLine() + 1)
                seen += row.id;
        }
        const standin::Id newest = seen.last(), oldest = seen.first();
        screen().messages()->selection().begin({seen[1], seen[2], seen[4]});
        pass(400);
        removeSelected(false);
        qreal leap = 0, wandering = 0, place = list.rowRect(oldest).top();
        const qreal start = list.rowRect(newest).top();
        for (int time = 0; time < 3000; time += 16) {
            pass(16);
            leap = std::max(leap, std::abs(list.rowRect(oldest).top() - place));
            place = list.rowRect(oldest).top();
            wandering = std::max(wandering, std::abs(list.rowRect(newest).top() - start));
        }
        QVERIFY(!isShown(seen[2]));
        QVERIFY2(leap < 60, qPrintable(QString::number(leap)));
        QCOMPARE(wandering, 0.0);
    }
};

QTEST_MAIN(MessageDeletionTest)
#include "message_deletion_test.moc"
