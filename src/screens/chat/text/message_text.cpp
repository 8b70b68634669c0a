#include "message_text.h"

#include "utils/custom_emoji_text.h"
#include "utils/graphemes.h"
#include "utils/jumbo_emoji.h"
#include "utils/text_links.h"

namespace {

constexpr qsizetype s_mostLetters = 20'000;             // that are laid out

// Searched in the text itself: a lower-case copy may be longer, and its positions would cut the wrong letters.
TextRuns withMarks(const QString &text, const TextSearch &search)
{
    TextRuns runs;
    const auto append = [&](qsizetype start, qsizetype end, TextRun::Mark mark) {
        if (end == start)
            return;
        TextRun run{{.text = text.mid(start, end - start)}};
        run.mark = mark;
        runs.append(run);
    };
    qsizetype position = 0;
    for (qsizetype found; (found = text.indexOf(search.query, position, Qt::CaseInsensitive)) >= 0;) {
        append(position, found, TextRun::Unmarked);
        position = found + search.query.size();
        append(found, position, search.isCurrentHit ? TextRun::CurrentlyFound : TextRun::Found);
    }
    append(position, text.size(), TextRun::Unmarked);
    return runs;
}

TextRuns withCustomEmoji(const QString &text, const CustomEmojiEntities &entities)
{
    TextRuns runs;
    forEachCustomEmoji(text, entities,
        [&](qsizetype start, qsizetype length) { runs += plainRuns(text.mid(start, length)); },
        [&](const CustomEmojiEntity &entity) {
            runs += plainRuns(text.mid(entity.offset, entity.length));
            runs.last().customEmoji = entity.emoji;
        });
    return runs;
}

TextRuns styled(const QList<MarkupRun> &paragraph, qsizetype &letters)
{
    TextRuns runs;
    for (const MarkupRun &run : paragraph) {
        if (letters > s_mostLetters && !runs.isEmpty())
            runs.last().text += run.text;               // nobody sees it: it is only copied
        else
            runs += run.code ? TextRuns{TextRun{run}} : withLinks(TextRun{run});
        letters += run.text.size();
    }
    if (std::any_of(runs.begin(), runs.end(), [](const TextRun &run) { return !run.link.isNull(); })) {
        for (TextRun &run : runs)                       // from any of them they reach into the address
            run.text.removeIf(turnsLetters);
    }
    return runs;
}

// Empty when nothing in the text is marked up.
QList<TextBlock> markedUp(const QString &text)
{
    if (!hasMarkup(text))
        return {};
    bool isMarked = false;
    qsizetype letters = 0;
    QList<TextBlock> blocks;
    for (const MarkupBlock &block : parseMarkup(text)) {
        isMarked = isMarked || block.isCode || std::any_of(block.runs.begin(), block.runs.end(), [](const MarkupRun &run) {
            return run.bold || run.italic || run.strike || run.code || run.spoiler;
        });
        blocks.append({block.isCode ? plainRuns(block.code) : styled(block.runs, letters), block.isCode, block.code, block.language});
    }
    return isMarked ? blocks : QList<TextBlock>();
}

// Ends with the first letters of a run; an ellipsis stands for all that follows.
void cutAt(QList<TextBlock> &blocks, qsizetype block, qsizetype run, qsizetype letters)
{
    TextRuns &runs = blocks[block].runs;
    TextRun ellipsis{{.text = QStringLiteral("…")}};
    ellipsis.rest = runs[run].text.mid(letters);
    for (const TextRun &left : runs.mid(run + 1))
        ellipsis.rest += left.text;
    for (const TextBlock &left : blocks.mid(block + 1)) {
        ellipsis.rest += u'\n';
        for (const TextRun &part : left.runs)
            ellipsis.rest += part.text;
    }
    runs[run].text.truncate(letters);
    runs.resize(letters > 0 ? run + 1 : run);
    runs.append(ellipsis);
    blocks.resize(block + 1);
}

// Of a very long text only the beginning is laid out: all of it would take more memory than everything else.
void shorten(QList<TextBlock> &blocks)
{
    qsizetype room = s_mostLetters;
    for (qsizetype i = 0; i < blocks.size(); ++i) {
        for (qsizetype j = 0; j < blocks[i].runs.size(); ++j) {
            const TextRun &run = std::as_const(blocks)[i].runs[j];
            const qsizetype length = run.customEmoji ? 1 : run.text.size();
            if (length > room) {
                cutAt(blocks, i, j, run.customEmoji ? 0 : graphemes::startAt(run.text, room));
                return;
            }
            room -= length;
        }
    }
}

} // namespace

QVariantList MessageText::blockList() const
{
    QVariantList list;
    for (const TextBlock &block : blocks)
        list.append(QVariant::fromValue(block));
    return list;
}

bool MessageText::hasCode() const
{
    return std::any_of(blocks.begin(), blocks.end(), [](const TextBlock &block) { return block.isCode; });
}

MessageText messageText(const Message &message, const QString &text, const TextSearch &search)
{
    const CustomEmojiEntities entities = customEmojiEntities(message.meta);
    const bool isOnlyEmoji = graphemes::isOnlyEmoji(text);
    if (isOnlyEmoji) {
        TextRuns row = customEmojiJumbo(text, entities);
        if (row.isEmpty())
            row = emojiRow(text);
        if (!row.isEmpty())
            return {.blocks = {{row}}};
    }

    MessageText shown{.fontSize = isOnlyEmoji ? 16 : 17};
    if (!search.query.isEmpty())
        shown.blocks = {{withMarks(text, search)}};
    else if (!entities.isEmpty())
        shown.blocks = {{withCustomEmoji(text, entities)}};
    else
        shown.blocks = markedUp(text);
    if (shown.blocks.isEmpty())
        shown.blocks = {{withLinks(TextRun{{.text = text}})}};
    shorten(shown.blocks);
    return shown;
}

MessageText jumboText(const Message &message)
{
    if (!isJumbomojiText(message.text))
        return {};
    const CustomEmojiEntities entities = customEmojiEntities(message.meta);
    TextRuns row = customEmojiJumbo(message.text, entities);
    if (row.isEmpty())
        row = jumbomoji(message.text);
    if (row.isEmpty())
        return {.blocks = {{withCustomEmoji(message.text, entities)}}, .fontSize = jumbomojiSize(message.text)};
    MessageText shown{.blocks = {{row}}};
    if (row.size() == 1 && !row.first().customEmoji)
        shown.loneEmoji = row.first().text;
    return shown;
}
