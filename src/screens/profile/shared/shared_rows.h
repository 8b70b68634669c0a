#pragma once

#include "models/attachment.h"
#include "utils/snapshot_model.h"

// Attachments as a list for QML; each `record` is a SharedItem. There may be many thousands.
class SharedRows : public SnapshotModel<Attachment>
{
public:
    QList<Attachment> files() const;
    void setFiles(const QList<Attachment> &files);
    void append(const QList<Attachment> &files);
    int rowOf(qint64 attachmentId) const;                   // -1: it isn't among them

    QVariant data(const QModelIndex &index, int role) const override;
};
