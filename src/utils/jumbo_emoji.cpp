/*
 * Turns short texts of emoji into runs of large pictures, or into no runs when the text should be
 * shown in the ordinary way. Three routes share the same steps: the text is split into pieces,
 * pictures() makes a run of each, and sized() gives all of them one size and the gap between them.
 * The size falls as the text grows, by its length in jumbomojiSize() and by the number of pieces
 * in sizeFor().
 */
#include "jumbo_emoji.h"

#include "emoji.h"
#include "graphemes.h"

#include <QRegularExpression>

using namespace Qt::Literals::StringLiterals;

namespace {

// The size for a number of pieces, from a list that begins with the size of one alone; 0 past its end.
int sizeFor(qsizetype pieces, std::initializer_list<int> sizes)
{
    // Three pieces take the third size, so {64, 44, 36} gives 36.
    return pieces < 1 || pieces > qsizetype(sizes.size()) ? 0 : *(sizes.begin() + pieces - 1);
}

TextRuns pictures(const QStringList &emojis)
{
    TextRuns runs;
    for (const QString &emoji : emojis)
        runs.append(TextRun{{.text = emoji}});
    return runs;
}

// Letters that are torn apart can't be read in every script.
bool holdWords(const QStringList &pieces)
{
    return std::any_of(pieces.begin(), pieces.end(), [](const QString &piece) {
        // toUcs4() joins surrogate pairs, so letters outside the basic plane are recognised as
        // well. A piece must not be empty here.
        return !isEmoji(piece) && QChar::isLetter(piece.toUcs4().constFirst());
    });
}

TextRuns sized(TextRuns runs, int size, int gap)
{
    for (TextRun &run : runs) {
        run.pictureSize = size;
        // The last picture has nothing after it to keep a distance from.
        run.pictureGap = &run == &runs.last() ? 0 : gap;
    }
    return runs;
}

} // namespace

bool isJumbomojiText(const QString &text)
{
    // Lists Latin and Russian letters, digits and common signs only. Words in other scripts pass,
    // and jumbomoji() has to catch them with holdWords().
    static const QRegularExpression ordinary(u"[a-zA-Zа-яА-ЯёЁ0-9!#$%^&*()\\-_=+\\[\\]{};:\\\\|,./<>?~`@\"]"_s);
    const QString trimmed = text.trimmed();
    return !trimmed.isEmpty() && trimmed.size() <= 14 && !trimmed.contains(ordinary);
}

int jumbomojiSize(const QString &text)
{
    // Counted in UTF-16 units, of which many emoji take two: one such emoji gets 64, two or three
    // get 56, four get 48.
    const qsizetype length = text.trimmed().size();
    return length <= 3 ? 64 : length <= 7 ? 56 : 48;
}

TextRuns jumbomoji(const QString &text)
{
    const QStringList pieces = splitEmojiSequences(text.trimmed());
    return holdWords(pieces) ? TextRuns() : sized(pictures(pieces), jumbomojiSize(text), 4);
}

TextRuns customEmojiJumbo(const QString &text, const CustomEmojiEntities &entities)
{
    if (entities.isEmpty())
        return {};
    TextRuns runs;
    bool hasWords = false;
    forEachCustomEmoji(text, entities,
        [&](qsizetype start, qsizetype length) {
            const QStringList pieces = splitEmojiSequences(text.mid(start, length).trimmed());
            // Words are only noted during the walk; they void the whole result at the end.
            hasWords |= holdWords(pieces);
            runs += pictures(pieces);
        },
        [&](const CustomEmojiEntity &entity) {
            TextRun run{{.text = text.mid(entity.offset, entity.length)}};
            run.customEmoji = entity.emoji;
            runs.append(run);
        });
    // Custom and ordinary emoji count alike: three together get 84, eleven get 0 and thus no runs.
    const int size = hasWords ? 0 : sizeFor(runs.size(), {135, 105, 84, 66, 54, 46, 46, 36, 36, 36});
    return size == 0 ? TextRuns() : sized(runs, size, 2);
}

TextRuns emojiRow(const QString &text)
{
    if (!graphemes::isOnlyEmoji(text) || graphemes::emojiCount(text) == 0)
        return {};
    const QStringList emojis = splitEmojiSequences(text);
    const int size = sizeFor(emojis.size(), {64, 44, 36, 30, 26, 22, 22, 18, 18, 18});
    return size == 0 ? TextRuns() : sized(pictures(emojis), size, 2);
}
