#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/keyring_secure_store.h"

class KeyringTest : public QObject
{
    Q_OBJECT
    PrivateBus m_bus;

private slots:
    void initTestCase()
    {
        if (!m_bus.isRunning() || !m_bus.startKeyring())
            QSKIP("needs dbus-daemon and gnome-keyring");
    }

    void secretsOutliveTheStore()
    {
        {
            KeyringSecureStore store("Kolta");
            resultOf(store.write("token", "первый"));
            resultOf(store.write("token", "секрет"));
        }
        KeyringSecureStore store("Kolta"), ofAnotherHome("Kolta /tmp/other");
        QCOMPARE(resultOf(store.read("token")), "секрет");
        QVERIFY(store.isLasting());
        QVERIFY(!resultOf(ofAnotherHome.read("token")));
        resultOf(store.remove("token"));
        QVERIFY(!resultOf(store.read("token")));
        resultOf(store.remove("token"));
    }

    void aKeyringThatDoesNotAnswerIsNoAbsentSecret()
    {
        KeyringSecureStore store("Kolta");
        resultOf(store.write("token", "секрет"));
        m_bus.stopKeyring();
        QVERIFY_EXCEPTION_THROWN(resultOf(store.read("token")), SecureStoreError);
        QVERIFY_EXCEPTION_THROWN(resultOf(store.write("token", "другой")), SecureStoreError);
        QVERIFY_EXCEPTION_THROWN(resultOf(store.remove("token")), SecureStoreError);
        QVERIFY(store.isLasting());
    }
};

QTEST_GUILESS_MAIN(KeyringTest)
#include "keyring_test.moc"
