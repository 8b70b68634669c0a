#include "rich_text.h"

#include "text_fragments.h"

#include <QGlyphRun>
#include <QQmlEngine>
#include <QQuickWindow>
#include <QSGImageNode>

#include <private/qquickitem_p.h>
#include <private/qquicktextnode_p.h>
#include <private/qsgcontext_p.h>

namespace {

QRectF snapped(const QRectF &rect, qreal ratio)
{
    const auto snap = [ratio](qreal value) { return std::round(value * ratio) / ratio; };
    return {snap(rect.x()), snap(rect.y()), snap(rect.width()), snap(rect.height())};
}

} // namespace

QColor RichText::colorOf(const TextRun &run) const
{
    return run.link.isNull() ? color() : m_theme->linkColor();
}

QColor RichText::shadeOf(const TextRun &run) const
{
    if (isHidden(run))
        return m_theme->spoilerColor();
    if (run.code)
        return m_theme->codeShadeColor();
    return run.mark == TextRun::Found ? m_theme->foundColor()
        : run.mark == TextRun::CurrentlyFound ? m_theme->currentlyFoundColor() : QColor(Qt::transparent);
}

void RichText::releasePictures()
{
    for (const Picture &one : m_pictures)
        disconnect(one.picture.get(), nullptr, this, nullptr);
    m_pictures.clear();
}

void RichText::updatePolish()
{
    if (!window() || !m_emojiPictures)
        return;
    const std::vector<Picture> before = std::move(m_pictures);          // held until the new ones are
    m_pictures.clear();
    const qreal ratio = window()->effectiveDevicePixelRatio();
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        const auto emoji = InlineEmoji::of(fragment.format);
        const TextRun &run = m_runs[fragment.format.intProperty(RunProperty)];
        if (!emoji || isHidden(run))
            return;
        const auto picture = m_emojiPictures->find(*qmlEngine(this), *emoji, ratio, colorOf(run));
        for (int i = 0; i < fragment.length; ++i) {
            const QPointF corner(fragment.rect(fragment.start + i, 1).x() + emoji->left, fragment.baseline() - emoji->top);
            m_pictures.push_back({snapped({corner, QSizeF(emoji->size, emoji->size)}, ratio), picture});
        }
    });
    for (const Picture &one : before)
        disconnect(one.picture.get(), nullptr, this, nullptr);
    for (const Picture &one : m_pictures)
        connect(one.picture.get(), &EmojiPicture::arrived, this, &QQuickItem::update, Qt::UniqueConnection);
}

QSGNode *RichText::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    auto *node = old ? static_cast<QQuickTextNode *>(old) : new QQuickTextNode(this);
    node->deleteContent();
    node->setUseNativeRenderer(QQuickWindow::textRenderType() == QQuickWindow::NativeTextRendering);

    forEachFragment(m_document, [&](const TextFragment &fragment) {
        const QColor shade = shadeOf(m_runs[fragment.format.intProperty(RunProperty)]);
        if (shade.alpha() > 0)
            node->addRectangleNode(fragment.rect(), shade);
    });
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        const int start = std::max(m_selectionStart, fragment.position) - fragment.position;
        const int end = std::min(m_selectionEnd, fragment.position + fragment.length) - fragment.position;
        if (start < end)
            node->addRectangleNode(fragment.rect(fragment.start + start, end - start), m_theme->selectionColor());
    });
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        const TextRun &run = m_runs[fragment.format.intProperty(RunProperty)];
        if (isHidden(run))
            return;
        for (const QGlyphRun &glyphs : fragment.line.glyphRuns(fragment.start, fragment.length))
            node->addGlyphs(fragment.origin, glyphs, colorOf(run));
        if (run.strike) {
            const QFontMetricsF font(fragment.format.font().resolve(m_document.defaultFont()));
            const QRectF line(fragment.rect().x(), fragment.baseline() - font.strikeOutPos(), fragment.rect().width(),
                              std::max(1.0, font.lineWidth()));
            node->addRectangleNode(line, colorOf(run));
        }
    });

    QSGRenderContext *context = QQuickItemPrivate::get(this)->sceneGraphRenderContext();
    for (const Picture &one : m_pictures) {
        QSGTexture *texture = context->textureForFactory(one.picture->texture(), window());
        if (!texture)
            continue;
        QSGImageNode *image = window()->createImageNode();
        image->setTexture(texture);
        image->setRect(one.place);
        image->setFiltering(QSGTexture::Linear);
        node->appendChildNode(image);
    }
    return node;
}
