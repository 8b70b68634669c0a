#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "l10n/locale_provider.h"
#include "platform/open_request.h"
#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "screens/chat/conversation/open_screens.h"
#include "screens/shell/sharing/share_target_choice.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "theme/motion.h"
#include "theme/theme_provider.h"
#include "widgets/pages/navigator.h"

#include <QCryptographicHash>

// The question where something goes that another program has shared.
class ShareTargetTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_group = 0, m_ofBoris = 0;
    std::unique_ptr<ProgramWindow> m_kolta;
    QTemporaryDir m_folder;

    WindowDriver &driver() { return m_kolta->driver; }
    QQmlEngine *engine() { return qmlEngine(&m_kolta->program.window()); }
    QString textOf(const QString &item) { return driver().item(item).property("text").toString(); }
    QStringList files(int count)
    {
        QStringList paths;
        for (int i = 0; i < count; ++i) {
            paths.append(m_folder.filePath(QString("%1.png").arg(i)));
            QFile file(paths.last());
            (void)file.open(QIODevice::WriteOnly);
            file.write(standin::picture(i, 80, 60));
        }
        return paths;
    }
    void share(const QStringList &paths)
    {
        m_kolta->program.open({{}, paths});
        driver().item("shareTargetScreen");
    }
    void choose(standin::Id chat) { driver().click(QString("recipient%1").arg(chat)); }

