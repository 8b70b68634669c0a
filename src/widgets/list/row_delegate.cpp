#include "row_delegate.h"

#include <QQmlComponent>
#include <QQuickWindow>

#include <cmath>

namespace {

// Columns and the like know their size only once the window polishes them; the list needs it now.
void arrange(QQuickItem &item)
{
    const auto children = item.childItems();
    for (QQuickItem *child : children)
        arrange(*child);
    if (item.inherits("QQuickBasePositioner"))
        item.ensurePolished();
}

} // namespace

RowDelegate::RowDelegate(QQmlComponent &component, const QVariantMap &values, QQuickItem &parent, qreal width, qreal firstY,
                         QQuickItem &list, std::function<void()> onReady)
    : m_parent(parent), m_list(list), m_onReady(std::move(onReady)), m_width(width), m_firstY(firstY)
{
    setInitialProperties(values);
    component.create(*this, component.creationContext());
}

RowDelegate::~RowDelegate()
{
    if (!item()) {
        clear();
        return;
    }
    m_item->setVisible(false);
    m_item->setParentItem(nullptr);     // nobody finds it in the list any more
    m_item->deleteLater();              // the change that made it go may come from within
}

void RowDelegate::finish()
{
    if (isLoading())
        forceCompletion();
}

void RowDelegate::set(const QVariantMap &values)
{
    if (!item()) {
        m_lateValues.insert(values);
        return;
    }
    for (auto value = values.begin(); value != values.end(); ++value)
        m_item->setProperty(value.key().toUtf8(), *value);
}

void RowDelegate::setWidth(qreal width)
{
    m_width = width;
    if (m_item)
        m_item->setWidth(width);
}

void RowDelegate::place(qreal y, bool isSeen)
{
    m_y = y;
    if (!m_item)
        return;
    m_item->setY(y);
    m_item->setVisible(isSeen);
}

QQuickItem *RowDelegate::item() const
{
    return isReady() ? m_item.data() : nullptr;
}

qreal RowDelegate::height() const
{
    if (!m_item)
        return 0;
    const qreal ratio = m_list.window() ? m_list.window()->effectiveDevicePixelRatio() : 1;
    return std::ceil(m_item->height() * ratio - 0.01) / ratio;
}

void RowDelegate::setInitialState(QObject *object)
{
    m_item = qobject_cast<QQuickItem *>(object);
    if (!m_item)
        return;
    m_item->setParent(&m_parent);
    m_item->setParentItem(&m_parent);
    m_item->setVisible(false);
    m_item->setWidth(m_width);
    m_item->setY(m_firstY);
    QObject::connect(m_item, &QQuickItem::heightChanged, &m_list, &QQuickItem::polish);
}

void RowDelegate::statusChanged(Status status)
{
    if (status == Error) {
        for (const QQmlError &error : errors())
            qWarning().noquote() << error.toString();
    }
    if (status != Ready)
        return;
    set(std::exchange(m_lateValues, {}));
    if (m_item)
        arrange(*m_item);
    m_list.polish();
    m_onReady();
}
