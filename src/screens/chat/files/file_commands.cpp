#include "file_commands.h"

#include "l10n/texts.h"
#include "platform/disk_error.h"
#include "platform/opener.h"
#include "providers/media/attachment_files.h"
#include "providers/media/file_formats.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "services/transport/api_exception.h"
#include "utils/background.h"
#include "utils/errors.h"

namespace {

bool isPicture(const Attachment &file)
{
    return file.type == u"image";
}

bool canBeOpened(const Attachment &file)
{
    return FileCard::isDocument(file) || file.isSticker();
}

bool canBeSaved(const Attachment &file)
{
    return !file.isLocation();
}

bool canBeShared(const Attachment &file)
{
    static const QStringList types{"image", "video", "voice", "audio"};
    return types.contains(file.type);
}

template<typename Condition>
QList<Attachment> chosen(QList<Attachment> files, Condition condition)
{
    files.removeIf([&](const Attachment &file) { return !condition(file); });
    return files;
}

QString reasonOf(const std::exception_ptr &failure, const Texts &texts)         // null: the account has changed
{
    QString text = fixedText<"couldNotFetchFile">();
    try {
        std::rethrow_exception(failure);
    } catch (const BlockedFile &) {
        text = texts.get<"fileTypeBlocked">();
    } catch (const OpenerError &) {
        text = texts.get<"nothingOpensFile">();
    } catch (const ApiException &refusal) {
        text = fixedText<"fileError">().arg(fixedText<"serviceRefused">().arg(refusal.status.value_or(0)));
    } catch (const TransportException &error) {
        if (error.kind == TransportException::Cancelled)
            return {};
        if (error.kind == TransportException::TimedOut)
            text = fixedText<"fileError">().arg(fixedText<"connectionTimeout">());
        else if (error.kind != TransportException::BadAnswer)
            text = fixedText<"fileError">().arg(fixedText<"connectionBroken">());
    } catch (const DiskError &error) {
        text = error.isFull ? fixedText<"fileError">().arg(fixedText<"diskFull">()) : texts.get<"couldNotSaveFile">();
    } catch (...) {                         // its words are for the log
    }
    qWarning("[FileOpen] ERROR: %s", qUtf8Printable(errorText(failure)));
    return text;
}

} // namespace

FileCommands::FileCommands(SessionProviders &providers, AppToast &toast, const Texts &texts)
    : m_providers(providers), m_files(providers.attachmentFiles), m_toast(toast), m_texts(texts)
{
    connect(&m_files, &AttachmentFiles::transferChanged, this, &FileCommands::transferChanged);
}

FileTransfer FileCommands::transferOf(qint64 id) const
{
    return m_files.transferOf(id);
}

// Opening

void FileCommands::openFirst(const Message &message, const MessageList &album)
{
    const QList<Attachment> documents = chosen(filesOf(message, album), canBeOpened);
    if (!documents.isEmpty())
        open(FileCard::of(documents.first(), message));
}

void FileCommands::open(const FileCard &file)
{
    if (file_formats::isBlocked(file.format()))
        m_toast.show(m_texts.get<"fileTypeBlocked">(), {.isError = true});
    else if (file_formats::isTrusted(m_providers.preferences, file.format()))
        emit fileChoiceWanted(file);
    else
        emit formatQuestionWanted(file);
}

void FileCommands::confirm(const FileCard &file, bool isRemembered)
{
    if (isRemembered)
        file_formats::trust(m_providers.preferences, file.format());
    emit fileChoiceWanted(file);
}

QCoro::Task<> FileCommands::openNow(Attachment file)
{
    const Errand errand(m_providers, m_toast, m_texts);
    std::exception_ptr failure;
    try {
        co_await m_files.open(file);
    } catch (...) {
        failure = std::current_exception();
    }
    if (failure && errand.counts())
        errand.complain(reasonOf(failure, errand.texts()));
}

QCoro::Task<> FileCommands::keepNow(Attachment file)
{
    const Errand errand(m_providers, m_toast, m_texts);
    std::exception_ptr failure;
    QString path;
    try {
        path = co_await m_files.keep(file);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!failure)
        errand.say(fixedText<"fileKept">().arg(path));
    else if (errand.counts())
        errand.complain(reasonOf(failure, errand.texts()));
}

// Saving, copying, sharing

void FileCommands::save(const Message &message, const MessageList &album)
{
    const auto tell = [errand = Errand(m_providers, m_toast, m_texts), &toast = m_toast](bool isSaved) {
        if (errand.counts())
            toast.reveal(isSaved ? errand.texts().get<"savedToFiles">() : errand.texts().get<"couldNotSaveFile">(), !isSaved);
    };
    inBackground(m_files.saveAll(chosen(filesOf(message, album), canBeSaved), m_texts.get<"save">(), tell));
}

void FileCommands::copyPictures(const Message &message, const MessageList &album)
{
    const QList<Attachment> pictures = chosen(filesOf(message, album), isPicture);
    if (pictures.size() < 2) {
        copyNow(pictures);
        return;
    }
    QVariantList choices;
    for (const Attachment &picture : pictures)
        choices.append(QVariant::fromValue(PictureChoice{picture}));
    emit pictureChoiceWanted(choices);
}

void FileCommands::copyChosen(const QVariantList &pictures)
{
    QList<Attachment> files;
    for (const QVariant &choice : pictures)
        files.append(choice.value<PictureChoice>().picture);
    copyNow(files);
}

QCoro::Task<> FileCommands::copyNow(QList<Attachment> pictures)
{
    if (pictures.isEmpty())
        co_return;
    const Errand errand(m_providers, m_toast, m_texts);
    const AttachmentFiles::Copied copied = co_await m_files.copyPictures(pictures);
    if (!errand.counts() || copied == AttachmentFiles::Copied::tooLate)
        co_return;
    if (copied == AttachmentFiles::Copied::all)
        errand.say(errand.texts().get<"imageCopied">());
    else
        errand.complain(fixedText<"couldNotFetchFile">());
}

void FileCommands::share(const Message &message, const MessageList &album)
{
    shareNow(chosen(filesOf(message, album), canBeShared));
}

QCoro::Task<> FileCommands::shareNow(QList<Attachment> files)
{
    const Errand errand(m_providers, m_toast, m_texts);
    bool isShared = false;
    try {
        isShared = co_await m_files.share(files);
    } catch (const std::exception &error) {
        qWarning("Share error: %s", error.what());
    }
    if (!isShared)
        errand.complain(fixedText<"couldNotFetchFile">());
}
