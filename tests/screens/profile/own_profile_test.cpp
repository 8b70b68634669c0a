/*
 * Takes the user's own profile page through its changes, from the name to the deletion of the
 * account, and compares the window with what the service has stored. Each test starts with a new
 * service, and those that need the page open it through the settings. Trouble is made in two ways:
 * refuse() turns a request down with a text that the toast then shows, and a held rule keeps an
 * answer back until release(), so that the user can act in between. The tests of storage and of
 * the order of people work on plain objects and open no page.
 */
#include "screens/settings/settings_window.h"

#include "config/api_config.h"
#include "screens/profile/own/hide_from_list.h"
#include "screens/profile/own/own_photo.h"
#include "screens/profile/own/storage_look.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "services/transport/web_socket_service.h"
#include "theme/motion.h"

#include <QImageWriter>
#include <QPainter>

// The page of the user's own account.
class OwnProfileTest : public QObject, SettingsWindow
{
    Q_OBJECT

    void openProfile(const WindowLook &look = {})
    {
        start(look);
        enter("settingsButton");
        enter("myProfileSetting");
        driver().item("addPhoto");
        driver().item("editHiddenFrom");
    }
    void giveAvatar(standin::Id person)
    {
        // Sets the picture straight at the service, past the upload, so it has to be done before
        // the window reads the user.
        m_service->with([&](standin::World &world) {
            world.user(person).avatar = world.files->add({"avatar.png", "image/png", standin::badge(int(person), 160)}, "avatars").path;
        });
    }
    // As a phone keeps it: lying on its side, with a mark that says so. Upright, it is red above and blue below.
    QString photoOfPhone(QSize lying = {800, 600})
    {
        QImage image(lying, QImage::Format_RGB32);
        image.fill(Qt::blue);
        // Turned by 90 degrees clockwise, the red left half becomes the top, and 800 x 600 is seen
        // as 600 x 800. The painter is a temporary and has finished before the image is written.
        QPainter(&image).fillRect(0, 0, lying.width() / 2, lying.height(), Qt::red);
        QImageWriter writer(m_kolta->machine.home.filePath("photo.jpg"));
        writer.setTransformation(QImageIOHandler::TransformationRotate90);
        writer.write(image);
        return writer.fileName();
    }
    void cut(const QString &path, const QString &button, const QString &picture = {})
    {
        // The answer must be waiting before the button opens the file dialog.
        m_kolta->machine.dialogs.answers << QStringList{path};
        enter(button);
        driver().item("finishCrop");
        QVERIFY(isGone("editorState"));
        if (!picture.isEmpty())
            keep(picture);
        enter("finishCrop");
        QVERIFY(isGone("finishCrop"));
    }
    QImage avatarAtService()
    {
        const QString path = annaAtService().avatar;
        return QImage::fromData(m_service->with([&](standin::World &world) {
            // Files are looked up by id here while the user holds a path, so the ids are tried
            // from the newest down, with a new id as the upper bound. If no file has the path, the
            // image is null.
            for (standin::Id id = world.newId(); id > 0; --id) {
                if (const standin::File *file = world.files->byId(id); file && file->path == path)
                    return file->data();
            }
            return QByteArray();
        }));
    }
    static bool isUpright(const QImage &image)
    {
        // Two opposite corners are enough: a picture left lying has blue in its upper right
        // corner. The limit of 200 leaves room for what JPEG does to colours.
        return image.pixelColor(image.width() - 5, 5).red() > 200 && image.pixelColor(5, image.height() - 5).blue() > 200;
    }
    // Looks for cut pictures that were written for sending and not removed afterwards.
    bool leavesNoFile() { return waitUntil([&] { return QDir(all().folders.temporary).entryList({"*.jpg"}).isEmpty(); }); }
    QList<qint64> hiddenAtService()
    {
        QList<qint64> ids;
        for (const QJsonValue &user : QJsonDocument::fromJson(m_service->call(m_anna, "GET", "/stories/hidden-from").body)["users"].toArray())
            ids << user["id"].toInteger();
        return ids;
    }
    static QString row(standin::Id person) { return QString("hideFrom%1").arg(person); }
    static QString face(standin::Id person) { return QString("hiddenFrom%1").arg(person); }

private slots:
    void init()
    {
        // Set anew before each test, since the keyboard test turns it to 1.
        Motion::setSlowness(0);
        begin();
    }
    void cleanup() { end(); }

