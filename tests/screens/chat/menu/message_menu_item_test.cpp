#include "screens/chat/menu/message_menu_item.h"

#include "screens/chat/menu/deletion_choice.h"
#include "screens/chat/menu/message_places.h"

#include <QTest>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 me = 1, other = 2;

QSet<MessageMenuItem::Action> everything()
{
    QSet<MessageMenuItem::Action> all;
    for (int action = MessageMenuItem::ShowReaders; action <= MessageMenuItem::Select; ++action)
        all.insert(MessageMenuItem::Action(action));
    return all;
}

Message written(qint64 author, const QString &text, const QStringList &files = {})
{
    Message message;
    message.id = 5;
    message.userId = author;
    message.text = text;
    for (const QString &type : files) {
        Attachment file;
        file.type = type;
        file.path = "files/" + type;
        file.latitude = file.longitude = type == "location"_L1 ? std::optional(1.0) : std::nullopt;
        message.attachments.append(file);
    }
    return message;
}

Message unsent(MessageStatus status)
{
    Message message = written(me, u"Привет"_s);
    message.id = -5;
    message.status = status;
    return message;
}

} // namespace

class MessageMenuItemTest : public QObject
{
    Q_OBJECT

private slots:
    void offers_data()
    {
        QTest::addColumn<Message>("message");
        QTest::addColumn<QString>("place");
        QTest::addColumn<bool>("isPinned");
        QTest::addColumn<QString>("items");
        const auto row = [](const char *name, const Message &message, const QString &place, const QString &items, bool isPinned = false) {
            QTest::newRow(name) << message << place << isPinned << items;
        };
        row("own text", written(me, "a"), "personal", "answer pin edit copy forward delete select");
        row("other's text", written(other, "a"), "personal", "answer pin copy forward report delete select");
        row("pinned", written(other, "a"), "personal", "answer unpin copy forward report delete select", true);
        row("own in a group", written(me, "a"), "group", "readers answer pin edit copy forward delete select");
        row("other's in a group", written(other, "a"), "group", "answer pin copy forward report delete select");
        row("own in a channel", written(me, "a"), "channel", "copy forward delete select");
        row("other's in a channel", written(other, "a"), "channel", "copy forward report delete select");
        row("own, removed from the group", written(me, "a"), "removed", "readers answer copy forward delete select");
        row("other's, removed from the group", written(other, "a"), "removed", "answer copy forward report delete select");
        row("picture", written(other, "", {"image"}), "personal", "answer pin copy forward share save report delete select");
        row("picture with text", written(me, "a", {"image"}), "personal",
            "answer pin edit copy copyMedia forward share save delete select");
        row("voice", written(me, "", {"voice"}), "personal", "answer pin forward share save delete select");
        row("sticker", written(other, "", {"sticker"}), "personal", "answer pin forward save open report delete select");
        row("file", written(other, "", {"file"}), "personal", "answer pin forward save open report delete select");
        row("place", written(other, "", {"location"}), "personal", "answer pin forward report delete select");
        row("failed", unsent(MessageStatus::failed), "group", "readers sendAgain answer edit copy forward delete select");
        row("on its way", unsent(MessageStatus::sending), "personal", "answer edit copy forward delete select");
    }

    void offers()
    {
        QFETCH(Message, message);
        QFETCH(QString, place);
        QFETCH(bool, isPinned);
        QFETCH(QString, items);
        MessageSurroundings around;
        around.myUserId = me;
        around.isGroup = place == "group"_L1 || place == "removed"_L1;
        around.isChannel = place == "channel"_L1;
        around.isRemoved = place == "removed"_L1;
        QStringList names;
        for (const MessageMenuItem &item : messageMenu(message, around, isPinned, Language::English, everything()))
            names += item.name;
        QCOMPARE(names.join(u' '), items);
    }

