#include "message_text.h"

#include "utils/custom_emoji_text.h"
#include "utils/emoji.h"
#include "utils/graphemes.h"
#include "utils/jumbo_emoji.h"
#include "utils/text_links.h"

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr qsizetype s_mostLetters = 20'000;             // that are laid out as one text
constexpr qsizetype s_mostLines = 1000;                 // RichText would run on those that follow
constexpr qsizetype s_longestWay = 1000;                // back to a good place to part it
constexpr qsizetype s_emojiLetters = 5;                 // that take as long as one character of an emoji, which is a picture

const TextRun s_ellipsis{{.text = u"…"_s}};

// Searched in the text itself: a lower-case copy may be longer, and its positions would cut the wrong letters.
TextRuns withMarks(const QString &text, const TextSearch &search, qsizetype lettersSeen)
{
    TextRuns runs;
    const auto append = [&](qsizetype start, qsizetype end, TextRun::Mark mark) {
        if (end == start)
            return;
        if (!runs.isEmpty() && runs.last().mark == mark) {
            runs.last().text += QStringView(text).mid(start, end - start);
            return;
        }
        TextRun run{{.text = text.mid(start, end - start)}};
        run.mark = mark;
        runs.append(run);
    };
    qsizetype position = 0;
    const qsizetype firstSeen = search.isCurrentHit ? text.indexOf(search.query, 0, Qt::CaseInsensitive) : 0;
    for (qsizetype found; (found = text.indexOf(search.query, position, Qt::CaseInsensitive)) >= 0;) {
        if (found > firstSeen + lettersSeen)
            break;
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
        qsizetype end = 0;
        if (lettersLeft >= 0 || runs.isEmpty()) {
            TextRun seen{run};
            seen.text.truncate(std::max<qsizetype>(0, lettersLeft) + s_longestWay);
            end = seen.text.size();
            runs += run.code ? TextRuns{seen} : withLinks(seen);
        }
        runs.last().text += QStringView(run.text).mid(end);             // nobody sees it: it is only copied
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

// What is left of the letters and lines that are laid out as one text.
struct Room
{
    qsizetype letters = s_mostLetters;
    qsizetype lines = s_mostLines;

    qsizetype take(const QString &text)                 // answers how many of its letters fit in
    {
        qsizetype end = 0;
        for (qsizetype emojiEnd = 0; end < text.size() && (letters > 0 || text[end] == u'\n') && lines > 0; ++end) {
            if (end >= emojiEnd)
                emojiEnd = end + emojiLength(QStringView(text).mid(end));
            letters -= end < emojiEnd ? s_emojiLetters : 1;
            lines -= text[end] == u'\n';
        }
        return end;
    }
};

// Where a text is best parted: behind a line, a sentence, a word or at least a letter.
qsizetype lastEnd(const QString &text, qsizetype room, bool isFirst)
{
    for (const QLatin1StringView gap : {"\n"_L1, ". "_L1, " "_L1}) {
        if (const qsizetype place = QStringView(text).first(room).lastIndexOf(gap); place >= 0 && place > room - s_longestWay)
            return place + gap.size();
    }
    const qsizetype letter = graphemes::startAt(text, room);
    if (letter > 0 || !isFirst)
        return letter;
    return room - text[room].isLowSurrogate();          // signs above one letter can go on for ever
}

// The run in which a line begins that goes on in another style; -1 when that is far away.
qsizetype lineBegunBefore(const TextRuns &runs, qsizetype run)
{
    for (qsizetype way = 0; --run >= 0 && way < s_longestWay; way += runs[run].text.size()) {
        const QString &text = runs[run].text;
        if (const qsizetype line = text.lastIndexOf(u'\n'); line >= 0)
            return way + text.size() - line < s_longestWay ? run : -1;
    }
    return -1;
}

// Leaves what is laid out as one text. The answer is what follows.
QList<TextBlock> takeRest(QList<TextBlock> &blocks)
{
    Room room;
    for (qsizetype i = 0; i < blocks.size(); ++i) {
        for (qsizetype j = 0; j < blocks[i].runs.size(); ++j) {
            const TextRun &run = std::as_const(blocks)[i].runs[j];
            const QString letters = run.customEmoji ? u"🙂"_s : run.text;
            const bool isFirst = room.letters == s_mostLetters;
            const qsizetype fitting = room.take(letters);
            if (fitting == letters.size())
                continue;
            qsizetype end = run.customEmoji ? 0 : lastEnd(run.text, fitting, isFirst);
            if (!QStringView(run.text).first(end).endsWith(u'\n')) {
                if (const qsizetype line = lineBegunBefore(blocks[i].runs, j); line >= 0) {
                    j = line;
                    end = blocks[i].runs.at(j).text.lastIndexOf(u'\n') + 1;
                    if (end == blocks[i].runs.at(j).text.size()) {
                        ++j;
                        end = 0;
                    }
                }
            }
            // Moved, not copied: there may be hundreds of thousands.
            QList<TextBlock> rest(std::make_move_iterator(blocks.begin() + i), std::make_move_iterator(blocks.end()));
            blocks.resize(i);
            TextBlock &parted = rest.first();
            blocks.append({parted.runs.first(end > 0 ? j + 1 : j), parted.isCode, parted.code, parted.language});
            if (end > 0)
                blocks.last().runs.last().text.truncate(end);
            parted.runs.remove(0, j);
            parted.runs.first().text.remove(0, end);
            return rest;
        }
    }
    return {};
}

// The text that follows begins a line of its own, also for who copies both.
void endPart(QList<TextBlock> &blocks)
{
    if (blocks.last().runs.isEmpty()) {
        blocks.removeLast();
        return;
    }
    TextRun &last = blocks.last().runs.last();
    last.goesOn = !last.text.endsWith(u'\n');
    if (!last.goesOn)
        last.text.chop(1);
}

bool holdsHit(const QList<TextBlock> &blocks)
{
    return std::any_of(blocks.begin(), blocks.end(), [](const TextBlock &block) {
        return std::any_of(block.runs.begin(), block.runs.end(), [](const TextRun &run) { return run.mark == TextRun::CurrentlyFound; });
    });
}

// An ellipsis stands for the rest: that isn't laid out, but copied with what stands before it.
void endWithEllipsis(QList<TextBlock> &blocks, const QList<TextBlock> &rest)
{
    QStringList lines;
    for (const TextBlock &block : rest) {
        lines.append(QString());
        for (const TextRun &run : block.runs)
            lines.last() += run.text;
    }
    TextRun ellipsis = s_ellipsis;
    ellipsis.rest = lines.join(u'\n');
    blocks.last().runs.append(ellipsis);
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

    qsizetype lettersSeen = parts * s_mostLetters;
    MessageText part{.fontSize = isOnlyEmoji ? 16 : 17};
    if (!search.query.isEmpty())
        part.blocks = {{withMarks(text, search, lettersSeen)}};
    else if (!entities.isEmpty())
        part.blocks = {{withCustomEmoji(text, entities)}};
    else
        part.blocks = markedUp(text, lettersSeen);
    if (part.blocks.isEmpty())
        part.blocks = {{styled({{.text = text}}, lettersSeen)}};

    QList<TextBlock> rest = takeRest(part.blocks);
    if (holdsHit(rest) && !holdsHit(part.blocks)) {     // nobody would see it behind the first part
        for (; !holdsHit(part.blocks); rest = takeRest(part.blocks))
            part.blocks = std::exchange(rest, {});
        part.blocks.first().runs.prepend(s_ellipsis);
    }
    QList<MessageText> shown;
    for (; !rest.isEmpty() && shown.size() + 1 < parts; rest = takeRest(part.blocks)) {
        endPart(part.blocks);
        shown.append(part);
        part.blocks = std::exchange(rest, {});
    }
    if (!rest.isEmpty())
        endWithEllipsis(part.blocks, rest);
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