    void theNameIsChanged()
    {
        openProfile();
        click("nameRow");
        // Without its blanks this is a single letter, one short of the least length.
        fill("nameField", " Я ");
        driver().press(Qt::Key_Return);
        QCOMPARE(toast(), "Имя должно быть не короче 2 символов");
        refuse("PUT", "/profile").once();
        fill("nameField", " Ия ");
        driver().click("saveName");
        QTRY_COMPARE(toast(), "Не сейчас");
        // After the refusal the field keeps what was typed, blanks and all, so another click is
        // enough. The name is then stored without them.
        QCOMPARE(textOf("nameField"), " Ия ");
        driver().click("saveName");
        QVERIFY(isGone("nameField"));
        QCOMPARE(toast(), "Имя обновлено");
        QCOMPARE(textOf("profileName"), "Ия");
        QCOMPARE(annaAtService().name, "Ия");

        enter("nameRow");
        driver().type(" и Ева");
        driver().press(Qt::Key_Escape);                     // leaves the field, not the page
        QCOMPARE(textOf("nameRow", "value"), "Ия");

        const auto saves = [&] { return m_service->requests("PUT", "/profile").size(); };
        const qsizetype savedBefore = saves();
        standin::Rule &slow = m_service->on("PUT", "/profile").once().hold();
        enter("nameRow");
        driver().type(" и");
        driver().press(Qt::Key_Return);
        // The last argument marks the event as a key repeat, which the driver's presses are not
        // meant to be. It comes while the first save is held and must not start a second.
        QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r", true);
        QCoreApplication::sendEvent(&m_kolta->program.window(), &held);
        QVERIFY(holds(slow));
        driver().type(" Ева");
        slow.release();
        QTRY_COMPARE(textOf("profileName"), "Ия и");
        // The answer confirms only what was sent, and the page shows that; letters typed in the
        // meantime stay in the field.
        QCOMPARE(textOf("nameField"), "Ия и Ева");
        QCOMPARE(saves(), savedBefore + 1);                 // though Enter was held
    }

    void aLateAnswerChangesOnlyItsOwnField()
    {
        openProfile();
        // The date is sent first and answered last. In between the phone is hidden and the page
        // closed, so the late answer must bring the date alone and leave the newer phone setting
        // as it is.
        standin::Rule &slow = m_service->on("PUT", "/profile").once().hold();
        click("birthDateRow");
        driver().click("day5");
        driver().click("confirmButton");
        QVERIFY(holds(slow));
        click("phoneHiddenRow");
        QTRY_VERIFY(annaAtService().isPhoneHidden);
        QCOMPARE(textOf("phoneHiddenRow", "subtitle"), "Сейчас ваш номер не видит никто");
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone("profileScreen"));
        slow.release();
        QTRY_COMPARE(toast(), "Дата рождения обновлена");
        // With no date set before, the calendar stood at January 2000, so day 5 gives 2000-01-05.
        QCOMPARE(annaAtService().birthDate, "2000-01-05");
        QVERIFY(me().phoneHidden);

