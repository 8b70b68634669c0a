#include "kit/emoji_host.h"
#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"
#include "widgets/text/input_emoji.h"

#include <QClipboard>
#include <QTextCursor>

namespace {
EmojiStatus custom(qint64 id)
{
    EmojiStatus emoji;
    emoji.id = id;
    emoji.emoji = "👍";
    emoji.thumbUrl = appleEmojiUrl("🎉");
    return emoji;
}
}

class EmojiDocumentTest : public QObject
{
    Q_OBJECT

private slots:
    // However it comes in, an emoji is one character of the document, and the text stays what it was.
    void everyEmojiIsOneCharacter_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("length");
        QTest::newRow("words") << "привет\nworld" << 12;
        QTest::newRow("family") << "a👨‍👩‍👧b" << 3;
        QTest::newRow("tokens") << ":ce5::ce7:😀:ce:" << 7;
        QTest::newRow("beyond the emoji") << "𝕏🅰️" << 5;
    }

    void everyEmojiIsOneCharacter()
    {
        QFETCH(QString, text);
        QTextDocument document;
        InlineEmojiRoom room;
        EmojiDocument emojis(document, room);
        QSignalSpy changes(&emojis, &EmojiDocument::textChanged);
        emojis.setText(text);
        QCOMPARE(emojis.text(), text);
        QTEST(document.characterCount() - 1, "length");
        QVERIFY(!document.isUndoAvailable());

        document.clear();
        changes.clear();
        QTextCursor cursor(&document);
        for (const uint character : text.toUcs4())                  // as a keyboard would
            cursor.insertText(QString::fromUcs4(reinterpret_cast<const char32_t *>(&character), 1));
        QCOMPARE(emojis.text(), text);
        QTEST(document.characterCount() - 1, "length");
        QCOMPARE(changes.size(), text.toUcs4().size());
        QCOMPARE(cursor.position(), document.characterCount() - 1);
    }

    void editsGoBackInOneStep()
    {
        QTextDocument document;
        InlineEmojiRoom room;
        EmojiDocument emojis(document, room);
        emojis.setText("ab");
        emojis.replace(1, 2, "x😀\n👍y");
        QCOMPARE(emojis.text(), "ax😀\n👍y");
        QCOMPARE(emojis.text(2, 3), "😀");
        document.undo();
        QCOMPARE(emojis.text(), "ab");
        document.redo();
        QCOMPARE(emojis.text(), "ax😀\n👍y");
        QCOMPARE(document.characterCount() - 1, 6);
    }

    void undoGoesPastEmoji_data()
    {
        QTest::addColumn<QStringList>("typed");
        QTest::newRow("emoji") << QStringList{"ab ", "😀", "😀", " cd"};
        QTest::newRow("in two parts") << QStringList{"ab ", "👍", "🏽", " cd"};
        QTest::newRow("token") << QStringList{"ab ", ":ce5", ":", " cd"};
    }

    void undoGoesPastEmoji()
    {
        QFETCH(QStringList, typed);
        Stage stage("EmojiTextEdit { objectName: 'edit'; x: 20; y: 60; width: 260 }", {300, 200});
        QQuickItem &edit = stage.driver.item("edit");
        edit.forceActiveFocus();
        auto *emojis = edit.property("emojis").value<InputEmoji *>();
        emojis->setText("start ");
        for (const QString &part : typed)
            stage.driver.type(part);
        for (int i = 0; i < 8; ++i)
            stage.driver.press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(emojis->text(), "start ");
        for (int i = 0; i < 8; ++i)
            stage.driver.press(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
        QCOMPARE(emojis->text(), "start " + typed.join(""));
    }

    // The selection that the middle button pastes, here and in other programs.
    void theMiddleButtonMovesWords()
    {
        Stage stage("EmojiTextEdit { objectName: 'edit'; x: 20; y: 60; width: 260 }", {300, 200});
        QQuickItem &edit = stage.driver.item("edit");
        edit.forceActiveFocus();
        auto *emojis = edit.property("emojis").value<InputEmoji *>();
        stage.driver.type("ab 😀");
        QGuiApplication::clipboard()->setText(" see you", QClipboard::Selection);
        stage.driver.clickAt(edit.mapToScene(QPointF(250, 8)), Qt::MiddleButton);
        QCOMPARE(emojis->text(), "ab 😀 see you");
        stage.driver.press(Qt::Key_Home, Qt::ShiftModifier);
        QCOMPARE(QGuiApplication::clipboard()->text(QClipboard::Selection), "ab 😀 see you");
    }

    void aLineBreakAtTheEndIsPartOfTheText()
    {
        Stage stage("EmojiTextEdit { objectName: 'edit'; x: 20; y: 60; width: 260 }", {300, 200});
        auto *emojis = stage.driver.item("edit").property("emojis").value<InputEmoji *>();
        emojis->setText("a\n");
        QCOMPARE(emojis->text(), "a\n");
        emojis->eraseAtCaret();
        QCOMPARE(emojis->text(), "a");
    }

    void theCaretFollowsATextThatIsReplaced()
    {
        Stage stage("EmojiTextEdit { objectName: 'edit'; x: 20; y: 60; width: 260 }", {300, 200});
        QQuickItem &edit = stage.driver.item("edit");
        edit.forceActiveFocus();
        stage.driver.type("on its way");
        QVERIFY(stage.driver.item("caret").x() > 40);
        edit.property("emojis").value<InputEmoji *>()->setText({});
        QCOMPARE(stage.driver.item("caret").x(), 0.0);
    }

    void looks_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("light") << false;
        QTest::newRow("dark") << true;
    }

    void looks()
    {
        QFETCH(bool, isDark);
        EmojiHost host("😀👨‍👩‍👧🎉👍");
        Stage stage("Item { EmojiTextEdit { objectName: 'edit'; x: 20; y: 60; width: 260; hint: 'Сообщение...' }\n"
                    "EmojiTextEdit { x: 20; y: 220; width: 260; hint: 'Сообщение...' } }", {300, 300}, [&](QQmlEngine &engine) {
            engine.addImageProvider("media", new MediaImageProvider(host.cache));
            engineObject<ThemeProvider>(&engine)->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        });
        QQuickItem &edit = stage.driver.item("edit");
        auto *emojis = edit.property("emojis").value<InputEmoji *>();
        emojis->setKnown({{5, custom(5)}});
        emojis->setText("Привет 😀, это семья 👨‍👩‍👧 и\n");
        edit.forceActiveFocus();
        stage.driver.type("ещё");
        emojis->insert(" :ce5: и 👍.");
        pass(600);
        stage.driver.picture(isDark ? "text_field_dark" : "text_field");
        QCOMPARE(emojis->text(), "Привет 😀, это семья 👨‍👩‍👧 и\nещё :ce5: и 👍.");

        // Elsewhere the custom emoji is an ordinary one; pasted here, it is itself again.
        stage.driver.press(Qt::Key_Left, Qt::ShiftModifier | Qt::ControlModifier);
        stage.driver.press(Qt::Key_A, Qt::ControlModifier);
        stage.driver.press(Qt::Key_X, Qt::ControlModifier);
        QCOMPARE(stage.clipboard.text(), "Привет 😀, это семья 👨‍👩‍👧 и\nещё 👍 и 👍.");
        QCOMPARE(emojis->text(), "");
        stage.driver.press(Qt::Key_V, Qt::ControlModifier);
        QVERIFY(emojis->text().contains(":ce5:"));
        stage.driver.press(Qt::Key_Backspace);
        stage.driver.press(Qt::Key_Backspace);
        QVERIFY(emojis->text().endsWith(" и "));
    }
};

QTEST_MAIN(EmojiDocumentTest)
#include "emoji_document_test.moc"
