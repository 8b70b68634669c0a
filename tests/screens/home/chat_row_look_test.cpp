#include "kit/manual_clock.h"
#include "l10n/texts.h"
#include "screens/home/list/chat_row_look.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 me = 1, boris = 2;

User user(qint64 id, const QString &name)
{
    User user;
    user.id = id;
    user.name = name;
    return user;
}

Chat chat(const QString &type, const QList<User> &members)
{
    Chat chat;
    chat.id = 10;
    chat.type = type;
    chat.members = members;
    return chat;
}

Chat personalChat()
{
    return chat(u"personal"_s, {user(me, u"Анна"_s), user(boris, u"Борис"_s)});
}

Message message(const QString &text, const QString &type = u"text"_s, const QList<Attachment> &attachments = {})
{
    Message message;
    message.id = 100;
    message.userId = boris;
    message.user = user(boris, u"Борис"_s);
    message.text = text;
    message.type = type;
    message.attachments = attachments;
    message.createdAt = Clock::current().now();
    return message;
}

Attachment file(const QString &type, const QString &path, const QString &thumbnail = {})
{
    Attachment file;
    file.type = type;
    file.path = path;
    file.filename = path;
    file.thumbnail = thumbnail;
    return file;
}

Attachment place(bool isLive)
{
    Attachment place = file(u"location"_s, {});
    place.latitude = 55.7;
    place.longitude = 37.6;
    place.live = isLive;
    return place;
}

// Custom emoji in angle brackets.
QString textOf(const TextRuns &runs)
{
    QString text;
    for (const TextRun &run : runs)
        text += run.customEmoji ? u'<' + run.text + u'>' : run.text;
    return text;
}

} // namespace

class ChatRowLookTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;                                    // Thursday, the 15th of January, 12:00
    QTemporaryDir m_home;
    Preferences m_preferences{m_home.filePath(u"preferences.json"_s)};
    LocaleProvider m_locale{m_preferences};
    Texts m_texts{m_locale};

    ChatRowLook look(const Chat &chat, ChatSurroundings around = {})
    {
        around.myUserId = me;
        return chatRowLook(chat, around, m_texts);
    }
    ChatRowLook lookWith(const Message &message, Chat chat = personalChat())
    {
        chat.lastMessage = message;
        return look(chat);
    }

