#include "kit/emoji_host.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"
#include "service/samples/picture.h"
#include "utils/custom_emoji_text.h"
#include "widgets/text/text_selection_area.h"

namespace {

RichText *textIn(QQuickItem &item)
{
    if (auto *text = qobject_cast<RichText *>(&item); text && text->isSelectable())
        return text;
    for (QQuickItem *child : item.childItems()) {
        if (RichText *text = textIn(*child))
            return text;
    }
    return nullptr;
}

} // namespace

// Texts of an open chat, selected by the pointer and copied.
class SelectionTest : public QObject
{
    Q_OBJECT

    EmojiHost m_emojis{"🎉🙂👨‍👩‍👧❤️"};
    const QString m_party = appleEmojiUrl("🎉");           // later accounts ask another host
    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;
    standin::Id m_group = 0;
    std::unique_ptr<HomeWindow> m_home;

    WindowDriver &driver() { return m_home->driver(); }
    EndlessList &list() { return *static_cast<ChatScreenItem &>(driver().item("chatScreen")).list()->view(); }
    RichText &textOf(standin::Id message) { return *textIn(driver().item(QStringLiteral("bubble%1").arg(message))); }
    TextSelectionArea &area() { return *TextSelectionArea::around(list()); }

    // Beside the character before that position, on the first line.
    QPoint placeOf(standin::Id message, int position)
    {
        RichText &text = textOf(message);
        qreal x = 0;
        while (text.positionAt({x, 8}) < position && x < text.width())
            ++x;
        return text.mapToScene({x + 1, 8}).toPoint();
    }
    void press(QPoint place) { QTest::mousePress(m_home->stage.window.get(), Qt::LeftButton, {}, place); }
    void move(QPoint place) { QTest::mouseMove(m_home->stage.window.get(), place); }
    void release(QPoint place) { QTest::mouseRelease(m_home->stage.window.get(), Qt::LeftButton, {}, place); }
    void drag(QPoint from, QPoint to)
    {
        press(from);
        move((from + to) / 2);
        move(to);
        release(to);
    }
    QString copied()
    {
        m_home->stage.clipboard.setText({});
        driver().press(Qt::Key_C, Qt::ControlModifier);
        return m_home->stage.clipboard.text();
    }
    void open()
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna);
        m_home->openChat(m_group);
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(QStringLiteral("Анна"));
        m_boris = m_service->addUser(QStringLiteral("Борис"));
        m_group = m_service->group(QStringLiteral("Походы"), m_boris, {m_anna});
    }
    void cleanup() { m_home.reset(); }

    void copiesAcrossMessages_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }

    void copiesAcrossMessages()
    {
        QFETCH(bool, isDark);
        EmojiStatus emoji;
        emoji.id = 7;
        emoji.thumbUrl = m_party;
        const QJsonObject custom{{"custom_emoji", customEmojiJson({{4, 2, emoji}})}};
        const standin::Id first = m_service->write(m_boris, m_group, "**Привет**, Anna! Смотри example.com/маршрут");
        m_service->write(m_anna, m_group, "Беру `ключ --all` и ||секрет 🎉||");
        const standin::Id family = m_service->write(m_boris, m_group, "Тут 🙂 и 👨‍👩‍👧", {{"meta", custom}});
        m_service->write(m_boris, m_group, "```cpp\nint main();\n```");
        m_service->write(m_boris, m_group, "❤️");
        const standin::Id last = m_service->write(m_anna, m_group, "Ok");
        m_service->call(m_anna, "PUT", QStringLiteral("/chats/%1/messages/%2").arg(m_group).arg(last), {{"text", "Ok, see you there"}});
        open();
        m_home->stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);

        // No times, names and edit marks; what a spoiler hides is part of the text.
        const QString all = "ивет, Anna! Смотри example.com/маршрут\nБеру ключ --all и секрет 🎉\nТут 🙂 и 👨‍👩‍👧\nint main();\n❤️\nOk, see";
        drag(placeOf(first, 2), placeOf(last, 7));
        pass(400);
        driver().picture(isDark ? "chat-selection-dark" : "chat-selection-light");
        QCOMPARE(copied(), all);
        drag(placeOf(last, 7), placeOf(first, 2));
        QCOMPARE(copied(), all);

        driver().click(QStringLiteral("bubble%1").arg(family), Qt::RightButton);
        driver().click("copyItem");
        QCOMPARE(m_home->stage.clipboard.text(), all);

        const QPoint besideBubbles = driver().item(QStringLiteral("bubble%1").arg(family)).mapToScene({-3, -2}).toPoint();
        driver().clickAt(besideBubbles);
        QVERIFY(!area().hasSelection());
        driver().click(QStringLiteral("bubble%1").arg(family), Qt::RightButton);
        driver().click("copyItem");
        QCOMPARE(m_home->stage.clipboard.text(), "Тут 🙂 и 👨‍👩‍👧");
        pass(300);

        QTest::mouseDClick(m_home->stage.window.get(), Qt::LeftButton, {}, placeOf(last, 6));
        QCOMPARE(copied(), "see");
        drag(besideBubbles, placeOf(last, 2));              // from beside a text
        QCOMPARE(copied(), "Тут 🙂 и 👨‍👩‍👧\nint main();\n❤️\nOk");
        driver().click("composerInput");
        QVERIFY(!area().hasSelection());
    }

    // It may have come with any of the album's parts.
    void copiesAPartOfAnAlbumsText()
    {
        const auto send = [this](int look, const QString &text) {
            return m_service->sendFile(m_boris, m_group, "photo.png", standin::picture(look, 300, 200), {{"media_group_id", "77"}, {"text", text}});
        };
        const standin::Id album = send(1, {});
        send(2, "Вид с перевала");
        open();
        QTest::mouseDClick(m_home->stage.window.get(), Qt::LeftButton, {}, placeOf(album, 1));
        driver().click(QStringLiteral("bubble%1").arg(album), Qt::RightButton);
        driver().click("copyItem");
        QCOMPARE(m_home->stage.clipboard.text(), "Вид");
    }

    // Only a press that rests from its beginning picks up the message.
    void aHandMayRestWhileItSelects()
    {
        const standin::Id message = m_service->write(m_boris, m_group, "A few words to read");
        open();
        const QPoint from = placeOf(message, 6);
        press(from);
        move(from + QPoint(4, 0));
        pass(300);
        QCOMPARE(driver().item(QStringLiteral("bubble%1").arg(message)).opacity(), 1.0);
        move(placeOf(message, 11));
        release(placeOf(message, 11));
        QCOMPARE(copied(), "words");
    }

    void scrollsWhereThePointerLeaves()
    {
        QStringList texts;
        standin::Id last = 0;
        for (int i = 0; i < 150; ++i) {
            texts += QStringLiteral("message %1").arg(i);
            last = m_service->write(i % 3 ? m_boris : m_anna, m_group, texts.last());
        }
        open();
        const QPoint from = placeOf(last, 7), above(from.x(), -100);
        press(from);
        move(from - QPoint(0, 100));
        move(above);
        QVERIFY(waitUntil([&] { return list().offset() > 4000; }));
        QVERIFY(!list().isBuilt(last));
        release(above);
        const QString all = copied();
        const QStringList lines = all.split('\n');
        QVERIFY(lines.size() > 60);
        QCOMPARE(lines.last(), "message");
        QCOMPARE(lines.mid(1, lines.size() - 2), texts.mid(texts.size() - lines.size() + 1, lines.size() - 2));

        list().jumpTo(0);
        QVERIFY(waitUntil([&] { return list().isBuilt(last); }));
        pass(100);
        QCOMPARE(textOf(last).selectedText(), "message");   // shown again
        QCOMPARE(copied(), all);
    }
};

QTEST_MAIN(SelectionTest)
#include "selection_test.moc"
