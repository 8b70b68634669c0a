/*
 * Puts real chat bubbles into a window and checks their looks, their sizes, what they fetch and
 * how they answer to the mouse. Conversation sets up the service, the providers and the window; a
 * test makes messages with message(), changes them as it likes and hands them to show(), which
 * stores them and builds the list. From then on a bubble is found by "bubble" and the id of its
 * message. A message already on show is replaced through setMessage() of its row.
 */
#include "database/database_service.h"
#include "kit/emoji_host.h"
#include "kit/manual_clock.h"
#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/signed_in.h"
#include "screens/chat/bubble/content_item.h"
#include "screens/chat/bubble/conversation_messages.h"
#include "screens/chat/list/conversation_list.h"
#include "screens/chat/text/link_opener.h"
#include "screens/media/media_image_provider.h"
#include "service/samples/picture.h"

#include <QSignalSpy>

extern void qml_register_types_Kolta_Screens();
// Nothing calls through this pointer. The attribute keeps the compiler from dropping it as unused,
// and with it the only reference to the function here.
[[gnu::used]] static void (*const screensModule)() = qml_register_types_Kolta_Screens;      // or the linker drops it

using namespace std::chrono_literals;

namespace {

// Anna's chat with Boris, or with more people, in a window.
class Conversation : public QObject
{
public:
    explicit Conversation(const QString &type = "personal", QSize size = {500, 900}, bool isDark = true, bool isRussian = true)
        : stage(QStringLiteral("screens/chat/bubble/Bubbles.qml"), size, [&](QQmlEngine &engine) {
              // This runs while the stage is being built, so it may use only members declared
              // before it. The engine takes ownership of the image provider, hence the bare new.
              engine.addImageProvider("media", new MediaImageProvider(emojis.cache));
              setEngineObject(engine, links);
              engineObject<ThemeProvider>(&engine)->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
          })
    {
        // The providers need the client, so begin() goes first. That is why they, and the glide
        // window that depends on them, are optionals filled here and not in the initializer list.
        given.begin();
        providers.emplace(*given.client);
        setEngineObject(stage.engine, providers->all);
        glideWindow.emplace(providers->all.mediaDims);
        clara = given.service.addUser("Clara");
        chat.id = given.chat;
        chat.type = type;
        chat.creatorId = given.boris;
        // Clara is a member whatever the type is, so a test that wants a group only has to name
        // another type.
        chat.members = {person(given.anna), person(given.boris), person(clara)};
        chat.members.last().role = MemberRole::admin;
        stage.look.localeProvider.setLocale(isRussian ? "ru" : "en");
    }
    ~Conversation()
    {
        // Members die in reverse order, so the rows and the list go before the stage. The page has
        // to let go of the list while it still exists. The null pointer carries its type, as the
        // property expects a ConversationList.
        QQuickItem &page = stage.driver.item("page");
        page.setProperty("list", QVariant::fromValue<ConversationList *>(nullptr));
    }

    // Makes a message without storing it. Ids count up from 1 and times rise with them, a minute
    // apart, beginning two hours back: id 1 lies 7140 seconds before now, id 120 would be exactly
    // now. A message that is only quoted uses up an id as well.
    Message message(qint64 author, const QString &text)
    {
        ++lastId;
        Message message = messageOf(lastId, given.chat, author, clock.now().addSecs(lastId * 60 - 7200));
        message.text = text;
        message.user = person(author);
        return message;
    }
    User person(qint64 id) const
    {
        // Any id that is neither Anna's nor Boris's gets Clara's name, which is long so that
        // narrow bubbles have something to cope with.
        return {.id = id, .name = id == given.anna ? "Anna" : id == given.boris ? "Борис" : "Clara with a long name"};
    }
    // Stores the messages before the list is made, then builds the list, the rows on top of it,
    // and gives both to the page. The messages must not be empty, since the last one is waited
    // for.
    void show(const QList<Message> &messages)
    {
        resultOf(given.client->engine->database.upsertMessages(messages));
        list = std::make_unique<ConversationList>(providers->all, *glideWindow, stage.look.texts, given.chat, false);
        rows = std::make_unique<ConversationMessages>(providers->all, stage.look.toast, stage.look.texts, *list, chat);
        QQuickItem &page = stage.driver.item("page");
        page.setProperty("messages", QVariant::fromValue(rows.get()));
        page.setProperty("list", QVariant::fromValue(list.get()));
        // A failure here leaves only show(), not the test that called it, so further failures may
        // follow from this one.
        QTRY_VERIFY(list->view() && list->view()->isBuilt(messages.last().id));
        // Real time, not that of the manual clock.
        pass(400);
    }