        openSetting("myProfile");
        QCOMPARE(textOf("birthDateRow", "value"), "05.01.2000");
    }

    void theAddressIsChangedWithACode()
    {
        openProfile();
        // An empty text leaves its field as it is. The later calls with an empty address thus show
        // that the address outlived the failed try and only the password is wanted again.
        const auto ask = [&](const QString &address, const QString &password) {
            click("emailRow");
            driver().item("newEmail");
            for (const QString &text : {address, password}) {
                driver().type(text);
                driver().press(Qt::Key_Return);
            }
        };
        ask(" new@example.org ", "wrong");
        QTRY_COMPARE(toast(), "Неверный пароль");
        ask("", "password");                                // the address is still there
        fill("emailCode", "0");
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(toast(), "Неверный или просроченный код");
        ask("", "password");
        driver().item("emailCode");
        // The code comes from the latest letter, and the blank typed after it must do no harm.
        driver().type(m_service->letters().last().code + ' ');
        driver().click("confirmButton");
        QTRY_COMPARE(textOf("emailRow", "value"), "new@example.org");
        QCOMPARE(toast(), "Email обновлён");
    }

    void thePhoneRowLeadsToItsFlow()
    {
        openProfile();
        QCOMPARE(textOf("phoneRow", "value"), "+7 (900) 123-45-01");
        click("phoneRow");
        QTRY_COMPARE(m_service->requests("POST", "/profile/phone/request-change").size(), 1);
        QVERIFY(waitUntil([&] { return shown<KeyboardFocus>().isEnclosed(); }));
        driver().press(Qt::Key_Escape);

        // Without a number there is nothing to hide, so that row is switched off, and the phone
        // row leads straight to entering one. The window learns of it only when the user is read
        // again.
        m_service->with([&](standin::World &world) { world.user(m_anna).phone.clear(); });
        resultOf(all().auth.refreshUser());
        QVERIFY(!driver().item("phoneHiddenRow").isEnabled());
        click("phoneRow");
        driver().item("phoneField");
    }

    void theLinkIsCopiedAndShared()
    {
        openProfile();
        const QString site = "https://" + ApiConfig::current().publicDomain + '/';
        click("linkTile");
        QCOMPARE(m_kolta->machine.clipboard.text(), site + annaAtService().zid);

        // Once there is a username it takes the place of the zid in the link.
        m_service->with([&](standin::World &world) { world.user(m_anna).username = "moon"; });
        resultOf(all().auth.refreshUser());
        click("shareTile");
        QCOMPARE(textOf("recipientPicker", "subtitle"), site + "moon");
        // The picker stands in place of the page, and Escape leads back to it.
        QVERIFY(isGone("profileScreen"));
        driver().press(Qt::Key_Escape);
        driver().item("shareTile");
    }

    void storageWarnsAsItFills_data()
    {
        QTest::addColumn<double>("percent");
        QTest::addColumn<int>("warnings");
        // The limits themselves do not count yet: 80 gives no warning and 80.5 the first, 90 still
        // one and 90.5 the second.
        for (const auto &[percent, warnings] : {std::pair(80.0, 0), {80.5, 1}, {90.0, 1}, {90.5, 2}, {140.0, 2}})
            QTest::addRow("%.1f", percent) << percent << warnings;
    }
    void storageWarnsAsItFills()
    {
        QFETCH(double, percent);
        const StorageLook look = StorageLook::of(StorageQuota{12.34, 1024, percent});
        // The two flags are added up as 0 or 1. The share stops at 1 even when 140 percent are in
        // use.
        QTEST(look.isTight + look.isNearlyFull, "warnings");
        QVERIFY(look.share <= 1);
    }

    // Pictures

    void theAvatarIsCutSentAndDeleted()
    {
        openProfile();
        cut(photoOfPhone({4000, 3000}), "profileAvatar");
        QTRY_COMPARE(toast(), "Аватар обновлён");
        QCOMPARE(me().avatar, annaAtService().avatar);
        // Upright the photo is 3000 x 4000; the square cut from it is brought down to 1024 x 1024.
        QCOMPARE(avatarAtService().size(), QSize(1024, 1024));
        QVERIFY(isUpright(avatarAtService()));
        QVERIFY(leavesNoFile());

        driver().press(Qt::Key_Escape);
        driver().click("ownAvatar");
        driver().item("pictureViewer");
        // A point in the upper half, which is red only if the picture stands upright.
        QTRY_VERIFY(driver().picture("own-avatar-large").pixelColor(450, 200).red() > 200);
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone("pictureViewer"));

        openSetting("myProfile");
        User expected = me();
        expected.avatar.clear();
        const QPoint avatar = driver().placeOf("profileAvatar").toPoint();
        // The button stays down until the avatar has gone, so it is the long press that deletes.
        // The release must not count as a click and ask for a file: the one dialog asked for is
        // that of cut().
        QTest::mousePress(&m_kolta->program.window(), Qt::LeftButton, {}, avatar);
        QTRY_VERIFY(me() == expected);
        QTest::mouseRelease(&m_kolta->program.window(), Qt::LeftButton, {}, avatar);
        QVERIFY(annaAtService().avatar.isEmpty());
        QCOMPARE(m_kolta->machine.dialogs.asked.size(), 1);
    }

    void aNewAvatarAtTheOldAddressIsSeen()
    {
        giveAvatar(m_anna);
        const QString path = annaAtService().avatar;
        openProfile();
        // 30 above the middle lies in the upper half, the red one of the photo that comes later.
        const QPoint place = driver().placeOf("profileAvatar").toPoint() - QPoint(0, 30);
        const auto color = [&] { return driver().picture("own-avatar-renewed").pixelColor(place); };
        // Waits until the first avatar is drawn, or there would be nothing old to replace.
        QTRY_VERIFY(color() != shown<Theme>().cardColor());

        QFile photo(photoOfPhone());
        QVERIFY(photo.open(QIODevice::ReadOnly));
        // The service gives back the address the avatar had before, with other bytes behind it. A
        // picture kept by its address alone would go on showing the old one.
        m_service->on("POST", "/profile/avatar").answer(200, QJsonObject{{"avatar", path}});
        m_service->on("GET", "/media/" + path).answer(200, photo.readAll(), "image/jpeg");
        cut(photo.fileName(), "avatarTile");
        QTRY_VERIFY(color().red() > 240 && color().green() < 20);
    }

    void aPhotoThatCannotBeReadIsSaidSo()
    {
        openProfile();
        for (const char *name : {"photo.HEIC", "photo.jpg"}) {
            QFile file(m_kolta->machine.home.filePath(name));
            // Neither file holds a picture, whatever its ending says. Both are turned down, and
            // the user's own file stays where it is.
            QVERIFY(file.open(QIODevice::WriteOnly) && file.write("no picture") && file.flush());
            m_kolta->machine.dialogs.answers << QStringList{file.fileName()};
            click("addPhoto");
            QTRY_VERIFY(toast().startsWith("Не удалось открыть это фото"));
            QVERIFY(isGone("finishCrop") && file.exists());
        }
    }

    void photosAreAddedOrderedAndDeleted()
    {
        openProfile();
        const QString photo = photoOfPhone({1600, 900});
        refuse("POST", "/user/photos", 422).once();
        cut(photo, "addPhoto");
        QTRY_COMPARE(toast(), "Не сейчас");
        QCOMPARE(textOf("photoCount"), "0/5");

        standin::Rule &slow = m_service->on("POST", "/user/photos").once().hold();
        cut(photo, "addPhoto");
        QVERIFY(holds(slow));
        click("addPhoto");                                  // one at a time
        // One dialog for each cut() so far; the click during the upload has opened no third.
        QCOMPARE(m_kolta->machine.dialogs.asked.size(), 2);
        slow.release();
        QCOMPARE(textOf("photoCount"), "1/5");
        // Lying 1600 x 900 is 900 x 1600 upright, and a cut of three to four leaves 900 x 1200.
        // The first photo has become the avatar as well.
        QCOMPARE(avatarAtService().size(), QSize(900, 1200));
        QVERIFY(isUpright(avatarAtService()));
        for (int count = 2; count <= 5; ++count) {
            driver().item("photoCount");
            cut(photo, "addPhoto");
            // Places count from 0, so the fifth photo is ownPhoto4, and with it the button to add
            // goes away.
            driver().item(QString("ownPhoto%1").arg(count - 1));
        }
        QVERIFY(!driver().find("addPhoto"));
        QVERIFY(leavesNoFile() && QFile::exists(photo));

        const auto photoAt = [&](int place) { return driver().item(QString("ownPhoto%1").arg(place)).property("record").value<OwnPhoto>(); };
        const OwnPhoto third = photoAt(2);
        click("ownPhoto2");
        driver().click("makeMainPhoto");
        QTRY_COMPARE(toast(), "Главное фото обновлено");
        // The chosen photo has moved from place 2 to place 0, and the mark of the main one has
        // moved with it.
        QVERIFY(photoAt(0).id == third.id && photoAt(0).isMain && !photoAt(1).isMain);
        QTRY_COMPARE(me().fullAvatarUrl(), third.url);

        refuse("DELETE", "/user/photos/*").once();
        click("ownPhoto0");
        driver().click("deletePhoto");
        QTRY_COMPARE(toast(), "Ошибка удаления");
        // The first photo is deleted five times, and its menu does not offer to make it the main
        // one, so the next in line must have taken over each time. With the last one the avatar
        // goes too.
        for (int count = 4; count >= 0; --count) {
            click("ownPhoto0");
            driver().item("deletePhoto");
            QVERIFY(!driver().find("makeMainPhoto"));
            driver().click("deletePhoto");
            QTRY_COMPARE(textOf("photoCount"), QString("%1/5").arg(count));
        }
        QTRY_VERIFY(me().avatar.isEmpty());
    }

    // Who sees no stories

    void peopleAreListedInOrder_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<QString>("names");
        // A blank query lists them all. Яна was known before Вера and stays first although she was
        // chosen second; the rest is sorted without regard to case.
        QTest::newRow("the chosen as they came, the rest sorted") << " " << "Яна Вера bob Zoe Аист Найдёнов";
        // With a real query the chosen people still come first but are sorted among themselves.
        QTest::newRow("both sorted") << "А" << "Вера Яна Аист Найдёнов";
        // Аист is the nickname on show, but Фёдор behind it is searched too. Найдёнов comes from
        // setFound() and is not filtered again, though the name does not fit.
        QTest::newRow("by the name behind a nickname") << "фёд" << "Аист Найдёнов";
        QTest::newRow("by ZID") << "77" << "Zoe Найдёнов";
    }
    void peopleAreListedInOrder()
    {
        QFETCH(QString, query);
        HideFromList list;
        // The id 1 comes twice, and the first name stays.
        for (const User &person : QList<User>{{1, "Яна"}, {2, "Вера"}, {3, "Zoe", "4770"}, {4, "Фёдор"}, {5, "bob"}, {1, "Яна again"}})
            list.know(person);
        list.choose(2, true);
        list.choose(1, true);
        list.setFound({{6, "Найдёнов"}});
        QStringList names;
        for (const ListedPerson &person : list.listed(query, [](const User &user) { return user.id == 4 ? "Аист" : user.name; }))
            names << person.name;
        QTEST(names.join(' '), "names");
    }

    void storiesAreHiddenFromPeople()
    {
        // Вера is a contact, Boris has a chat with Anna and Глеб is hidden already; the stranger
        // is none of these and can only come from the search.
        const standin::Id vera = m_service->addUser("Вера"), stranger = m_service->addUser("Анатолий"), gleb = m_service->addUser("Глеб");
        m_service->makeContacts(m_anna, vera);
        m_service->write(m_boris, m_service->personalChat(m_anna, m_boris), "привет");
        m_service->call(m_anna, "POST", "/stories/hidden-from", {{"user_id", gleb}});
        openProfile();
        driver().item(face(gleb));
        click("editHiddenFrom");
        driver().item(row(vera));
        QVERIFY(driver().find(row(m_boris)) && !driver().find(row(m_anna)) && !driver().find(row(stranger)));

        driver().type("Ан");
        // The search waits for a pause in the typing: after 299 ms nothing has been sent.
        pass(299);
        QVERIFY(m_service->requests("GET", "/users/search").isEmpty());
        driver().click(row(stranger));
        QVERIFY(!driver().find(row(m_anna)) && !driver().find(row(vera)));
        fill("hideFromSearch", "");
        QTRY_VERIFY(hiddenAtService().contains(stranger));
        // Without once() it goes on refusing. Глеб can still be taken off the list, as that goes
        // by another request.
        refuse("POST", "/stories/hidden-from");
        driver().click(row(m_boris));
        QTRY_COMPARE(toast(), "Не удалось обновить: Не сейчас");
        driver().click(row(gleb));
        QTRY_COMPARE(hiddenAtService(), QList<qint64>{stranger});

        driver().press(Qt::Key_Escape);                     // the faces tell the truth, however it is closed
        QVERIFY(isGone("hideFromEditor"));
        // Boris was clicked but refused, so his face must not appear.
        QVERIFY(driver().find(face(stranger)) && !driver().find(face(gleb)) && !driver().find(face(m_boris)));
    }

    void aHiddenListThatDidNotComeIsAskedForAgain()
    {
        m_service->call(m_anna, "POST", "/stories/hidden-from", {{"user_id", m_boris}});
        refuse("GET", "/stories/hidden-from").once();
        openProfile();
        QCOMPARE(textOf("hiddenFromNobody"), "Не удалось загрузить список");
        enter("editHiddenFrom");
        // Opening the editor has read the list again, so Boris stands there as hidden and the
        // click takes him off. Had the failed list passed for an empty one, the click would have
        // hidden him once more.
        driver().click(row(m_boris));
        QTRY_VERIFY(hiddenAtService().isEmpty());
        driver().click("hideFromDone");
        QCOMPARE(textOf("hiddenFromNobody"), "Никого");
    }

    void theAccountIsDeletedOnlyWhenTheServiceAgrees()
    {
        openProfile();
        // Refused and held, so that the time before the answer can be seen: the page has gone
        // already, and after the refusal the connection must come back.
        standin::Rule &refusal = refuse("DELETE", "/user/account").once().hold();
        enter("deleteAccount");
        // This second Enter lands in the dialog and has to close it without deleting anything.
        driver().press(Qt::Key_Return);                     // once too often
        QVERIFY(isGone("deleteAccountDialog") && driver().find("profileScreen"));
        click("deleteAccount");
        driver().click("confirmButton");
        QVERIFY(isGone("profileScreen") && holds(refusal));
        refusal.release();
        QTRY_COMPARE(toast(), "Не сейчас");
        QTRY_VERIFY(all().socket.isConnected());

        openSetting("myProfile");
        click("deleteAccount");
        driver().click("confirmButton");
        driver().item("loginField");
        QVERIFY(annaAtService().isDeleted);
    }

    void everythingIsReachedByTheKeyboard_data() { WindowLook::addRows(); }
    void everythingIsReachedByTheKeyboard()
    {
        Motion::setSlowness(1);
        // The theme also picks the data: dark looks show a filled-in account, the others one
        // without a phone.
        const bool isFilledIn = WindowLook::ofRow().isDark;
        m_service->makeContacts(m_anna, m_boris);
        const standin::Id alexandra = m_service->addUser("Александра-Виктория Константинопольская-Задунайская");
        m_service->makeContacts(m_anna, alexandra);
        giveAvatar(m_boris);
        m_service->with([&](standin::World &world) {
            standin::User &anna = world.user(m_anna);
            if (isFilledIn) {
                anna.username = "anna_orlova";
                anna.zid = "777000";
                anna.birthDate = "1990-03-05";
            } else {
                anna.phone.clear();
            }
        });
        // 880 of 1024 MB are 85.9 percent, enough for the first warning but not the second; 12.3
        // MB are 1.2 percent, far below both.
        const QJsonObject quota{{"storage_used_mb", isFilledIn ? 880 : 12.3}, {"storage_limit_mb", 1024}, {"storage_percent", isFilledIn ? 85.9 : 1.2}};
        m_service->on("GET", "/storage").answer(200, quota);
        openProfile(WindowLook::ofRow());
        // Each part must close on Escape, since the next one is opened from the page behind it.
        const auto look = [&](const QString &opener, const QString &part, const QString &picture) {
            enter(opener);
            driver().item(part);
            keep(picture);
            driver().press(Qt::Key_Escape);
            QVERIFY(isGone(part));
        };
        QFile file(m_kolta->machine.home.filePath("hills.png"));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(standin::picture(3, 640, 480)) && file.flush());
        keep("own-1");
        look("nameRow", "nameField", "own-2");
        look("birthDateRow", "yearsButton", "own-birth-date");
        enter("emailRow");
        driver().item("newEmail");
        driver().type("new@example.org");
        driver().press(Qt::Key_Return);
        driver().type("password");
        keep("own-email-1");
        driver().press(Qt::Key_Return);
        driver().item("emailCode");
        keep("own-email-2");
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone("emailCode"));

        cut(file.fileName(), "addPhoto", "own-crop");
        driver().item("photoCount");
        cut(file.fileName(), "addPhoto");
        look("ownPhoto1", "photoMenu", "own-photo-menu");
        enter("editHiddenFrom");
        enter(row(m_boris));
        keep("own-hide-from");
        // The focus has gone along with Boris's row, so one step down is the next person.
        driver().press(Qt::Key_Down);                       // he has gone to the top
        QVERIFY(driver().item(row(alexandra)).hasActiveFocus());
        enter("hideFromDone");
        QVERIFY(isGone("hideFromEditor"));
        look("deleteAccount", "deleteAccountDialog", "own-delete");
        keep("own-3");
        tabTo("profileAvatar");
        // No avatar was set for Anna here; the first photo added has become hers.
        QTRY_VERIFY(!me().avatar.isEmpty());
        keep("own-4");
        // The Delete key does for the keyboard what the long press does for the mouse.
        driver().press(Qt::Key_Delete);
        QTRY_VERIFY(me().avatar.isEmpty());
    }
};

QTEST_MAIN(OwnProfileTest)
#include "own_profile_test.moc"
