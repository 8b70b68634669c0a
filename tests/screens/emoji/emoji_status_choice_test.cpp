/*
 * Drives the window of a signed-in user against a test service and checks emoji statuses from both
 * ends. init() builds the same small world for each test; a test then adds its data and rules to
 * the service, opens the window and acts on the popover by the names of its cells. A choice
 * travels as a PUT to /profile/emoji-status, and its outcome is read from the recorded bodies,
 * from the user that the window holds, and from what is on the screen. Rules that keep an answer
 * back let a test close the popover or choose again in between.
 */
#include "kit/window/moving_emojis.h"
#include "providers/emoji/own_emoji_status.h"
#include "screens/chat/chat_of_two.h"
#include "service/domains/emoji.h"
#include "services/emoji/emoji_status_registry.h"
#include "services/emoji/emoji_status_service.h"
#include "theme/motion.h"

using namespace Qt::StringLiterals;

// Emoji statuses in the window of somebody who is signed in: beside names, and where one's own is chosen.
class EmojiStatusChoiceTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    using Kind = standin::Emoji::Kind;

    standin::Id m_faces = 0, m_lines = 0;

    // The index counts from zero within the pack. The same characters stand in both packs, and
    // three times over in m_faces, so statuses are compared by this id and not by their character.
    standin::Id emoji(standin::Id pack, int index)
    {
        return m_service->with([&](standin::World &world) { return world.emoji->emoji(pack, index)["id"].toInteger(); });
    }
    // Goes straight to the service, past the window. A default QJsonValue is null, so without
    // seconds the body carries expires_in as null, just what the window sends for a status without
    // an end.
    void wear(standin::Id user, standin::Id emoji, QJsonValue seconds = {})
    {
        m_service->call(user, "PUT", "/profile/emoji-status", {{"emoji_id", emoji}, {"expires_in", seconds}});
    }
    // Comes after the data and rules that the window should already find while it loads.
    void open(const WindowLook &look = {})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, look);
        m_home->openAndLoad();
    }
    // Waits for cell 1 because it is there in either state: once a status is worn, the cell that
    // clears takes the first place and moves the others on by one, so that cell 4 is then index 3
    // of the pack.
    void openChoice()
    {
        driver().click("ownStatusButton");
        QTRY_VERIFY(driver().find("statusCell1"));
        pass(300);                                          // until it stands
    }
    // A press of 700 ms, which asks for the periods instead of choosing at once. The place is
    // mapped to the scene because mousePress() takes positions in the window.
    void hold(const QString &name)
    {
        const QPoint place = driver().item(name).mapToScene({20, 20}).toPoint();
        QTest::mousePress(m_home->stage.window.get(), Qt::LeftButton, {}, place);
        pass(700);
        QTest::mouseRelease(m_home->stage.window.get(), Qt::LeftButton, {}, place);
    }
    // Empty without an active status. A popover that closes by itself has had its answer, so tests
    // may read this right after it has gone; after Escape they have to wait for it.
    std::optional<EmojiStatus> worn() { return m_home->providers.all.auth.user()->activeEmojiStatus(); }
    QList<QJsonObject> sent()
    {
        QList<QJsonObject> bodies;
        for (const standin::Request &request : m_service->requests("PUT", "/profile/emoji-status"))
            bodies.append(request.json());
        return bodies;
    }

