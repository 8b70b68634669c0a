/*
 * Tests how single reactions are gathered into chips, and how a list model carries those chips
 * from one state to the next. The first half turns chips into short texts, so that a whole
 * grouping can be compared as one string. The second half feeds the model several states in a row,
 * where the order matters: rows outlive an empty state until they are cleared.
 */
#include "screens/chat/reactions/shown_reactions.h"

#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 me = 1;

// A reaction with a known user, which can be shown as a face; the helper below makes one that
// carries just a number.
Reaction by(qint64 user, const QString &emoji, const QString &avatar = {})
{
    return {.emoji = emoji, .userId = user, .userName = u"Name %1"_s.arg(user), .userAvatar = avatar};
}

Reaction counted(const QString &emoji, int count, bool reacted = false)
{
    return {.emoji = emoji, .count = count, .reacted = reacted};
}

// "👍×5" for a number, "👍:3" for three faces, a star where the user is among them
QString textOf(const ReactionChips &chips)
{
    QStringList texts;
    for (const ReactionChip &chip : chips.list) {
        texts += chip.emoji + (chip.faces.isEmpty() ? QString() : u":%1"_s.arg(chip.faces.size()))
            + (chip.count > 0 ? u"×%1"_s.arg(chip.count) : QString()) + (chip.isMine ? u"*"_s : QString());
    }
    return texts.join(u' ');
}

} // namespace

class ReactionChipTest : public QObject
{
    Q_OBJECT

private slots:
    void groups_data()
    {
        QTest::addColumn<QList<Reaction>>("reactions");
        QTest::addColumn<QString>("chips");
        QTest::newRow("none") << QList<Reaction>{} << "";
        QTest::newRow("one") << QList{by(2, "a")} << "a:1";
        QTest::newRow("mine") << QList{by(2, "a"), by(me, "b")} << "a:1 b:1*";
        // Chips stand in the order in which their emoji first appear; "a" gathers users 2, 1 and
        // 4, and the star comes from user 1.
        QTest::newRow("three") << QList{by(2, "a"), by(3, "b"), by(me, "a"), by(4, "a")} << "a:3* b:1";
        // No more than three faces are shown, and the number appears once there are more users
        // than faces.
        QTest::newRow("five") << QList{by(2, "a"), by(3, "a"), by(4, "a"), by(5, "a"), by(6, "a")} << "a:3×5";
        QTest::newRow("counted") << QList{counted("a", 5), counted("b", 2, true)} << "a×5 b×2*";
        // A count of one that includes the user can only be the user, so a face replaces the
        // number; without that flag, as in the next row, it stays a number.
        QTest::newRow("only mine") << QList{counted("a", 1, true)} << "a:1*";
        QTest::newRow("one of somebody") << QList{counted("a", 1)} << "a×1";
        // Where a named reaction exists for an emoji, the bare count of 5 is left out and not
        // added.
        QTest::newRow("both kinds") << QList{counted("a", 5), by(2, "a")} << "a:1";
    }

    void groups()
    {
        QFETCH(QList<Reaction>, reactions);
        QTEST(textOf(ReactionChips::of(reactions, me, {})), "chips");
    }

    void findsFaces()
    {
        const QHash<qint64, QString> avatars{{me, "http://host/me.png"}, {2, "http://host/old.png"}};
        const auto face = [&](const Reaction &reaction) { return ReactionChips::of({reaction}, me, avatars).list.first().faces.first(); };
        // The avatar that comes with the reaction wins over the known one for the same user; the
        // known one fills in when it is missing.
        QCOMPARE(face(by(2, "a", "http://host/two.png")).avatarUrl, "http://host/two.png");
        QCOMPARE(face(by(2, "a")).avatarUrl, "http://host/old.png");
        QCOMPARE(face(by(3, "a")), (ReactionFace{u"Name 3"_s, {}}));
        QCOMPARE(face(counted("a", 1, true)).avatarUrl, "http://host/me.png");
    }

    // Only a chip that joins others pops in, and the last ones stay to leave in motion.
    void keepsChips()
    {
        ShownReactions shown;
        const auto show = [&](const QList<Reaction> &reactions) { shown.setReactions(ReactionChips::of(reactions, me, {})); };
        const auto rows = [&] {
            QStringList rows;
            for (int row = 0; row < shown.rowCount(); ++row) {
                // Roles are looked up by the names that QML uses, so a renamed role fails here
                // too.
                const QHash<int, QByteArray> roles = shown.roleNames();
                const QModelIndex index = shown.index(row);
                rows += index.data(roles.key("chip")).value<ReactionChip>().emoji + (index.data(roles.key("isNew")).toBool() ? "!" : "");
            }
            return rows.join(u' ');
        };
        QSignalSpy removed(&shown, &QAbstractItemModel::rowsRemoved);
        show({by(2, "a")});
        QCOMPARE(rows(), "a");
        show({by(2, "a"), by(3, "b"), by(4, "a")});
        QCOMPARE(rows(), "a b!");
        // User 2 has taken "a" back and "b" now leads, but user 4 keeps "a" alive: the rows change
        // places without any removal, and "b" stays marked as new.
        show({by(3, "b"), by(4, "a")});
        QCOMPARE(rows(), "b! a");
        QCOMPARE(removed.size(), 0);
        show({});
        QVERIFY(!shown.isPresent());
        QCOMPARE(rows(), "b! a");
        // New reactions arrive while the old row is still leaving, so the clear that follows must
        // not take "c" away.
        show({by(3, "c")});                                 // before they have left
        shown.clear();
        QCOMPARE(rows(), "c");
        // With nothing present, the same call does empty the model.
        show({});
        shown.clear();
        QCOMPARE(shown.rowCount(), 0);
    }
};

QTEST_GUILESS_MAIN(ReactionChipTest)
#include "reaction_chip_test.moc"
