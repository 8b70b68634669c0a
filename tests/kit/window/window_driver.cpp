/*
 * Finds items of a window by object name, sends the window mouse, wheel and key input, and saves
 * pictures of it. A click by name passes through placeOf(), which has item() wait for the item and
 * then waits until it holds still, before clickAt() presses there. The constructor shows the
 * window and asks for its activation first.
 */
#include "window_driver.h"

#include <QDir>

namespace {
QQuickItem *findBelow(QQuickItem *item, const QString &objectName)
{
    // A hidden item ends the search for its whole branch, so nothing below it is found.
    if (!item->isVisible())
        return nullptr;
    if (item->objectName() == objectName)
        return item;
    const auto children = item->childItems();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {       // what lies on top first
        if (QQuickItem *found = findBelow(*child, objectName))
            return found;
    }
    return nullptr;
}
}

void keepPicture(const QImage &image, const QString &name)
{
    const QDir folder(QStringLiteral(PICTURE_FOLDER));
    folder.mkpath(QStringLiteral("."));
    image.save(folder.filePath(name + QStringLiteral(".png")));
}

WindowDriver::WindowDriver(QQuickWindow &window) : m_window(window)
{
    followTests();
    window.show();
    if (!QTest::qWaitForWindowExposed(&window, patienceMs))
        QTest::qFail("the window does not show", __FILE__, __LINE__);
    window.requestActivate();
    window.grabWindow();
}

QQuickItem *WindowDriver::find(const QString &objectName) const
{
    return findBelow(m_window.contentItem(), objectName);
}

QQuickItem &WindowDriver::item(const QString &objectName) const
{
    QQuickItem *found = nullptr;
    if (waitUntil([&] { return (found = find(objectName)) != nullptr; }))
        return *found;
    QTest::qFail(qUtf8Printable(QStringLiteral("there is no \"%1\" to be seen").arg(objectName)), __FILE__, __LINE__);
    // A reference must be returned even after the failure is noted; this empty item lets the
    // caller run on.
    static QQuickItem nothing;
    return nothing;
}

QPointF WindowDriver::placeOf(const QString &objectName) const
{
    const auto middle = [&] {
        const QQuickItem &target = item(objectName);
        return target.mapToScene(target.boundingRect().center());
    };
    settle();
    QPointF place = middle();
    // Two equal places in a row end the loop. Otherwise it gives up after 200 rounds of 16 ms,
    // about 3.2 s, and takes the last place. The item is looked up anew each round, as it may have
    // been replaced.
    for (int frame = 0; frame < 200; ++frame) {             // some things never stand still
        const QPointF last = place;
        pass(16);
        place = middle();
        if (place == last)
            break;
    }
    return place;
}

void WindowDriver::click(const QString &objectName, Qt::MouseButton button)
{
    clickAt(placeOf(objectName), button);
}

void WindowDriver::clickAt(QPointF position, Qt::MouseButton button)
{
    QTest::mouseMove(&m_window, position.toPoint());
    QTest::mouseClick(&m_window, button, {}, position.toPoint());
}

void WindowDriver::clickAgainAt(QPointF position)
{
    // Qt Test moves its mouse clock on after a click so that the next one is not taken for a
    // double click. Taking 400 ms back brings the two close enough together.
    QTest::lastMouseTimestamp -= 400;                       // else there is a pause after each click
    clickAt(position);
}

void WindowDriver::turnWheel(QPointF position, int notches)
{
    // A notch is 120 units of angle, so -2 notches give -240, which turns the wheel towards the
    // user.
    QWheelEvent event(position, m_window.mapToGlobal(position), {}, {0, notches * 120}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&m_window, &event);
}

void WindowDriver::type(const QString &text)
{
    // Goes by code points, not UTF-16 units, so an emoji outside the basic plane arrives as one
    // key event instead of two halves. The key code is 0; only the text tells what was typed.
    for (const char32_t code : text.toStdU32String()) {
        const QString character = QString::fromUcs4(&code, 1);
        QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, character);
        QCoreApplication::sendEvent(&m_window, &press);
        QKeyEvent release(QEvent::KeyRelease, 0, Qt::NoModifier, character);
        QCoreApplication::sendEvent(&m_window, &release);
    }
}

void WindowDriver::press(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    QTest::keyClick(&m_window, key, modifiers);
}

QImage WindowDriver::picture(const QString &name)
{
    settle();
    const QImage image = m_window.grabWindow();
    keepPicture(image, name);
    return image;
}
