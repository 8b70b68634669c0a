#pragma once

#include <QPointer>
#include <QQmlEngine>

// All of a kind that engines were handed, the newest last. The program has one engine, only tests have several.
template<typename T>
inline QList<QPointer<T>> engineObjects;

// Objects that QML knows as singletons belong to the program, not to the process: each engine is handed its own
// before it loads anything, and a singleton's create() asks for it. Such a class has no default constructor, or QML
// would make its own.
template<typename T>
void setEngineObject(QQmlEngine &engine, T &object)
{
    static_assert(!std::is_default_constructible_v<T>);
    engine.setProperty(T::staticMetaObject.className(), QVariant::fromValue<QObject *>(&object));
    engineObjects<T>.append(&object);
}

// Without an engine, too: what lies in a page is still answered, and its timers still run, for a moment after the page
// has gone and has taken the way to the engine with it.
template<typename T>
T *engineObject(QQmlEngine *engine)
{
    if (!engine) {
        engineObjects<T>.removeAll(nullptr);
        return engineObjects<T>.isEmpty() ? nullptr : engineObjects<T>.last();
    }
    T *object = qobject_cast<T *>(engine->property(T::staticMetaObject.className()).template value<QObject *>());
    Q_ASSERT_X(object, T::staticMetaObject.className(), "not handed to the engine");
    QJSEngine::setObjectOwnership(object, QJSEngine::CppOwnership);
    return object;
}
