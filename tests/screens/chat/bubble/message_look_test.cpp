#include "config/api_config.h"
#include "kit/manual_clock.h"
#include "screens/chat/bubble/call_record.h"
#include "screens/chat/bubble/forward_badge.h"
#include "screens/chat/bubble/message_look.h"
#include "screens/chat/bubble/quoted_message.h"
#include "screens/chat/bubble/system_line.h"
#include "widgets/engine/look.h"

#include <QTemporaryDir>
#include <QTest>

using namespace std::chrono_literals;

namespace {

Attachment file(const QString &type, const QString &name = {})
{
    return {.id = 1, .type = type, .path = "a/" + type, .filename = name};
}

Message withMeta(const QString &type, const QJsonObject &meta, const QString &text = {})
{
    Message message;
    message.type = type;
    message.meta = meta;
    message.text = text;
    return message;
}

} // namespace

class MessageLookTest : public QObject
{
    Q_OBJECT

private slots:
    void choosesTheLayout_data()
    {
        QTest::addColumn<Message>("message");
        QTest::addColumn<bool>("isAlbum");
        QTest::addColumn<int>("kind");
        QTest::addColumn<bool>("isTrailing");
        QTest::addColumn<qreal>("width");                   // at most, in a window of 1000
        const qreal anyWidth = 560;
        const auto row = [&](const char *name, const Message &message, BubbleLayout::Kind kind, bool isTrailing, qreal width, bool isAlbum = false) {
            QTest::newRow(name) << message << isAlbum << int(kind) << isTrailing << width;
        };
        Message text, answer, photo, sticker, captioned, place, round, page;
        text.text = "👍";
        row("one emoji", text, BubbleLayout::Jumbo, true, anyWidth);
        answer = text;
        answer.replyTo = std::make_shared<Message>();
        row("an emoji as an answer", answer, BubbleLayout::General, true, anyWidth);
        photo.attachments = {file("image")};
        row("a photo", photo, BubbleLayout::Media, false, 354);
        photo.text = "👍";
        row("a photo with an emoji", photo, BubbleLayout::General, false, 400);
        row("an album with a text", photo, BubbleLayout::Media, false, 354, true);
        photo.attachments.append(file("location"));
        photo.attachments.last().latitude = photo.attachments.last().longitude = 1;
        row("a photo and a place", photo, BubbleLayout::Location, false, 324);
        sticker.attachments = {file("sticker")};
        row("a sticker", sticker, BubbleLayout::Sticker, false, 400);
        sticker.text = "look";
        row("a sticker with a text", sticker, BubbleLayout::General, false, 400);
        round.honeycomb = Honeycomb{};
        row("a round video", round, BubbleLayout::RoundVideo, false, anyWidth);
        text.text = "see\n```\ncode\n```";
        row("code", text, BubbleLayout::General, false, anyWidth);
        page = withMeta("text", {{"link_preview", QJsonObject{{"title", "Page"}}}}, "example.com");
        row("a page", page, BubbleLayout::General, false, 380);
        page.meta->insert("no_link_preview", true);
        row("a page without its card", page, BubbleLayout::General, false, anyWidth);
    }

    void choosesTheLayout()
    {
        QFETCH(Message, message);
        QFETCH(bool, isAlbum);
        const BubbleLayout layout = decide(message, isAlbum);
        QTEST(int(layout.kind), "kind");
        QTEST(layout.isTrailing, "isTrailing");
        QTEST(layout.maximumWidth(1000), "width");
    }

