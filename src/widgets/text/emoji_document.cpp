#include "emoji_document.h"

#include "utils/emoji.h"
#include "utils/endless_spaces.h"

#include <QTextBlock>
#include <QTextCursor>

using namespace Qt::Literals::StringLiterals;

namespace {
constexpr int s_emojiSize = 20;
constexpr int s_customEmojiSize = 22;
const QString s_unknownEmoji = u"🙂"_s;
}

EmojiDocument::EmojiDocument(QTextDocument &document, InlineEmojiRoom &room) : m_document(document)
{
    room.serve(document);
    connect(&document, &QTextDocument::contentsChange, this, &EmojiDocument::noteChange);
    connect(&document, &QTextDocument::contentsChanged, this, &EmojiDocument::showEmoji);
}

QString EmojiDocument::text(int start, int end) const
{
    return textWithEmoji(m_document, start, end);
}

void EmojiDocument::setText(const QString &text)
{
    m_document.setUndoRedoEnabled(false);
    replace(0, m_document.characterCount() - 1, text);      // setPlainText() would leave the caret where it was drawn
    m_document.setUndoRedoEnabled(true);
}

int EmojiDocument::replace(int start, int end, const QString &text)
{
    QTextCursor cursor(&m_document);
    cursor.setPosition(start);
    cursor.setPosition(end, QTextCursor::KeepAnchor);
    QString inserted = text;
    breakEndlessSpaces(inserted, start);
    cursor.insertText(inserted);
    return cursor.position();
}

void EmojiDocument::setKnown(const KnownEmoji &known)
{
    m_known = known;
}

void EmojiDocument::noteChange(int position, int, int added)
{
    m_changeEnd = m_changeStart < 0 ? position + added : std::max(m_changeEnd, position + added);
    m_changeStart = m_changeStart < 0 ? position : std::min(m_changeStart, position);
}

void EmojiDocument::showEmoji()
{
    if (m_changeStart < 0 || std::exchange(m_isShowing, true))
        return;
    const QTextBlock last = m_document.findBlock(std::min(m_changeEnd, m_document.characterCount() - 1));
    const int lastNumber = last.blockNumber();
    QTextCursor edit(&m_document);
    bool isEditing = false;                             // one edit for all paragraphs: the whole text is laid out after each
    for (QTextBlock block = m_document.findBlock(m_changeStart); block.isValid() && block.blockNumber() <= lastNumber; block = block.next())
        isEditing = showEmojiIn(block, edit, isEditing);
    if (isEditing)
        edit.endEditBlock();
    m_changeStart = -1;
    m_isShowing = false;
    emit textChanged();
}

// An emoji becomes a picture in a step of its own. Nobody wants to go back to what was between.
void EmojiDocument::travel(const std::function<bool()> &step)
{
    m_isShowing = true;
    while (step() && hasBareEmoji()) { }
    m_isShowing = false;
    m_changeStart = 0;
    m_changeEnd = m_document.characterCount();
    showEmoji();
}

bool EmojiDocument::hasBareEmoji() const
{
    for (QTextBlock block = m_document.begin(); block.isValid(); block = block.next()) {
        const Pieces pieces = piecesOf(block);
        if (pieces != piecesOf(textOf(pieces)))
            return true;
    }
    return false;
}

// Replaces no more than what differs, so that the caret stays where it is.
bool EmojiDocument::showEmojiIn(const QTextBlock &block, QTextCursor &edit, bool isEditing)
{
    const Pieces current = piecesOf(block);
    const Pieces wanted = piecesOf(textOf(current));
    const auto [currentStart, wantedStart] = std::mismatch(current.begin(), current.end(), wanted.begin(), wanted.end());
    if (currentStart == current.end() && wantedStart == wanted.end())
        return isEditing;
    const auto [currentEnd, wantedEnd] = std::mismatch(current.rbegin(), std::make_reverse_iterator(currentStart),
                                                       wanted.rbegin(), std::make_reverse_iterator(wantedStart));

    edit.setPosition(block.position() + int(currentStart - current.begin()));
    edit.setPosition(block.position() + int(currentEnd.base() - current.begin()), QTextCursor::KeepAnchor);
    if (!isEditing)
        edit.joinPreviousEditBlock();                   // one step to undo, together with what was typed
    edit.removeSelectedText();
    QString plain;
    for (auto piece = wantedStart; piece != wantedEnd.base(); ++piece) {
        if (piece->emoji.isEmpty()) {
            plain += piece->character;
            continue;
        }
        edit.insertText(std::exchange(plain, {}), QTextCharFormat());
        insertEmoji(edit, piece->emoji);
    }
    edit.insertText(plain, QTextCharFormat());
    return true;
}

EmojiDocument::Pieces EmojiDocument::piecesOf(const QTextBlock &block)
{
    Pieces pieces;
    for (auto it = block.begin(); !it.atEnd(); ++it) {
        const QTextCharFormat format = it.fragment().charFormat();
        for (const QChar character : it.fragment().text()) {
            const auto emoji = InlineEmoji::of(character, format);
            pieces.append(emoji ? Piece{{}, emoji->text} : Piece{character, {}});
        }
    }
    return pieces;
}

QString EmojiDocument::textOf(const Pieces &pieces)
{
    QString text;
    for (const Piece &piece : pieces) {
        if (piece.emoji.isEmpty())
            text += piece.character;
        else
            text += piece.emoji;
    }
    return text;
}

EmojiDocument::Pieces EmojiDocument::piecesOf(const QString &text)
{
    Pieces pieces;
    const auto append = [&](QStringView part) {
        forEachEmoji(part,
            [&](qsizetype start, qsizetype length) {
                for (const QChar character : part.mid(start, length))
                    pieces.append(Piece{character, {}});
            },
            [&](qsizetype start, qsizetype length) { pieces.append(Piece{{}, part.mid(start, length).toString()}); });
    };
    qsizetype position = 0;
    for (auto tokens = customEmojiTokenRegex().globalMatch(text); tokens.hasNext();) {
        const QRegularExpressionMatch token = tokens.next();
        append(QStringView(text).mid(position, token.capturedStart() - position));
        pieces.append(Piece{{}, token.captured()});
        position = token.capturedEnd();
    }
    append(QStringView(text).mid(position));
    return pieces;
}

void EmojiDocument::insertEmoji(QTextCursor &cursor, const QString &text) const
{
    const QRegularExpressionMatch token = customEmojiTokenRegex().match(text);
    const QFontMetricsF font(m_document.defaultFont());
    InlineEmoji emoji = InlineEmoji::inText(text, token.hasMatch() ? s_customEmojiSize : s_emojiSize, font);
    if (token.hasMatch()) {
        const auto known = m_known.constFind(token.capturedView(1).toLongLong());
        if (known != m_known.constEnd())
            emoji.custom = *known;
        else
            emoji.drawn = s_unknownEmoji;
    }
    if (!emoji.custom)
        emoji.left = emoji.right = 0;
    cursor.insertText(QString(QChar::ObjectReplacementCharacter), emoji.format({}));
}
