/*
 * Supplies the words of the sample world: a list of short phrases in Russian and English, picked
 * by number, and one fixed text of several paragraphs. Nothing is random or remembered between
 * calls, so a phrase depends on nothing but the number asked for.
 */
#include "sample_talk.h"

#include <QStringList>

namespace standin {

namespace {

// Neighbours in the list mostly answer each other, so consecutive numbers read like a
// conversation. A phrase inserted in the middle shifts the text of the numbers after it.
const QStringList phrases{
    "Привет! Как прошли выходные?", "Отлично, ездили за город. Погода была как на заказ ☀️", "Скинь фото, если не лень",
    "Сейчас найду", "Did you see the new draft? I left a few comments on page 3.", "Yes, looks good. I'd shorten the intro though.",
    "Ок, поправлю сегодня вечером", "Слушай, а во сколько завтра встречаемся?", "В 10:30 у входа", "Если опоздаю, начинайте без меня",
    "Haha, like last time 😂", "Это было один раз!", "Купи, пожалуйста, хлеб и молоко", "Уже стою на кассе, надо было раньше писать 🙈",
    "The build is green again.", "Finally! What was it?", "A missing comma. Two hours of my life.", "Классика жанра",
    "Посмотрел фильм, который ты советовала. Конец неожиданный!", "Только не рассказывай остальным", "👍", "Договорились",
    "Кстати, собрание перенесли на четверг", "Опять?", "Да, зал занят", "Can you send me the address?", "Садовая, 14, второй подъезд",
    "Thanks! See you there.", "Кот опять спит на клавиатуре", "ываолдж ываолдж", "Это он пишет?", "Он старается",
    "Нужна помощь с презентацией, есть пять минут?", "Давай через полчаса, заканчиваю отчёт", "Perfect, no rush.",
    "Поезд прибывает в 18:42, вагон 7", "Встречу на платформе", "Ты лучшая ❤️", "Не забудь зонт, обещают дождь",
    "Already raining here…", "Рецепт простой: мука, яйца, щепотка соли и терпение", "С терпением проблемы",
    "Нашла твой шарф! Он был в рукаве куртки.", "А я на весь дом грешил на кота", "What time is it for you now?",
    "Half past nine in the evening. You?", "Полдень, только проснулся", "Завидую", "Кто последний, тот моет посуду",
    "Несправедливо, но честно", "Смотри, какой закат сегодня", "Вау! Это с балкона?", "Ага, даже без фильтров",
    "Let's do it on Monday then.", "Monday works.", "Записала. Напомню в воскресенье.", "Спокойной ночи!", "Good night 🌙"};

}

QString smallTalk(int number)
{
    // The remainder starts the list again after its 58 phrases: 57 gives the last one, 58 the
    // first again, 145 the one at index 29. A negative number would keep its sign and point
    // outside the list, so it must be 0 or more.
    return phrases[number % phrases.size()];
}

QString longTalk()
{
    // Blank lines, a very long word and a link without spaces make this text a trial of wrapping
    // as well as of length.
    return "Коротко о том, что решили на встрече.\n\nПервое: выпускаем новую версию в конце месяца, а не раньше. За это время "
           "нужно проверить работу без сети и на медленных машинах, потому что именно оттуда пришло больше всего жалоб.\n\n"
           "Second: everybody writes down what they found confusing in the first five minutes. No filtering, no politeness. We "
           "read it together on Friday.\n\nТретье: длинные слова вроде «достопримечательность» и адреса вроде "
           "https://example.org/a/very/long/path/that/never/seems/to/end?with=parameters&and=more должны переноситься, а не "
           "вылезать за край.\n\nЕсли что-то забыла, допишите ниже.";
}

}
