/*
 * Checks the row of eight quick reactions, which starts with a usual set and takes in what the
 * user picks. The picks are stored with the preferences of the active account, so switching
 * accounts changes the row without a new object.
 */
#include "services/chat/recent_reactions.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

class RecentReactionsTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsTheLastOfEachAccount()
    {
        const QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        AccountRegistry accounts(preferences);
        accounts.remember(7, "Anna", {}, {}, {});
        RecentReactions reactions(preferences, accounts);
        QSignalSpy changes(&reactions, &RecentReactions::changed);
        const QStringList usual{u"👍"_s, u"❤️"_s, u"😂"_s, u"🔥"_s, u"😮"_s, u"😢"_s, u"👎"_s, u"🎉"_s};
        QCOMPARE(reactions.current(), usual);

        reactions.record(u"😂"_s);                          // offered already
        // An empty reaction is ignored, without a change or a signal.
        reactions.record({});
        QCOMPARE(reactions.current(), usual);
        QVERIFY(changes.isEmpty());
        reactions.record(u"🙏"_s);
        // The new one goes to the front and the row stays at eight, so the last of the usual ones
        // drops out.
        QCOMPARE(reactions.current(), QStringList(u"🙏"_s) + usual.first(7));
        QCOMPARE(changes.size(), 1);

        const int first = accounts.activeSlot();
        // A slot without an account has no picks yet and starts from the usual set. Going back
        // finds the first account's picks again.
        accounts.setActive(*accounts.freeSlot());
        QCOMPARE(reactions.current(), usual);
        accounts.setActive(first);
        QCOMPARE(reactions.current().first(), u"🙏"_s);
    }

    void fillsAShortList()
    {
        const QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        preferences.setStringList("recent_reactions", {u"🙏"_s, {}, u"👍"_s, u"🙏"_s});
        const AccountRegistry accounts(preferences);
        // The blank and the second 🙏 are dropped, which leaves two. Six of the usual set follow,
        // without the 👍 already there, and 🎉 no longer fits.
        QCOMPARE(RecentReactions(preferences, accounts).current().join(QString()), u"🙏👍❤️😂🔥😮😢👎"_s);
    }
};

QTEST_MAIN(RecentReactionsTest)
#include "recent_reactions_test.moc"
