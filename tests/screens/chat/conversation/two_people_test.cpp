#include "person.h"

#include "service/samples/picture.h"
#include "service/world/world.h"

#include <QProcess>

using namespace std::chrono_literals;

// Two people talk, each with a program of their own, side by side on one screen.
class TwoPeopleTest : public QObject
{
    Q_OBJECT

    struct Talk
    {
        standin::Service service;
        standin::Id anna = (service.start(), service.addUser(u"Анна"_s, u"anna@example.org"_s));
        standin::Id boris = service.addUser(u"Boris"_s, u"boris@example.org"_s);
        standin::Id chat = service.personalChat(anna, boris);
        std::unique_ptr<Person> left, right;                // Anna and Boris

        void begin(bool speaks = false)
        {
            service.makeContacts(anna, boris);
            left = std::make_unique<Person>(service.origin(), u"anna@example.org"_s, QPoint(0, 0), u"dark"_s, u"ru"_s, speaks);
            right = std::make_unique<Person>(service.origin(), u"boris@example.org"_s, QPoint(800, 0), u"light"_s, u"en"_s);
            for (const standin::Id user : {anna, boris})
                QTRY_VERIFY(service.channels(user).contains(u"private-chat.%1"_s.arg(chat)));
        }
    };

    static void picture(const Talk &talk, const QString &name) { keepSideBySide(*talk.left, *talk.right, u"two-people-"_s + name); }

    // What there is to be seen of a message's reactions: "👍*" is the user's own.
    static QString reactions(const Person &person, standin::Id message)
    {
        QStringList chips;
        if (const MessageLook *bubble = person.bubble(message)) {
            for (const ReactionChip &chip : bubble->reactions.list)
                chips += chip.emoji + (chip.isMine ? u"*"_s : QString());
        }
        chips.sort();
        return chips.join(u' ');
    }

private slots:
    void actOnMessages()
    {
        Talk talk;
        auto &[service, anna, boris, chat, left, right] = talk;
        const standin::Id question = service.write(boris, chat, u"Едем в субботу?"_s);
        const standin::Id answer = service.write(anna, chat, u"Да! Беру палатку"_s);
        const standin::Id mistake = service.write(anna, chat, u"Ой, это не сюда"_s);
        talk.begin();
        left->open(chat);
        right->open(chat);
        QTRY_VERIFY(left->bubble(mistake) && right->bubble(mistake));

        // Reactions: from the menu, by a press on one that is there, and taken back
        left->choose(question, u"react0"_s);
        QTRY_COMPARE(reactions(*right, question), u"👍"_s);
        QCOMPARE(reactions(*left, question), u"👍*"_s);
        right->choose(question, u"react1"_s);
        QTRY_COMPARE(reactions(*left, question), u"❤️ 👍*"_s);
        right->choose(answer, u"react2"_s);
        QTRY_COMPARE(reactions(*left, answer), u"🔥"_s);
        picture(talk, u"6-reactions"_s);
        const QPointF fire = left->driver().placeOf(u"reaction🔥"_s);
        left->driver().clickAt(fire);
        QTRY_COMPARE(reactions(*left, answer), u"🔥*"_s);
        left->driver().clickAgainAt(fire);                  // on second thoughts
        QTRY_COMPARE(reactions(*left, answer), u"🔥"_s);
        left->driver().clickAgainAt(fire);
        QTRY_COMPARE(reactions(*right, answer), u"🔥*"_s);
        QTRY_COMPARE(right->bubble(answer)->reactions.list.first().faces.size(), 2);
        right->driver().click(u"reaction❤️"_s);
        QTRY_COMPARE(reactions(*right, question), u"👍"_s);
        QTRY_COMPARE(reactions(*left, question), u"👍*"_s);

        // A pin
        left->choose(question, u"pinItem"_s);
        picture(talk, u"7-pin"_s);
        left->driver().click(u"confirmButton"_s);
        QTRY_COMPARE(service.requests(u"POST"_s, u"/chats/*/pin"_s).size(), 1);
        const auto isPinnedAtRight = [&] {
            right->openMenu(question);
            const bool isPinned = right->driver().find(u"unpinItem"_s);
            right->driver().press(Qt::Key_Escape);
            return isPinned;
        };
        QTRY_VERIFY(isPinnedAtRight());

        // A refusal leaves everything as it was, and is told
        standin::Rule &noReaction = service.on(u"POST"_s, u"/v2/messages/*/reactions"_s).answer(403);
        left->choose(answer, u"react3"_s);
        QTRY_COMPARE(left->toast(), u"Не удалось отправить реакцию"_s);
        QTRY_COMPARE(reactions(*left, answer), u"🔥*"_s);
        noReaction.remove();
        standin::Rule &refusal = service.on(u"DELETE"_s, u"/v2/messages/*"_s).answer(403);
        left->choose(mistake, u"deleteItem"_s);
        picture(talk, u"8-delete"_s);
        left->driver().click(u"deleteForEveryoneButton"_s);
        QTRY_COMPARE(left->toast(), u"Не удалось удалить"_s);
        QTRY_VERIFY(left->bubble(mistake));
        refusal.remove();

        // Deleted for both
        left->choose(mistake, u"deleteItem"_s);
        left->driver().click(u"deleteForEveryoneButton"_s);
        QTRY_VERIFY(!left->bubble(mistake) && !right->bubble(mistake));

        // A report is for the service alone
        right->choose(answer, u"reportItem"_s);
        right->driver().click(u"otherReason"_s);
        QTRY_COMPARE(right->toast(), u"Report sent"_s);
        picture(talk, u"9-deleted"_s);
        QVERIFY(left->driver().find(u"reaction👍"_s) && right->driver().find(u"reaction👍"_s));
    }

