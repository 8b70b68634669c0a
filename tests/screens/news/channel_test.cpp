/*
 * Drives a channel's news feed through a real window and checks what the reader sees, what the
 * service was asked and what another user receives. Each test starts with a new world that has a
 * chat between Anna and Boris and one channel without posts; a test then adds posts at the
 * service, opens the feed and acts by mouse and keyboard. Slow, failing and partial answers are
 * made by rules laid on the service's routes; one that is meant for a copy is laid only after the
 * feed has opened, so that the feed's own loading is not caught by it.
 */
#include "config/api_config.h"
#include "providers/news/news.h"
#include "providers/news/post_content.h"
#include "providers/news/post_copier.h"
#include "screens/home/annas_window.h"
#include "screens/news/news_feed.h"
#include "screens/news/post_places.h"
#include "screens/news/shown_channel.h"
#include "service/domains/channels.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "service/samples/sample_world.h"
#include "services/news/news_service.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

// QObject has to be the first base, as moc requires. Qt Test runs the private slots as tests, so
// helpers belong above them.
class ChannelTest : public QObject, AnnasWindow
{
    Q_OBJECT

    standin::Id m_channel = 0, m_chat = 0;

    // The number picks both the drawing and the address, so picture(2) and the poster of film(2)
    // share /media/posts/2.png. The size goes into the record too, so the feed can know it before
    // the file has come.
    QJsonObject picture(int number, int width = 320, int height = 200)
    {
        const QString path = u"/media/posts/%1.png"_s.arg(number);
        m_service->with([&](standin::World &world) { world.files->put(path, standin::picture(number, width, height), "image/png"); });
        return {{"type", "image"}, {"url", path}, {"width", width}, {"height", height}, {"mime_type", "image/png"}};
    }
    QJsonObject film(int number)
    {
        const QString path = u"/media/posts/%1.mp4"_s.arg(number);
        m_service->with([&](standin::World &world) { world.files->put(path, standin::sampleFile(u"video.mp4"_s), "video/mp4"); });
        return {{"type", "video"}, {"url", path}, {"thumbnail_url", picture(number)["url"]}, {"width", 320}, {"height", 200}};
    }
    standin::Id post(const QString &html, const QJsonArray &media = {})
    {
        return m_service->with([&](standin::World &world) { return world.channels->post(m_channel, html, media); });
    }
    void react(standin::Id user, standin::Id post, const QString &emoji)
    {
        m_service->call(user, "POST", u"/news/posts/%1/reactions"_s.arg(post), {{"emoji", emoji}});
    }
    // Shows the first of all channels, which is the one made in init(). Whatever a test posts
    // before this call is at the service when the feed loads.
    void openFeed(const WindowLook &look = {})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, look);
        m_home->openAndLoad();
        NewsFeed::show(&m_home->stage.engine, resultOf(m_home->providers.all.news.service.getAllChannels()).first());
        driver().item("newsChannelScreen");
        pass(900);
    }
    void openMenu(standin::Id post) { driver().click(u"postBubble%1"_s.arg(post), Qt::RightButton); }
    void copy(standin::Id post)
    {
        openMenu(post);
        driver().click("copyPostItem");
        driver().click(u"copyTo%1"_s.arg(m_chat));
    }
    // The answer may be a bare array or an object with the list under data; both are read. Boris's
    // own greeting from init() is dropped, so the count is that of what Anna has sent.
    QList<Message> copies()                                 // as Boris has them, the oldest first
    {
        const standin::Answer answer = m_service->call(m_boris, "GET", u"/chats/%1/messages"_s.arg(m_chat));
        QList<Message> messages = json::allRecords<Message>(answer.array().isEmpty() ? answer.object()["data"].toArray() : answer.array());
        messages.removeIf([this](const Message &message) { return message.userId != m_anna; });
        std::sort(messages.begin(), messages.end(), [](const Message &one, const Message &other) { return one.id < other.id; });
        return messages;
    }
    bool goes(const QString &objectName) { return waitUntil([&] { return !driver().find(objectName); }); }
    int shownPosts() { return driver().item("posts").property("count").toInt(); }
    // The row's tag ends the name, so that the pictures of one look do not overwrite those of
    // another.
    void keep(const QString &name)
    {
        pass(500);
        driver().picture(name + u'-' + QLatin1StringView(QTest::currentDataTag()));
    }

