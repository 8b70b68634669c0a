#pragma once

#include "kit/qt/core.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QMap>
#include <QMutex>
#include <QRegularExpression>
#include <QThread>

#include <unordered_set>

// All QObjects of this process, by the hooks that Qt has for tools.
class LiveObjects
{
public:
    static void watch()                                     // before there are any
    {
        qt_core::followObjects(&add, &remove);
    }

    // Those that are kept for the next time, up to a limit of their own
    static bool isPicture(const QString &name) { return name.contains("Texture") || name == "EmojiPicture"; }

    static QMap<QString, int> byClass()                     // what QML declares by the name of its file
    {
        static const QRegularExpression numbering("_QML(TYPE)?_\\d+");
        QMap<QByteArray, int> classes;
        {
            const QMutexLocker lock(&s_lock);
            for (const QObject *object : all())
                ++classes[object->metaObject()->className()];
        }
        QMap<QString, int> types;
        for (auto found = classes.begin(); found != classes.end(); ++found)
            types[QString::fromLatin1(found.key()).remove(numbering)] += *found;
        return types;
    }

    static int timers()                                     // of Qt's own, running on this thread
    {
        const QAbstractEventDispatcher *loop = QAbstractEventDispatcher::instance();
        const QMutexLocker lock(&s_lock);
        int count = 0;
        for (QObject *object : all())
            count += object->thread() == QThread::currentThread() ? loop->registeredTimers(object).size() : 0;
        return count;
    }

private:
    static std::unordered_set<QObject *> &all()
    {
        static auto &objects = *new std::unordered_set<QObject *>;          // some go after everything else
        return objects;
    }
    static void add(QObject *object)
    {
        const QMutexLocker lock(&s_lock);
        all().insert(object);
    }
    static void remove(QObject *object)
    {
        const QMutexLocker lock(&s_lock);
        all().erase(object);
    }

    static inline QBasicMutex s_lock;
};
