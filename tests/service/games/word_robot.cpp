#include "word_robot.h"

namespace standin {

namespace {

const QStringList vocabulary = QString("АД АКТ АРКА АТОМ БАК БАЛ БАНК БЕРЕГ БОБ БОК БОР БУКВА ВАЗА ВЕК ВЕРА ВЕС ВЕТЕР ВИД ВИНО ВОДА "
    "ВОЛК ВОЛНА ВОР ГОД ГОЛОС ГОРА ГОРОД ГРИБ ДАР ДЕД ДЕЛО ДЕНЬ ДОМ ДОРОГА ДУБ ДУМА ДЫМ ЕДА ЕЛЬ ЖАР ЗАЛ ЗИМА ЗОНТ ЗУБ ИГРА ИДЕЯ "
    "ИВА ИКРА КАРТА КИТ КЛАД КЛЕН КНИГА КОЛЕНО КОЛЕСО КОРА КОРЕНЬ КОСА КОТ КРАН КРОТ КУБ КУЛАК ЛАК ЛАПА ЛЕС ЛЕТО ЛИПА ЛИСА ЛИСТ "
    "ЛОБ ЛОДКА ЛОТ ЛУК ЛУНА МАК МАРТ МЕДАЛЬ МЕЛ МЕРА МЕСТО МЕТР МИР МОРЕ МОСТ МЯТА НАРОД НЕБО НОС НОРА НОТА ОВЕС ОДА ОКНО ОКО ОЛЕНЬ "
    "ОПЕРА ОПЫТ ОСА ОСЕНЬ ОСТРОВ ПАР ПАРК ПЕНА ПЕРО ПЕСНЯ ПИЛА ПЛАН ПЛОТ ПОЛ ПОЛЕ ПОРТ ПОЧТА ПУТЬ РАК РАНА РЕКА РИС РОВ РОЗА РОЛЬ "
    "РОСА РОТ РЫБА САД САЛО СЕЛО СЕНО СИЛА СКАЛА СЛОВО СЛОН СОВА СОК СОЛЬ СОН СОР СОРТ СПОРТ СТОЛ СТРАНА СУД СУК СЫР СЫН ТЕЛО ТЕМА "
    "ТИП ТОН ТОРТ ТРАВА ТРОН ТУР УГОЛ УДАР УДОД УЖ УМ УРОК УТКА УТРО УХО ФОН ХОД ХОР ЦЕЛЬ ЦЕНА ЧАС ЧАЙ ШАГ ШАР ШУМ ЯМА ЯКОРЬ").split(' ');

// The tiles that the word still needs there; none when it doesn't fit the board or the rack
QList<Tile> tilesFor(const WordGame &game, Id robot, const QString &word, int row, int column, bool isAcross)
{
    QStringList rack = game.rack(robot);
    QList<Tile> tiles;
    for (int i = 0; i < word.size(); ++i) {
        const Tile wanted{row + (isAcross ? 0 : i), column + (isAcross ? i : 0), word.mid(i, 1), false, robot};
        const Tile *known = game.tileAt(wanted.row, wanted.column);
        if (known && known->letter != wanted.letter)
            return {};
        if (!known && !rack.removeOne(wanted.letter))
            return {};
        if (!known)
            tiles << wanted;
    }
    return tiles;
}

}

void playAsRobot(WordGame &game, Id robot)
{
    QList<Tile> best;
    int bestScore = 0;
    for (const QString &word : vocabulary) {
        for (int place = 0; place < 2 * game.size() * game.size(); ++place) {
            const bool isAcross = place % 2;
            const int row = place / 2 / game.size(), column = place / 2 % game.size();
            if ((isAcross ? column : row) + word.size() > game.size())
                continue;
            const QList<Tile> tiles = tilesFor(game, robot, word, row, column, isAcross);
            if (tiles.isEmpty())
                continue;
            try {
                const WordGame::Verdict verdict = game.judge(robot, tiles);
                const bool isWholeWord = verdict.words.size() == 1 && verdict.words[0].toObject()["word"] == word;
                if (isWholeWord && verdict.total > bestScore) {
                    bestScore = verdict.total;
                    best = tiles;
                }
            } catch (const Refusal &) {
                continue;                                   // the word doesn't go there
            }
        }
    }
    if (best.isEmpty())
        game.pass(robot);
    else
        game.play(robot, best);
}

}
