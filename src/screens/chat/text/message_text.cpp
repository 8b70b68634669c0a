#include "message_text.h"

#include "utils/custom_emoji_text.h"
#include "utils/graphemes.h"
#include "utils/jumbo_emoji.h"
#include "utils/text_links.h"

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr qsizetype s_mostLetters = 20'000;             // that are laid out as one text
constexpr qsizetype s_longestWay = 1000;                // back to a good place to part it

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

TextRuns styled(const QList<MarkupRun> &paragraph, qsizetype &lettersLeft)
{
    TextRuns runs;
    for (const MarkupRun &run : paragraph) {
        if (lettersLeft < 0 && !runs.isEmpty())
            runs.last().text += run.text;               // nobody sees it: it is only copied
        else
            runs += run.code ? TextRuns{TextRun{run}} : withLinks(TextRun{run});
        lettersLeft -= run.text.size();
    }
    if (std::any_of(runs.begin(), runs.end(), [](const TextRun &run) { return !run.link.isNull(); })) {
        for (TextRun &run : runs)                       // from any of them they reach into the address
            run.text.removeIf(turnsLetters);
    }
    return runs;
}

// Empty when nothing in the text is marked up.
QList<TextBlock> markedUp(const QString &text, qsizetype lettersSeen)
{
    if (!hasMarkup(text))
        return {};
    bool isMarked = false;
    QList<TextBlock> blocks;
    for (const MarkupBlock &block : parseMarkup(text)) {
        isMarked = isMarked || block.isCode || std::any_of(block.runs.begin(), block.runs.end(), [](const MarkupRun &run) {
            return run.bold || run.italic || run.strike || run.code || run.spoiler;
        });
        blocks.append({block.isCode ? plainRuns(block.code) : styled(block.runs, lettersSeen), block.isCode, block.code, block.language});
    }
    return isMarked ? blocks : QList<TextBlock>();
}

// Where a text is best parted: at the end of a line, of a sentence, of a word or at least of a letter.
qsizetype lastEnd(const QString &text, qsizetype room)
{
    for (const QLatin1StringView gap : {"\n"_L1, ". "_L1, " "_L1}) {
        if (const qsizetype place = text.lastIndexOf(gap, room); place > std::max<qsizetype>(0, room - s_longestWay))
            return place + gap.size() - 1;
    }
    const qsizetype letter = graphemes::startAt(text, room);
    return letter > 0 || room < s_mostLetters ? letter : room;          // signs above one letter can go on for ever
}

// Behind the first part nobody would see what a search has found.
QString fromHit(const QString &text, const TextSearch &search)
{
    const qsizetype hit = search.isCurrentHit ? text.indexOf(search.query, 0, Qt::CaseInsensitive) : 0;
    return hit > s_mostLetters - s_longestWay ? u'…' + text.mid(lastEnd(text, hit - 1)) : text;
}

// Leaves what is laid out as one text. The answer is what follows.
QList<TextBlock> takeRest(QList<TextBlock> &blocks)
{
    qsizetype room = s_mostLetters;
    for (qsizetype i = 0; i < blocks.size(); ++i) {
        for (qsizetype j = 0; j < blocks[i].runs.size(); ++j) {
            const TextRun &run = std::as_const(blocks)[i].runs[j];
            const qsizetype length = run.customEmoji ? 1 : run.text.size();
            if (length <= room) {
                room -= length;
                continue;
            }
            const qsizetype end = run.customEmoji ? 0 : lastEnd(run.text, room);
            QList<TextBlock> rest = blocks.mid(i);
            rest.first().runs.remove(0, j);
            rest.first().runs.first().text.remove(0, end);
            blocks.resize(i + 1);
            blocks[i].runs.resize(end > 0 ? j + 1 : j);
            if (end > 0)
                blocks[i].runs[j].text.truncate(end);
            return rest;
        }
    }
    return {};
}

// It isn't laid out, but copied with what stands before it.
TextRun ellipsisFor(const QList<TextBlock> &rest)
{
    QStringList lines;
    for (const TextBlock &block : rest) {
        lines.append(QString());
        for (const TextRun &run : block.runs)
            lines.last() += run.text;
    }
    TextRun ellipsis{{.text = QStringLiteral("…")}};
    ellipsis.rest = lines.join(u'\n');
    return ellipsis;
}

} // namespace

QVariantList MessageText::blockList() const
{
    QVariantList list;
    for (const TextBlock &block : blocks)
        list.append(QVariant::fromValue(block));
    return list;
}

bool MessageText::goesOn() const
{
    const TextRuns runs = blocks.isEmpty() ? TextRuns() : blocks.last().runs;
    return !runs.isEmpty() && !runs.last().rest.isEmpty();
}

bool MessageText::hasCode() const
{
    return std::any_of(blocks.begin(), blocks.end(), [](const TextBlock &block) { return block.isCode; });
}

QList<MessageText> messageText(const Message &message, const QString &text, const TextSearch &search, int parts)
{
    const CustomEmojiEntities entities = customEmojiEntities(message.meta);
    const bool isOnlyEmoji = graphemes::isOnlyEmoji(text);
    if (isOnlyEmoji) {
        TextRuns row = customEmojiJumbo(text, entities);
        if (row.isEmpty())
            row = emojiRow(text);
        if (!row.isEmpty())
            return {{.blocks = {{row}}}};
    }

    MessageText part{.fontSize = isOnlyEmoji ? 16 : 17};
    if (!search.query.isEmpty())
        part.blocks = {{withMarks(fromHit(text, search), search)}};
    else if (!entities.isEmpty())
        part.blocks = {{withCustomEmoji(text, entities)}};
    else
        part.blocks = markedUp(text, parts * s_mostLetters);
    if (part.blocks.isEmpty())
        part.blocks = {{withLinks(TextRun{{.text = text}})}};

    QList<MessageText> shown;
    for (QList<TextBlock> rest = takeRest(part.blocks); !rest.isEmpty(); rest = takeRest(part.blocks)) {
        if (shown.size() + 1 == parts) {
            part.blocks.last().runs.append(ellipsisFor(rest));
            break;
        }
        if (part.blocks.last().runs.isEmpty())
            part.blocks.removeLast();
        shown.append(part);
        QString &next = rest.first().runs.first().text;
        if (next.startsWith(u'\n') || next.startsWith(u' '))
            next.remove(0, 1);
        part.blocks = rest;
    }
    shown.append(part);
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
