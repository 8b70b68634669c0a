#pragma once

#include "edit_history.h"
#include "photo_editor_configs.h"
#include "photo_painter.h"
#include "utils/deferred.h"
#include "utils/turns.h"

#include <QQmlEngine>
#include <QVariant>

class Navigator;

// A file to edit, and where the finished picture goes: `prefix` and the time become its name.
struct PhotoToEdit
{
    QString path;
    QString folder;
    QString prefix;
};

// The work on one photo, from the moment it is opened until it is done or given up. It is painted beside the program's
// thread, and always as it will be saved.
class PhotoEditing : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("opened by C++")
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    Q_PROPERTY(bool canUndo READ canUndo NOTIFY changed)
    Q_PROPERTY(bool canRedo READ canRedo NOTIFY changed)
    Q_PROPERTY(bool hasChanges READ hasChanges NOTIFY changed)
    Q_PROPERTY(QVariantList tuning READ tuning NOTIFY changed)          // by PhotoTuning::Kind
    Q_PROPERTY(int filter READ filter WRITE setFilter NOTIFY changed)
    Q_PROPERTY(qreal blur READ blur WRITE setBlur NOTIFY changed)
    Q_PROPERTY(QVariantList filterSamples MEMBER m_filterSamples NOTIFY samplesChanged)
    Q_PROPERTY(QStringList filterNames READ filterNames CONSTANT)       // without the first, which is no filter

public:
    enum State { Opening, Unreadable, Ready, Saving };
    Q_ENUM(State)

    PhotoEditing(const PhotoToEdit &photo, const PhotoEditorConfigs &configs);
    ~PhotoEditing() override { cancel(); }

    // Shows the dialog with that name, which gets the work as `editing`.
    static PhotoEditing *show(Navigator &navigator, const QString &dialog, const PhotoToEdit &photo,
                              const PhotoEditorConfigs &configs);

    State state() const { return m_state; }
    const PhotoEditorConfigs &configs() const { return m_configs; }
    const PhotoEdit &edit() const { return m_edit; }
    QRect photo() const { return m_photo; }
    bool canUndo() const { return m_history.canUndo(); }
    bool canRedo() const { return m_history.canRedo(); }
    bool hasChanges() const { return m_edit != PhotoEdit{.frame = PhotoFrame::whole(m_photo.size())}; }

    // What moves is shown at once; it becomes a step that can be undone when it is kept.
    void change(const PhotoEdit &edit);
    Q_INVOKABLE void keep();
    Q_INVOKABLE void drop();
    Q_INVOKABLE void undo();
    Q_INVOKABLE void redo();

    // One of the tools is at work: back from it means that its steps are undone. `showsAll`: also what is cut off.
    Q_INVOKABLE void beginTool(bool showsAll = false);
    Q_INVOKABLE void endTool(bool keepsSteps);

    QVariantList tuning() const;
    Q_INVOKABLE void tune(int kind, qreal amount);
    int filter() const { return m_edit.filter; }
    void setFilter(int filter);
    qreal blur() const { return m_edit.blur; }
    void setBlur(qreal blur);
    static QStringList filterNames();
    Q_INVOKABLE void loadFilterSamples(int side);

    void paintAgain() { paint(); }
    void setHalvings(int halvings);             // see tilesOf
    Q_INVOKABLE void finish();
    Q_INVOKABLE void cancel() { end({}); }
    void fail(const char *reason);              // for callers who want to know
    Q_INVOKABLE void release() { deleteLater(); }       // the dialog is gone

    Deferred<QString> result;                   // the path of the finished picture; null: the user left without one

signals:
    void stateChanged();
    void changed();
    void samplesChanged();
    void painted(const PaintedPhoto &photo);
    void saveFailed();
    void over();                                // the dialog may go

private:
    QCoro::Task<> open();
    QCoro::Task<> paint();
    QCoro::Task<> paintSamples(int side);
    QCoro::Task<> save();
    void take(const PhotoEdit &edit);
    void setState(State state);
    void end(const QString &path);
    bool isOverNow();                           // and it wasn't before

    const PhotoToEdit m_target;
    const PhotoEditorConfigs m_configs;
    const std::shared_ptr<PhotoPainter> m_painter;      // goes on for a moment when this is gone
    State m_state = Opening;
    QRect m_photo;
    PhotoEdit m_edit;
    EditHistory m_history;
    QVariantList m_filterSamples;
    bool m_showsAll = false;
    int m_halvings = 0;
    bool m_isPainting = false;
    bool m_isStale = false;
    bool m_isOver = false;
    Turns m_life;
};