    void speak()
    {
        Talk talk;
        auto &[service, anna, boris, chat, left, right] = talk;
        service.write(boris, chat, u"Расскажи, как доехали?"_s);
        talk.begin(true);
        left->open(chat);
        right->open(chat);
        const auto sounds = [&] {                           // that the service has, oldest first
            return service.with([&](standin::World &world) {
                QList<qint64> ids;
                for (const auto &[id, message] : world.chat(chat).messages) {
                    for (const QJsonValue &file : message.attachments)
                        ids.append(file["id"].toInteger());
                }
                return ids;
            });
        };

        // Thrown away; a press too short for anything; and one that finds no microphone
        left->speak(1500ms, {-120, 0});
        QTRY_VERIFY(!left->driver().find(u"recorderBar"_s));
        left->driver().click(u"microphoneButton"_s);
        QTRY_COMPARE(left->toast(), u"Удерживайте, чтобы записать голосовое"_s);
        left->microphone().refusal = "there is none";
        left->speak(300ms);
        QTRY_COMPARE(left->toast(), u"Нет доступа к микрофону"_s);
        picture(talk, u"voice-1-no-microphone"_s);
        left->microphone().refusal.clear();
        QVERIFY(sounds().isEmpty());

        // Locked, listened to, and sent
        left->speak(700ms, {0, -90});
        picture(talk, u"voice-2-locked"_s);
        pass(1500);
        left->driver().click(u"stopRecording"_s);
        left->driver().click(u"playRecording"_s);
        const auto isPlaying = [](Person &person, const QString &name) { return person.driver().item(name).property("isPlaying").toBool(); };
        QTRY_VERIFY(isPlaying(*left, u"playRecording"_s));
        picture(talk, u"voice-3-preview"_s);
        left->driver().click(u"sendRecording"_s);
        QTRY_COMPARE(sounds().size(), 1);

        // Sent when the button is let go
        left->speak(2500ms);
        QTRY_COMPARE(sounds().size(), 2);
        QCOMPARE(left->microphone().open, 0);

        // The other one reads it, listens from the middle on, and hears the next by itself
        const auto named = [&](const char *part, int number) { return QLatin1StringView(part) + QString::number(sounds()[number]); };
        right->driver().item(named("soundWave", 1));
        for (int i = 0; i < 2; ++i) {
            QTRY_VERIFY(right->driver().find(named("transcribe", i)) == nullptr);
            service.passTime(3s);
        }
        QTRY_VERIFY(right->driver().find(named("transcript", 0)) && right->driver().find(named("transcript", 1)));
        right->driver().click(named("playSound", 0));
        QTRY_VERIFY(isPlaying(*right, named("playSound", 0)));
        right->driver().click(named("soundWave", 0));
        QTRY_VERIFY(right->driver().item(named("soundWave", 0)).property("progress").toReal() > 0.5);
        QTRY_VERIFY(isPlaying(*right, named("playSound", 1)));
        picture(talk, u"voice-4-heard"_s);
    }

