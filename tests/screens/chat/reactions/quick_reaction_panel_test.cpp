/*
 * Shows the quick reaction panel alone on a stage, without a chat around it, and checks how many
 * emoji fit, that a newly used one moves to the front, and what a click reports. The panel's
 * signal is caught by a slot that keeps the emoji and its place for the comparisons at the end.
 */
#include "kit/emoji_host.h"
#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "screens/media/media_image_provider.h"
#include "services/chat/recent_reactions.h"

using namespace Qt::StringLiterals;

class QuickReactionPanelTest : public QObject
{
    Q_OBJECT

public slots:
    // A slot because the signal is declared in QML and so can be connected by its text signature,
    // which has to match these parameter types.
    void note(const QString &emoji, const QRectF &place)
    {
        m_emoji = emoji;
        m_place = place;
    }

private:
    QString m_emoji;
    QRectF m_place;

private slots:
    void offers_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<int>("count");
        // The two widths lie on both sides of the border: 399 still gives seven emoji, 400 gives
        // eight.
        QTest::newRow("narrow") << 399 << true << 7;
        QTest::newRow("wide") << 400 << false << 8;
    }

    void offers()
    {
        QFETCH(int, width);
        QFETCH(bool, isDark);
        QFETCH(int, count);
        standin::Service service;
        service.start();
        TestAccount account(service, service.addUser(u"Анна"_s));
        TestProviders providers(account);
        EmojiHost emojis(u"👍❤️😂🔥😮😢👎🎉🚀"_s);
        Stage stage(u"QuickReactionPanel { objectName: 'panel'; anchors.centerIn: parent }"_s, {width, 500}, [&](QQmlEngine &engine) {
            engine.addImageProvider("media", new MediaImageProvider(emojis.cache));
            setEngineObject(engine, providers.all);
            engineObject<ThemeProvider>(&engine)->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        });
        connect(&stage.driver.item("panel"), SIGNAL(reacted(QString,QRectF)), this, SLOT(note(QString,QRectF)));
        // Items are numbered from 0, so with a count of 7 number 6 exists and number 7 doesn't.
        QVERIFY(stage.driver.find(u"quickReaction%1"_s.arg(count - 1)));
        QVERIFY(!stage.driver.find(u"quickReaction%1"_s.arg(count)));
        providers.all.recentReactions.record(u"🚀"_s);      // the panel follows
        pass(500);
        stage.driver.picture(u"quick-reactions-%1"_s.arg(width));
        stage.driver.click("quickReaction0");
        QCOMPARE(m_emoji, u"🚀"_s);
        QCOMPARE(m_place.size(), QSizeF(32, 32));
        const QQuickItem &first = stage.driver.item("quickReaction0");
        // The place is reported in scene coordinates, so the item's centre is mapped there before
        // comparing.
        QCOMPARE(m_place.center(), first.mapToScene(first.boundingRect().center()));
    }
};

QTEST_MAIN(QuickReactionPanelTest)
#include "quick_reaction_panel_test.moc"