    void showsItsContentsInOrder_data()
    {
        QTest::addColumn<Message>("message");
        QTest::addColumn<MessageSurroundings>("around");
        QTest::addColumn<QString>("contents");              // of the row, then of its bubble
        const auto row = [](const char *name, const Message &message, const QString &contents, const MessageSurroundings &around = {}) {
            QTest::newRow(name) << message << around << contents;
        };
        Message text, full, photo;
        MessageSurroundings group, album;
        group.senderName = "Ann";
        text.text = "Hello";
        row("a text", text, "MessageBubble: TextWithTime");
        full = text;
        full.forwardedFrom = ForwardedFrom{.userId = 1, .userName = "Ann"};
        full.replyTo = std::make_shared<Message>();
        full.attachments = {file("image"), file("file")};
        row("everything", full, "MessageBubble: SenderLine ForwardLine ReplyQuote MediaBlock DocumentLine PlainText TimeLine", group);
        Message sticker = withMeta("sticker", {});
        row("a sticker", sticker, "MessageBubble: StickerContent TimeLine", group);
        sticker.replyTo = std::make_shared<Message>();
        row("a sticker as an answer", sticker, "MessageBubble: ReplyQuote StickerContent TimeLine", group);
        text.text = "👍";
        row("an emoji", text, "MessageBubble: PlainText TimeLine", group);
        text.text = "```\ncode\n```";
        row("code", text, "MessageBubble: CodeText TimeLine");
        photo.attachments = {file("image")};
        album.album = {std::make_shared<Message>(photo), std::make_shared<Message>(photo)};
        row("an album", photo, "MessageBubble: MediaBlock", album);
        Message captioned = photo;
        captioned.text = "Hello";
        album.album.append(std::make_shared<Message>(captioned));
        row("an album whose text came late", photo, "MessageBubble: MediaBlock PlainText TimeLine", album);
        Message document;
        document.id = 2;
        document.attachments = {file("file")};
        album.album = {std::make_shared<Message>(photo), std::make_shared<Message>(document)};
        row("an album with a document", photo, "MessageBubble: MediaBlock DocumentLine TimeLine", album);
        Message question, invitation;
        MessageSurroundings official;
        official.isOfficial = true;
        question.text = "Is it you?\nYes: https://example.org/1";
        row("a question", question, "MessageBubble: PlainText OfficialActions TimeLine", official);
        row("a question of others", question, "MessageBubble: TextWithTime");
        question.text = "Yes: https://example.org/1";
        row("only its answers", question, "MessageBubble: OfficialActions TimeLine", official);
        question.meta = {{"answered", "yes"}};
        row("an answered question", question, "MessageBubble: TextWithTime", official);
        invitation = withMeta("text", {{"link_preview", QJsonObject{{"title", "Page"}}}}, ApiConfig::current().publicDomain + "/neighbours");
        row("a group", invitation, "MessageBubble: PlainText ShortLinkCard TimeLine");
        official.chatHandle = "neighbours";
        row("the chat itself", invitation, "MessageBubble: PlainText TimeLine", official);
        album = {};
        album.isHidden = true;
        row("what an album shows", photo, ": ", album);
        group.isSelecting = group.beginsDay = true;
        row("the first of a day", photo, "DateChip MessageBubble: MediaBlock", group);
        row("what happened", withMeta("system", {}), "SystemLine: ", group);
    }

    void showsItsContentsInOrder()
    {
        QFETCH(Message, message);
        QFETCH(MessageSurroundings, around);
        const MessageLook look = messageLook(message, around, m_look.texts);
        const auto files = [](const Contents &contents) {
            QStringList files;
            for (const Content &content : contents.list)
                files += content.file;
            return files.join(" ");
        };
        QTEST(files(look.row) + ": " + files(look.bubble), "contents");
    }

    void saysWhatHappenedInTheGroup_data()
    {
        QTest::addColumn<QJsonObject>("meta");
        QTest::addColumn<QString>("english");
        QTest::addColumn<QString>("russian");
        const auto row = [](const char *action, const QString &user, const QString &target, const QString &english, const QString &russian = {}) {
            QTest::addRow("%s, %s, %s", action, qPrintable(user), qPrintable(target.left(5)))
                << QJsonObject{{"action", action}, {"user_name", user}, {"target_name", target}} << english << (russian.isNull() ? english : russian);
        };
        row("member_added", "%2", "Bob", "%2 added Bob", "%2 добавил(а) Bob");
        row("member_joined", "", "", "Участник вступил(а) в группу");
        row("member_joined", "Ann", "", "Ann вступил(а) в группу");
        row("message_pinned", "", "", "Кто-то закрепил(а) сообщение");
        row("message_pinned", "Ann", QString(40, 'x'), "Ann закрепил(а): «" + QString(40, 'x') + "»");
        row("message_pinned", "Ann", QString(41, 'x'), "Ann закрепил(а): «" + QString(40, 'x') + "…»");
        row("danced", "Ann", "", "Ann danced");
    }

