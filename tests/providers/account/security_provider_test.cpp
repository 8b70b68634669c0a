#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "platform/secure_store.h"
#include "providers/account/security_provider.h"

#include <QTemporaryDir>

using namespace std::chrono_literals;

// One that asks the user before it takes anything.
class SlowKeyring : public MemorySecureStore
{
public:
    QCoro::Task<> write(QString key, QString value) override
    {
        co_await answer;
        co_await MemorySecureStore::write(key, value);
    }

    QCoro::Task<> remove(QString key) override
    {
        co_await answer;
        co_await MemorySecureStore::remove(key);
    }

    Deferred<> answer;
};

class SecurityProviderTest : public QObject
{
    Q_OBJECT

    // What outlives a restart, and one run of the program on it.
    struct Machine
    {
        QTemporaryDir home;
        MemorySecureStore secrets;
        Preferences preferences{home.filePath("preferences.json")};
        AccountRegistry accounts{preferences};
        ScriptedBiometrics biometrics;
    };
    struct Run : SecurityProvider
    {
        explicit Run(Machine &machine)
            : SecurityProvider(machine.secrets, machine.accounts, machine.preferences, machine.biometrics)
        {
            resultOf(init());
        }
        bool opens(const QString &pin) { return resultOf(verifyPin(pin)); }
        bool opensChat(qint64 chat, const QString &pin) { return resultOf(verifyChatPin(chat, pin)); }
    };

private slots:
    void startsLockedWithAPin()
    {
        Machine machine;
        {
            Run run(machine);
            QVERIFY(!run.isLocked());
            run.lock();
            QVERIFY(!run.isLocked());
            resultOf(run.setPin("1234"));
            QVERIFY(!run.isLocked());
        }
        QCOMPARE(resultOf(machine.secrets.read("pin_hash")),
                 QString(QCryptographicHash::hash("kolta_pin_1234", QCryptographicHash::Sha256).toHex()));
        Run run(machine);
        QVERIFY(run.isLocked());
        QVERIFY(!run.opens("4321"));
        QVERIFY(run.isLocked());
        QVERIFY(run.opens("1234"));
        QVERIFY(!run.isLocked());
        resultOf(run.removePin());
        QVERIFY(!Run(machine).isLocked());
    }

    void staysLockedWhenTheLockComesWhileAPinIsSaved()
    {
        Machine machine;
        resultOf(Run(machine).setPin("1234"));
        SlowKeyring keyring;
        SecurityProvider security(keyring, machine.accounts, machine.preferences, machine.biometrics);
        resultOf(security.init());
        security.unlock();
        QCoro::Task<> saving = security.setPin("5678");
        security.lock();
        keyring.answer.resolve();
        resultOf(std::move(saving));
        QVERIFY(security.isLocked());
    }

    void refusesAPinThatNobodyWouldBeAskedFor()
    {
        Machine machine;
        Preferences unwritable("/dev/null/preferences.json");
        SecurityProvider security(machine.secrets, machine.accounts, unwritable, machine.biometrics);
        resultOf(security.init());
        failureOf<SecureStoreError>(security.setPin("1234"));
        failureOf<SecureStoreError>(security.setChatPin(7, "1234"));
        QVERIFY(!security.pinEnabled() && !security.isChatPinEnabled(7));
    }

    // Whenever the program ends meanwhile: the PIN opens it, or there is none.
    void removesThePinAsAWhole()
    {
        Machine machine;
        resultOf(Run(machine).setPin("1234"));
        SlowKeyring keyring;
        SecurityProvider security(keyring, machine.accounts, machine.preferences, machine.biometrics);
        resultOf(security.init());
        const auto isPinNoted = [&] { return Preferences(machine.home.filePath("preferences.json")).getBool("pin_enabled"); };
        QCoro::Task<> removal = security.removePin();
        QCOMPARE(isPinNoted(), false);
        keyring.failing = true;
        keyring.answer.resolve();
        failureOf<SecureStoreError>(std::move(removal));
        QCOMPARE(isPinNoted(), true);
        QVERIFY(security.isLocked());
    }

    void threeMissesOfAnyKindPauseTheGuessing()
    {
        ManualClock clock;
        Machine machine;
        Run run(machine);
        resultOf(run.setPin("1234"));
        resultOf(run.setChatPin(7, "1234"));
        run.lock();
        run.opens("0000");
        run.opensChat(7, "0000");
        run.opens("0000");
        QVERIFY(run.isLockedOut());
        QCOMPARE(run.lockoutSecondsRemaining(), 30);
        clock.advance(29999ms);
        QVERIFY(!run.opens("1234"));
        QVERIFY(!run.opensChat(7, "1234"));
        QCOMPARE(run.lockoutSecondsRemaining(), 0);
        clock.advance(1ms);
        QVERIFY(!run.opens("0000"));
        QCOMPARE(run.failedAttempts(), 1);
        QVERIFY(run.opens("1234"));
        QCOMPARE(run.failedAttempts(), 0);
    }

    // The tray offers to lock also what is locked.
    void lockingAgainGivesNoNewAttempts()
    {
        ManualClock clock;
        Machine machine;
        Run run(machine);
        resultOf(run.setPin("1234"));
        run.opens("0000");
        run.lock();
        QCOMPARE(run.failedAttempts(), 0);
        run.opens("0000");
        run.opens("0000");
        run.lock();
        QCOMPARE(run.failedAttempts(), 2);
        run.opens("0000");
        run.lock();
        QVERIFY(run.isLockedOut());
    }

