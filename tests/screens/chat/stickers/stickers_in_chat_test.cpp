#include "kit/manual_clock.h"
#include "providers/account/security_provider.h"
#include "providers/emoji/sticker_provider.h"
#include "screens/home/home_window.h"
#include "service/domains/stickers.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class StickersInChatTest : public QObject
{
    Q_OBJECT

    // Anna's window and her chat with Boris. She has the first two packs.
    struct Scene
    {
        standin::Service service;
        standin::Id anna = (service.start(), service.addUser(u"Анна"_s)), boris = service.addUser(u"Борис"_s);
        standin::Id chat = service.personalChat(anna, boris);
        standin::Id still = add(u"Кружочки"_s, u"discs"_s, "static"), moving = add(u"Живые"_s, u"moving_discs"_s, "animated");
        standin::Id films = add(u"Кино"_s, u"films"_s, "video");
        std::unique_ptr<HomeWindow> home;
        QStringList played;                                 // effects

        standin::Id add(const QString &name, const QString &folder, const char *type)
        {
            return service.with([&](standin::World &world) { return world.stickers->addPack(name, folder, type, 4); });
        }
        standin::Id send(standin::Id from, standin::Id pack, int index, bool isKnownAsPremium = true)
        {
            const QJsonObject sticker = service.with([&](standin::World &world) { return world.stickers->sticker(pack, index); });
            QJsonObject body{{"text", QString()}, {"type", "sticker"}, {"sticker_path", sticker["file_path"]}};
            if (sticker["is_premium"].toBool() && isKnownAsPremium)
                body["meta"] = QJsonObject{{"is_premium", true}, {"effect_path", sticker["effect_path"]}};
            return service.call(from, u"POST"_s, u"/chats/%1/messages"_s.arg(chat), body).object()["id"].toInteger();
        }
        void open(const WindowLook &look = {{900, 700}}, const QString &pin = {})
        {
            service.with([&](standin::World &world) {
                world.stickers->install(still, anna);
                world.stickers->install(moving, anna);
            });
            home = std::make_unique<HomeWindow>(service, anna, look);
            connect(&effects(), &StickerEffects::changed, &effects(), [this] {
                if (!effects().address().isEmpty())
                    played << effects().address();
            });
            home->openAndLoad();
            resultOf(home->providers.all.stickers.loadMyPacks());
            if (!pin.isEmpty()) {
                resultOf(home->providers.all.security.setChatPin(chat, pin));
                home->providers.all.security.lockChatSession(chat);
            }
            home->driver().click(u"chat%1"_s.arg(chat));
        }
        WindowDriver &driver() { return home->driver(); }
        StickerEffects &effects() { return home->stage.look.stickerEffects; }
        void press(standin::Id message) { driver().click(u"sticker%1"_s.arg(message)); }
    };

private slots:
    void looksRight_data()
    {
        WindowLook::addTwoRows({900, 1000}, QSize(380, 1000));
    }
    void looksRight()
    {
        Scene scene;
        const standin::Id adults = scene.add(u"18+"_s, u"adults"_s, "static");
        scene.service.with([&](standin::World &world) { world.stickers->setForAdults(adults); });
        scene.service.write(scene.boris, scene.chat, u"Смотри, какие стикеры"_s);
        scene.send(scene.boris, scene.still, 1);
        const standin::Id animation = scene.send(scene.boris, scene.moving, 0);
        const standin::Id hidden = scene.send(scene.boris, adults, 0);
        scene.send(scene.anna, scene.films, 1);
        const standin::Id last = scene.send(scene.anna, scene.moving, 1);
        scene.service.call(scene.boris, u"POST"_s, u"/v2/messages/%1/reactions"_s.arg(last), {{"emoji", u"😂"_s}, {"action", "add"}});
        scene.open(WindowLook::ofRow());
        QCOMPARE(scene.driver().item(u"sticker%1"_s.arg(animation)).size(), QSizeF(202.5, 202.5));
        pass(900);
        scene.driver().picture(u"stickers-"_s + QLatin1String(QTest::currentDataTag()));
        scene.press(hidden);
        QTRY_COMPARE(scene.home->stage.look.toast.toasts()->rowCount(), 1);
    }

    void comesWhenTheServiceIsBack()
    {
        Scene scene;
        const standin::Id animation = scene.send(scene.boris, scene.moving, 0);
        standin::Rule &trouble = scene.service.on("GET", "/storage/**").answer(503);
        scene.open();
        const auto is = [&](const char *state) {
            const auto *sticker = scene.driver().item(u"sticker%1"_s.arg(animation)).property("item").value<QQuickItem *>();
            return sticker && sticker->property(state).toBool();
        };
        QTRY_VERIFY(is("isMissing"));
        trouble.remove();
        scene.home->stage.look.recentPictures.askAgain();
        QTRY_VERIFY(is("isShown") && !is("isMissing"));
    }

    void playsAnEffectOnceAndWhenPressed()
    {
        Scene scene;
        const standin::Id own = scene.send(scene.anna, scene.moving, 3);
        const standin::Id premium = scene.send(scene.boris, scene.moving, 3);
        const standin::Id clara = scene.service.addUser(u"Clara"_s), other = scene.service.personalChat(scene.anna, clara);
        scene.service.write(clara, other, u"Hello"_s);
        scene.open();
        QTRY_COMPARE(scene.played.size(), 1);
        pass(400);
        scene.driver().picture(u"sticker-effect"_s);
        QTRY_VERIFY(scene.effects().address().isEmpty());       // it has come to its end

        scene.driver().click(u"chat%1"_s.arg(other));
        QTRY_VERIFY(!scene.driver().find(u"sticker%1"_s.arg(premium)));
        scene.driver().click(u"chat%1"_s.arg(scene.chat));
        scene.driver().item(u"sticker%1"_s.arg(premium));
        pass(300);
        QCOMPARE(scene.played.size(), 1);

        scene.press(own);
        scene.press(premium);                                   // takes the place of the first
        QTRY_COMPARE(scene.played.size(), 3);
        scene.driver().click(u"chat%1"_s.arg(other));
        QTRY_VERIFY(scene.effects().address().isEmpty());
    }

    void playsNothingOverALockedChat()
    {
        Scene scene;
        scene.send(scene.boris, scene.moving, 3);
        scene.open({{900, 700}}, u"1234"_s);
        pass(600);
        QVERIFY(scene.played.isEmpty());
        scene.driver().picture(u"sticker-locked"_s);
        QVERIFY(resultOf(scene.home->providers.all.security.verifyChatPin(scene.chat, u"1234"_s)));
        QTRY_COMPARE(scene.played.size(), 1);
    }

    void playsOnlyWhenPressedWhereLittleShallMove()
    {
        Scene scene;
        const standin::Id premium = scene.send(scene.boris, scene.moving, 3);
        Motion::setStill(true);
        const auto restore = qScopeGuard([] { Motion::setStill(false); });
        scene.open();
        scene.driver().item(u"sticker%1"_s.arg(premium));
        pass(300);
        QVERIFY(scene.played.isEmpty());
        scene.press(premium);
        QTRY_VERIFY(scene.driver().find(u"stickerEffect"_s));
        pass(500);                                          // of the second that it takes
        QVERIFY(scene.driver().find(u"stickerEffect"_s));
        QTRY_VERIFY(!scene.driver().find(u"stickerEffect"_s));
    }

    void waitsForAnEffectNoLongerThanItMatters()
    {
        Scene scene;
        const standin::Id premium = scene.send(scene.anna, scene.moving, 3);
        scene.open();
        scene.driver().item(u"sticker%1"_s.arg(premium));
        scene.service.on("GET", "/storage/**").hold();
        ManualClock clock;
        scene.press(premium);
        QTRY_VERIFY(scene.driver().find(u"stickerEffect"_s));
        pass(100);
        clock.advance(8s);
        QVERIFY(scene.effects().address().isEmpty());
        scene.home.reset();
    }

    void tellsTheLogOfAMissingEffect()
    {
        Scene scene;
        const standin::Id premium = scene.send(scene.anna, scene.moving, 3);
        scene.open();
        scene.driver().item(u"sticker%1"_s.arg(premium));
        scene.service.on("GET", "/storage/**").answer(404);
        QTest::ignoreMessage(QtInfoMsg, QRegularExpression("^.StickerEffect. load error "));
        scene.press(premium);
        QTRY_VERIFY(scene.played.size() == 1 && scene.effects().address().isEmpty());
    }

    void findsTheEffectInThePack()
    {
        Scene scene;
        const standin::Id premium = scene.send(scene.boris, scene.moving, 3, false);
        scene.open();
        scene.press(premium);
        QTRY_COMPARE(scene.played.size(), 1);
    }

    void playsTheEffectOfAPackThatIsNotInstalled()
    {
        Scene scene;
        const standin::Id premium = scene.send(scene.boris, scene.add(u"Шары"_s, u"balloons"_s, "animated"), 3);
        scene.open();
        QTRY_COMPARE(scene.played.size(), 1);
        scene.press(premium);
        QTRY_COMPARE(scene.played.size(), 2);
    }

    void playsNoEffectOfTheAuthorsOwn()
    {
        Scene scene;
        const QJsonObject sticker = scene.service.with([&](standin::World &world) { return world.stickers->sticker(scene.still, 1); });
        const QJsonObject meta{{"is_premium", true}, {"effect_path", scene.service.origin() + "/storage/over_everything.tgs"}};
        const QJsonObject body{{"text", QString()}, {"type", "sticker"}, {"sticker_path", sticker["file_path"]}, {"meta", meta}};
        const QJsonObject sent = scene.service.call(scene.boris, u"POST"_s, u"/chats/%1/messages"_s.arg(scene.chat), body).object();
        scene.open();
        scene.driver().item(u"sticker%1"_s.arg(sent["id"].toInteger()));
        pass(500);
        scene.press(sent["id"].toInteger());
        scene.driver().item(u"packTitle"_s);
        QVERIFY(scene.played.isEmpty());
    }

    void showsAndInstallsThePack()
    {
        Scene scene;
        const standin::Id still = scene.send(scene.boris, scene.still, 1), film = scene.send(scene.boris, scene.films, 0);
        scene.open({{380, 700}});
        scene.home->stage.look.themeProvider.setMode(ThemeProvider::Dark);
        scene.press(still);
        scene.driver().item(u"packIsInstalled"_s);
        pass(300);
        scene.driver().picture(u"sticker-pack-installed"_s);
        QVERIFY(!scene.driver().find(u"installPackButton"_s));
        scene.driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!scene.driver().find(u"packTitle"_s));

        StickerProvider &stickers = scene.home->providers.all.stickers;
        scene.home->stage.look.themeProvider.setMode(ThemeProvider::Light);
        scene.service.on("POST", "/sticker-packs/*/install").once().answer(403);
        for (const bool isAccepted : {false, true}) {
            scene.press(film);
            scene.driver().item(u"installPackButton"_s);
            pass(300);
            scene.driver().picture(u"sticker-pack"_s);
            scene.driver().click(u"installPackButton"_s);
            const auto toast = [&] { return scene.home->stage.look.toast.toasts()->last(); };
            const QString expected = isAccepted ? u"Набор стикеров установлен"_s : u"Набор стикеров не установлен"_s;
            QTRY_VERIFY(toast() && toast()->value("message") == expected);
            QCOMPARE(stickers.hasPack(scene.films), isAccepted);
        }
    }
};

QTEST_MAIN(StickersInChatTest)
#include "stickers_in_chat_test.moc"
