#include "kit/window/gallery.h"
#include "screens/home/home_window.h"
#include "screens/profile/card/card_subject.h"
#include "screens/stories/people/user_picker.h"
#include "screens/stories/viewer/published_stories.h"
#include "screens/stories/viewer/story_viewing.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"

#include <QQmlComponent>
#include <QtMath>

using namespace Qt::StringLiterals;
using standin::Id;

// Where people and their stories meet: the ring around a picture, the strip on a card, the choice of people.
class StoryPeopleTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<PublishedStories> s;
    std::unique_ptr<HomeWindow> m_home;

    void open()
    {
        m_home = std::make_unique<HomeWindow>(s->service, s->anna);
        m_home->openAndLoad();
        resultOf(m_home->providers.all.stories.feed.refresh());
    }
    QQuickItem &show(const QString &qml)                    // in place of the home screen
    {
        m_home->close();
        QQmlComponent component(&m_home->stage.engine);
        component.setData("import QtQuick; import Kolta.Screens; " + qml.toUtf8(), Stage::file(u"Shown.qml"_s));
        auto *item = qobject_cast<QQuickItem *>(component.create());
        if (!item)
            qFatal("%s", qUtf8Printable(component.errorString()));
        item->setParent(m_home->stage.window.get());
        item->setParentItem(m_home->stage.window->property("pageLayer").value<QQuickItem *>());
        return *item;
    }
    WindowDriver &driver() { return m_home->driver(); }
    StoryViewing &viewing() { return *m_home->stage.window->findChild<StoryViewing *>(); }
    QStringList offered()                                   // "+" before those who are chosen
    {
        settle();
        const auto *rows = driver().item(u"offeredUsers"_s).property("model").value<QAbstractItemModel *>();
        QStringList names;
        for (int row = 0; row < rows->rowCount(); ++row) {
            const auto user = rows->index(row, 0).data(ValueRows<OfferedUser>::RecordRole).value<OfferedUser>();
            names.append((user.isChosen ? u"+"_s : QString()) + user.name);
        }
        return names;
    }
    Id partner(const QString &name)
    {
        const Id person = s->service.addUser(name);
        s->service.write(person, s->service.personalChat(s->anna, person), u"Привет"_s);
        return person;
    }