    void chatsStayOpenUntilTheNextLock()
    {
        Machine machine;
        Run run(machine);
        resultOf(run.setPin("1234"));
        for (const qint64 chat : {7, 8}) {
            resultOf(run.setChatPin(chat, "1234"));
            QVERIFY(!run.isChatLocked(chat));
        }
        QVERIFY(resultOf(machine.secrets.read("chat_pin_7")) != resultOf(machine.secrets.read("chat_pin_8")));
        QVERIFY(resultOf(machine.secrets.read("chat_pin_7")) != resultOf(machine.secrets.read("pin_hash")));
        run.lockChatSession(7);
        QVERIFY(run.isChatLocked(7) && !run.isChatLocked(8));
        QVERIFY(run.wasJustManuallyLocked(7) && !run.wasJustManuallyLocked(7));
        QVERIFY(run.opensChat(7, "1234"));
        QVERIFY(!run.isChatLocked(7));
        run.lock();
        QVERIFY(run.isChatLocked(7) && run.isChatLocked(8));
        QVERIFY(run.wasJustManuallyLockedApp() && !run.wasJustManuallyLockedApp());

        Run next(machine);
        QVERIFY(next.isChatLocked(7));
        resultOf(next.removeChatPin(7));
        QVERIFY(!next.isChatPinEnabled(7));
        QVERIFY(!Run(machine).isChatPinEnabled(7));
    }

    // A hash that is gone opens a chat, a keyring that can't be asked opens nothing.
    void missingHashes()
    {
        Machine machine;
        Run run(machine);
        resultOf(run.setPin("1234"));
        resultOf(run.setChatPin(7, "1234"));
        run.lock();
        machine.secrets.failing = true;
        QVERIFY(!run.opensChat(7, "1234"));
        QVERIFY(!run.opens("1234"));
        QVERIFY(run.isChatLocked(7) && run.isLocked());
        QCOMPARE(run.failedAttempts(), 2);
        resultOf(run.forgetLostPin());
        machine.secrets.failing = false;
        QVERIFY(Run(machine).isLocked());

        resultOf(machine.secrets.remove("chat_pin_7"));
        resultOf(machine.secrets.remove("pin_hash"));
        QVERIFY(run.opensChat(7, "9999"));
        QVERIFY(!run.isChatPinEnabled(7));
        QVERIFY(!run.opens("1234"));
        QCOMPARE(run.failedAttempts(), 2);
        resultOf(run.forgetLostPin());                  // somebody has signed in anew
        QVERIFY(!Run(machine).isLocked());
    }

    void accountsLockForThemselves()
    {
        Machine machine;
        Run run(machine);
        resultOf(run.setPin("1234"));
        resultOf(run.setChatPin(7, "1234"));
        run.setChatBiometrics(7, true);
        run.lock();
        machine.accounts.setActive(1);
        resultOf(run.reloadForAccount());
        QVERIFY(!run.isLocked() && !run.isChatPinEnabled(7));
        resultOf(run.setPin("5678"));

        machine.accounts.setActive(0);
        resultOf(run.reloadForAccount());
        QVERIFY(run.isLocked() && run.isChatLocked(7) && run.isChatBiometricsEnabled(7));
        QVERIFY(!run.opens("5678"));
        resultOf(run.clearAll());
        QVERIFY(!run.isLocked() && !run.isChatPinEnabled(7));
        QVERIFY(!resultOf(machine.secrets.read("pin_hash")) && !resultOf(machine.secrets.read("chat_pin_7")));
        QVERIFY(!Run(machine).isLocked());
        machine.accounts.setActive(1);
        QVERIFY(Run(machine).isLocked());
    }

    void fingersOpenWhatTheyMay()
    {
        Machine machine;
        Run run(machine);
        resultOf(run.setChatPin(7, "1234"));
        run.lockChatSession(7);
        QVERIFY(!resultOf(run.authenticateWithBiometrics()));
        QVERIFY(!resultOf(run.unlockChatWithPerChatBiometrics(7)));
        QVERIFY(machine.biometrics.reasons.isEmpty());
        run.setChatBiometrics(7, true);
        machine.biometrics.accepts = false;
        QVERIFY(!resultOf(run.unlockChatWithPerChatBiometrics(7)));
        machine.biometrics.failing = true;
        QVERIFY(!resultOf(run.unlockChatWithPerChatBiometrics(7)));
        QVERIFY(run.isChatLocked(7));
        machine.biometrics.failing = false;
        machine.biometrics.accepts = true;
        QVERIFY(resultOf(run.unlockChatWithPerChatBiometrics(7)));
        QVERIFY(!run.isChatLocked(7));
        run.setBiometrics(true);
        QVERIFY(resultOf(run.authenticateWithBiometrics()));
        QCOMPARE(machine.biometrics.reasons, QStringList({"Разблокируйте чат", "Разблокируйте чат", "Разблокируйте чат", "Разблокируйте KOLTA"}));
    }
};

QTEST_GUILESS_MAIN(SecurityProviderTest)
#include "security_provider_test.moc"