    void namesAnAlbum()
    {
        MessageSurroundings around;
        const auto label = [&](int size) {
            around.album = MessageList(size, std::make_shared<const Message>());
            return messageMenu(written(me, "a"), around, false, Language::Russian, everything()).last().label;
        };
        QCOMPARE(label(0), u"Выделить"_s);
        QCOMPARE(label(3), u"Выбрать все 3 элемента"_s);
        QCOMPARE(label(12), u"Выбрать все 12 элементов"_s);
        QCOMPARE(label(21), u"Выбрать все 21 элемент"_s);
    }

    // The oldest message of an album stands for all of it.
    void offersWhatAnAlbumHolds()
    {
        MessageSurroundings around;
        around.myUserId = me;
        for (const char *type : {"file", "image"})
            around.album.append(std::make_shared<const Message>(written(other, "", {type})));
        QStringList names;
        for (const MessageMenuItem &item : messageMenu(*around.album.first(), around, false, Language::English, everything()))
            names += item.name;
        QCOMPARE(names.join(u' '), "answer pin copy forward share save open report delete select");
    }

    // What the program can't do yet leaves no trace.
    void leavesOutWhatIsMissing()
    {
        MessageSurroundings around;
        around.myUserId = me;
        for (const MessageMenuItem &item : messageMenu(written(other, "", {"file"}), around, false, Language::English))
            QVERIFY2(supportedActions().contains(item.action) && item.action != MessageMenuItem::Copy, qPrintable(item.name));
    }

    void liesInTheWindow_data()
    {
        QTest::addColumn<QPointF>("pointer");
        QTest::addColumn<int>("rows");
        QTest::addColumn<QPointF>("corner");
        QTest::newRow("beside the pointer") << QPointF(100, 100) << 5 << QPointF(100, 100);
        QTest::newRow("right") << QPointF(800, 100) << 5 << QPointF(520, 100);
        QTest::newRow("below") << QPointF(100, 600) << 5 << QPointF(100, 364);
        QTest::newRow("corner") << QPointF(899, 639) << 5 << QPointF(612, 396);
        QTest::newRow("longer than the window") << QPointF(100, 300) << 20 << QPointF(100, 8);
    }

    void liesInTheWindow()
    {
        QFETCH(QPointF, pointer);
        QFETCH(int, rows);
        QTEST(MessagePlaces::menu({900, 640}, pointer, rows), "corner");
    }

    void offersEmojiAtThePointer_data()
    {
        QTest::addColumn<QPointF>("pointer");
        QTest::addColumn<QPointF>("corner");
        QTest::newRow("above") << QPointF(100, 500) << QPointF(100, 112);
        QTest::newRow("just above") << QPointF(100, 448) << QPointF(100, 60);
        QTest::newRow("below") << QPointF(100, 200) << QPointF(100, 208);
        QTest::newRow("right") << QPointF(800, 500) << QPointF(542, 112);
        QTest::newRow("neither above nor below") << QPointF(2, 440) << QPointF(8, 252);
    }

    void offersEmojiAtThePointer()
    {
        QFETCH(QPointF, pointer);
        QTEST(MessagePlaces::emojiPicker({900, 640}, {350, 380}, pointer), "corner");
    }

    void liftsABubble_data()
    {
        using Item = MessageMenuItem;
        QTest::addColumn<QSizeF>("window");
        QTest::addColumn<QRectF>("bubble");
        QTest::addColumn<bool>("isMine");
        QTest::addColumn<int>("rows");
        QTest::addColumn<QList<Item::Action>>("further");
        QTest::addColumn<QRectF>("lifted");
        QTest::addColumn<QRectF>("menu");
        const auto row = [](const char *name, const QRectF &bubble, bool isMine, const QRectF &lifted, const QRectF &menu,
                            int rows = 6, const QList<Item::Action> &further = {}, const QSizeF &window = {900, 640}) {
            QTest::newRow(name) << window << bubble << isMine << rows << further << lifted << menu;
        };
        row("where it lies", {50, 200, 300, 40}, false, {50, 200, 300, 40}, {50, 248, 180, 264});
        row("from the top", {50, 10, 300, 40}, false, {50, 72, 300, 40}, {50, 120, 180, 264});
        row("from the bottom", {590, 560, 300, 40}, true, {590, 312, 300, 40}, {708, 360, 180, 264});
        row("too tall", {590, 20, 300, 560}, true, {740, 72, 150, 280}, {708, 360, 180, 264});
        row("more than usual", {50, 560, 300, 40}, false, {50, 268, 300, 40}, {50, 316, 180, 308}, 7, {Item::Report});
        row("longer than expected", {50, 560, 300, 40}, false, {50, 272, 300, 40}, {50, 320, 180, 308}, 7);
        row("longer than the window", {100, 300, 270, 200}, true, {262, 72, 108, 80}, {188, 160, 180, 328}, 11,
            {Item::Edit, Item::ShowReaders, Item::CopyMedia, Item::Share, Item::Save}, {380, 500});
    }