private slots:
    void init()
    {
        begin();
        m_service->makeContacts(m_anna, m_boris);
        m_service->write(m_boris, m_chat, "Привет");
        // Eight faces, so in the tripled pack each stands at i, i + 8 and i + 16: 🤔 is at 2, 10
        // and 18, which are the three that searches() finds.
        const QStringList faces{"😀", "😎", "🤔", "😴", "🥳", "😍", "🙈", "🤖"};
        m_faces = m_service->with([&](standin::World &world) { return world.emoji->addPack("Настроение", faces + faces + faces, Kind::Moving); });
        m_lines = m_service->with([&](standin::World &world) { return world.emoji->addPack("Знаки", faces, Kind::Lines); });
    }

    void cleanup() { end(); }

    void statusesStandBesideNames()
    {
        const standin::Id group = m_service->group("Друзья", m_boris, {m_anna});
        m_service->write(m_boris, group, "Всем привет");
        wear(m_boris, emoji(m_faces, 1));
        open();
        // An icon can exist without showing anything, so its presence alone doesn't count.
        const auto statusIn = [&](const QString &place) {
            const QList<QQuickItem *> icons = driver().item(place).findChildren<QQuickItem *>("emojiStatus");
            return !icons.isEmpty() && icons.first()->property("isShown").toBool();
        };
        QTRY_VERIFY(statusIn(u"chat%1"_s.arg(m_chat)));
        driver().click(u"chat%1"_s.arg(group));
        QTRY_VERIFY(driver().find("senderName"));
        pass(600);
        driver().picture("status-author");
        driver().click(u"chat%1"_s.arg(m_chat));
        QTRY_VERIFY(statusIn("chatTitle"));
        pass(600);
        driver().picture("status-header");
        // A null id takes the status off. The call passes the window by, so the title and the row
        // have to follow from what the service tells them.
        m_service->call(m_boris, "PUT", "/profile/emoji-status", {{"emoji_id", QJsonValue()}});
        QTRY_VERIFY(!statusIn("chatTitle") && !statusIn(u"chat%1"_s.arg(m_chat)));
    }

    void textsHaveMovingEmoji()
    {
        // Offset and length count UTF-16 units, in which each of these emojis takes two.
        const auto entity = [&](standin::Id pack, int index, int offset) {
            const QJsonObject emoji = m_service->with([&](standin::World &world) { return world.emoji->emoji(pack, index); });
            return QJsonObject{{"o", offset}, {"l", 2}, {"id", emoji["id"]}, {"pack", pack}, {"e", emoji["emoji"]}, {"t", emoji["file_type"]},
                               {"url", emoji["url"]}, {"thumb", emoji["thumb_url"]}, {"paint", emoji["needs_repainting"]}};
        };
        m_service->write(m_boris, m_chat, "😎😎", {{"meta", QJsonObject{{"custom_emoji", QJsonArray{entity(m_faces, 1, 0), entity(m_lines, 1, 2)}}}}});
        // "До завтра " is ten units long, so the first emoji is at 10; it takes two and ", пока "
        // seven, which puts the second at 19.
        m_service->write(m_boris, m_chat, "До завтра 😎, пока 😎", {{"meta", QJsonObject{{"custom_emoji", QJsonArray{entity(m_faces, 1, 10), entity(m_lines, 2, 19)}}}}});
        open();
        driver().click(u"chat%1"_s.arg(m_chat));
        // Two messages with two emojis each make four, and the latest message, repeated in the
        // list, adds two.
        QTRY_COMPARE(movingEmojis(m_home->screen()), 6);                        // in the messages, and in the list of chats
        pass(400);
        driver().picture("status-texts");
    }

    void choosesAStatus()
    {
        open();
        openChoice();
        driver().click("statusCell2");
        QTRY_VERIFY(!driver().find("emojiStatusPopover"));
        const standin::Id chosen = emoji(m_faces, 2);
        QCOMPARE(sent(), (QList<QJsonObject>{{{"emoji_id", chosen}, {"expires_in", QJsonValue()}}}));
        QCOMPARE(worn()->id, chosen);
        QCOMPARE(m_home->providers.all.emojiStatuses.resolve(m_anna, {})->id, chosen);

        driver().click("ownStatusButton");                  // it is the latest now
        QTRY_VERIFY(driver().find("clearStatus"));
        // Among the latest there are just the cell that clears and the status chosen above, hence
        // a cell 1 and no cell 2.
        QVERIFY(driver().find("statusCell1") && !driver().find("statusCell2"));
        pass(300);
        driver().click("clearStatus");
        QTRY_VERIFY(!worn());
        // Clearing sends the null id alone; unlike a choice, it has no expires_in.
        QCOMPARE(sent().last(), (QJsonObject{{"emoji_id", QJsonValue()}}));
    }

    // The name of a row carries its seconds, so "period7200" has to send 7200, which is two hours.
    void choosesForATime()
    {
        open();
        openChoice();
        hold("statusCell2");
        pass(400);
        driver().picture("status-periods");
        driver().click("period7200");
        QTRY_VERIFY(worn() && worn()->expiresAt);
        QCOMPARE(sent().last()["expires_in"], 7200);
    }

    void choosesAnotherPeriod()
    {
        open();
        openChoice();
        hold("statusCell2");
        driver().click("period-1");
        pass(400);
        driver().picture("status-period-wheel");
        // The minutes are left as they stand: with no hours this already makes no time at all.
        driver().item("hoursWheel").setProperty("value", 0);
        driver().click("setPeriodButton");                  // no time at all sets nothing
        pass(300);
        QVERIFY(sent().isEmpty() && driver().find("emojiStatusPopover"));
        hold("statusCell2");
        driver().click("period-1");
        pass(400);
        driver().item("hoursWheel").setProperty("value", 0);
        driver().item("minutesWheel").setProperty("value", 1);
        driver().click("setPeriodButton");
        QTRY_COMPARE(sent().size(), 1);
        // No hours and one minute make 60 seconds.
        QCOMPARE(sent().first()["expires_in"], 60);
    }

    void aRefusalLeavesItOpen()
    {
        // The rule serves a single request. The second click on the same cell gets the usual
        // answer, which shows that a refusal leaves the popover usable.
        m_service->on("PUT", "/profile/emoji-status").once().answer(500);
        open();
        openChoice();
        driver().click("statusCell2");
        QTRY_VERIFY(driver().find("toastText"));
        driver().picture("status-refused");
        QVERIFY(!worn() && driver().find("emojiStatusPopover"));
        driver().click("statusCell2");
        QTRY_VERIFY(worn());
    }

    void searches()
    {
        open();
        openChoice();
        driver().click("partyCategory");
        QTRY_VERIFY(driver().find("statusCell0"));
        QCOMPARE(m_service->requests("GET", "/emojis/search").last().value("category"), "party");

        // Without this, the search for the category would be counted among those for the letters.
        m_service->forgetRequests();
        // The answer is kept until the field has been cleared, so it comes for a question that
        // nobody asks any more.
        standin::Rule &first = m_service->on("GET", "/emojis/search").once().hold();
        driver().click("emojiSearch");
        driver().type(u"знаки"_s);
        QTRY_COMPARE(m_service->requests("GET", "/emojis/search").size(), 1);       // for all the letters
        driver().click("clearEmojiSearch");
        first.release();
        pass(200);
        const auto tab = [&] { return driver().item("emojiPack0").property("isChosen").toBool(); };
        QVERIFY(tab());                                     // a late answer changes nothing

        // From here on a search fails at the service, so what is found has to come from the window
        // itself.
        m_service->on("GET", "/emojis/search").answer(500);
        driver().click("emojiSearch");
        driver().type(u"🤔"_s);
        // There are three in the pack that is here.
        QTRY_VERIFY(driver().find("statusCell2") && !driver().find("statusCell3"));
        QVERIFY(!tab());
    }

    void looksAsItShould_data()
    {
        WindowLook::addRows();
    }

    // Runs once for each row of WindowLook::addRows(); the tag of the row goes into the name of
    // the picture and keeps the looks apart.
    void looksAsItShould()
    {
        wear(m_anna, emoji(m_lines, 3));
        open(WindowLook::ofRow());
        openChoice();
        pass(700);
        driver().picture("status-choice-" + QLatin1String(QTest::currentDataTag()));
    }

    void packsAreAddedAndRemoved()
    {
        wear(m_boris, emoji(m_faces, 1));
        open();
        driver().click(u"chat%1"_s.arg(m_chat));
        driver().click("emojiStatusButton");
        QTRY_COMPARE(driver().item("emojiPackButton").property("text"), u"Добавить"_s);
        pass(700);
        driver().picture("status-pack");
        driver().click("emojiPackButton");
        QTRY_COMPARE(driver().item("emojiPackButton").property("text"), u"Удалить"_s);
        m_service->on("DELETE", "/emoji-packs/*/uninstall").answer(500);
        driver().click("emojiPackButton");
        QTRY_VERIFY(driver().find("toastText"));
        // The button said this before the click as well, so it is compared after the toast, when
        // the refusal has been dealt with.
        QCOMPARE(driver().item("emojiPackButton").property("text"), u"Удалить"_s);
    }

    // A change reaches its end although nobody waits for it any more.
    void closingDoesNotStopAChange()
    {
        // Keeps the answer back until release(), so that Escape comes while the change is still
        // under way.
        standin::Rule &rule = m_service->on("PUT", "/profile/emoji-status").hold();
        open();
        openChoice();
        driver().click("statusCell2");
        QTRY_COMPARE(sent().size(), 1);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find("emojiStatusPopover"));
        rule.release();
        QTRY_VERIFY(worn());
        QVERIFY(m_home->providers.all.emojiStatusService.recent(m_anna).isEmpty());
    }

    void aRefusalIsToldAlsoOnceItIsClosed()
    {
        standin::Rule &rule = m_service->on("PUT", "/profile/emoji-status").hold().answer(500);
        open();
        openChoice();
        driver().click("statusCell2");
        // The request has to be at the service before Escape; otherwise the popover could close
        // with nothing sent that might be refused.
        QTRY_COMPARE(rule.waiting(), 1);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find("emojiStatusPopover"));
        rule.release();
        QTRY_COMPARE(toast(), u"Не удалось сохранить статус"_s);
    }

    void closesWhenTheWindowChangesItsSize()
    {
        open();
        openChoice();
        pass(1500);
        m_home->stage.window->resize(m_home->stage.window->size() - QSize(100, 0));
        QTRY_VERIFY(!driver().find("emojiStatusPopover"));
    }

    // Two changes overlap: the first answer is held, the second comes at once, and the first
    // arrives last. It must not bring the older status back.
    void theLastChoiceCounts()
    {
        standin::Rule &first = m_service->on("PUT", "/profile/emoji-status").once().hold();
        open();
        openChoice();
        driver().click("statusCell2");
        QTRY_COMPARE(first.waiting(), 1);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find("emojiStatusPopover"));
        openChoice();
        driver().click("statusCell4");
        const standin::Id last = emoji(m_faces, 3);         // behind the one that clears
        QTRY_VERIFY(!driver().find("emojiStatusPopover"));
        QCOMPARE(worn()->id, last);
        first.release();
        // Nothing is expected to change, so there is no condition to wait for; the pause gives the
        // late answer time to arrive.
        pass(200);
        QCOMPARE(worn()->id, last);
    }
};

// As the class with Q_OBJECT stands in a .cpp file, its generated code has to be included at the
// end of it.
QTEST_MAIN(EmojiStatusChoiceTest)
#include "emoji_status_choice_test.moc"