    void showPictures()
    {
        Talk talk;
        auto &[service, anna, boris, chat, left, right] = talk;
        service.write(boris, chat, u"Ну что, покажешь?"_s);
        talk.begin();
        left->open(chat);
        right->open(chat);
        const auto sent = [&] {                             // messages with something, oldest first
            return service.with([&](standin::World &world) {
                QList<standin::Id> ids;
                for (const auto &[id, message] : world.chat(chat).messages) {
                    if (!message.attachments.isEmpty())
                        ids.append(id);
                }
                return ids;
            });
        };

        // Five photos in three clicks: the other one sees where they will be, then the photos themselves
        const QTemporaryDir folder;
        const QSize sizes[] = {{1200, 800}, {800, 1200}, {900, 900}, {1600, 700}, {700, 1100}};
        QStringList photos;
        for (int i = 0; i < 5; ++i) {
            QFile photo(folder.filePath(u"photo %1.png"_s.arg(i)));
            QVERIFY(photo.open(QIODevice::WriteOnly));
            photo.write(standin::picture(i, sizes[i].width(), sizes[i].height()));
            photos.append(photo.fileName());
        }
        standin::Rule &files = service.on(u"GET"_s, u"/media/**"_s).hold();
        left->dialogs().answers = {photos};
        left->driver().click(u"attachButton"_s);
        left->driver().click(u"sendPreviewButton"_s);
        QTRY_COMPARE(sent().size(), 5);
        const QList<standin::Id> album = sent();
        const auto pictureOf = [](standin::Id message) { return u"picture%1"_s.arg(message); };
        for (const standin::Id message : album)
            right->driver().item(pictureOf(message));
        picture(talk, u"pictures-1-expected"_s);
        const QList<QRectF> before = right->places();
        for (const standin::Id message : album) {
            QTRY_VERIFY((files.release(), !right->driver().item(pictureOf(message)).property("isWaiting").toBool()));
        }
        picture(talk, u"pictures-2-there"_s);
        QCOMPARE(right->places(), before);
        QVERIFY(!left->driver().find(u"floatingChooser"_s));            // whose button lay under that of the preview
        files.remove();
        files.release();

        // A film and a document, dropped into the chat
        const QString film = folder.filePath(u"Водопад.mp4"_s), document = folder.filePath(u"Маршрут.txt"_s);
        const QString source = u"testsrc=size=640x360:rate=25:duration=12,noise=alls=9"_s;
        QCOMPARE(QProcess::execute(u"ffmpeg"_s, {"-v", "error", "-f", "lavfi", "-i", source, "-pix_fmt", "yuv420p", film}), 0);
        QFile route(document);
        QVERIFY(route.open(QIODevice::WriteOnly) && route.write("От станции налево") > 0);
        route.close();
        left->drop({film, document});
        left->driver().click(u"sendPreviewButton"_s);
        QTRY_COMPARE(sent().size(), 7);

        // Opened, made larger, and kept
        QTRY_VERIFY(right->driver().find(u"video%1"_s.arg(sent()[5])) || right->driver().find(u"video%1"_s.arg(sent()[6])));
        const bool isFilmFirst = right->driver().find(u"video%1"_s.arg(sent()[5]));
        const standin::Id filmMessage = sent()[isFilmFirst ? 5 : 6], documentMessage = sent()[isFilmFirst ? 6 : 5];
        right->driver().click(pictureOf(album.last()));
        right->driver().item(u"pictureViewer"_s);
        pass(500);
        const auto isZoomed = [&] { return right->driver().item(u"picturePages"_s).property("isZoomed").toBool(); };
        QVERIFY(!isZoomed());
        right->driver().turnWheel({400, 350}, 5);
        QVERIFY(isZoomed());
        picture(talk, u"pictures-3-enlarged"_s);
        const QString kept = folder.filePath(u"kept.jpg"_s);
        right->dialogs().answers = {{kept}};
        right->driver().click(u"savePicture"_s);
        QTRY_COMPARE(QImage(kept).size(), sizes[4]);
        right->driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!right->driver().find(u"pictureViewer"_s));