    void saysWhatHappenedInTheGroup()
    {
        QFETCH(QJsonObject, meta);
        m_look.localeProvider.setLocale("en");
        QTEST(systemLine(withMeta("system", meta), m_look.texts), "english");
        m_look.localeProvider.setLocale("ru");
        QTEST(systemLine(withMeta("system", meta), m_look.texts), "russian");
    }

    void tellsOfCalls_data()
    {
        QTest::addColumn<QJsonObject>("meta");
        QTest::addColumn<QString>("text");
        QTest::newRow("mine") << QJsonObject{{"kind", "call"}, {"call_initiator_id", "7"}, {"call_duration", "75"}} << "Исходящий звонок · 1м 15с";
        QTest::newRow("a minute") << QJsonObject{{"kind", "call"}, {"call_initiator_id", 7.2}, {"call_duration", 60.9}} << "Исходящий звонок · 1м 00с";
        QTest::newRow("seconds") << QJsonObject{{"kind", "call"}, {"call_duration", 59}, {"call_type", "video"}} << "Входящий видеозвонок · 59с";
        QTest::newRow("missed") << QJsonObject{{"call_type", "video"}, {"call_status", "missed"}} << "Пропущенный видеозвонок";
        QTest::newRow("unknown end") << QJsonObject{{"call_type", "audio"}, {"call_status", "dropped"}, {"call_duration", "long"}} << "Входящий звонок";
    }

    void tellsOfCalls()
    {
        QFETCH(QJsonObject, meta);
        QTEST(CallRecord::of(withMeta("call", meta), 7).text, "text");
    }

    void whatItsAuthorCallsACallIsAText()
    {
        const Message invention = withMeta("text", {{"kind", "call"}, {"call_type", "audio"}, {"call_status", "missed"}}, "Перезвони");
        QCOMPARE(messageLook(invention, {}, m_look.texts).row.list.last().file, QLatin1String("MessageBubble"));
    }

    void showsHowFarAMessageGot_data()
    {
        using Sign = DeliveryStatus::Sign;
        QTest::addColumn<QString>("status");
        QTest::addColumn<bool>("isGroup");
        QTest::addColumn<bool>("showsRead");
        QTest::addColumn<int>("sign");
        QTest::newRow("read") << "read" << false << true << int(Sign::Read);
        QTest::newRow("read by somebody who isn't a contact") << "read" << false << false << int(Sign::Double);
        QTest::newRow("read in a group") << "read" << true << true << int(Sign::Check);
        QTest::newRow("delivered") << "delivered" << false << true << int(Sign::Double);
        QTest::newRow("sent") << "sent" << false << true << int(Sign::Check);
        QTest::newRow("failed") << "failed" << true << false << int(Sign::Failed);
    }

    void showsHowFarAMessageGot()
    {
        QFETCH(QString, status);
        QFETCH(bool, isGroup);
        QFETCH(bool, showsRead);
        Message message;
        message.id = 5;
        message.status = messageStatusOf(status);
        const DeliveryStatus shown = DeliveryStatus::of(message, isGroup, showsRead);
        QTEST(int(shown.sign), "sign");
        QVERIFY(!shown.canRetry);                           // the service has it
    }