private slots:
    // begin() has to come first, as the service and the ids of Anna and Boris are used right after
    // it.
    void init()
    {
        begin();
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, u"Привет"_s);
        m_channel = m_service->with([](standin::World &world) {
            return world.channels->add(u"Варенье, пироги и всё, что растёт в саду"_s, "jam", u" Рецепты на каждый день недели, и ещё немного о саде\n"_s);
        });
    }
    void cleanup() { end(); }

    void texts()
    {
        // The doubly escaped sign is resolved twice and ends as a plain less-than sign. The br in
        // small letters becomes a line break, while p and the BR in capitals vanish without one,
        // and the blanks at both ends are cut.
        QCOMPARE(stripHtml(u" A&amp;lt;b<br/>c<p>d</p><BR>&quot;e&#39; "_s), u"A<b\ncd\"e'"_s);
        const QDateTime morning(QDate(2026, 3, 3), QTime(9, 5));
        // The second argument stands for the present: an hour later the time alone is enough, a
        // year later day and month are put before it.
        QCOMPARE(ShownPost::formatTime(morning, morning.addSecs(3600)), u"09:05"_s);
        QCOMPARE(ShownPost::formatTime(morning, morning.addYears(1)), u"3 мар 09:05"_s);
        // 300,000 letters are cut to 20,000 and an ellipsis, 20,001 characters in all.
        QCOMPARE(ShownPost::of({.text = QString(300'000, u'a')}).text, QString(20'000, u'a') + u'…');
        // A post with nothing but an imageUrl still gets one medium, and an address at another
        // host is kept as it is.
        const ShownPost single = ShownPost::of({.imageUrl = u"https://other.example/a.jpg"_s});
        QCOMPARE(single.media().first().value<PostMedium>().whole().address(), u"https://other.example/a.jpg"_s);
    }

    void places_data()
    {
        QTest::addColumn<QRectF>("bubble");
        QTest::addColumn<qreal>("bar");
        QTest::addColumn<QPointF>("menu");                  // of a post with a text: reckoned 140 high
        // Above the bubble the bar would stand at 80 - 52 = 28, too near the edge, so it goes 4
        // below the bottom: 80 + 100 + 4 = 184. The menu starts 8 below, at 188, and its left edge
        // is moved from 4 to 12.
        QTest::newRow("at the top") << QRectF(4, 80, 300, 100) << 184.0 << QPointF(12, 188);
        // Here the bar fits above, at 300 - 52 = 248. The menu at 440 + 8 = 448 ends at 588 and
        // just leaves 12 of the 600; its left edge is pulled back from 500 to 408.
        QTest::newRow("in the middle") << QRectF(500, 300, 80, 140) << 248.0 << QPointF(408, 448);
        // One more pixel of bubble and the menu would end at 589, so it goes above: 300 - 8 - 140
        // = 152.
        QTest::newRow("at the bottom") << QRectF(20, 300, 300, 141) << 248.0 << QPointF(20, 152);
        // The menu has no room below, at 708, nor above, at -48, so it lies over the bubble with
        // 12 left under it: 600 - 12 - 140 = 448. The bar is held inside the window too.
        QTest::newRow("over the whole window") << QRectF(20, 100, 300, 600) << 520.0 << QPointF(20, 448);
    }
    void places()
    {
        QFETCH(QRectF, bubble);
        QTEST(PostPlaces::barTop({600, 600}, bubble), "bar");
        QTEST(PostPlaces::menu({600, 600}, bubble, {.text = u"a"_s}), "menu");
    }

    void whatAProfileShows()
    {
        const NewsChannel channel{.name = u"Сад"_s, .description = u" О саде "_s, .avatarUrl = u"https://a.example/a.png"_s};
        const Chat bare{.name = u"Огород"_s, .description = u""_s, .zid = u""_s}, numbered{.zid = u"800012"_s};
        QCOMPARE(ShownChannel::of(&channel, nullptr), ShownChannel({u"Сад"_s, channel.avatarUrl, u"О саде"_s}));
        // With a chat at hand its name wins, and its empty description is not filled from the
        // channel's. The picture, which this chat has not got, still comes from the channel.
        QCOMPARE(ShownChannel::of(&channel, &bare), ShownChannel({u"Огород"_s, channel.avatarUrl}));
        // Without a zid there is no link, so a sentence with the name is shared; with the zid
        // 800012 it is the public address ending in /800012.
        QCOMPARE(ShownChannel::of(nullptr, &bare).shareText(), u"Канал «Огород» в KOLTA"_s);
        QCOMPARE(ShownChannel::of(&channel, &numbered).shareText(), ApiConfig::current().publicDomain + "/800012");
    }

    void looks_data() { WindowLook::addRows({900, 900}); }
    void looks()
    {
        post({}, {picture(1, 640, 200)});
        post(u"Три вида на сад"_s, {picture(2), film(3), picture(4)});
        const standin::Id last = post(u"<b>Выпуск 12.</b> Яблоки в этом году удались 🍏 и мы варим из них всё, что только можно.<br>Рецепт ниже."_s);
        react(m_anna, last, u"👍"_s);
        react(m_boris, last, u"👍"_s);
        react(m_service->addUser(u"Вера"_s), last, u"🔥"_s);
        openFeed(WindowLook::ofRow());
        keep("feed");
        // Each part opens from the one before: bubble, bar, menu, chat picker. So the order of the
        // pictures is fixed, and Escape has to clear the picker away before the chip can be
        // clicked.
        driver().click(u"postBubble%1"_s.arg(last));
        keep("feed-bar");
        driver().click("moreQuickReactions");
        keep("feed-menu");
        driver().click("copyPostItem");
        keep("feed-copy");
        driver().press(Qt::Key_Escape);
        driver().click("channelChip");
        keep("channel-profile");
    }

    void theSearchLeadsToTheFeed()
    {
        open(m_chat);
        engineObject<Navigator>(&m_home->stage.engine)->showPopup(u"SearchPeopleDialog"_s);
        driver().item("peopleSearchField");
        driver().type(u"варенье"_s);
        driver().click(u"channel_row_%1"_s.arg(m_channel));
        driver().item("noPosts");
        driver().click("notificationChip");
        QTRY_COMPARE(toast(), u"Уведомления получают только подписчики канала"_s);

        m_service->with([&](standin::World &world) { world.channels->subscribe(m_channel, m_anna); });
        // The first change is refused, so three clicks show on, off, on: the refused one leaves
        // the state as it was and the next two turn it.
        m_service->on("PUT", "/news/channels/*/mute").once().answer(503);
        for (const QString &state : {u"Уведомления вкл"_s, u"Уведомления выкл"_s, u"Уведомления вкл"_s}) {
            driver().click("notificationChip");
            // The first state expected is also the one before the click; without the pause the
            // comparison could pass before the refusal has come.
            pass(100);
            QTRY_COMPARE(driver().item("notificationState").property("text").toString(), state);
        }
        driver().press(Qt::Key_Escape);
        // One Escape has to leave the channel, and the search it was opened from must not come
        // back.
        QVERIFY(goes("newsChannelScreen"));
        QVERIFY(!driver().find("searchPeopleDialog"));
    }

    void nothingMovesWhilePostsAndPicturesArrive()
    {
        // Posts 0, 4, 8 and so on get an album, the next ones a tall picture, then a film, then no
        // medium at all, so rows of very different heights follow each other.
        const QJsonArray kinds[] = {{picture(3), film(4), picture(5)}, {picture(1, 300, 400)}, {film(2)}, {}};
        for (int i = 0; i < 500; ++i)
            post(u"Выпуск %1"_s.arg(i), kinds[i % 4]);
        // Pictures are held from the start. Of the pages the first is let through, or there would
        // be no rows to measure.
        auto &pictures = m_service->on("GET", "/media/posts/*").hold();
        auto &pages = m_service->on("GET", "/news/channels/*/posts").skip(1).hold();
        openFeed();
        QQuickItem &list = driver().item("posts");
        const auto places = [&] {                           // of the posts that are seen
            QMap<QString, QRectF> seen;
            // Rows are known by object name and not by index, since older posts shift the indexes.
            for (QQuickItem *row : list.property("contentItem").value<QQuickItem *>()->childItems()) {
                const QRectF place = row->mapRectToItem(&list, row->boundingRect());
                if (row->objectName().startsWith(u"post") && row->isVisible() && place.intersects(list.boundingRect()))
                    seen.insert(row->objectName(), place);
            }
            return seen;
        };
        const auto first = places();
        // Keeps the comparison from being empty: several rows are seen, and pictures are still on
        // their way.
        QVERIFY(first.size() > 1 && pictures.waiting() > 0);
        QCOMPARE(pages.waiting(), 0);
        pictures.remove();
        pictures.release();
        pass(400);
        // With the pictures in, each row stands where it stood, so its room must have been set
        // aside beforehand.
        QCOMPARE(places(), first);

        post(u"Свежий выпуск"_s);                           // each later page begins with a post that is there already
        while (shownPosts() < 500) {
            const int before = shownPosts();
            // The call to scroll is repeated until the request is there, as one call may come
            // before the list is ready to ask for more. The huge negative place means as far as it
            // goes, to the end where older posts are added.
            QVERIFY(waitUntil([&] {
                QMetaObject::invokeMethod(&list, "scrollTo", Q_ARG(QVariant, -1e9));
                return pages.waiting() == 1;
            }));
            settle();
            // Taken while the page is held, and again one short pause after its rows are in, so
            // that even a brief jump is caught.
            const auto seen = places();
            pages.release();
            QVERIFY(waitUntil([&] { return shownPosts() > before; }));
            pass(16);
            const auto now = places();
            // A row that has gone yields an empty rectangle and so fails as well.
            for (auto row = seen.begin(); row != seen.end(); ++row)
                QCOMPARE(now.value(row.key()), *row);
        }
        QMetaObject::invokeMethod(&list, "scrollTo", Q_ARG(QVariant, -1e9));
        pass(100);
        QCOMPARE(shownPosts(), 500);
        // The count fits pages of 20: 25 full ones cover 500 of the 501 posts and the 26th has a
        // single one. A short page ends the asking, so the last scroll sends nothing.
        QCOMPARE(m_service->requests("GET", "/news/channels/*/posts").size(), 26);      // the last one was short
    }

    void aTallWindowIsFilled()
    {
        for (int i = 0; i < 30; ++i)
            post(u"Выпуск %1"_s.arg(i));
        // Nobody scrolls here. The feed has to go on asking by itself while a window this tall
        // still has room.
        openFeed({{900, 1500}});
        QTRY_COMPARE(shownPosts(), 30);
    }

    void picturesAndFilmsOpen()
    {
        post({}, {picture(1), film(2)});
        openFeed();
        driver().click("postMedium0");
        driver().item("pictureViewer");
        QVERIFY(goes("pictureArrives"));
        // One request in all: the viewer uses the file that the feed had already fetched.
        QCOMPARE(m_service->requests("GET", "/media/posts/1.png").size(), 1);
        pass(600);
        QWindow *window = m_home->stage.window.get();
        const QPoint middle(window->width() / 2, window->height() / 2);
        driver().turnWheel(middle, 20);
        const QQuickItem &seen = *driver().item("picturePages").property("currentItem").value<QQuickItem *>();
        // contentY falls as the picture is pulled down. It is read before the press and compared
        // before the release, so what counts is the drag itself and not a glide after it.
        const qreal top = seen.property("contentY").toReal();
        QTest::mousePress(window, Qt::LeftButton, {}, middle);
        for (int y = 20; y <= 200; y += 20)
            QTest::mouseMove(window, middle + QPoint(0, y));
        QVERIFY(seen.property("contentY").toReal() < top - 100);        // an enlarged one follows the mouse
        QTest::mouseRelease(window, Qt::LeftButton, {}, middle + QPoint(0, 200));
        driver().press(Qt::Key_Escape);
        QVERIFY(goes("pictureViewer"));
        driver().click("postMedium1");
        driver().item("saveFilm");
        QVERIFY(!driver().find("forwardFilm"));             // it is no message
        QVERIFY(waitUntil([&] { return !m_service->requests("GET", "/media/posts/2.mp4").isEmpty(); }));
    }

    void theKeyboardStaysOnThePostThatWasReturnedTo()
    {
        const standin::Id id = post(u"Выпуск"_s);
        react(m_boris, id, u"🦊"_s);
        openFeed();
        const auto chips = [&] { return driver().item(u"post%1"_s.arg(id)).property("reactions").toList(); };
        // Up goes to the post, Tab to Boris's reaction, and Space joins it: one reaction with a
        // count of 2.
        driver().press(Qt::Key_Up);
        driver().press(Qt::Key_Tab);
        driver().press(Qt::Key_Space);
        QTRY_COMPARE(chips().first().toMap()["count"].toInt(), 2);
        driver().item(u"postBubble%1"_s.arg(id)).forceActiveFocus();
        driver().press(Qt::Key_Return);
        driver().item("postReactionBar");
        // The second choice in the bar is another emoji. Anna's reaction moves there and Boris's
        // stays alone, which makes two.
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(chips().size(), 2);
        pass(400);
        // The focus was on this reaction before it went to the bubble; closing the bar must not
        // send it back here.
        QVERIFY(!driver().item(u"postReaction🦊"_s).hasActiveFocus());
    }

    void reactionsStayWhenTheyCannotBeRead()
    {
        const standin::Id id = post(u"Выпуск"_s);
        react(m_boris, id, u"🦊"_s);
        openFeed();
        const auto chips = [&] { return driver().item(u"post%1"_s.arg(id)).property("reactions").toList(); };
        driver().press(Qt::Key_Up);                         // by the keyboard alone
        driver().press(Qt::Key_Return);
        driver().item("postReactionBar");
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(chips().size(), 2);
        QVERIFY(chips().last().toMap()["reacted"].toBool());
        driver().press(Qt::Key_Tab);                        // to Boris's reaction, and the focus stays there
        driver().press(Qt::Key_Space);
        QTRY_COMPARE(chips().first().toMap()["count"].toInt(), 2);
        QCOMPARE(chips().size(), 1);                        // in place of the one before
        QVERIFY(driver().item(u"postReaction🦊"_s).hasActiveFocus());

        // The click takes Anna's reaction back, but reading the new state fails. The reaction
        // stays on show, since a failed answer must not pass for an empty list.
        auto &failure = m_service->on("GET", "/news/posts/*/reactions").once().answer(503);
        driver().click(u"postReaction🦊"_s);
        QVERIFY(waitUntil([&] { return failure.count() == 1; }));
        pass(100);
        QCOMPARE(chips().size(), 1);
        // Boris's reaction is still at the service, so only the empty list in this answer can
        // clear the row: the feed shows what it was last told.
        m_service->on("GET", "/news/posts/*/reactions").once().answer(200, "[]");
        driver().click(u"postReaction🦊"_s);
        QTRY_COMPARE(chips().size(), 0);
    }

    // The first file comes last, and is the last to be taken.
    void aCopyArrivesWholeAndInOrder()
    {
        const standin::Id id = post(u"<b>Сад</b> &amp; огород"_s, {picture(1), film(2), picture(3)});
        openFeed();
        // Laid after the feed has loaded its own pictures, so that the copier's request for the
        // first file is the one that waits.
        auto &slow = m_service->on("GET", "/media/posts/1.png").hold();
        // The first upload is slowed as well, so the later files could overtake it if they did not
        // wait their turn.
        m_service->on("POST", "/chats/*/media").once().delay(300);
        copy(id);
        QCOMPARE(toast(), u"Копирую (3 файла)..."_s);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        driver().press(Qt::Key_Escape);                     // it goes on without the feed
        QVERIFY(goes("newsChannelScreen"));
        slow.release();
        QTRY_COMPARE(copies().size(), 3);
        QStringList told;
        for (const Message &message : copies()) {
            // Type, place and text: a file name ending in _0.png gives 0. The text goes with the
            // first file alone, and one group id ties the three messages together.
            told.append(message.attachments.first().type + u' ' + message.attachments.first().filename.section(u'_', -1).left(1) + u' ' + message.text);
            QVERIFY(!message.mediaGroupId.isEmpty() && message.mediaGroupId == copies().first().mediaGroupId);
        }
        QCOMPARE(told, QStringList({u"image 0 Сад & огород"_s, u"video 1 "_s, u"image 2 "_s}));
    }

    void aCopyEndsWithItsAccount()
    {
        post(u"Выпуск"_s, {picture(1), picture(2)});
        openFeed();
        auto &slow = m_service->on("GET", "/media/posts/2.png").hold();
        SessionProviders &all = m_home->providers.all;
        // The copier is called directly to get hold of its future. While a file is held the
        // account counts as sending; forgetting the account must end the future with dropped and
        // not leave it waiting.
        auto copying = all.news.copier.copyPostToChat(resultOf(all.news.service.getChannelPosts(m_channel, 1)).first(), m_chat);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        QCOMPARE(all.accountHold(), AccountHold::sending);
        all.forgetAccount();
        QCOMPARE(resultOf(std::move(copying)), PostCopier::Outcome::dropped);
        QCOMPARE(all.accountHold(), AccountHold::none);
        // Nothing has gone out, not even the first picture, though only the second was held.
        QVERIFY(copies().isEmpty());
    }

    void whatCannotBeHadIsLeftOut_data()
    {
        QTest::addColumn<int>("pictures");
        QTest::addColumn<QString>("missing");
        QTest::addColumn<QString>("told");
        QTest::addColumn<int>("attached");
        QTest::newRow("a text") << 0 << "none" << u"Отправлено"_s << 0;
        // Pictures are numbered from 0, so this is the first one. The other still goes, and the
        // user is told of success.
        QTest::newRow("the first of two") << 2 << "0.png" << u"Отправлено"_s << 1;
        // With no picture left the text goes alone, and the toast speaks of the failed download.
        QTest::newRow("both") << 2 << "*" << u"Не удалось скачать медиа"_s << 0;
    }
    void whatCannotBeHadIsLeftOut()
    {
        QFETCH(int, pictures);
        QFETCH(QString, missing);
        QFETCH(QString, told);
        QJsonArray media;
        for (int i = 0; i < pictures; ++i)
            media << picture(i);
        const standin::Id id = post(u"Выпуск"_s, media);
        openFeed();
        // 206 means partial content: a success code with only a piece of the file, which has to
        // count as missing.
        m_service->on("GET", "/media/posts/" + missing).answer(206, "part");
        copy(id);
        QTRY_COMPARE(toast(), told);
        QTRY_COMPARE(copies().size(), 1);
        const Message message = copies().first();
        QCOMPARE(message.text, u"Выпуск"_s);
        QVERIFY(message.mediaGroupId.isEmpty());
        QTEST(int(message.attachments.size()), "attached");
    }

    void thePickerFindsNicknamesAndNoChannels()
    {
        const standin::Id id = post(u"Выпуск"_s);
        // Following the channel puts it among Anna's chats, and its name begins with the very
        // letters searched for below. The single hit must still be Boris, found by his nickname.
        m_service->with([&](standin::World &world) { world.channels->subscribe(m_channel, m_anna); });
        m_service->call(m_anna, "PUT", u"/contacts/%1/nickname"_s.arg(m_boris), {{"nickname", u"Сосед Варя"_s}});
        openFeed();
        openMenu(id);
        QVERIFY(driver().item("postMenu").isVisible() && !driver().find("savePostItem"));
        driver().click("copyPostItem");
        driver().item("copySearch");
        driver().type(u"вар"_s);
        QTRY_COMPARE(driver().item("copyTargets").property("count").toInt(), 1);
        driver().press(Qt::Key_Down);
        // From the first row Up leads back into the search field.
        driver().press(Qt::Key_Up);
        QVERIFY(driver().item("copySearch").hasActiveFocus());
        driver().press(Qt::Key_Down);
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(copies().size(), 1);
    }

    void aChannelsChatLeadsToItsProfile()
    {
        post(u"Выпуск"_s);
        m_service->with([&](standin::World &world) { world.channels->subscribe(m_channel, m_anna); });
        const standin::Id chat = m_service->call(m_anna, "GET", "/news/channels").array().at(0)["chat_id"].toInteger();
        open(chat);
        driver().click("chatAvatarButton");
        driver().click("copyChannelLink");
        // The same link has to reach the clipboard by one button and Boris's chat by the other.
        const QString link = ApiConfig::current().publicDomain + u'/' + m_home->list().getChat(chat)->zid;
        QCOMPARE(m_home->stage.clipboard.content().text, link);
        driver().picture("channel-profile-with-zid");
        driver().press(Qt::Key_Down);                       // from one button to the next
        QVERIFY(driver().item("backButton").hasActiveFocus());
        pass(3000);
        driver().click("shareChannelTile");
        driver().click(u"recipient%1"_s.arg(m_chat));
        driver().click("submitRecipients");
        QTRY_COMPARE(toast(), u"Канал отправлен"_s);
        QTRY_COMPARE(copies().size(), 1);
        QCOMPARE(copies().first().text, link);
    }
};

QTEST_MAIN(ChannelTest)
#include "channel_test.moc"
