#include "content_sharing.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/account/account_registry.h"
#include "services/media/file_facts.h"
#include "services/media/image_compressor.h"
#include "services/media/media_tools.h"
#include "services/transport/api_service.h"
#include "utils/background.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// Files go in albums of six; one that is left over goes alone. The service takes names of digits.
QString albumOf(qsizetype index, qsizetype count, qint64 chatId, const SharedContent &content)
{
    constexpr int mostInAlbum = 6;
    const qsizetype first = index - index % mostInAlbum;
    if (first + 1 == count)
        return {};
    return QString::number(content.since.toMSecsSinceEpoch()) + QString::number(chatId) + QString::number(first);
}

QString typeOf(const QString &path)
{
    return ImageCompressor::isImage(path) ? u"image"_s : ImageCompressor::isVideo(path) ? u"video"_s : u"file"_s;
}

QString keyOf(const SharedContent &content, AccountScope account, qint64 chatId, qsizetype index)
{
    const QString place = u"%1/%2/%3"_s.arg(account.slot()).arg(chatId).arg(index);
    QUuid key = QUuid::createUuidV5(content.id, place);
    key.data3 = (key.data3 & 0x0FFF) | 0x4000;              // the service takes only those that look random
    return key.toString(QUuid::WithoutBraces);
}

} // namespace

QCoro::Task<ContentSharing::Result> ContentSharing::send(SharedContent content, QList<qint64> chatIds)
{
    const Turn life = m_life.current(), session = m_chats.session().generation.current();
    Result result;
    QList<MediaUploads::MediaDraft> drafts;
    for (const QString &path : content.filePaths) {
        const FileFacts facts = co_await FileFacts::of(path, m_tools);
        if (!life.isCurrent() || !session.isCurrent())
            co_return result;
        if (!facts.error.isNull())
            continue;
        const QString type = typeOf(path);
        const bool isSeen = !facts.picture.isEmpty(), isFile = type == "file"_L1;
        drafts.append({.filePath = path, .attachmentType = type,
                       .fileSize = facts.size, .fileName = QFileInfo(path).fileName(),
                       .width = isSeen ? std::optional(facts.picture.width()) : std::nullopt,
                       .height = isSeen ? std::optional(facts.picture.height()) : std::nullopt,
                       .text = drafts.isEmpty() ? content.text : QString(), .sendAsFile = isFile,
                       .shouldCompress = type == "image"_L1, .uploadType = isFile ? type : QString(), .sentAt = content.since});
    }
    if (drafts.isEmpty() && content.text.trimmed().isEmpty())
        co_return result;

    result.fileCount = int(drafts.size());
    for (const qint64 chatId : chatIds) {
        if (!m_chats.list().getChat(chatId))
            continue;
        if (drafts.isEmpty())
            inBackground(m_chats.sender().sendMessage(chatId, content.text, {}));
        for (qsizetype i = 0; i < drafts.size(); ++i) {
            MediaUploads::MediaDraft draft = drafts[i];
            draft.chatId = chatId;
            draft.mediaGroupId = albumOf(i, drafts.size(), chatId, content);
            m_chats.uploads().sendMediaInBubble(draft);
        }
        result.chatIds.append(chatId);
    }
    co_return result;
}

QCoro::Task<ContentSharing::Result> ContentSharing::sendAs(AccountScope account, SharedContent content, QList<qint64> chatIds)
{
    const Turn life = m_life.current(), sender = m_accounts.stay(account.slot());
    Result result;
    const QList<File> files = co_await preparedFiles(content.filePaths);
    if (!life.isCurrent() || !sender.isCurrent() || (files.isEmpty() && content.text.trimmed().isEmpty()))
        co_return result;
    result.fileCount = int(files.size());
    for (const qint64 chatId : chatIds) {
        try {
            co_await sendTo(chatId, account, sender, content, files);
            result.chatIds.append(chatId);
        } catch (const std::exception &error) {
            qInfo("📎 Share send (slot %d) error to chat %lld: %s", account.slot(), static_cast<long long>(chatId), error.what());
        }
        if (!life.isCurrent() || !sender.isCurrent())
            break;
    }
    co_return result;
}

QCoro::Task<QList<ContentSharing::File>> ContentSharing::preparedFiles(QStringList paths)
{
    const Turn life = m_life.current();
    QList<File> files;
    for (const QString &path : paths) {
        const FileFacts facts = co_await FileFacts::of(path);
        if (!facts.error.isNull())
            continue;
        const QString type = typeOf(path);
        File file{path, QFileInfo(path).fileName(), type == "file"_L1 ? type : QString()};
        if (type != "file"_L1 && life.isCurrent()) {
            const bool isImage = type == "image"_L1;
            auto copying = isImage ? m_tools.compressImage(path) : m_tools.copyVideoWithoutTags(path);
            const QString copy = co_await copying;
            if (!copy.isEmpty())
                file.path = copy;
        }
        if (!life.isCurrent())
            break;
        files.append(file);
    }
    co_return files;
}

QCoro::Task<> ContentSharing::sendTo(qint64 chatId, AccountScope account, Turn sender, SharedContent content, QList<File> files)
{
    const Turn life = m_life.current();
    if (files.isEmpty()) {
        const QJsonObject body{{"text", content.text}};
        co_await m_api.writeForAccount(account, u"/chats/%1/messages"_s.arg(chatId), body, keyOf(content, account, chatId, 0));
        co_return;
    }
    for (qsizetype i = 0; i < files.size() && life.isCurrent(); ++i) {
        if (!sender.isCurrent())
            throw AccountSwitchedException();
        const MediaUpload upload{.chatId = chatId, .filePath = files[i].path, .filename = files[i].name, .type = files[i].type,
                                 .text = i == 0 ? content.text : QString(),
                                 .mediaGroupId = albumOf(i, files.size(), chatId, content),
                                 .idempotencyKey = keyOf(content, account, chatId, i)};
        co_await m_api.uploadMediaForAccount(account, upload);
    }
}
