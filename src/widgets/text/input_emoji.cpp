/*
 * Edits the parent's document through an EmojiDocument, which componentComplete() creates; until
 * then only the text and the known emoji can be set, and they are kept for it. Edits take their
 * positions from the parent's selection and cursor properties. A change of the layout or the theme
 * asks for a polish, which finds the places of the pictures, and the paint node is then made from
 * those places.
 */
#include "input_emoji.h"

#include "platform/clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickTextDocument>

InputEmoji::InputEmoji(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void InputEmoji::componentComplete()
{
    QQuickItem::componentComplete();
    QQmlEngine *engine = qmlEngine(this);
    m_theme = engineObject<Theme>(engine);
    m_textDocument = parentItem()->property("textDocument").value<QQuickTextDocument *>()->textDocument();
    m_document = std::make_unique<EmojiDocument>(*m_textDocument, engineObject<EmojiPictures>(engine)->room);
    m_document->setKnown(m_known);
    connect(m_document.get(), &EmojiDocument::textChanged, this, &InputEmoji::textChanged);
    connect(m_textDocument->documentLayout(), &QAbstractTextDocumentLayout::update, this, &QQuickItem::polish);
    connect(m_theme, &Theme::colorsChanged, this, &QQuickItem::polish);
    connect(QGuiApplication::clipboard(), &QClipboard::selectionChanged, this, &InputEmoji::correctSelection);
    // Must come after m_document is made, or the text would only be stored again.
    setText(m_initialText);
}

QString InputEmoji::text() const
{
    return m_document ? m_document->text() : m_initialText;
}

void InputEmoji::setText(const QString &text)
{
    if (!m_document) {
        m_initialText = text;
        return;
    }
    if (text == m_document->text())
        return;
    m_document->setText(text);
    // characterCount() includes the final paragraph separator, so one less is the end of the text.
    parentItem()->setProperty("cursorPosition", m_textDocument->characterCount() - 1);
}

void InputEmoji::setKnown(const KnownEmoji &known)
{
    if (known == m_known)
        return;
    m_known = known;
    if (m_document)
        m_document->setKnown(known);
    emit knownChanged();
}

void InputEmoji::insert(const QString &text)
{
    m_document->replace(selectionStart(), selectionEnd(), text);
}

int InputEmoji::caret() const
{
    const int moved = parentItem()->property("cursorPosition").toInt();
    // The cursor is the end of the selection that moved, so the other end is where it began:
    // dragged from 3 to 8, the cursor is at 8 and this gives 3.
    return moved == selectionStart() ? selectionEnd() : selectionStart();
}

void InputEmoji::replace(int start, int end, const QString &text)
{
    parentItem()->setProperty("cursorPosition", m_document->replace(start, end, text));
}

void InputEmoji::insertAtCaret(const QString &text)
{
    replace(caret(), caret(), text);
}

void InputEmoji::eraseAtCaret()
{
    const int end = caret();
    if (end == 0)
        return;
    QString last = m_document->text(end - 1, end);
    // An emoji has one position however long its text, but a plain character beyond U+FFFF has
    // two; a lone low surrogate shows that its other half must be taken along.
    const int start = end > 1 && last.size() == 1 && last.front().isLowSurrogate() ? end - 2 : end - 1;
    last = m_document->text(start, end);
    const bool isCustom = customEmojiTokenRegex().match(last).hasMatch();
    // Erasing puts back what is left of the emoji: a thumb with a skin tone has four code units,
    // loses the last two and stays as a plain thumb. A custom emoji goes whole.
    replace(start, end, isCustom ? QString() : last.chopped(last.back().isLowSurrogate() ? 2 : 1));
}

Clipboard &InputEmoji::clipboard() const
{
    return *engineObject<Clipboard>(qmlEngine(this));
}

void InputEmoji::copy()
{
    if (selectionStart() == selectionEnd())
        return;
    m_copied = m_document->text(selectionStart(), selectionEnd());
    clipboard().setText(encodeCustomEmoji(m_copied, m_known).text);
}

void InputEmoji::cut()
{
    copy();
    insert({});
}

void InputEmoji::paste()
{
    // Other programs get an ordinary emoji for a custom one; here the custom one comes back.
    const QString text = clipboard().text();
    // If encoding the remembered copy again doesn't give exactly what the clipboard holds,
    // something else was copied since, and that goes in as it is.
    insert(!m_copied.isEmpty() && encodeCustomEmoji(m_copied, m_known).text == text ? m_copied : text);
}

void InputEmoji::travel(const char *isPossible, const char *step)
{
    // Answers false when the parent has no step left or the call fails, so the document can tell
    // whether anything moved.
    m_document->travel([=, this] { return parentItem()->property(isPossible).toBool() && QMetaObject::invokeMethod(parentItem(), step); });
}

// A TextEdit offers what is selected to the middle button of other programs, where its object characters mean nothing.
void InputEmoji::correctSelection()
{
    // Setting the selection emits selectionChanged again; the test for an object character keeps
    // that from going round once none is left.
    QClipboard &desktop = *QGuiApplication::clipboard();
    if (parentItem()->hasActiveFocus() && desktop.ownsSelection()
        && desktop.text(QClipboard::Selection).contains(QChar::ObjectReplacementCharacter))
        desktop.setText(encodeCustomEmoji(m_document->text(selectionStart(), selectionEnd()), m_known).text, QClipboard::Selection);
}

void InputEmoji::updatePolish()
{
    m_places.update(*m_textDocument, [this](const TextFragment &) { return m_theme->foregroundColor(); });
    update();
}

QSGNode *InputEmoji::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    delete old;
    auto *node = new QSGNode;
    m_places.draw(*node);
    return node;
}
