#include "file_commands.h"

#include "l10n/texts.h"
#include "platform/disk_error.h"
#include "platform/opener.h"
#include "providers/media/attachment_files.h"
#include "providers/media/file_formats.h"
#include "providers/session_providers.h"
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
        showError(m_texts.get<"fileTypeBlocked">());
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
    const Turn life = m_life.current();
    std::exception_ptr failure;
    try {
        co_await m_files.open(file);
    } catch (...) {
        failure = std::current_exception();
    }
    if (failure && life.isCurrent())
        showFailure(failure);
}

QCoro::Task<> FileCommands::keepNow(Attachment file)
{
    const Turn life = m_life.current();
    std::exception_ptr failure;
    QString path;
    try {
        path = co_await m_files.keep(file);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!life.isCurrent())
        co_return;
    if (failure)
        showFailure(failure);
    else
        m_toast.show(fixedText<"fileKept">().arg(path));
}

void FileCommands::showFailure(const std::exception_ptr &failure)
{
    QString text = fixedText<"couldNotFetchFile">();
    try {
        std::rethrow_exception(failure);
    } catch (const BlockedFile &) {
        text = m_texts.get<"fileTypeBlocked">();
    } catch (const OpenerError &) {
        text = m_texts.get<"nothingOpensFile">();
    } catch (const ApiException &refusal) {
        text = fixedText<"fileError">().arg(fixedText<"serviceRefused">().arg(refusal.status.value_or(0)));
    } catch (const TransportException &error) {
        if (error.kind == TransportException::Cancelled)        // the account has changed
            return;
        if (error.kind == TransportException::TimedOut)
            text = fixedText<"fileError">().arg(fixedText<"connectionTimeout">());
        else if (error.kind != TransportException::BadAnswer)
            text = fixedText<"fileError">().arg(fixedText<"connectionBroken">());
    } catch (const DiskError &error) {
        text = error.isFull ? fixedText<"fileError">().arg(fixedText<"diskFull">()) : m_texts.get<"couldNotSaveFile">();
    } catch (...) {                         // its words are for the log
    }
    qWarning("[FileOpen] ERROR: %s", qUtf8Printable(errorText(failure)));
    showError(text);
}

// Saving, copying, sharing

void FileCommands::save(const Message &message, const MessageList &album)
{
    const auto tell = [this, life = m_life.current()](bool isSaved) {
        if (life.isCurrent())
            m_toast.reveal(isSaved ? m_texts.get<"savedToFiles">() : m_texts.get<"couldNotSaveFile">(), !isSaved);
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
    const Turn life = m_life.current();
    const AttachmentFiles::Copied copied = co_await m_files.copyPictures(pictures);
    if (!life.isCurrent() || copied == AttachmentFiles::Copied::tooLate)
        co_return;
    if (copied == AttachmentFiles::Copied::all)
        m_toast.show(m_texts.get<"imageCopied">());
    else
        showError(fixedText<"couldNotFetchFile">());
}

void FileCommands::share(const Message &message, const MessageList &album)
{
    shareNow(chosen(filesOf(message, album), canBeShared));
}

QCoro::Task<> FileCommands::shareNow(QList<Attachment> files)
{
    const Turn life = m_life.current();
    bool isShared = false;
    try {
        isShared = co_await m_files.share(files);
    } catch (const std::exception &error) {
        qWarning("Share error: %s", error.what());
    }
    if (!isShared && life.isCurrent())
        showError(fixedText<"couldNotFetchFile">());
}

void FileCommands::showError(const QString &text)
{
    m_toast.show(text, {.isError = true});
}