        // Watched
        right->driver().click(u"video%1"_s.arg(filmMessage));
        QTRY_VERIFY(right->driver().item(u"filmCourse"_s).property("position").toReal() > 1000);
        picture(talk, u"pictures-4-film"_s);
        right->driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!right->driver().find(u"filmViewer"_s));

        // Kept, as it was sent
        right->dialogs().answers = {{folder.filePath(u"route.txt"_s)}};
        right->choose(documentMessage, u"saveItem"_s);
        QFile copy(folder.filePath(u"route.txt"_s));
        QTRY_VERIFY(copy.size() > 0);
        QVERIFY(copy.open(QIODevice::ReadOnly));
        QCOMPARE(copy.readAll(), "От станции налево");
        picture(talk, u"pictures-5-kept"_s);
    }

    void talk()
    {
        Talk talk;
        auto &[service, anna, boris, chat, left, right] = talk;
        const standin::Id clara = service.addUser(u"Clara"_s);
        const standin::Id other = service.personalChat(anna, clara);
        const standin::Id group = service.group(u"Соседи"_s, clara, {anna, boris});
        service.write(clara, other, u"See you tomorrow"_s);
        service.write(boris, chat, u"Привет! Ты уже дома?"_s);
        const auto newest = [&] {
            const QByteArray page = service.call(anna, u"GET"_s, u"/chats/%1/messages"_s.arg(chat)).body;
            const QJsonDocument answer = QJsonDocument::fromJson(page);
            qint64 id = 0;
            for (const QJsonValue &message : answer.isArray() ? answer.array() : answer["data"].toArray())
                id = std::max(id, message["id"].toInteger());
            return id;
        };

        talk.begin();

        // Presence: there, then in the very chat
        left->open(chat);
        QTRY_COMPARE(left->presence(), u"в сети с компьютера"_s);
        right->open(chat);
        QTRY_COMPARE(left->presence(), u"в чате"_s);
        QTRY_COMPARE(right->presence(), u"в чате"_s);
        picture(talk, u"1-present"_s);

        // Typing, both ways
        left->type(u"Да, только"_s);
        QTRY_COMPARE(right->presence(), u"typing..."_s);
        right->type(u"I"_s);
        QTRY_COMPARE(left->presence(), u"печатает..."_s);
        picture(talk, u"2-typing"_s);

        // Sending: read at once by who looks at the chat
        const standin::Id greeting = newest();
        left->write(u" что пришла 🙂"_s);
        QTRY_VERIFY(newest() > greeting);
        const standin::Id first = newest();
        QTRY_VERIFY(right->bubble(first));
        QTRY_VERIFY(left->bubble(first) && left->bubble(first)->status.isRead());
        QVERIFY(!right->bubble(first)->isMine);
        QTRY_COMPARE(right->presence(), u"в чате"_s);

        // A message to somebody who looks elsewhere has only arrived
        left->open(other);
        right->driver().press(Qt::Key_Backspace);
        right->write(u"Shall I bring some bread?"_s);
        QTRY_VERIFY(newest() > first);
        const standin::Id question = newest();
        QTRY_VERIFY(right->bubble(question) && right->bubble(question)->status.sign == DeliveryStatus::Double);
        picture(talk, u"3-delivered"_s);
        left->open(chat);
        QTRY_VERIFY(right->bubble(question)->status.isRead());

        // An answer
        QTRY_VERIFY(left->bubble(question));
        left->choose(question, u"answerItem"_s);
        left->write(u"Да, и молоко"_s);
        QTRY_VERIFY(newest() > question);
        const standin::Id answer = newest();
        QTRY_VERIFY(right->bubble(answer));
        QTRY_VERIFY(right->driver().find(u"replyQuote"_s));
        picture(talk, u"4-answered"_s);

        // A correction, both ways
        left->choose(answer, u"editItem"_s);
        left->write(u" и сыр"_s);
        QTRY_VERIFY(right->bubble(answer)->isEdited);
        right->choose(question, u"editItem"_s);
        right->write(u" Or rice?"_s);
        QTRY_VERIFY(left->bubble(question)->isEdited);
        picture(talk, u"5-edited"_s);

        // A message sent on to another chat
        left->choose(question, u"forwardItem"_s);
        left->driver().item(u"recipientSearch"_s);
        left->driver().type(u"сосе"_s);
        left->driver().press(Qt::Key_Return);
        picture(talk, u"6-forwarding"_s);
        left->driver().press(Qt::Key_Return);
        right->open(group);
        QTRY_VERIFY(right->sees(u"Shall I bring some bread? Or rice?"_s));
        picture(talk, u"7-forwarded"_s);
        right->open(chat);

        // A pin, and what the service refuses
        QTRY_VERIFY(right->bubble(answer));
        left->choose(answer, u"pinItem"_s);
        left->driver().click(u"confirmButton"_s);
        QTRY_VERIFY(right->driver().find(u"pinnedCapsule"_s));
        QTRY_COMPARE(right->driver().item(u"pinnedText"_s).property("text").toString(), u"Да, и молоко и сыр"_s);
        picture(talk, u"8-pinned"_s);
        service.on(u"DELETE"_s, u"/chats/*/pin/*"_s).once().answer(500);
        for (const bool isRefused : {true, false}) {
            right->driver().click(u"pinnedAction"_s);
            right->driver().item(u"confirmButton"_s);
            right->driver().press(Qt::Key_Return);
            QTRY_VERIFY(!right->driver().find(u"pinDialog"_s));
            QTRY_COMPARE(left->driver().find(u"pinnedCapsule"_s) != nullptr, isRefused);
            QTRY_COMPARE(right->driver().find(u"pinnedCapsule"_s) != nullptr, isRefused);
        }

        // One of them leaves
        right.reset();
        QTRY_COMPARE(left->presence(), u"только что"_s);
    }
};

QTEST_MAIN(TwoPeopleTest)
#include "two_people_test.moc"
