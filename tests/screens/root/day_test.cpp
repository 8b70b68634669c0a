#include "games/notebook/notebook_board.h"
#include "games/sea_battle/rules/battle_view.h"
#include "screens/chat/conversation/person.h"
#include "screens/groups/group_page_driver.h"
#include "service/domains/locations.h"
#include "service/samples/picture.h"
#include "service/samples/sample_world.h"
#include "service/world/world.h"

using namespace std::chrono_literals;
using namespace group_page;

// A day with the program, from the sign-in to the sign-out next morning. Anna's friend Boris has a window of his own.
class DayTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;
    std::unique_ptr<Person> m_left, m_right;
    int m_pictures = 0;

    WindowDriver &anna() { return m_left->driver(); }
    WindowDriver &boris() { return m_right->driver(); }
    void keep(const char *name)
    {
        const QString number = QString::number(++m_pictures).rightJustified(2, u'0');
        keepSideBySide(*m_left, *m_right, u"day-%1-%2"_s.arg(number, QLatin1StringView(name)));
    }
    QString newFile(const QString &name, const QByteArray &content)     // among Anna's own
    {
        const QString path = m_left->window().machine.home.filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        return file.open(QIODevice::WriteOnly) && file.write(content) > 0 ? path : QString();
    }
    qsizetype messages(const QString &type)                 // of that kind in the chat of the two
    {
        return m_service.with([&](standin::World &world) {
            return std::ranges::count_if(world.chat(m_chat).messages, [&](const auto &entry) {
                const QJsonArray &files = entry.second.attachments;
                return entry.second.type == type || (!files.isEmpty() && files.first()["type"] == type);
            });
        });
    }
    static void openStories(WindowDriver &person)
    {
        person.click("storiesButton");
        pass(400);                                          // until the strip has its height
    }
    void sayByAnna(const QString &text)
    {
        m_left->type(text);
        anna().click("sendButton");
    }

    // Steps of the day

    void findAFriend()
    {
        anna().click("plusButton");
        anna().click("searchPeopleItem");
        anna().item("peopleSearchField");
        anna().type(u"bori"_s);
        anna().click(named("writeTo", m_boris));
        anna().item("composerInput");
        QVERIFY(isGone(anna(), "searchPeopleDialog"));
        m_chat = m_service.personalChat(m_anna, m_boris);
        sayByAnna(u"Борис, это ты? Мы учились вместе!"_s);
        anna().click("chatTitleButton");
        anna().click("addContactButton");
        QTRY_VERIFY(anna().find("contactAsked"));
        anna().press(Qt::Key_Escape);
        m_right->open(m_chat);
        boris().item("contactRequest");
        keep("request");
        boris().click("acceptContact");
        QVERIFY(isGone(boris(), "contactRequest"));
        m_right->write(u"Yes! How are you?"_s);
        QTRY_VERIFY(m_left->sees(u"Yes! How are you?"_s));
    }

    void sendAllKinds()
    {
        const QString photo = newFile(u"hills.png"_s, standin::picture(3, 1200, 800)), film = newFile(u"sunset.mp4"_s, standin::sampleFile("video.mp4"));
        for (const QString &file : {photo, film}) {
            m_left->drop({file});
            anna().click("sendPreviewButton");
            QVERIFY(isGone(anna(), "sendPreviewButton"));
        }
        QTRY_COMPARE(messages(u"image"_s) + messages(u"video"_s), 2);
        m_left->speak(1500ms);
        QTRY_COMPARE(messages(u"voice"_s), 1);
        QTRY_VERIFY(m_right->places().size() >= 5);
        keep("sent");
    }

    void makeAGroup()
    {
        anna().click("plusButton");
        anna().click("createGroupItem");
        anna().item("newGroupName");
        anna().type(u"Поход"_s);
        anna().click("createGroup");
        QTRY_COMPARE(shown(anna(), "chatTitleText"), u"Поход"_s);
        const standin::Id group = anna().item("chatScreen").property("chatId").toLongLong();
        group_page::open(anna());
        choose(anna(), "addMembersRow");
        anna().click(named("candidate", m_boris));
        anna().click("addChosen");
        QTRY_COMPARE(member(anna(), m_boris).id, m_boris);
        anna().press(Qt::Key_Escape);
        QVERIFY(isGone(anna(), "groupInfoScreen"));
        m_right->open(group);
        m_right->write(u"Where to?"_s);
        QTRY_VERIFY(m_left->sees(u"Where to?"_s));
        keep("group");
        m_left->open(m_chat);
        m_right->open(m_chat);
    }

    void tellAStory()
    {
        newFile(u"pictures/sea.png"_s, standin::picture(5, 540, 960));
        openStories(anna());
        anna().click("addStory");
        anna().click("storyFromGallery");
        anna().click("assetsea.png");
        QTRY_VERIFY(anna().item("finishEdit").isEnabled());
        anna().click("finishEdit");
        QVERIFY(isGone(anna(), "photoEditor"));
        anna().click("publishStory");
        QTRY_VERIFY(m_service.requests("POST", "/stories").size() == 1);
        openStories(boris());
        boris().click(named("storyRing", m_anna));
        boris().click("storyReplyInput");
        boris().type(u"Is that the sea?"_s);
        keep("story");
        boris().press(Qt::Key_Return);
        QTRY_VERIFY(m_left->sees(u"Is that the sea?"_s));
        for (int layers = 0; layers < 3 && boris().find("storyViewer"); ++layers) {
            boris().press(Qt::Key_Escape);
            pass(500);
        }
        QVERIFY(!boris().find("storyViewer"));
    }

    void callEachOther()
    {
        anna().click("chatTitleButton");
        anna().click("callTile");
        anna().item("callScreen");
        boris().item("incomingCallScreen");
        pass(700);                                          // he has seen who it is
        keep("rings");
        boris().click("acceptCallButton");
        boris().item("callScreen");
        pass(3000);
        keep("call");
        boris().click("endCallButton");
        for (Person *person : {m_left.get(), m_right.get()})
            QVERIFY(isGone(person->driver(), "callScreen"));
        if (anna().find("personCard"))
            anna().press(Qt::Key_Escape);
        QVERIFY(isGone(anna(), "personCard"));
        QTRY_COMPARE(messages(u"call"_s), 1);
    }

    void followAPlace()
    {
        const standin::Id place = m_service.with([&](standin::World &world) { return world.locations->share(m_boris, m_chat, 55.7601, 37.6187, 900); });
        anna().click(named("locationCard", place));
        anna().item("mapPicture");
        keep("place");
        anna().click("closeMap");
        QVERIFY(isGone(anna(), "locationMap"));
        m_service.with([&](standin::World &world) { world.locations->stop(place); });
    }

    QJsonObject battle(standin::Id viewer) { return m_service.call(viewer, "GET", u"/chats/%1/games"_s.arg(m_chat)).array().at(0).toObject(); }
    void fire(WindowDriver &player, QPoint shownCell)
    {
        const NotebookBoard &board = static_cast<NotebookBoard &>(player.item("battleBoard"));
        player.clickAt(board.mapToScene(board.rectOf(shownCell).center()));
        player.click("fireButton");
        settle();
    }
    void playABattle()
    {
        anna().click("gamesButton");
        anna().click("duelTile");
        anna().click(named("gameChat", m_chat));
        anna().click("seaCardButton");
        anna().click(named("opponent", m_boris));
        anna().click("neutralOption");
        anna().click("createGame");
        anna().item("placementScreen");
        boris().click("gamesButton");
        boris().click(named("hubGame", battle(m_boris)["id"].toInteger()));
        for (Person *person : {m_left.get(), m_right.get()}) {
            person->driver().click("shuffleFleet");
            person->driver().click("fleetReady");
        }
        const QString myTurn = u"🎯 Твой ход — выбери клетку"_s;
        QTRY_COMPARE(shown(anna(), "turnBanner"), myTurn);
        for (const PlacedShip &ship : BattleState::fromJson(battle(m_boris)).myShips) {
            for (int part = 0; part < ship.len; ++part) {
                QTRY_COMPARE(shown(anna(), "turnBanner"), myTurn);
                fire(anna(), {ship.x + (ship.horizontal ? part : 0), 7 - ship.y - (ship.horizontal ? 0 : part)});
            }
        }
        QTRY_COMPARE(shown(anna(), "turnBanner"), u"🏆 Победа! Море твоё"_s);
        keep("won");
        for (Person *person : {m_left.get(), m_right.get()}) {
            person->driver().click("backButton");
            QVERIFY(isGone(person->driver(), "battleScreen"));
        }
    }

    void loseTheNetwork()
    {
        m_left->open(m_chat);
        m_left->window().machine.connectivity.setOnline(false);
        m_service.stop();
        sayByAnna(u"Ты меня слышишь?"_s);
        m_right->write(u"Hello?"_s);
        pass(3000);
        keep("offline");
        m_service.start();
        m_left->window().machine.connectivity.setOnline(true);
        QTRY_VERIFY(m_left->sees(u"Hello?"_s) && m_right->sees(u"Ты меня слышишь?"_s));
        keep("online-again");
    }

    void lockAndHide()
    {
        ProgramWindow &kolta = m_left->window();
        anna().click("settingsButton");
        choose(anna(), "pinSetting");
        anna().item("pinTitle");
        for (int time = 0; time < 2; ++time) {
            pass(500);
            anna().type(u"1234"_s);
        }
        anna().item("settingsDialog");
        anna().press(Qt::Key_Escape);
        QVERIFY(isGone(anna(), "settingsDialog"));
        kolta.machine.tray.onMenuItem(u"Заблокировать"_s);
        anna().item("pinTitle");
        keep("locked");
        anna().type(u"1234"_s);
        QVERIFY(isGone(anna(), "pinTitle"));
        anna().click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
        m_right->write(u"Good night!"_s);
        QTRY_COMPARE(kolta.machine.notifier.onScreen.size(), 1);
    }

    void startAgain()
    {
        m_left->restart();
        anna().item("pinTitle");
        anna().type(u"1234"_s);
        QVERIFY(isGone(anna(), "pinTitle"));
        m_left->open(m_chat);
        QTRY_VERIFY(m_left->sees(u"Good night!"_s));
        keep("morning");
        anna().click("settingsButton");
        anna().click("settingsMenuButton");
        anna().click("logOut");
        anna().item("loginField");
        keep("signed-out");
    }

private slots:
    void passes()
    {
        m_service.start();
        m_anna = m_service.addUser(u"Анна"_s, u"anna@example.org"_s);
        m_boris = m_service.addUser(u"Boris"_s, u"boris@example.org"_s);
        m_left = std::make_unique<Person>(m_service.origin(), u"anna@example.org"_s, QPoint(0, 0), u"dark"_s, u"ru"_s, true);
        m_right = std::make_unique<Person>(m_service.origin(), u"boris@example.org"_s, QPoint(800, 0), u"light"_s, u"en"_s);
        using Step = void (DayTest::*)();
        for (const Step step : {&DayTest::findAFriend, &DayTest::sendAllKinds, &DayTest::makeAGroup, &DayTest::tellAStory, &DayTest::callEachOther,
                                &DayTest::followAPlace, &DayTest::playABattle, &DayTest::loseTheNetwork, &DayTest::lockAndHide, &DayTest::startAgain}) {
            (this->*step)();
            if (QTest::currentTestFailed())
                return keep("failed");
        }
    }
    void cleanup()
    {
        m_left.reset();
        m_right.reset();
    }
};

QTEST_MAIN(DayTest)
#include "day_test.moc"
