/*
 * Checks that a device id is made once per account slot, kept in the secure store and found again
 * by a later DeviceIdentity on the same store. It also checks what happens while the store fails:
 * get() throws, and getFor() hands out a spare id.
 */
#include "kit/waiting.h"
#include "services/transport/device_identity.h"

#include <QTemporaryDir>
#include <QTest>
#include <QUuid>

// A store that answers late, as a keyring does.
class SlowStore : public MemorySecureStore
{
public:
    QCoro::Task<std::optional<QString>> read(QString key) override
    {
        // Suspends each read, so that the second get() begins while the first is still waiting.
        // Both must end with one id instead of making two.
        co_await sleepFor(milliseconds(1));
        co_return co_await MemorySecureStore::read(key);
    }
};

class DeviceIdentityTest : public QObject
{
    Q_OBJECT
private slots:
    void eachSlotKeepsItsOwnId()
    {
        SlowStore store;
        DeviceIdentity device(store, m_accounts);
        QVERIFY(device.cached().isNull());
        auto first = device.get();
        auto second = device.get();                 // asked before the first one is there
        const QString id = resultOf(std::move(first));
        QCOMPARE(resultOf(std::move(second)), id);
        QCOMPARE(QUuid(id).version(), QUuid::Random);
        QCOMPARE(device.cached(), id);
        QVERIFY(resultOf(device.getFor(AccountScope(1))) != id);

        DeviceIdentity nextRun(store, m_accounts);
        QCOMPARE(resultOf(nextRun.get()), id);
    }

    void aLockedStoreCostsNoStoredId()
    {
        MemorySecureStore store;
        const QString id = resultOf(DeviceIdentity(store, m_accounts).get());
        DeviceIdentity device(store, m_accounts);
        store.failing = true;
        QVERIFY_EXCEPTION_THROWN(resultOf(device.get()), SecureStoreError);
        const QString spare = resultOf(device.getFor(AccountScope(0)));
        QVERIFY(!spare.isEmpty());
        // The spare id stays the same from call to call.
        QCOMPARE(resultOf(device.getFor(AccountScope(0))), spare);
        store.failing = false;
        // With the store back, the stored id returns: the spare one has not replaced it.
        QCOMPARE(resultOf(device.get()), id);
    }

private:
    QTemporaryDir m_folder;
    Preferences m_preferences{m_folder.filePath("preferences.json")};
    AccountRegistry m_accounts{m_preferences};
};

QTEST_GUILESS_MAIN(DeviceIdentityTest)
#include "device_identity_test.moc"