private slots:
    void initTestCase() { Motion::setSlowness(0); }
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна Каренина");
        m_boris = m_service->addUser("Борис");
        const standin::Id vera = m_service->addUser("Вера Павловна");
        m_service->write(vera, m_service->personalChat(m_anna, vera), "привет");
        m_group = m_service->group("Соседи", vera, {m_anna});
        m_ofBoris = m_service->group("Гараж", vera, {m_boris});
        m_service->with([&](standin::World &world) {
            world.user(m_boris).avatar = world.files->add({"avatar.png", "image/png", standin::badge(3, 160)}, "avatars").path;
        });
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), signedInMachine(*m_service, {m_anna, m_boris}));
        driver().item(QString("chat%1").arg(m_group));
    }
    void cleanup()
    {
        m_kolta.reset();
        m_service.reset();
    }

    void theContentIsSummedUp()
    {
        const auto ofFiles = [](int count) { return ShareTargetChoice::summaryOf({.text = "x", .filePaths = QStringList(count, "a")}); };
        QCOMPARE(ofFiles(1), "1 файл");
        QCOMPARE(ofFiles(11), "11 файлов");
        QCOMPARE(ofFiles(21), "21 файл");
        QCOMPARE(ofFiles(22), "22 файла");
        QCOMPARE(ShareTargetChoice::summaryOf({.text = " раз\nдва "}), "раз два");
        QCOMPARE(ShareTargetChoice::summaryOf({.text = QString(60, 'a')}), QString(60, 'a'));
        QCOMPARE(ShareTargetChoice::summaryOf({.text = QString(61, 'a')}), QString(60, 'a') + "…");
        QCOMPARE(ShareTargetChoice::summaryOf({.text = QString(59, 'a') + "😀"}), QString(59, 'a') + "…");
        QVERIFY(ShareTargetChoice::summaryOf({}).isEmpty());
    }

    void aPictureGoesToAChatByTheKeyboardAlone()
    {
        share(files(1));
        driver().type("сосе");
        driver().press(Qt::Key_Return);
        driver().press(Qt::Key_Return);
        SessionProviders &all = *engineObject<SessionProviders>(engine());
        QVERIFY(waitUntil([&] { return all.chat.session().activeChatId == m_group; }));
        QTRY_VERIFY(!driver().find("shareTargetScreen"));
        QVERIFY(waitUntil([&] { return !m_service->requests("POST", QString("/chats/%1/media").arg(m_group)).isEmpty(); }));
    }

    // As with a clicked notification.
    void whatIsBegunWaitsBelow()
    {
        const QObject work;
        engineObject<OpenScreens>(engine())->holdWorkOf(work);
        Navigator &navigator = *engineObject<Navigator>(engine());
        navigator.push("DebugLogScreen");
        driver().item("debugLogScreen");
        share(files(1));
        choose(m_group);
        driver().click("submitRecipients");
        const SessionProviders &all = *engineObject<SessionProviders>(engine());
        QVERIFY(waitUntil([&] { return all.chat.session().activeChatId == m_group; }));
        navigator.pop();
        driver().item("debugLogScreen");
    }

    void whatIsGoneIsNotReportedAsSent()
    {
        const QStringList paths = files(1);
        share(paths);
        QFile::remove(paths[0]);
        choose(m_group);
        driver().click("submitRecipients");
        QCOMPARE(textOf("toastText"), "Ошибка отправки");
        QVERIFY(driver().find("shareTargetScreen"));
        QVERIFY(driver().item("submitRecipients").isEnabled());
    }

    void anotherAccountSends()
    {
        share(files(2));
        choose(m_group);
        standin::Rule &late = m_service->on("GET", "/chats").from(m_boris).once().hold();
        driver().click("sendingAccount1");
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        driver().click("sendingAccount0");                  // its chats come too late
        late.release();
        driver().item(QString("recipient%1").arg(m_group));
        pass(100);
        QVERIFY(!driver().find(QString("recipient%1").arg(m_ofBoris)));

        m_service->on("GET", "/chats").from(m_boris).once().answer(503);
        driver().click("sendingAccount1");
        QCOMPARE(textOf("toastText"), "Не удалось загрузить чаты Борис");
        driver().item(QString("recipient%1").arg(m_group));

        driver().click("sendingAccount1");
        choose(m_ofBoris);
        QVERIFY(!driver().find(QString("recipient%1").arg(m_group)));
        pass(400);
        driver().picture("share-other-account");
        driver().click("submitRecipients");
        QTRY_COMPARE(textOf("toastText"), "Отправлено от имени Борис — чатов: 1");
        QCOMPARE(m_service->requests("POST", QString("/chats/%1/media").arg(m_ofBoris)).size(), 2);
        QTRY_VERIFY(!driver().find("shareTargetScreen"));
    }

    void whoHasLeftHearsOfAFailureToo()
    {
        share(files(1));
        driver().click("sendingAccount1");
        choose(m_ofBoris);
        standin::Rule &refusal = m_service->on("POST", QString("/chats/%1/media").arg(m_ofBoris)).answer(403).hold();
        driver().click("submitRecipients");
        QVERIFY(waitUntil([&] { return refusal.waiting() == 1; }));
        engineObject<Navigator>(engine())->popToFirst();
        QTRY_VERIFY(!driver().find("shareTargetScreen"));
        refusal.release();
        QTRY_COMPARE(textOf("toastText"), "Ошибка отправки");
    }

    void whatWasOpenedMeanwhileStays()
    {
        share(files(1));
        driver().click("sendingAccount1");
        choose(m_ofBoris);
        standin::Rule &slow = m_service->on("POST", QString("/chats/%1/media").arg(m_ofBoris)).hold();
        driver().click("submitRecipients");
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        Navigator &navigator = *engineObject<Navigator>(engine());
        navigator.push("DebugLogScreen");
        slow.release();
        QTRY_COMPARE(textOf("toastText"), "Отправлено от имени Борис — чатов: 1");
        driver().item("debugLogScreen");
        QCOMPARE(navigator.pages()->rowCount(), 1);
    }

    // Nor do its locked chats show up once it is open.
    void aPinProtectsTheOtherAccount()
    {
        const standin::Id other = m_service->group("Дача", m_boris, {m_anna});
        AccountPrefs boris(engineObject<SessionProviders>(engine())->preferences, AccountScope(1));
        boris.setBool("pin_enabled", true);
        boris.setStringList("locked_chat_ids", {QString::number(m_ofBoris)});
        const QByteArray hash = QCryptographicHash::hash("kolta_pin_1234", QCryptographicHash::Sha256).toHex();
        resultOf(m_kolta->machine.secrets.write(AccountScope(1).secureKey("pin_hash"), QString::fromLatin1(hash)));
        share(files(1));
        driver().click("sendingAccount1");
        driver().item("accountPinDialog");
        pass(300);
        driver().picture("share-pin");
        driver().type("0000");
        QCOMPARE(textOf("pinError"), "Неверный PIN-код");
        driver().item(QString("recipient%1").arg(m_group));             // still Anna's
        driver().type("1234");
        driver().item(QString("recipient%1").arg(other));
        QVERIFY(!driver().find(QString("recipient%1").arg(m_ofBoris)));
    }

    void pictures()
    {
        share(files(3));
        for (const bool isDark : {true, false}) {
            engineObject<ThemeProvider>(engine())->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
            engineObject<LocaleProvider>(engine())->setLocale(isDark ? "ru" : "en");
            m_kolta->program.window().resize(isDark ? QSize(1100, 720) : QSize(380, 640));
            pass(700);
            driver().picture(isDark ? "share-dark-ru" : "share-light-en-narrow");
        }
    }
};

QTEST_MAIN(ShareTargetTest)
#include "share_target_test.moc"
