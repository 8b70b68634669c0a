#include "navigator.h"

namespace {
QUrl sourceOf(const QString &name)
{
    return QUrl(QStringLiteral("qrc:/qt/qml/Kolta/Screens/%1.qml").arg(name));
}
}

Navigator::Navigator(QObject *parent) : QObject(parent)
{
    connect(&m_pages, &StagedList::changed, this, &Navigator::refresh);
}

void Navigator::push(const QString &page, const QVariantMap &properties, const QJSValue &onResult)
{
    const int key = m_pages.add({{QStringLiteral("source"), sourceOf(page)}, {QStringLiteral("properties"), properties}});
    if (onResult.isCallable())
        m_onResult.insert(key, onResult);
    noteOpened();
}

// The replaced page stays below until the other has come: what it covers isn't seen meanwhile.
void Navigator::replace(const QString &page, const QVariantMap &properties)
{
    const int replaced = m_pages.lastKey();
    push(page, properties);
    m_onResult.remove(replaced);
    const int added = m_pages.lastKey();
    m_replaced.insert(added, replaced);
    if (m_settled.contains(added))
        dropReplaced(added);
}

void Navigator::dropReplaced(int key)
{
    while ((key = m_replaced.take(key)))
        m_pages.gone(key);
}

void Navigator::pop(const QJSValue &result)
{
    const int key = m_pages.lastKey();
    QJSValue onResult = m_onResult.take(key);
    dropReplaced(key);
    m_pages.leave(key);
    if (onResult.isCallable())
        onResult.call({result});
}

void Navigator::popToFirst()
{
    m_onResult.clear();
    m_replaced.clear();
    const int front = m_pages.lastKey();
    m_pages.leave(front);
    while (const int covered = m_pages.lastKey())
        m_pages.gone(covered);
}

void Navigator::closeAll()
{
    dismissPopups();
    popToFirst();
}

void Navigator::showPopup(const QString &popup, const QVariantMap &properties)
{
    emit popupRequested(sourceOf(popup), properties);
}

void Navigator::setOverlay(bool isThere, bool hidesPages)
{
    m_hasOverlay = isThere;
    m_isHiddenByOverlay = isThere && hidesPages;
    refresh();
}

void Navigator::settled(int key)
{
    m_settled.append(key);
    refresh();
    dropReplaced(key);
}

void Navigator::moved(int key)
{
    m_settled.removeAll(key);
    refresh();
}

void Navigator::refresh()
{
    const auto isGone = [this](int key) { return !m_pages.isStaying(key); };
    m_settled.erase(std::remove_if(m_settled.begin(), m_settled.end(), isGone), m_settled.end());
    m_coveringIndex = -1;
    for (const int key : m_settled)
        m_coveringIndex = std::max(m_coveringIndex, m_pages.indexOf(key));
    if (m_isHiddenByOverlay)
        m_coveringIndex = topIndex();
    emit changed();
}