    // The order of these members matters. The opener comes before the links that refer to it, and
    // the emojis and links before the stage, whose set-up uses them. The providers come before the
    // stage, the list and the rows, and so outlive them all.
    ManualClock clock;
    EmojiHost emojis{"😀👍❤🎉👨‍👩‍👧📍"};
    ScriptedOpener opener;
    LinkOpener links{opener};
    AnnaAndBoris given;
    std::optional<TestProviders> providers;
    Stage stage;
    std::optional<GlideWindow> glideWindow;
    Chat chat;
    qint64 clara = 0;
    qint64 lastId = 0;
    std::unique_ptr<ConversationList> list;
    std::unique_ptr<ConversationMessages> rows;
};

} // namespace

class MessageBubbleTest : public QObject
{
    Q_OBJECT

private slots:
    void looks_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QSize>("size");
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<bool>("isRussian");
        QTest::newRow("personal-dark") << "personal" << QSize(500, 980) << true << true;
        QTest::newRow("group-light") << "group" << QSize(500, 980) << false << false;
        QTest::newRow("group-dark-narrow") << "group" << QSize(380, 980) << true << true;
        QTest::newRow("personal-light-wide") << "personal" << QSize(1580, 900) << false << false;
    }

    void looks()
    {
        QFETCH(QString, type);
        QFETCH(QSize, size);
        QFETCH(bool, isDark);
        QFETCH(bool, isRussian);
        Conversation chat(type, size, isDark, isRussian);
        const qint64 anna = chat.given.anna, boris = chat.given.boris, other = type == "group" ? chat.clara : boris;
        QList<Message> messages;
        // The reference points into the list and is good only until the next call, which may move
        // the messages elsewhere. So each message is finished before another is added.
        const auto add = [&](qint64 author, const QString &text) -> Message & {
            messages.append(chat.message(author, text));
            return messages.last();
        };
        Message &system = add(boris, "");
        system.type = "system";
        system.meta = QJsonObject{{"action", "member_added"}, {"user_name", "Boris"}, {"target_name", "Clara"}};
        add(boris, "Привет! Как дела?");
        add(boris, "Встречаемся завтра в семь, у входа, и не забудь билеты: без них не пустят 😀");
        add(other, "Ok");
        add(anna, "👍").status = MessageStatus::read;
        Message &answer = add(anna, "Конечно, помню! **Билеты** у меня, см. example.com/tickets");
        // A copy as it is now: the reactions that messages[2] gets further down do not reach the
        // quote.
        answer.replyTo = std::make_shared<Message>(messages[2]);
        answer.status = MessageStatus::read;
        Message &edited = add(anna, "Да");
        edited.status = MessageStatus::delivered;
        edited.editedAt = chat.clock.now();
        Message &forwarded = add(other, "Переслано отсюда");
        forwarded.forwardedFrom = ForwardedFrom{.userId = 77, .userName = "Дмитрий", .chatId = 5, .chatName = "Новости дома", .chatType = "group"};
        Message &photo = add(other, "");
        photo.attachments = {Attachment{.id = 1, .type = "voice", .path = "a/b.ogg"}};
        // Without a space to break at, such a word could push the bubble out of the narrow window.
        add(other, "Оченьдлинноесловобезпробелов" + QString("ещёдлиннее").repeated(6));
        Message &call = add(boris, "");
        call.type = "call";
        call.meta = QJsonObject{{"call_type", "audio"}, {"call_status", "missed"}};
        Message &failed = add(anna, "Не ушло");
        // A negative id made from the time takes the place of the one counted up, and can't
        // collide with those, which are all positive. It is also the id show() waits for, as this
        // message stays the last.
        failed.id = -chat.clock.now().toMSecsSinceEpoch();
        failed.status = MessageStatus::failed;
        // Adds one reaction for each emoji and person: five emoji from four people make 20. The
        // first person is always Anna, so her own reaction is among them; the others get the ids
        // 101, 102 and so on, and the names B, C and so on.
        const auto react = [&](Message &message, const QStringList &emoji, int people) {
            for (const QString &one : emoji) {
                for (int i = 0; i < people; ++i)
                    message.reactions.append(Reaction{.emoji = one, .userId = i == 0 ? anna : 100 + i, .userName = QString(QChar('A' + i))});
            }
        };
        react(messages[1], {"👍", "❤", "🎉", "😀", "📍"}, 4);
        react(messages[4], {"❤"}, 1);
        react(messages[8], {"👍", "🎉"}, 2);
        // Here a single entry carries the number of people instead of one entry for each of them.
        messages[2].reactions = {Reaction{.emoji = "🎉", .count = 128, .reacted = true}};
        // This moves all from index 5 on by one. The reactions above go by index and have to be
        // set before it, while messages[8] is still the one with the voice file; the line below
        // then means the new heart.
        messages.insert(5, chat.message(other, "❤"));
        react(messages[5], {"👍"}, 1);
        chat.show(messages);
        chat.stage.driver.picture("bubbles-" + QString(QTest::currentDataTag()));
    }

    // Rows are made while nobody sees them. If they were measured otherwise then, the list would jump.
    void keepsItsSizeWhenItComesIntoView()
    {
        Conversation chat;
        const qint64 anna = chat.given.anna, boris = chat.given.boris;
        const Attachment picture{.id = 1, .type = "image", .path = "a.png"};
        // The quoted message only lives inside the answer and is not shown itself.
        Message quoted = chat.message(anna, "Фото"), sent = chat.message(anna, "Да"), answer = chat.message(boris, "Хорошо"),
                sticker = chat.message(boris, "Смотри");
        sent.status = MessageStatus::read;
        sent.editedAt = chat.clock.now();
        quoted.attachments = {picture};
        answer.replyTo = std::make_shared<Message>(quoted);
        sticker.attachments = {picture};
        sticker.attachments.first().type = "sticker";
        QList<Message> messages{sent, answer, sticker};
        // Enough rows to push the three messages above out of a window 900 high.
        for (int i = 0; i < 25; ++i)
            messages.append(chat.message(boris, "Дальше"));
        chat.show(messages);

        EndlessList &view = *chat.list->view();
        const auto sizes = [&] {
            QList<QSizeF> sizes;
            for (const Message &message : {sent, answer, sticker})
                sizes.append(view.rowItem(message.id)->findChild<QQuickItem *>("bubble" + QString::number(message.id))->size());
            return sizes;
        };
        // Makes sure that the first measurement is really one of an unseen row; otherwise the
        // comparison below would prove nothing.
        QVERIFY(!view.rowItem(sticker.id)->isVisible());
        const QList<QSizeF> before = sizes();
        // The offset grows towards the older messages, so its maximum brings the very first one
        // into view.
        view.jumpTo(view.maximumOffset());
        pass(100);
        QVERIFY(view.rowItem(sent.id)->isVisible());
        QCOMPARE(sizes(), before);
    }

    // The effect of a text begins when it is seen, goes on while the rest of the message changes, and ends with it.
    void textsMove()
    {
        Conversation chat("personal", {500, 500});
        QList<Message> messages;
        // "Slam" with a capital is no known effect and must leave the text at rest. The last text
        // gets a block of code as well, so that an effect and code meet in one message.
        for (const char *effect : {"slam", "rainbow", "gold", "Slam", "spin"}) {
            const QString text = QString("Это %1, и он длинный 😀").arg(effect);
            // The size is taken before the message is appended, so Boris writes the first one and
            // the two take turns.
            messages.append(chat.message(messages.size() % 2 ? chat.given.anna : chat.given.boris, text));
            messages.last().meta = QJsonObject{{"effect", effect}};
        }
        messages.last().text += "\n```\nint main()\n```";
        chat.show(messages);
        const auto rowOf = [&](const Message &message) {
            QQuickItem &bubble = chat.stage.driver.item("bubble" + QString::number(message.id));
            // The row is not the bubble itself; any content item inside the bubble leads to it.
            return bubble.findChild<ContentItem *>()->property("row").value<MessageRowItem *>();
        };
        MessageRowItem &row = *rowOf(messages.first());
        // After the 400 ms in show() the effect has begun but not yet ended.
        QVERIFY(row.textEffect()->hasPlayed() && !row.textEffect()->isAtRest());
        QVERIFY(!rowOf(messages[3])->textEffect());
        chat.stage.driver.picture("bubbles-effects");

        const TextEffect *slam = row.textEffect();
        const qreal time = slam->time();
        Message copy = messages.first();
        copy.status = MessageStatus::read;
        // Each change is handed over as a new copy, so that later changes to "copy" don't alter a
        // message already on show.
        row.setMessage(std::make_shared<Message>(copy));
        // The very same effect object must go on. A new one would start its time again and the
        // text would visibly jump back.
        QVERIFY(row.textEffect() == slam && slam->time() >= time);
        copy.meta = QJsonObject{{"effect", "jelly"}};
        row.setMessage(std::make_shared<Message>(copy));
        QCOMPARE(row.textEffect()->effect(), KoltaTextEffect::Jelly);
        // Another effect begins anew, so its time is behind that of the one it replaced.
        QVERIFY(row.textEffect()->time() < time);
        copy.meta.reset();
        row.setMessage(std::make_shared<Message>(copy));
        QVERIFY(!row.textEffect());
        pass(50);
        chat.stage.driver.picture("bubbles-without-effect");
    }

    // No texture holds such a text: it would be gone.
    void endlessTextsDontMove()
    {
        Conversation chat;
        // This makes 901 lines.
        Message message = chat.message(chat.given.boris, QString("line\n").repeated(900) + "end");
        message.meta = QJsonObject{{"effect", "rainbow"}};
        chat.show({message});
        QQuickItem &bubble = chat.stage.driver.item("bubble" + QString::number(message.id));
        const auto moving = [&] {
            const QList<QQuickItem *> items = bubble.findChildren<QQuickItem *>();
            return std::count_if(items.begin(), items.end(), [](QQuickItem *item) {
                // Types written in QML carry a generated ending in their class name, so only the
                // beginning can be compared.
                return QByteArray(item->metaObject()->className()).startsWith("TextEffectView");
            });
        };
        QCOMPARE(moving(), 0);
        // The effect stays and only the length changes. That one moving text now appears shows
        // that it was the length which held it back.
        message.text = "end";
        bubble.findChild<ContentItem *>()->property("row").value<MessageRowItem *>()->setMessage(std::make_shared<Message>(message));
        QTRY_COMPARE(moving(), 1);
    }

    // The host of a page's picture would learn when the message has come.
    void asksForNoPictureUnseen()
    {
        Conversation chat("personal", {900, 1000}, false);
        standin::Service &service = chat.given.service;
        service.with([&](standin::World &world) { world.files->put("/media/page.png", standin::picture(3, 600, 320), "image/png"); });
        Message message = chat.message(chat.given.boris, "https://example.org");
        message.meta = QJsonObject{{"link_preview", QJsonObject{{"url", "https://example.org"}, {"title", "Page"}, {"image_url", service.origin() + "/media/page.png"},
                                                                {"favicon_url", service.origin() + "/media/page.png"}}}};
        QQuickItem &page = chat.stage.driver.item("page");
        // Set before show(), so that the row is built and laid out without ever being seen.
        page.setOpacity(0);
        chat.show({message});
        // show() has let 400 ms go by since the row was built, time in which a request would have
        // gone out.
        QVERIFY(service.requests("GET", "/media/**").isEmpty());
        page.setOpacity(1);
        // The other half of the proof: the same address is fetched as soon as the bubble can be
        // seen.
        QTRY_VERIFY(!service.requests("GET", "/media/page.png").isEmpty());
    }

    // As a picture it would be of no use, and taken for a film that can't be played.
    void aQuoteFetchesNoFilm()
    {
        Conversation chat;
        standin::Service &service = chat.given.service;
        service.with([](standin::World &world) { world.files->put("/media/b.png", standin::picture(3, 60, 40), "image/png"); });
        // The film and the photo are not shown themselves, so whatever is requested comes from the
        // quotes.
        Message film = chat.message(chat.given.boris, "Фильм"), photo = chat.message(chat.given.boris, "Фото"),
                first = chat.message(chat.given.anna, "Да"), second = chat.message(chat.given.anna, "Нет");
        film.attachments = {Attachment{.id = 1, .type = "video", .path = "a.mp4"}};
        photo.attachments = {Attachment{.id = 2, .type = "image", .path = "b.png"}};
        first.replyTo = std::make_shared<Message>(film);
        second.replyTo = std::make_shared<Message>(photo);
        chat.show({first, second});
        // The photo serves as a yardstick: once it has been asked for, quotes do fetch pictures,
        // and the absence of the film below means something.
        QTRY_VERIFY(!service.requests("GET", "/media/b.png").isEmpty());
        pass(100);
        QVERIFY(service.requests("GET", "/media/a.mp4").isEmpty());
    }

    void showsThePagesOfLinks_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << 900 << true;
        QTest::newRow("light") << 900 << false;
        QTest::newRow("dark-narrow") << 380 << true;
        QTest::newRow("light-narrow") << 380 << false;
    }

    void showsThePagesOfLinks()
    {
        QFETCH(int, width);
        QFETCH(bool, isDark);
        Conversation chat("personal", {width, 1000}, isDark);
        standin::Service &service = chat.given.service;
        // Puts a picture of the given size into the service and returns its full address, which
        // goes into the page of a link.
        const auto file = [&](const QString &name, QSize size) {
            const QString path = "/media/" + name;
            service.with([&](standin::World &world) { world.files->put(path, standin::picture(3, size.width(), size.height()), "image/png"); });
            return service.origin() + path;
        };
        const QString photo = file("page.png", {600, 320}), logo = file("logo.png", {200, 200}), icon = file("icon.png", {32, 32});
        QList<Message> messages;
        const auto add = [&](qint64 author, const QString &text, const QJsonObject &page) {
            messages.append(chat.message(author, text));
            messages.last().meta = QJsonObject{{"link_preview", page}};
        };
        const qint64 anna = chat.given.anna, boris = chat.given.boris;
        const QString title = "Как выбрать велосипед для города и не пожалеть об этом в первый же дождливый день",
                      description = "Рассказываем, чем отличаются рамы, зачем нужны крылья и сколько стоит хороший замок. А ещё о том, "
                                    "где велосипед живёт зимой, кто его чинит и почему первый всё равно украдут.";
        // 600 × 320 is enough for the large form of the card; the 200 × 200 of the next one is
        // not.
        add(boris, "https://www.example.org/news/1", {{"url", "https://www.example.org/news/1"}, {"title", title}, {"description", description},
            {"image_url", photo}, {"image_width", 600}, {"image_height", 320}, {"favicon_url", icon}});
        add(anna, "Ого: https://shop.example.org", {{"url", "https://shop.example.org"}, {"title", title}, {"description", description},
            {"image_url", logo}, {"image_width", 200}, {"image_height", 200}, {"favicon_url", icon}});
        // This page has a title and a name but an address that must not open, which the click
        // below relies on.
        add(boris, "example.org", {{"url", "file:///etc/passwd"}, {"title", "Пример"}, {"site_name", "Example"}});
        // This picture is never put into the service, so its card has to get by without it
        // although a size was promised.
        add(anna, "https://example.org/lost", {{"url", "https://example.org/lost"}, {"title", "Без картинки"},
            {"image_url", service.origin() + "/media/lost.png"}, {"image_width", 600}, {"image_height", 320}, {"favicon_url", icon}});

        // Holds back the answers for all pictures before the messages are shown, so that the cards
        // can be measured and pictured while they are loading.
        standin::Rule &slow = service.on("GET", "/media/**").hold();
        chat.show(messages);
        const auto height = [&](const Message &message) { return chat.stage.driver.item("bubble" + QString::number(message.id)).height(); };
        const qreal before = height(messages.first());
        chat.stage.driver.picture("pages-loading-" + QString(QTest::currentDataTag()));
        slow.remove();
        slow.release();
        pass(500);
        chat.stage.driver.picture("pages-" + QString(QTest::currentDataTag()));
        // The size of the picture is known from the page, so its room is kept free from the start.
        // If the height changed on loading, the messages around it would jump.
        QCOMPARE(height(messages.first()), before);
        const QQuickItem *site = chat.stage.driver.item("bubble" + QString::number(messages[1].id)).findChild<QQuickItem *>("siteName");
        QCOMPARE(site->property("elide").toInt(), int(Qt::ElideLeft));      // else a long name would hide whose it is

        const auto click = [&](const Message &message) {
            chat.stage.driver.clickAt(chat.stage.driver.item("bubble" + QString::number(message.id)).mapToScene({40, 30}));
        };
        // The card with the file address is clicked first. The list of opened addresses then has
        // to hold exactly one entry, that of the second click.
        click(messages[2]);
        click(messages[1]);
        QCOMPARE(chat.opener.opened, QStringList{"https://shop.example.org"});

        Message edited = messages[2];                       // one card fades into the other
        edited.editedAt = chat.clock.now();
        // The text has to change along with the page: an edited message loses its card if its text
        // doesn't name the site.
        edited.text = messages[1].text;
        edited.meta = messages[1].meta;
        QQuickItem &bubble = chat.stage.driver.item("bubble" + QString::number(edited.id));
        const auto cards = [&] {
            const QList<QQuickItem *> items = bubble.findChildren<QQuickItem *>();
            return std::count_if(items.begin(), items.end(), [](QQuickItem *item) {
                return QByteArray(item->metaObject()->className()).startsWith("PageCard");
            });
        };
        MessageRowItem &row = *bubble.findChild<ContentItem *>()->property("row").value<MessageRowItem *>();
        row.setMessage(std::make_shared<Message>(edited));
        // Compared at once and without waiting, while the old card is still fading out.
        QCOMPARE(cards(), 2);
        QTRY_COMPARE(cards(), 1);
        edited.meta = QJsonObject{{"link_preview", QJsonObject{{"url", "https://shop.example.org"}, {"title", "Короче"}}}};
        row.setMessage(std::make_shared<Message>(edited));
        // The address is the same and only the title differs, so the card is changed in place.
        // Waiting here would hide a second card that came and went.
        QCOMPARE(cards(), 1);                               // the same page
        pass(300);
        chat.stage.driver.picture("pages-edited-" + QString(QTest::currentDataTag()));
    }

    void knowsTheOwnFaceAmongUnlistedMembers()
    {
        Conversation chat;
        User me = chat.person(chat.given.anna);
        me.avatar = "anna.png";
        chat.providers->all.auth.updateUser(me);
        // Anna is left out of the members, and the reaction names no user but only says that it is
        // one's own. Her picture can thus come only from the account. This has to happen before
        // show() makes the rows.
        chat.chat.members = {chat.person(chat.given.boris)};
        Message post = chat.message(chat.given.boris, "Привет");
        post.reactions = {Reaction{.emoji = "👍", .reacted = true}};
        chat.show({post});
        QCOMPARE(chat.rows->around(post).reactingAvatars.value(me.id), "anna.png");
    }

    // A player in a bubble would stop if its item were made anew.
    void keepsTheItemsOfWhatStays()
    {
        Conversation chat;
        Message message = chat.message(chat.given.boris, "До ||сюрприза||");
        message.attachments = {Attachment{.id = 1, .type = "voice", .path = "a/b.ogg"}};
        chat.show({message});
        QQuickItem &bubble = chat.stage.driver.item("bubble" + QString::number(message.id));
        const auto find = [&](const char *type) {
            QList<ContentItem *> found;
            for (ContentItem *item : bubble.findChildren<ContentItem *>()) {
                // Hidden items are left out, and the beginning of the class name is compared
                // because QML adds an ending to it.
                if (item->isVisible() && QByteArray(item->metaObject()->className()).startsWith(type))
                    found += item;
            }
            return found;
        };
        const QList<ContentItem *> file = find("VoiceLine"), text = find("PlainText");
        QCOMPARE(file.size(), 1);
        QCOMPARE(text.size(), 1);
        const qreal height = bubble.height();
        // The message quotes a copy of itself, simply to have a quote that wasn't there before.
        message.replyTo = std::make_shared<Message>(message);
        message.text = "Ещё раз";
        text.first()->property("row").value<MessageRowItem *>()->setMessage(std::make_shared<Message>(message));
        // The lists hold pointers, so equality means the same items and not merely similar ones.
        QCOMPARE(find("VoiceLine"), file);
        QCOMPARE(find("PlainText"), text);
        QCOMPARE(text.first()->property("content").value<MessageText>().runs().first().text, message.text);
        QCOMPARE(find("ReplyQuote").size(), 1);
        // The quote makes the bubble higher and takes its place above the file, which moves down
        // without being made anew.
        QVERIFY(bubble.height() > height && file.first()->y() > 0);
    }

    void answersAndEditsFromItsMenu()
    {
        Conversation chat;
        const Message theirs = chat.message(chat.given.boris, "Привет"), mine = chat.message(chat.given.anna, "Как **дела**?");
        chat.show({theirs, mine});
        QList<qint64> answered, edited;
        connect(chat.rows.get(), &ConversationMessages::answerWanted, this, [&](const MessagePtr &message) { answered += message->id; });
        connect(chat.rows.get(), &ConversationMessages::editWanted, this, [&](const MessagePtr &message) { edited += message->id; });
        WindowDriver &window = chat.stage.driver;
        // Opens the menu of a bubble, picks an entry and waits until the menu is gone. Without the
        // wait the next right click could still meet the old menu.
        const auto choose = [&](const Message &message, const QString &item) {
            window.click("bubble" + QString::number(message.id), Qt::RightButton);
            window.click(item);
            QTRY_VERIFY(!window.find("copyItem"));
        };
        choose(theirs, "answerItem");
        QTRY_COMPARE(answered, QList{theirs.id});
        choose(mine, "editItem");
        QTRY_COMPARE(edited, QList{mine.id});
        choose(mine, "copyItem");
        // What is copied is the text as written, with the asterisks, not as it is displayed.
        QTRY_COMPARE(chat.stage.clipboard.text(), mine.text);
        window.click("bubble" + QString::number(theirs.id), Qt::RightButton);
        // Finding this entry first shows that the menu is open. Only then does the missing edit
        // entry mean that another's message can't be edited.
        window.item("answerItem");
        QVERIFY(!window.find("editItem"));
    }

    void aSearchTouchesOnlyWhatItFinds()
    {
        Conversation chat;
        const Message found = chat.message(chat.given.boris, "Иголка"), other = chat.message(chat.given.boris, "Сено");
        chat.show({found, other});
        const auto rowOf = [&](const Message &message) { return qobject_cast<MessageRowItem *>(chat.list->view()->rowItem(message.id)); };
        // The spies are attached after show(), so changes made while the rows were built are not
        // counted.
        QSignalSpy foundChanged(rowOf(found), &MessageRowItem::lookChanged), otherChanged(rowOf(other), &MessageRowItem::lookChanged);
        // The beginning of a word is enough, and the capital in the message makes no difference.
        chat.rows->setSearch("игол", 0);
        QCOMPARE(foundChanged.size(), 1);
        QCOMPARE(otherChanged.size(), 0);
    }

    // An album is marked as a whole, and each day begins with its name.
    void marksMessages()
    {
        Conversation chat;
        QList<Message> messages;
        for (int i = 0; i < 4; ++i) {
            messages += chat.message(chat.given.boris, QString::number(i));
            // The second and third messages form an album, the others stand alone.
            messages.last().mediaGroupId = i == 1 || i == 2 ? "album" : "";
        }
        // Two days earlier than the rest, so that the messages fall on different days.
        messages.first().createdAt = messages.first().createdAt.addDays(-2);
        chat.show(messages);
        // The album has a single bubble, named after its first message, so there is none for the
        // second.
        QVERIFY(!chat.stage.driver.find("bubble" + QString::number(messages[2].id)));
        MessageSelection &selection = chat.rows->selection();
        const qreal before = chat.stage.driver.item("bubble" + QString::number(messages[3].id)).x();
        selection.begin({messages[3].id});
        // While messages are being marked, those of others move 34 to the right. That happens in
        // an animation, hence the wait.
        QTRY_COMPARE(chat.stage.driver.item("bubble" + QString::number(messages[3].id)).x(), before + 34);
        chat.stage.driver.picture("bubbles-marked");
        chat.stage.driver.click("bubble" + QString::number(messages[1].id));
        // One click on the album marks both of its messages, in addition to the one marked at the
        // start.
        QCOMPARE(selection.ids(), (QSet{messages[1].id, messages[2].id, messages[3].id}));
        chat.stage.driver.click("bubble" + QString::number(messages[1].id));
        // When the last mark is taken away, the marking itself ends.
        chat.stage.driver.click("bubble" + QString::number(messages[3].id));
        QVERIFY(!selection.isActive());
    }

    void isDraggedOnceItIsHeld()
    {
        Conversation chat;
        const Message message = chat.message(chat.given.boris, "Возьми меня с собой");
        chat.show({message});
        const QPoint start = chat.stage.driver.item("bubble" + QString::number(message.id)).mapToScene({30, 15}).toPoint();
        QQuickWindow &window = *chat.stage.window;
        QQuickItem &target = chat.stage.driver.item("target");
        // Both points are worked out before the press, as the bubble may look different once it is
        // dragged.
        const QPoint end = target.mapToScene({20, 20}).toPoint();
        QTest::mousePress(&window, Qt::LeftButton, {}, start);
        // The hold is timed by the manual clock, so no real time has to pass. Without this step
        // the moves below would not follow a held press.
        chat.clock.advance(200ms);
        // Stops halfway so that a picture can be taken in the middle of the drag.
        QTest::mouseMove(&window, (start + end) / 2);
        chat.stage.driver.picture("bubble-dragged");
        QTest::mouseMove(&window, end);
        QTest::mouseRelease(&window, Qt::LeftButton, {}, end);
        QCOMPARE(target.property("droppedIds").toList(), QVariantList{message.id});
    }

    // Its row leaves the list at once, and is deleted a moment later.
    void isHeldNoMoreWhenItIsGone()
    {
        Conversation chat;
        const Message message = chat.message(chat.given.boris, "Это я удалю");
        chat.show({message});
        QQuickItem &bubble = chat.stage.driver.item("bubble" + QString::number(message.id));
        QTest::mousePress(chat.stage.window.get(), Qt::LeftButton, {}, bubble.mapToScene({30, 15}).toPoint());
        // Takes the bubble out of the scene as the list would, but leaves it alive, so that its
        // property can still be read below.
        bubble.setParentItem(nullptr);
        // The time for a hold runs out only now, when the pressed bubble is already gone.
        chat.clock.advance(200ms);
        QVERIFY(!bubble.property("isHeld").toBool());
    }

    // The service makes the chat, so that what is written there can be delivered.
    void opensThePersonalChatOfAMember()
    {
        Conversation chat("group");
        chat.show({chat.message(chat.clara, "Hello")});
        QList<Chat> opened;
        connect(chat.rows.get(), &ConversationMessages::chatOpened, this, [&](const Chat &one) { opened += one; });
        // Anna is the one signed in, and there is no personal chat with oneself to open.
        chat.rows->openAuthor(chat.given.anna);
        QVERIFY(opened.isEmpty());
        chat.stage.driver.click("senderName");
        // The chat comes from the service, so the signal arrives some time after the click.
        QTRY_COMPARE(opened.size(), 1);
        // A positive id is one the service has given out.
        QVERIFY(opened.first().id > 0);
        QVERIFY(opened.first().otherMember(chat.given.anna)->id == chat.clara);
    }
};

QTEST_MAIN(MessageBubbleTest)
#include "message_bubble_test.moc"
