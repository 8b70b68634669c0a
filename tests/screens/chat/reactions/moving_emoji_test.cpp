/*
 * Checks when the animation of a message made of a single emoji runs: once when its chat is first
 * opened, and not again when the user comes back. The chat is filled before the window exists, and
 * the test then reads the playback state from the picture items inside each bubble, in a dark and
 * a light theme.
 */
#include "providers/emoji/reaction_motion.h"
#include "screens/home/home_window.h"
#include "services/emoji/reaction_animations_service.h"
#include "widgets/lottie/lottie_picture.h"

using namespace Qt::StringLiterals;

namespace {

// The moving pictures that an item shows.
QList<LottiePicture *> moving(QQuickItem *item)
{
    // Depth first, with an item before its children and children in their order, so the first
    // entry is the one met first in the bubble.
    QList<LottiePicture *> found;
    if (auto *picture = qobject_cast<LottiePicture *>(item); picture && picture->isShown())
        found.append(picture);
    for (QQuickItem *child : item->childItems())
        found += moving(child);
    return found;
}

} // namespace

class MovingEmojiTest : public QObject
{
    Q_OBJECT

private slots:
    void aLoneEmojiPlaysOnce_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }

    void aLoneEmojiPlaysOnce()
    {
        QFETCH(bool, isDark);
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), clara = service.addUser(u"Clara"_s);
        const standin::Id chat = service.personalChat(anna, boris), other = service.personalChat(anna, clara);
        service.write(clara, other, u"Hello"_s);
        service.write(anna, chat, u"Мы нашли кота!"_s);
        service.write(boris, chat, u"👏"_s);                // has no animation
        service.write(boris, chat, u"❤️😂"_s);
        const standin::Id fire = service.write(boris, chat, u"🔥"_s), laugh = service.write(anna, chat, u"😂"_s);
        // Reactions on the same bubble may bring pictures of their own, which is why only the
        // first picture is asked about.
        for (const QString &emoji : {u"👍"_s, u"😮"_s})
            service.call(emoji == u"👍"_s ? anna : boris, u"POST"_s, u"/v2/messages/%1/reactions"_s.arg(fire), {{"emoji", emoji}, {"action", "add"}});
        HomeWindow home(service, anna, {900, 640});
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        // The animations have to be known before the chat opens, or the emoji would have nothing
        // to play.
        QTRY_VERIFY(home.providers.all.reactionAnimations.hasAnimationFor(u"🔥"_s));
        home.openAndLoad();

        const auto played = [&](standin::Id message) {      // the large emoji comes first
            // While the bubble shows no moving picture this gives -1, which equals no expected
            // state, so the waiting checks go on asking.
            const QList<LottiePicture *> pictures = moving(&home.driver().item(u"bubble%1"_s.arg(message)));
            return pictures.isEmpty() ? -1 : pictures.first()->property("playback").toInt();
        };
        home.driver().click(u"chat%1"_s.arg(chat));
        QTRY_COMPARE(played(fire), LottiePicture::Once);
        QTRY_COMPARE(played(laugh), LottiePicture::Once);
        pass(500);
        home.driver().picture(u"lone-emoji-"_s + QLatin1String(QTest::currentDataTag()));
        home.driver().click(u"chat%1"_s.arg(other));
        // The old bubble must be gone first; otherwise the last check could read the item from the
        // first visit.
        QTRY_VERIFY(!home.driver().find(u"bubble%1"_s.arg(fire)));
        home.driver().click(u"chat%1"_s.arg(chat));
        QTRY_COMPARE(played(fire), LottiePicture::Still);
    }
};

QTEST_MAIN(MovingEmojiTest)
#include "moving_emoji_test.moc"
