/*
 * Shows a picture of 400 by 200 while its bytes are held back, then lets them through, and
 * compares the item's ratio before and after. A ratio given by the caller comes before a
 * remembered one, and either keeps the height still; with neither, 16:9 stands in and gives way to
 * the real 2:1.
 */
#include "database/media_dims_cache.h"
#include "media_window.h"

#include <QRandomGenerator>

using namespace Qt::StringLiterals;

class AspectStableImageTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;

private slots:
    void initTestCase() { m_service.start(); }

    void keepsItsHeight_data()
    {
        QTest::addColumn<qreal>("known");
        QTest::addColumn<qreal>("seen");
        QTest::addColumn<qreal>("first");                   // width / height
        QTest::addColumn<qreal>("last");
        QTest::newRow("nobody knows it") << 0.0 << 0.0 << 16.0 / 9 << 2.0;
        // The remembered 1.5 stays although the picture itself is 2:1, so no jump in height
        // follows.
        QTest::newRow("seen before") << 0.0 << 1.5 << 1.5 << 1.5;
        QTest::newRow("the caller knows it") << 1.0 << 1.5 << 1.0 << 1.0;
    }
    void keepsItsHeight()
    {
        MediaWindow window(m_service, u"Column { width: 400; y: 60; AspectStableImage { objectName: 'image'; width: 400; isPressable: true\n"
                                      "placeholder: Rectangle { objectName: 'placeholder'; color: 'gray' } } }"_s);
        QQuickItem &image = *window.stage.window->findChild<QQuickItem *>("image");
        const Attachment picture = window.picture(int(QRandomGenerator::global()->bounded(1 << 20)), {400, 200});
        MediaDimsCache &dims = window.providers.all.mediaDims;
        QFETCH(qreal, known);
        QFETCH(qreal, seen);
        if (seen > 0)
            dims.put(picture.fullUrl(), seen);
        // Held before the url is set, or the picture could arrive before the first ratio is read.
        auto &answers = m_service.on("GET", "/media/**").hold();
        QSignalSpy changes(&image, SIGNAL(ratioChanged()));
        image.setProperty("knownRatio", known);
        image.setProperty("url", picture.fullUrl());
        QTEST(image.width() / image.height(), "first");
        QVERIFY(window.driver().find("placeholder"));
        // Setting the properties may itself have changed the ratio; what counts is what the loaded
        // picture does.
        changes.clear();
        answers.remove();
        answers.release();
        QVERIFY(waitUntil([&] { return !window.driver().find("placeholder"); }));
        QFETCH(qreal, first);
        QFETCH(qreal, last);
        QVERIFY(waitUntil([&] { return qFuzzyCompare(image.width() / image.height(), last); }));
        QCOMPARE(changes.size(), first == last ? 0 : 1);
    }
};

QTEST_MAIN(AspectStableImageTest)
#include "aspect_stable_image_test.moc"