private slots:
    void init() { m_locale.setLocale(u"en"_s); }

    void tellsWhatWasSaid_data()
    {
        QTest::addColumn<Message>("message");
        QTest::addColumn<QString>("preview");
        QTest::addColumn<QString>("icon");                  // in front of it
        QTest::addColumn<QString>("thumbnail");             // in its place

        const auto row = [](const char *name, const Message &message, const QString &preview, const QString &icon,
                            const QString &thumbnail = {}) {
            QTest::newRow(name) << message << preview << icon << thumbnail;
        };
        row("text", message(u"so **much** to do"_s), u"so much to do"_s, {});
        row("photo", message({}, u"image"_s, {file(u"image"_s, u"a.jpg"_s, u"a_small.jpg"_s)}), u"Photo"_s, {}, u"a_small.jpg"_s);
        row("photo without a thumbnail", message({}, u"image"_s, {file(u"image"_s, u"a.jpg"_s)}), u"Photo"_s, {}, u"a.jpg"_s);
        row("photo with words", message(u"look"_s, u"image"_s, {file(u"image"_s, u"a.jpg"_s)}), u"look"_s, {}, u"a.jpg"_s);
        row("GIF", message({}, u"image"_s, {file(u"image"_s, u"a.gif"_s)}), u"Photo"_s, u"photo"_s);
        row("video", message({}, u"video"_s, {file(u"video"_s, u"a.mp4"_s)}), u"Video"_s, u"videocam"_s);
        row("photo behind a file", message({}, u"file"_s, {file(u"file"_s, u"a.pdf"_s), file(u"image"_s, u"b.jpg"_s)}),
            u"File"_s, {}, u"b.jpg"_s);
        row("round video", message({}, u"honeycomb"_s), u"Video message"_s, u"play_circle_outline"_s);
        row("voice note", message({}, u"voice"_s, {file(u"voice"_s, u"a.ogg"_s)}), u"Voice message"_s, u"mic_none"_s);
        row("place", message({}, u"location"_s, {place(false)}), u"📍 Геопозиция"_s, u"insert_drive_file"_s);
        row("live place", message({}, u"location"_s, {place(true)}), u"📍 Трансляция геопозиции"_s, u"insert_drive_file"_s);
        row("sticker", message({}, u"sticker"_s), u"Стикер"_s, u"sentiment_satisfied"_s);
        row("music without its file", message({}, u"audio"_s), u"Audio"_s, u"music_note"_s);
        row("unknown", message({}, u"dice"_s), {}, {});
        Message call = message({}, u"call"_s);
        call.meta = QJsonObject{{u"call_type"_s, u"audio"_s}, {u"call_status"_s, u"missed"_s}, {u"call_initiator_id"_s, boris}};
        row("missed call", call, u"Пропущенный звонок"_s, {});
        call.meta = QJsonObject{{u"call_type"_s, u"audio"_s}, {u"call_status"_s, u"completed"_s}, {u"call_initiator_id"_s, me}};
        row("own call", call, u"Исходящий звонок"_s, {});
        call.type = u"text"_s;
        row("its author's invention", call, {}, {});
    }

    void tellsWhatWasSaid()
    {
        QFETCH(Message, message);
        const ChatRowLook look = lookWith(message);
        QTEST(textOf(look.preview), "preview");
        QTEST(look.mediaIcon, "icon");
        QTEST(look.thumbnailUrl.section(u'/', -1), "thumbnail");
    }

    void namesTheAuthorInGroups()
    {
        const Chat group = chat(u"group"_s, personalChat().members);
        QCOMPARE(textOf(lookWith(message(u"hi"_s), group).preview), u"Борис: hi"_s);
        const Chat renamed = chat(u"group"_s, {user(me, u"Анна"_s), user(boris, u"Боря"_s)});
        QCOMPARE(textOf(lookWith(message(u"hi"_s), renamed).preview), u"Боря: hi"_s);
        QCOMPARE(textOf(lookWith(message(u"Борис joined"_s, u"system"_s), group).preview), u"Борис joined"_s);
        Message notice = message({}, u"system"_s);              // all that a new group has
        notice.meta = QJsonObject{{u"action"_s, u"message_unpinned"_s}, {u"user_name"_s, u"Борис"_s}};
        QCOMPARE(textOf(lookWith(notice, group).preview), u"Борис открепил(а) сообщение"_s);
        const Chat channel = chat(u"channel"_s, {});
        const ChatRowLook post = lookWith(message({}, u"image"_s, {file(u"image"_s, u"a.jpg"_s)}), channel);
        QCOMPARE(textOf(post.preview), u"Photo"_s);
        QCOMPARE(post.thumbnailUrl, QString());
    }

    // Whoever reads over the shoulder could sign in with them.
    void tellsNoSecretLinks()
    {
        Chat official = personalChat();
        official.members[1].isOfficial = true;
        Message question = message(u"Это вы?\n✅ Да: https://kolta.example/l/secret/yes\n❌ Нет: https://kolta.example/l/secret/no"_s);
        question.user.reset();
        QCOMPARE(textOf(lookWith(question, official).preview), u"Это вы?"_s);
        question.text = question.text.section(u'\n', 1);
        QCOMPARE(textOf(lookWith(question, official).preview), u"Да · Нет"_s);
        QCOMPARE(textOf(lookWith(message(u"a\n✅ Yes: http://a"_s)).preview), u"a\n✅ Yes: http://a"_s);     // anybody's
    }

    void givesNoLineToAGap()
    {
        QCOMPARE(textOf(lookWith(message(u"a\n \n  b\nc"_s)).preview), u"a\nb\nc"_s);
    }

    // The list asks for them at each change of any chat.
    void readsNoEndlessTextToItsEnd()
    {
        const QString text = textOf(lookWith(message(u"**a** b "_s.repeated(100'000))).preview);
        QVERIFY(text.startsWith(u"a b a b"_s) && text.size() < 50'000);
    }

    void drawsCustomEmoji()
    {
        Message wink = message(u"well 😉"_s);
        wink.meta = QJsonObject{{"custom_emoji", QJsonArray{QJsonObject{{"o", 5}, {"l", 2}, {"id", 7}, {"thumb", "a.webp"}}}}};
        QCOMPARE(textOf(lookWith(wink).preview), u"well <😉>"_s);
        QCOMPARE(textOf(lookWith(wink, chat(u"group"_s, {})).preview), u"Борис: well 😉"_s);     // not the message's own text
    }

    void showsTheSticker_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("still");
        QTest::addColumn<QString>("preview");
        QTest::newRow("picture") << "cat.webp" << "" << "<> Стикер";
        QTest::newRow("moving") << "cat.TGS" << "" << "<> Стикер";
        QTest::newRow("film") << "cat.webm" << "" << "Стикер";
        QTest::newRow("moving, with a still picture") << "cat.tgs" << "cat.png" << "<> Стикер";
    }

    void showsTheSticker()
    {
        QFETCH(QString, path);
        QFETCH(QString, still);
        Message cat = message({}, u"sticker"_s, {file(u"sticker"_s, path, still)});
        cat.stickerPath = path;
        const ChatRowLook look = lookWith(cat);
        QTEST(textOf(look.preview), "preview");
        if (look.preview.first().customEmoji)
            QCOMPARE(look.preview.first().customEmoji->thumbUrl.section(u'/', -1), still.isEmpty() ? path : still);
    }

    void tellsTheTimeByItsAge_data()
    {
        QTest::addColumn<int>("hoursAgo");
        QTest::addColumn<QString>("english");
        QTest::addColumn<QString>("russian");
        QTest::newRow("now") << 0 << "12:00" << "12:00";
        QTest::newRow("yesterday evening") << 23 << "13:00" << "13:00";
        QTest::newRow("a day") << 24 << "Yesterday" << "Вчера";
        QTest::newRow("two days") << 48 << "Tue" << "Вт";
        QTest::newRow("six days") << 6 * 24 << "Fri" << "Пт";
        QTest::newRow("a week") << 7 * 24 << "8.01" << "8.01";
        QTest::newRow("the clock went back a day") << -24 << "Fri" << "Пт";
    }

    void tellsTheTimeByItsAge()
    {
        QFETCH(int, hoursAgo);
        Message old = message(u"hi"_s);
        old.createdAt = old.createdAt.addSecs(-3600 * hoursAgo);
        QTEST(lookWith(old).time, "english");
        m_locale.setLocale(u"ru"_s);
        QTEST(lookWith(old).time, "russian");
    }

    void marksOwnMessages_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QString>("contactStatus");
        QTest::addColumn<QString>("status");
        QTest::addColumn<QString>("icon");
        QTest::addColumn<bool>("isRead");
        QTest::newRow("on its way") << "personal" << "accepted" << "sending" << "schedule" << false;
        QTest::newRow("sent") << "personal" << "accepted" << "sent" << "done" << false;
        QTest::newRow("read") << "personal" << "accepted" << "read" << "done_all" << true;
        QTest::newRow("read, contact unknown") << "personal" << "" << "read" << "done_all" << true;
        QTest::newRow("read by a stranger") << "personal" << "pending_out" << "read" << "done_all" << false;
        QTest::newRow("read in a group") << "group" << "" << "read" << "done" << false;
        QTest::newRow("delivered in a group") << "group" << "" << "delivered" << "done" << false;
        QTest::newRow("failed") << "group" << "" << "failed" << "error_outline" << false;
    }

    void marksOwnMessages()
    {
        QFETCH(QString, type);
        QFETCH(QString, contactStatus);
        QFETCH(QString, status);
        Chat chat = personalChat();
        chat.type = type;
        chat.contactStatus = contactStatus;
        Message own = message(u"hi"_s);
        own.userId = me;
        own.status = messageStatusOf(status);
        const ChatRowLook look = lookWith(own, chat);
        QTEST(look.statusIcon, "icon");
        QTEST(look.isRead, "isRead");
        own.userId = boris;
        QCOMPARE(lookWith(own, chat).statusIcon, QString());
    }

    void namesTheChat()
    {
        QCOMPARE(look(personalChat()).title, u"Борис"_s);
        QCOMPARE(look(personalChat(), {.nickname = u"Боря"_s}).title, u"Боря"_s);
        QCOMPARE(look(chat(u"personal"_s, {user(me, u"Анна"_s)})).title, u"Saved Messages"_s);
    }

    void hidesWhatALockedChatSays()
    {
        Chat chat = personalChat();
        chat.unreadCount = 3;
        chat.lastMessage = message(u"secret"_s, u"image"_s, {file(u"image"_s, u"a.jpg"_s)});
        const ChatRowLook locked = look(chat, {.hasPin = true, .isLocked = true});
        QCOMPARE(textOf(locked.preview), u"Чат защищён"_s);
        QCOMPARE(locked.thumbnailUrl + locked.mediaIcon, QString());
        QCOMPARE(locked.lockIcon, u"lock"_s);
        QCOMPARE(locked.time, u"12:00"_s);
        QCOMPARE(locked.unreadCount, 3);
        const ChatRowLook open = look(chat, {.hasPin = true});
        QCOMPARE(textOf(open.preview), u"secret"_s);
        QCOMPARE(open.lockIcon, u"lock_open"_s);
    }

    void showsOneStateOfTheOtherPerson()
    {
        UserStatus online;
        online.online = true;
        online.device = u"desktop"_s;
        Chat chat = personalChat();
        chat.members[1].birthDate = QDate(1990, 1, 15);
        const ChatRowLook there = look(chat, {.status = online});
        QVERIFY(there.isOnline && there.hasBirthday && !there.isBlocked && !there.isDeleted);
        QCOMPARE(there.device, u"desktop"_s);

        chat.isBlocked = true;
        const ChatRowLook blocked = look(chat, {.status = online});
        QVERIFY(blocked.isBlocked && !blocked.isOnline && !blocked.hasBirthday);

        chat.members[1].isDeleted = true;
        const ChatRowLook deleted = look(chat, {.status = online});
        QVERIFY(deleted.isDeleted && !deleted.isBlocked && !deleted.isOnline);
    }
};

QTEST_GUILESS_MAIN(ChatRowLookTest)
#include "chat_row_look_test.moc"