    void anAlbumGotAsFarAsTheLastOfItsParts()
    {
        const auto part = [](qint64 id, MessageStatus status) {
            Message part;
            part.id = id;
            part.userId = 1;
            part.attachments = {file("image")};
            part.status = status;
            return std::make_shared<const Message>(part);
        };
        MessageSurroundings around;
        around.myUserId = 1;
        around.album = {part(5, MessageStatus::read), part(-6, MessageStatus::sending)};
        QCOMPARE(messageLook(*around.album[0], around, m_look.texts).status.sign, DeliveryStatus::Check);
        around.album.append(part(-7, MessageStatus::failed));
        const DeliveryStatus status = messageLook(*around.album[0], around, m_look.texts).status;
        QCOMPARE(status.sign, DeliveryStatus::Failed);
        QVERIFY(!status.canRetry);                          // the first part, which would be sent again, has arrived
    }

    void slowTextsGetAClock()
    {
        ManualClock clock;
        Message message;
        message.id = -clock.now().toMSecsSinceEpoch();
        message.status = MessageStatus::sending;
        clock.advance(4900ms);
        QCOMPARE(DeliveryStatus::of(message, false, true).sign, DeliveryStatus::Check);
        QCOMPARE(untilClock(message), std::optional<milliseconds>(100ms));
        clock.advance(100ms);
        QCOMPARE(DeliveryStatus::of(message, false, true).sign, DeliveryStatus::Clock);
        QCOMPARE(untilClock(message), std::nullopt);
        message.attachments = {file("image")};
        QCOMPARE(DeliveryStatus::of(message, false, true).sign, DeliveryStatus::Check);
    }

    void namesWhereAForwardedMessageCameFrom_data()
    {
        QTest::addColumn<ForwardedFrom>("origin");
        QTest::addColumn<QString>("names");
        QTest::addColumn<QString>("icon");                  // and a mark where the name opens a chat
        QTest::newRow("a channel") << ForwardedFrom{.userId = 1, .userName = "Ann", .chatName = "News", .chatType = "channel"} << "|News" << "campaign";
        QTest::newRow("a channel without a name") << ForwardedFrom{.chatType = "channel"} << "|Канал" << "campaign";
        QTest::newRow("a person in a group") << ForwardedFrom{.userId = 1, .userName = "Ann", .chatName = "Home", .chatType = "group"} << "Ann|Home" << "group, opens";
        QTest::newRow("somebody in a chat") << ForwardedFrom{.userName = "Ann", .chatName = "Home"} << "|Home" << "campaign";
        QTest::newRow("a person") << ForwardedFrom{.userId = 1, .userName = "Ann"} << "Ann|" << "person, opens";
        QTest::newRow("oneself") << ForwardedFrom{.userId = 7, .userName = "Me"} << "Me|" << "person";
        QTest::newRow("nobody known") << ForwardedFrom{} << "Пользователь|" << "person";
    }

    void namesWhereAForwardedMessageCameFrom()
    {
        QFETCH(ForwardedFrom, origin);
        Message message;
        message.forwardedFrom = origin;
        const ForwardBadge badge = *ForwardBadge::of(message, 7);
        QTEST(badge.person + "|" + badge.chat, "names");
        QTEST(badge.icon + (badge.opensPerson ? ", opens" : ""), "icon");
    }

    void quotesWithWhatIsKnown()
    {
        Message quoted, loaded, message;
        quoted.id = 4;
        loaded.text = "the **whole** text";
        message.replyTo = std::make_shared<Message>(quoted);
        MessageSurroundings around;
        QCOMPARE(QuotedMessage::of(message, around)->author, "Unknown");
        loaded.user = User{.id = 3, .name = "Ann"};
        around.quoted = std::make_shared<Message>(loaded);
        const QuotedMessage full = *QuotedMessage::of(message, around);
        QCOMPARE(full.author, "Ann");
        QCOMPARE(full.preview.label, "the whole text");
        QCOMPARE(full.id, 4);
        quoted.type = "sticker";
        message.replyTo = std::make_shared<Message>(quoted);
        QCOMPARE(QuotedMessage::of(message, {})->preview.label, "Стикер");
    }

private:
    QTemporaryDir m_folder;
    Preferences m_preferences{m_folder.filePath("preferences.json")};
    ScriptedAppearance m_appearance;
    Look m_look{m_preferences, m_appearance};
};

QTEST_MAIN(MessageLookTest)
#include "message_look_test.moc"
