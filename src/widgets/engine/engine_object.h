#pragma once

#include <QQmlEngine>

// Objects that QML knows as singletons belong to the program, not to the process: each engine is handed its own
// before it loads anything, and a singleton's create() asks for it. Such a class has no default constructor, or QML
// would make its own.
template<typename T>
void setEngineObject(QQmlEngine &engine, T &object)
{
    static_assert(!std::is_default_constructible_v<T>);
    engine.setProperty(T::staticMetaObject.className(), QVariant::fromValue<QObject *>(&object));
}

template<typename T>
T *engineObject(QQmlEngine *engine)
{
    T *object = qobject_cast<T *>(engine->property(T::staticMetaObject.className()).template value<QObject *>());
    Q_ASSERT_X(object, T::staticMetaObject.className(), "not handed to the engine");
    QJSEngine::setObjectOwnership(object, QJSEngine::CppOwnership);
    return object;
}
