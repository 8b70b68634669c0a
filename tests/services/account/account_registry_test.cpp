/*
 * Checks how the accounts on one device are stored, chosen and forgotten, and how preferences are
 * kept apart between them. The tests work on a real preferences file: some write raw JSON and load
 * a registry from it, others change a registry and look at what a second one loads. There are
 * three slots, 0 to 2, and remember() fills the active one. The preference test needs no registry,
 * as a scope is built straight from a slot number.
 */
#include "services/account/account_prefs.h"

#include <QTemporaryDir>
#include <QTest>

class AccountRegistryTest : public QObject
{
    Q_OBJECT
private slots:
    // Qt Test runs this before each test function and each data row, so nothing stored by one row
    // is seen by the next.
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_preferences = std::make_unique<Preferences>(m_folder->filePath("preferences.json"));
    }

    void oddStoredDataNeverFailsLoading_data()
    {
        QTest::addColumn<QString>("stored");
        QTest::addColumn<int>("storedSlot");        // -100 = none
        QTest::addColumn<QString>("accounts");      // slot:user, "!" with notifications off
        QTest::addColumn<int>("activeSlot");

        // A null string means that nothing is stored at all, unlike an empty text.
        QTest::newRow("nothing") << QString() << -100 << "" << 0;
        // With no account to move to, the stored slot is kept.
        QTest::newRow("only account logged out") << "[]" << 2 << "" << 2;
        QTest::newRow("no JSON") << "[{" << 1 << "" << 1;
        QTest::newRow("no list") << R"({"slot":0,"user_id":1,"name":"A"})" << 0 << "" << 0;
        QTest::newRow("first of a slot wins")
            << R"([{"slot":1,"user_id":5,"name":"A"},{"slot":1,"user_id":6,"name":"B"}])" << 1 << "1:5" << 1;
        // Dropped are, in turn, a bare number, slot 3, slot -1, an entry without a name, and two
        // whose slot or user id is text. An empty name is accepted, so 2:9 remains.
        QTest::newRow("malformed entries are dropped")
            << R"([7,{"slot":3,"user_id":1,"name":"A"},{"slot":-1,"user_id":1,"name":"A"},{"slot":0,"user_id":1},
                   {"slot":"0","user_id":1,"name":"A"},{"slot":0,"user_id":"1","name":"A"},{"slot":2,"user_id":9,"name":""}])"
            << 2 << "2:9" << 2;
        // Slot 0 has nobody, so the lowest used slot, 1, becomes active. The entries also come
        // back sorted by slot, though 2 is stored first.
        QTest::newRow("active slot is empty")
            << R"([{"slot":2,"user_id":7,"name":"C"},{"slot":1,"user_id":6,"name":"B"}])" << 0 << "1:6 2:7" << 1;
        QTest::newRow("active slot out of range") << R"([{"slot":0,"user_id":5,"name":"A"}])" << 3 << "0:5" << 0;
        // The text "true" leaves Anna-like entry 0:5 without the mark, while the boolean gives
        // "1:6!".
        QTest::newRow("only a true switches notifications off")
            << R"([{"slot":0,"user_id":5,"name":"A","notifications_off":"true"},
                   {"slot":1,"user_id":6,"name":"B","notifications_off":true}])" << 0 << "0:5 1:6!" << 0;
    }

    void oddStoredDataNeverFailsLoading()
    {
        QFETCH(QString, stored);
        QFETCH(int, storedSlot);
        if (!stored.isNull())
            m_preferences->setString("accounts.v1", stored);
        if (storedSlot != -100)
            m_preferences->setInt("accounts.active_slot", storedSlot);
        AccountRegistry registry(*m_preferences);
        registry.load();

        QStringList accounts;
        for (const AccountEntry &entry : registry.accounts())
            accounts << QStringLiteral("%1:%2%3").arg(entry.slot).arg(entry.userId).arg(entry.notificationsOff ? "!" : "");
        QTEST(accounts.join(' '), "accounts");
        QTEST(registry.activeSlot(), "activeSlot");
        // Loading must not write back its cleaned list: what was stored stays as it was, and
        // nothing stays nothing.
        QCOMPARE(m_preferences->getString("accounts.v1"), stored.isNull() ? std::nullopt : std::optional(stored));
    }

    void accountsComeAndGo()
    {
        AccountRegistry registry(*m_preferences);
        QCOMPARE(registry.freeSlot(), 0);
        registry.remember(10, "Anna", "100200", {}, "a.png");
        // An empty slot may be made active. That is how another account is added: the next
        // remember() goes there.
        registry.setActive(1);
        QVERIFY(!registry.active());
        registry.remember(11, "Boris", {}, "boris", {});
        registry.setActive(2);
        registry.remember(12, "Vera", {}, {}, {});
        // Slots 0, 1 and 2 are now taken, and 3 lies outside the range.
        QVERIFY(!registry.canAddAccount());
        QCOMPARE(registry.entryForUser(11)->name, "Boris");
        QVERIFY_EXCEPTION_THROWN(registry.setActive(3), std::out_of_range);

        // The second registry has nothing but the preferences to go by, so this shows that every
        // change above was stored.
        AccountRegistry later(*m_preferences);
        later.load();
        QCOMPARE(later.accounts(), registry.accounts());
        QCOMPARE(later.activeSlot(), 2);

        registry.setActive(0);
        // forget() returns the slot that is active afterwards. Slot 0 was active, so it moves to
        // 1; forgetting 2 then changes nothing about that.
        QCOMPARE(registry.forget(0), 1);            // the lowest that is left
        QCOMPARE(registry.forget(2), 1);
        QCOMPARE(registry.forget(1), 1);            // nobody is left: the slot stays
        QVERIFY(registry.accounts().isEmpty());
    }

    void notificationsStayOffForTheSamePersonOnly()
    {
        m_preferences->setString("accounts.v1", R"([{"slot":0,"user_id":5,"name":"A","notifications_off":true}])");
        AccountRegistry registry(*m_preferences);
        registry.load();
        // The same user id signs in to the same slot, so the switch survives although the name
        // changes.
        registry.remember(5, "New name", {}, {}, {});
        QVERIFY(registry.active()->notificationsOff);
        // User 6 replaces user 5 in slot 0 and must not inherit the switch.
        registry.remember(6, "Another", {}, {}, {});
        QVERIFY(!registry.active()->notificationsOff);
        // The text is compared exactly: keys are in alphabetical order, and empty fields and a
        // switch that is off are left out.
        QCOMPARE(*m_preferences->getString("accounts.v1"), R"([{"name":"Another","slot":0,"user_id":6}])");
    }

    // Slot 0 stores its keys without a prefix, next to the shared ones, while slot 2 puts "s2."
    // before them. The difficulty is to clear slot 0 without taking the shared settings along.
    void preferencesStayWithTheirAccount()
    {
        AccountPrefs first(*m_preferences, AccountScope(0));
        AccountPrefs third(*m_preferences, AccountScope(2));
        first.setString("cached_user_json", "{}");
        first.setStringList("hidden_chat_ids", {"4"});
        third.setStringList("hidden_chat_ids", {"7", "8"});
        third.setBool("pin_enabled", true);
        // Written raw for slot 1, which no scope here covers: it must not be listed for slot 0 and
        // has to outlive both sweeps.
        m_preferences->setString("s1.cached_user_json", "{}");
        m_preferences->setBool("sound_enabled", false);
        m_preferences->setInt("accounts.active_slot", 0);
        m_preferences->setStringList("trusted_file_formats", {"pdf"});
        QCOMPARE(third.getStringList("hidden_chat_ids"), (QStringList{"7", "8"}));
        QCOMPARE(sorted(third.getKeys()), (QStringList{"hidden_chat_ids", "pin_enabled"}));
        // Without a prefix the shared settings can't be told from the account's own in this list,
        // so they appear too. Keys of other slots don't.
        QCOMPARE(sorted(first.getKeys()),
                 (QStringList{"accounts.active_slot", "cached_user_json", "hidden_chat_ids", "sound_enabled", "trusted_file_formats"}));

        // The sweep is narrower than getKeys(): of the five keys listed above it removes the two
        // that belong to the account. It returns full stored names, hence the "s2." in the next
        // one.
        QCOMPARE(sorted(sweepAccountPrefs(*m_preferences, AccountScope(0))),
                 (QStringList{"cached_user_json", "hidden_chat_ids"}));
        QCOMPARE(sorted(sweepAccountPrefs(*m_preferences, AccountScope(2))),
                 (QStringList{"s2.hidden_chat_ids", "s2.pin_enabled"}));
        QCOMPARE(sorted(m_preferences->keys()),
                 (QStringList{"accounts.active_slot", "s1.cached_user_json", "sound_enabled", "trusted_file_formats"}));
    }

private:
    // The order in which keys are listed is not part of what is tested.
    static QStringList sorted(QStringList keys)
    {
        keys.sort();
        return keys;
    }

    // Declared before the preferences, so that it outlives them when the test object is destroyed.
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<Preferences> m_preferences;
};

QTEST_GUILESS_MAIN(AccountRegistryTest)
#include "account_registry_test.moc"
