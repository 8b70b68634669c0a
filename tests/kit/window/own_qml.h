#pragma once

#include <QQmlAbstractUrlInterceptor>
#include <QTemporaryDir>

#include <memory>

class QQmlEngine;

// Qt 6.8 keeps one type for each file of QML in the whole process, and several engines take it from each other. An engine
// with files of its own is left in peace.
class OwnQml : public QQmlAbstractUrlInterceptor
{
public:
    static std::unique_ptr<OwnQml> whereNeeded(QQmlEngine &engine);     // null where there is no other window; outlives the engine
    explicit OwnQml(QQmlEngine &engine);

    QUrl intercept(const QUrl &url, DataType) override;

private:
    QTemporaryDir m_folder;
};
