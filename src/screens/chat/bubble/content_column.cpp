#include "content_column.h"

#include <QQmlComponent>
#include <QQmlContext>
#include <QQmlEngine>
#include <QQmlIncubator>

#include <cmath>

namespace {

// Kept with the engine: thousands of rows are made of a few files.
QQmlComponent &componentOf(QQmlEngine &engine, QLatin1StringView file)
{
    const QString name = QStringLiteral("content/") + file;
    QQmlComponent *component = engine.findChild<QQmlComponent *>(name, Qt::FindDirectChildrenOnly);
    if (!component) {
        component = new QQmlComponent(&engine, QUrl(QStringLiteral("qrc:/qt/qml/Kolta/Screens/%1.qml").arg(file)), &engine);
        component->setObjectName(name);
    }
    return *component;
}

} // namespace

// The item of one content. While the row is made a little at a time, so is this.
class ContentColumn::Part : private QQmlIncubator
{
public:
    Part(ContentColumn &column, const Content &content) : QQmlIncubator(AsynchronousIfNested), m_column(column), m_content(content)
    {
        componentOf(*qmlEngine(&column), content.file).create(*this, qmlContext(&column));
    }

    const Content &content() const { return m_content; }
    ContentItem *item() const { return isReady() ? m_item.data() : nullptr; }

    void set(const Content &content)
    {
        const bool isNew = content.value != m_content.value;
        m_content = content;
        if (isNew && m_item)
            m_item->setProperty("content", content.value);
    }
    void setMaximumWidth(qreal width)
    {
        if (m_item)
            m_item->setMaximumWidth(width - 2 * m_content.side);
    }
    void remove()
    {
        if (!isReady()) {
            clear();
            return;
        }
        m_item->setVisible(false);
        m_item->deleteLater();                              // the change that made it go may come from within
    }

protected:
    void setInitialState(QObject *object) override
    {
        m_item = qobject_cast<ContentItem *>(object);
        if (!m_item)
            return;
        m_item->setParent(&m_column);
        m_item->setParentItem(&m_column);
        m_item->setRow(m_column.m_row);
        const qreal width = m_column.m_maximumWidth - 2 * m_content.side;
        m_item->setWidth(width);                            // texts are wrapped once, unless they turn out narrower
        m_item->setMaximumWidth(width);
        if (m_content.value.isValid())
            m_item->setProperty("content", m_content.value);
    }

    void statusChanged(Status status) override
    {
        if (status == Error) {
            for (const QQmlError &error : errors())
                qWarning().noquote() << error.toString();
        }
        if (status != Ready || !m_item)
            return;
        QObject::connect(m_item, &QQuickItem::implicitWidthChanged, &m_column, &ContentColumn::layOut);
        QObject::connect(m_item, &QQuickItem::heightChanged, &m_column, &ContentColumn::layOut);
        m_column.layOut();
    }

private:
    ContentColumn &m_column;
    Content m_content;
    QPointer<ContentItem> m_item;
};

ContentColumn::ContentColumn(QQuickItem *parent) : QQuickItem(parent) {}
ContentColumn::~ContentColumn() = default;

void ContentColumn::setContents(const Contents &contents)
{
    if (contents == m_contents)
        return;
    m_contents = contents;
    if (isComponentComplete())
        rebuild();
    emit contentsChanged();
}

void ContentColumn::setMaximumWidth(qreal width)
{
    if (width == m_maximumWidth)
        return;
    m_maximumWidth = width;
    for (const auto &part : m_parts)
        part->setMaximumWidth(width);
    emit maximumWidthChanged();
}

void ContentColumn::componentComplete()
{
    QQuickItem::componentComplete();
    rebuild();
}

void ContentColumn::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.width() != before.width())
        layOut();
}

// What a message still holds keeps its item: a voice note plays on while the message is edited.
void ContentColumn::rebuild()
{
    m_isBusy = true;
    auto before = std::exchange(m_parts, {});
    for (const Content &content : m_contents.list) {
        const auto same = std::find_if(before.begin(), before.end(), [&](const auto &part) { return part && part->content().file == content.file; });
        if (same == before.end()) {
            m_parts.push_back(std::make_unique<Part>(*this, content));
        } else {
            m_parts.push_back(std::move(*same));
            m_parts.back()->set(content);
        }
    }
    for (const auto &part : before) {
        if (part)
            part->remove();
    }
    m_isBusy = false;
    layOut();
}

void ContentColumn::layOut()
{
    if (!isComponentComplete() || std::exchange(m_isBusy, true))
        return;
    qreal widest = 0, bottom = 0;
    for (const auto &part : m_parts)
        widest = std::max(widest, part->item() ? part->item()->implicitWidth() + 2 * part->content().side : 0);
    setImplicitWidth(std::ceil(widest));                    // which can change the width
    for (const auto &part : m_parts) {
        if (ContentItem *item = part->item()) {
            const Content &content = part->content();
            item->setX(content.side);
            item->setWidth(width() - 2 * content.side);
            item->setY(bottom + content.above);
            bottom += content.above + item->height() + content.below;
        }
    }
    setImplicitHeight(bottom);
    m_isBusy = false;
}
