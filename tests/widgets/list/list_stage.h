#pragma once

#include "kit/window/stage.h"
#include "utils/snapshot_model.h"
#include "widgets/list/endless_list.h"

// A list of plain rows in a window, and what it shows in every frame.

struct PlainRow
{
    qint64 id = 0;
    int height = 60;
    QString text = {};
};

class PlainRows : public SnapshotModel<PlainRow>
{
public:
    QList<PlainRow> rows;
    QHash<qint64, qint64> formerIds;

    void update()
    {
        std::vector<RecordPtr> records;
        for (const PlainRow &row : rows) {
            RecordPtr &known = m_records[row.id];
            if (!known || known->height != row.height || known->text != row.text)
                known = std::make_shared<const PlainRow>(row);
            records.push_back(known);
        }
        Snapshot snapshot;
        for (const RecordPtr &record : records)
            snapshot.push_back(&record);
        show(snapshot);
    }
    QVariant data(const QModelIndex &index, int role) const override
    {
        return role == FirstFreeRole       ? QVariant(at(index.row())->height)
            : role == FirstFreeRole + 1 ? QVariant(at(index.row())->text)
                                          : SnapshotModel::data(index, role);
    }
    QHash<int, QByteArray> roleNames() const override
    {
        return {{IdRole, "recordId"}, {FirstFreeRole, "rowHeight"}, {FirstFreeRole + 1, "rowText"}};
    }

protected:
    qint64 formerId(const PlainRow &row) const override { return formerIds.value(row.id); }

private:
    QHash<qint64, RecordPtr> m_records;
};

class ListStage : public Stage
{
public:
    using Places = QMap<qint64, qreal>;         // the top of every row that can be seen

    explicit ListStage(int count, const QString &properties = {}, QSize size = {420, 600})
        : Stage(QStringLiteral(R"(
            EndlessList {
                objectName: "list"
                property real shorter: 0
                anchors { fill: parent; bottomMargin: shorter }
                topInset: 20; bottomInset: 40; sideInset: 6
                %1
                delegate: Rectangle {
                    required property var recordId
                    required property real rowHeight
                    required property string rowText
                    height: rowHeight
                    color: Qt.hsla(Math.abs(recordId) * 0.137 % 1, 0.5, 0.6, 1)
                    Text { anchors.centerIn: parent; text: parent.recordId + " " + parent.rowText }
                }
            })").arg(properties), size),
          list(static_cast<EndlessList &>(driver.item("list")))
    {
        for (int id = 1; id <= count; ++id)
            model.rows.append({id, heightOf(id)});
        model.update();
        list.setModel(&model);
        QObject::connect(window.get(), &QQuickWindow::afterAnimating, window.get(), [this] { frames.append(places()); });
        nextFrame();
    }
    ~ListStage() { list.setModel(nullptr); }

    static int heightOf(qint64 id) { return 30 + int(id * 37 % 90); }

    void nextFrame() { window->grabWindow(); }

    Places places() const
    {
        Places seen;
        for (const auto &row : list.builtRows()) {
            if (row.rect.top() < list.height() && row.rect.bottom() > 0)
                seen.insert(row.id, row.rect.top());
        }
        return seen;
    }

    PlainRows model;
    EndlessList &list;
    QList<Places> frames;
};