    void liftsABubble()
    {
        QFETCH(QSizeF, window);
        QFETCH(QRectF, bubble);
        QFETCH(bool, isMine);
        QFETCH(int, rows);
        QFETCH(QList<MessageMenuItem::Action>, further);
        QVariantList items;
        for (const MessageMenuItem::Action action : further)
            items += QVariant::fromValue(MessageMenuItem{.action = action});
        const LiftedPlaces places = MessagePlaces::lifted(window, bubble, isMine, QSizeF(180, 44 * rows), items);
        QTEST(places.bubble, "lifted");
        QTEST(places.menu, "menu");
        QCOMPARE(places.reactions, places.bubble.top() - 60);
    }

    void letsABubbleGo()
    {
        QCOMPARE(MessagePlaces::unpressed({105, 101, 95, 38}, 0.95, true), QRectF(100, 100, 100, 40));
        QCOMPARE(MessagePlaces::unpressed({100, 101, 95, 38}, 0.95, false), QRectF(100, 100, 100, 40));
    }

    void asksBesideTheBubble_data()
    {
        QTest::addColumn<QRectF>("bubble");
        QTest::addColumn<bool>("isMine");
        QTest::addColumn<QPointF>("corner");
        QTest::newRow("no bubble") << QRectF() << true << QPointF(330, 270);
        QTest::newRow("below other's") << QRectF(50, 100, 300, 40) << false << QPointF(50, 146);
        QTest::newRow("below own") << QRectF(590, 100, 300, 40) << true << QPointF(648, 146);
        QTest::newRow("above") << QRectF(50, 560, 300, 40) << false << QPointF(50, 454);
        QTest::newRow("over a tall one") << QRectF(50, 60, 300, 540) << false << QPointF(50, 488);
    }

    void asksBesideTheBubble()
    {
        QFETCH(QRectF, bubble);
        QFETCH(bool, isMine);
        QTEST(MessagePlaces::deletion({900, 640}, {240, 100}, bubble, isMine), "corner");
    }

    void deletesForWhom_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<bool>("isAdmin");
        QTest::addColumn<qint64>("author");
        QTest::addColumn<bool>("isForEveryone");
        QTest::newRow("other's, personal") << "personal" << false << other << true;
        QTest::newRow("other's, member") << "group" << false << other << false;
        QTest::newRow("other's, administrator") << "group" << true << other << true;
        QTest::newRow("own, member") << "group" << false << me << true;
        QTest::newRow("own, channel") << "channel" << false << me << true;
        QTest::newRow("other's, channel") << "channel" << true << other << false;
    }

    void deletesForWhom()
    {
        QFETCH(QString, type);
        QFETCH(bool, isAdmin);
        QFETCH(qint64, author);
        Chat chat;
        chat.type = type;
        chat.members = {User{.id = me}, User{.id = other}};
        chat.myRole = isAdmin ? MemberRole::admin : MemberRole::member;
        const DeletionChoice choice = DeletionChoice::of(written(author, "a"), chat, me, 1);
        QTEST(choice.isForEveryone, "isForEveryone");
        QVERIFY(!choice.isSingle);
        chat.type = "personal";
        chat.members = {User{.id = me}};
        QVERIFY(DeletionChoice::of(written(me, "a"), chat, me, 1).isSingle);
    }
};

QTEST_MAIN(MessageMenuItemTest)
#include "message_menu_item_test.moc"
