#include "kit/test_client.h"
#include "platform/player/film_player.h"
#include "platform/player/scripted_player.h"
#include "service/service.h"
#include "services/games/chiptune.h"
#include "services/games/erudit_dictionary.h"
#include "services/games/erudit_service.h"
#include "utils/json.h"

#include <QtEndian>

namespace {
EruditState stateOf(const QByteArray &text) { return EruditState::fromJson(json::parseObject(text)); }

void write(const QString &path, const QByteArray &bytes)
{
    QFile file(path);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(bytes);
}
}

class EruditServiceTest : public QObject
{
    Q_OBJECT

private slots:
    void aGameIsRead()
    {
        const EruditState state = stateOf(R"({"coins": 120.7, "game": {"id": 5, "coins": 1, "creator_id": 2.5, "winner_id": null,
            "players": [{"user_id": 7, "join_order": 2, "accepted": 1}, {"user_id": 8, "accepted": true}, {"user_id": 9, "join_order": 1}],
            "board": [{"r": 7, "c": 7, "letter": "а", "blank": 1, "by": 8}, {"r": 7, "c": 8, "letter": "Д", "blank": true}],
            "my_rack": ["я", "*"], "last_move": {"user_id": 8, "words": [{"word": "АД", "score": 4}, {}]}}})");
        QCOMPARE(state.status, "active");
        QCOMPARE(state.coins, 120);
        QCOMPARE(state.creatorId, 2);
        QCOMPARE(state.boardSize, 13);
        QCOMPARE(state.players, (QList<EruditPlayer>{{8, 0, true}, {9, 1, false}, {7, 2, false}}));
        QCOMPARE(json::compact(json::array(state.board)), R"([{"c":7,"letter":"А","r":7},{"blank":true,"c":8,"letter":"Д","r":7}])");
        QCOMPARE(state.rack, (QStringList{"Я", "*"}));
        QCOMPARE(state.lastMoveScore(), 4);
    }

    void theBagIsCountedByItsFirstKey()
    {
        const std::pair<QByteArray, int> bags[] = {{R"("bag": ["А", "Б", "В"])", 3}, {R"("bag_size": "12")", 12}, {R"("bag": 4.9)", 4},
                                                   {R"("bag_count": "many", "bag_size": 5)", 0}, {R"("bag_count": null, "letters_left": 6)", 6}};
        for (const auto &[keys, count] : bags)
            QCOMPARE(stateOf("{\"id\": 1, " + keys + '}').bagCount, count);
    }

    void oneWrongTypeFailsTheGame_data()
    {
        QTest::addColumn<QByteArray>("keys");
        for (const char *keys : {R"("game": 5)", R"("chat_id": 1.5)", R"("status": 1)", R"("coins": "9")", R"("players": {})",
                                 R"("players": [{"name": "А"}])", R"("my_rack": [1])", R"("last_move": [])", R"("board_size": 100000)",
                                 R"("board": [{"r": 1, "c": 1, "letter": "А", "by": "me"}])", R"("board": [7])",
                                 R"("board": [{"r": 2147483647, "c": 1, "letter": "А"}])", R"("my_rack": ["АААААААА"])"})
            QTest::newRow(keys) << QByteArray(keys);
        QTest::newRow("a crowd") << "\"players\": [" + QByteArray("{\"user_id\": 1},").repeated(4) + "{\"user_id\": 1}]";
    }
    void oneWrongTypeFailsTheGame()
    {
        QFETCH(QByteArray, keys);
        QVERIFY_THROWS_EXCEPTION(JsonError, stateOf("{\"id\": 1, " + keys + '}'));
    }

    void whatTheServiceDoesNotOfferIsNoFailure()
    {
        standin::Service service;
        const QString origin = service.start();
        TestClient client(origin, service.issueToken(service.addUser("Анна")));
        EruditService erudit(client.api);
        QCOMPARE(resultOf(erudit.moves(1)), std::nullopt);
        service.on("GET", "/games/*/moves").once().answer(200, QByteArray(R"({"moves": [{"user_id": 1}, 5]})"));
        QCOMPARE(resultOf(erudit.moves(1))->size(), 1);
        QVERIFY(resultOf(erudit.suggestWord("КОЛТА")));
        service.on("POST", "/erudit/word-suggestions").once().answer(404);
        QVERIFY(!resultOf(erudit.suggestWord("КОЛТА")));
        service.on("POST", "/erudit/word-suggestions").once().answer(500);
        QCOMPARE(failureOf<ApiException>(erudit.suggestWord("КОЛТА")).status, 500);
    }

    void theListIsLoadedAgainAfterAFailure()
    {
        const QTemporaryDir folder;
        EruditDictionary dictionary(folder.filePath("words.txt"));
        resultOf(dictionary.ensureLoaded());
        QVERIFY(!dictionary.allWords());

        write(folder.filePath("words.txt"), " Кот \r\n\r\nЕЛКА\r\nкот\nёж");
        QCOMPARE(dictionary.contains("ёлка"), std::nullopt);
        QTRY_VERIFY(dictionary.allWords());
        QCOMPARE(dictionary.allWords()->words(), (QStringList{"КОТ", "ЕЛКА", "ЕЖ"}));
        QCOMPARE(dictionary.contains("ёлка"), true);
    }

    void theProgramsListHasCommonNounsAndNothingElse()
    {
        EruditDictionary dictionary;
        resultOf(dictionary.ensureLoaded());
        for (const char *word : {"кот", "ёж", "щи", "мать", "часы", "деньги", "ножницы", "метро", "стажёр", "электричество",
                                 "столовая", "мороженое", "кроссовка", "слоган", "флешка"})
            QVERIFY2(dictionary.contains(word) == true, word);
        for (const char *word : {"бежать", "дешифрируется", "кота", "столы", "быстро", "радианный", "москва", "иван", "англ",
                                 "лапшой", "пять", "пермь", "хорошая"})
            QVERIFY2(dictionary.contains(word) == false, word);
    }

    void jinglesAreWavFiles()
    {
        QCOMPARE(chiptune::keyOf(chiptune::wordJingle(1, false)), "523-90_587-220");
        QCOMPARE(chiptune::keyOf(chiptune::wordJingle(7, true)), "523-90_587-90_659-90_784-90_880-90_1047-90_1175-220_2093-90_1568-90_2093-300");
        QCOMPARE(chiptune::wordJingle(12, false).size(), 10);

        const QByteArray wav = chiptune::render(chiptune::sadJingle());
        const auto sample = [&](int i) { return qFromLittleEndian<qint16>(wav.constData() + 44 + 2 * i); };
        QCOMPARE(wav.first(44), "RIFF" + QByteArray::fromHex("7c5c0000") + "WAVEfmt "
                 + QByteArray::fromHex("10000000 0100 0100 22560000 44ac0000 0200 1000") + "data" + QByteArray::fromHex("585c0000"));
        QCOMPARE(wav.size(), 44 + 23640);
        QCOMPARE(sample(0), 11468);
        QVERIFY(sample(28) > 0 && sample(29) < 0);
        QCOMPARE(sample(2646 + 265), 11468);
        QCOMPARE(chiptune::renderRustle().size(), 44 + 2 * (1985 + 662 + 2426));
    }

    void soundsShareOnePlayerAndObeyTheSwitch()
    {
        const QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        ScriptedPlayers players;
        Chiptune sounds(players, preferences, folder.path());
        const QString sad = folder.filePath("erudit_jingle_392-120_330-120_262-260.wav");
        write(sad, "left by another run");
        sounds.rustle();
        sounds.sad();
        QTRY_VERIFY(!players.all.isEmpty());
        const ScriptedPlayer &player = *players.all[0];
        QCOMPARE(player.source, sad);
        QCOMPARE(player.volume, 0.45);
        QCOMPARE(QFileInfo(sad).size(), 23684);

        QFile::remove(sad);
        sounds.sad();
        QTRY_VERIFY(player.state().isPlaying);
        QVERIFY(QFile::exists(sad));

        sounds.setMuted(true);
        QVERIFY(!player.state().isPlaying);
        QCOMPARE(preferences.getBool("erudit_sound_muted"), true);
        sounds.word(2, false);
        sounds.setMuted(false);
        sounds.rustle();
        QTRY_VERIFY(player.state().isPlaying);
        QVERIFY(!QFile::exists(folder.filePath("erudit_jingle_523-90_587-220.wav")));
        QCOMPARE(players.all.size(), 1);
    }

    void theMachinesPlayerGoesOnAfterASoundHasEnded()
    {
        struct WatchedPlayers : FilmPlayers
        {
            std::unique_ptr<MediaPlayer> create(Kind kind) override
            {
                auto player = FilmPlayers::create(kind);
                last = player.get();
                return player;
            }
            bool hasPlayed(int ms) const { return last && last->state().hasEnded && qAbs(last->state().duration.count() - ms) < 5; }
            MediaPlayer *last = nullptr;
        } players;
        const QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        Chiptune sounds(players, preferences, folder.path());
        sounds.sad();
        QTRY_VERIFY(players.hasPlayed(536));
        sounds.rustle();
        QTRY_VERIFY(players.hasPlayed(230));
    }
};

QTEST_GUILESS_MAIN(EruditServiceTest)
#include "erudit_service_test.moc"