private slots:
    void init() { s = std::make_unique<PublishedStories>(); }
    void cleanup()
    {
        m_home.reset();
        s.reset();
    }

    void theRingHasASegmentForEachStory()
    {
        open();
        show(u"StoryAvatarRing { size: 400 }"_s).setProperty("userId", s->boris);
        const auto colorAt = [this](qreal degrees) {
            settle();
            const qreal angle = qDegreesToRadians(degrees);
            const QColor color = m_home->stage.window->grabWindow().pixelColor(int(200 + 199 * std::sin(angle)), int(200 - 199 * std::cos(angle)));
            return color == m_home->stage.window->color() ? u"none"_s : color.hsvSaturation() > 80 ? u"new"_s : u"seen"_s;
        };
        QCOMPARE(colorAt(180), u"none"_s);
        const QList<Id> ids{s->picture(s->boris), s->picture(s->boris), s->picture(s->boris)};
        settle();
        s->service.call(s->anna, "POST", s->path(ids[1], "/view"));
        QCOMPARE((QStringList{colorAt(2), colorAt(6), colorAt(120), colorAt(180), colorAt(354)}), (QStringList{"none", "new", "none", "seen", "new"}));
    }

    void anAuthorsPictureInAGroupOpensTheFirstUnseenStory()
    {
        const Id group = s->service.group(u"Соседи"_s, s->boris, {s->anna});
        s->service.write(s->boris, group, u"Всем привет"_s);
        s->service.call(s->anna, "POST", s->path(s->picture(s->boris), "/view"));
        s->picture(s->boris);
        open();
        m_home->openChat(group);
        driver().picture(u"story-ring-in-group"_s);
        driver().click(u"authorAvatar"_s);
        QCOMPARE(viewing().playback()->index(), 1);
    }

    void theCardsPictureOpensTheStoriesWhileThereAreAny()
    {
        const Id story = s->picture(s->boris);
        open();
        s->service.with([](standin::World &world) { world.files->put("/media/face.png", standin::picture(1, 90, 90), "image/png"); });
        const QString avatar = s->service.origin() + "/media/face.png"_L1;
        showUserProfileModal(&m_home->stage.engine, {.user = {.id = s->boris, .name = u"Борис"_s, .avatar = avatar}});
        pass(300);
        driver().picture(u"story-ring-on-card"_s);
        driver().click(u"personAvatar"_s);
        pass(300);
        QVERIFY(driver().find(u"storyViewer"_s) && !driver().find(u"largeAvatar"_s));

        s->service.call(s->boris, "DELETE", s->path(story));
        settle();
        pass(300);
        driver().click(u"personAvatar"_s);
        pass(300);
        QVERIFY(driver().find(u"largeAvatar"_s));
    }

    void theCardShowsTheNewestFirst()
    {
        open();
        QQuickItem &strip = show(u"UserProfileStoriesStrip { y: 40; width: 380 }"_s);
        strip.setProperty("userId", s->boris);
        settle();
        QCOMPARE(strip.height(), 0);

        const QList<Id> ids{s->publish(s->anna, standin::picture(1, 180, 320), u"image"_s), s->publish(s->anna, "film", u"video"_s),
                            s->publish(s->anna, standin::picture(2, 180, 320), u"image"_s)};
        s->watcher(u"Вера"_s, ids[2]);
        s->service.on("GET", "/stories/user/*").changeObject([](QJsonObject &answer) {
            QJsonArray stories = answer["stories"].toArray();
            QJsonObject oldest = stories[0].toObject();
            oldest["expires_at"] = oldest["created_at"];
            stories[0] = oldest;
            answer["stories"] = stories;
        });
        strip.setProperty("userId", s->anna);
        const auto tile = [&](int i) { return u"profileStory%1"_s.arg(ids[i]); };
        QVERIFY(driver().placeOf(tile(2)).x() < driver().placeOf(tile(0)).x());
        QVERIFY(driver().find(u"expiredStory%1"_s.arg(ids[0])) && !driver().find(u"expiredStory%1"_s.arg(ids[2])));
        keepEveryLook(m_home->stage, u"profile-stories"_s);

        driver().click(tile(2));
        QVERIFY(viewing().isOwn() && viewing().playback()->index() == 2);
        pass(300);
        driver().click(u"deleteStory"_s);
        driver().click(u"confirmButton"_s);
        QTRY_VERIFY(!driver().find(tile(2)) && driver().find(tile(1)));
    }

    void peopleAreChosenAmongChatsAndHits()
    {
        const Id lower = partner(u"anna"_s), vera = s->service.addUser(u"Вера Анненкова"_s);
        partner(u"Boris"_s);
        open();
        QQuickItem &sheet = show(u"UserPickerSheet { title: 'Скрыть эту историю от'; property var result: null; onChosen: (users, ids) => result = ids.join() }"_s);
        sheet.setProperty("initialUsers", QVariantList{QVariant::fromValue(User{.id = s->boris, .name = u"Борис"_s, .zid = u"100200"_s})});
        QMetaObject::invokeMethod(&sheet, "open");
        pass(400);
        QCOMPARE(offered(), (QStringList{"+Борис", "Boris", "anna"}));
        keepEveryLook(m_home->stage, u"user-picker"_s);

        driver().click(u"userSearch"_s);
        s->service.forgetRequests();
        standin::Rule &late = s->service.on("GET", "/users/search").once().hold();
        driver().type(u"Анн"_s);
        pass(299);
        QVERIFY(late.count() == 0 && driver().find(u"userSearchLoader"_s));
        pass(1);
        QCOMPARE(late.waiting(), 1);
        driver().type(u"ы"_s);
        late.release();
        settle();
        QVERIFY(driver().find(u"userSearchLoader"_s));      // that was the answer to another text
        driver().press(Qt::Key_Backspace);
        pass(300);
        QCOMPARE(offered(), QStringList{u"Вера Анненкова"_s});
        const QPointF hit = driver().placeOf(u"offeredUser%1"_s.arg(vera));
        driver().clickAt(hit);
        QCOMPARE(offered(), QStringList{u"+Вера Анненкова"_s});
        driver().clickAgainAt(hit);                         // on second thoughts
        QCOMPARE(offered(), QStringList{u"Вера Анненкова"_s});
        driver().press(Qt::Key_Down);
        driver().press(Qt::Key_Space);

        const auto reason = [this] { return driver().item(u"offeredUsers"_s).property("emptyText").toString(); };
        driver().item(u"userSearch"_s).setProperty("text", u"Ъ"_s);
        pass(300);
        QCOMPARE(reason(), u"Никого не нашли"_s);
        s->service.on("GET", "/users/search").once().answer(503);
        driver().item(u"userSearch"_s).setProperty("text", u"Ъъ"_s);
        pass(300);
        QCOMPARE(reason(), m_home->stage.look.texts.get<"searchDoesNotAnswer">());
        driver().item(u"userSearch"_s).setProperty("text", u" "_s);
        const QPointF place = driver().placeOf(u"offeredUser%1"_s.arg(lower));
        driver().clickAt(place);
        pass(300);
        driver().clickAgainAt(place);                       // the row has gone up to the others that are chosen
        QCOMPARE(offered(), (QStringList{"+Борис", "+anna", "+Вера Анненкова", "Boris"}));
        driver().click(u"usersChosen"_s);
        QCOMPARE(sheet.property("result").toString(), u"%1,%2,%3"_s.arg(s->boris).arg(lower).arg(vera));

        sheet.setProperty("result", u"nothing"_s);
        QMetaObject::invokeMethod(&sheet, "open");
        driver().press(Qt::Key_Escape);
        QCOMPARE(sheet.property("result").toString(), u"nothing"_s);
    }
};

QTEST_MAIN(StoryPeopleTest)
#include "story_people_test.moc"
