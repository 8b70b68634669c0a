/*
 * Asks for a picture, runs HEIC and HEIF files through the compressor first, and returns the path
 * of the cut result. The caller owns that file and has to delete it, which PassingFile does for
 * them.
 */
#include "picture_choice.h"

#include "l10n/texts.h"
#include "platform/file_dialogs.h"
#include "platform/folders.h"
#include "providers/session_providers.h"
#include "services/media/image_compressor.h"

#include <QFile>

using namespace Qt::StringLiterals;

PassingFile::~PassingFile()
{
    if (!path.isEmpty())
        QFile::remove(path);
}

QCoro::Task<QString> chooseAndCutPicture(Errand errand, Turn page, Navigator &navigator, Cropper crop)
{
    const Texts &texts = errand.texts();
    const QString kinds = texts.get<"ownPictureKinds">().arg(u"*.jpg *.jpeg *.png *.webp *.gif *.heic *.heif"_s);
    const QString folder = errand.providers().folders.temporary;
    const std::optional<QString> chosen = co_await errand.providers().dialogs.openFile(texts.get<"chooseOwnPicture">(), kinds);
    if (!chosen || !page.isCurrent())
        co_return QString();

    QString converted;
    if (chosen->endsWith(u".heic", Qt::CaseInsensitive) || chosen->endsWith(u".heif", Qt::CaseInsensitive))
        converted = co_await ImageCompressor(folder).normalizeExif(*chosen);
    // Wraps the converted file and not the one the user chose, which must stay. It lives until the
    // cropper is done, as this variable outlasts the await below.
    const PassingFile jpeg(converted);
    if (!page.isCurrent())
        co_return QString();
    try {
        // For "photo.HEIC" the converted file is cut; for "photo.png" nothing was converted, the
        // path is null, and the chosen file is cut.
        const QString source = jpeg.path.isNull() ? *chosen : jpeg.path;
        co_return co_await crop(navigator, folder, source);
    } catch (const std::exception &) {
        if (errand.counts())
            errand.complain(texts.get<"ownPictureUnreadable">());
    }
    co_return QString();
}
