/*
 * Stores files in memory by their address, serves them whole or in part, and counts the room that
 * each owner has left. Uploads come in through add(), which picks an address and records a hash,
 * while put() takes a fixed address and records none. Storing and accounting are separate: neither
 * of them charges anybody, so whoever stores a file for an owner has to call take(). remove() does
 * both, dropping the file and giving its size back.
 */
#include "files.h"

#include <QCryptographicHash>
#include <QMimeDatabase>

namespace standin {

namespace {

const qint64 limit = 5'000'000'000;
// A double, so that the divisions keep their fractions. The limit is in decimal bytes, so it shows
// as about 4768.37 MB.
const double megabyte = 1024 * 1024;

}

Files::Files(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.addRoot("GET", "/media/{**}", [this](const Call &call) { return serve(call.request); });
    router.addRoot("GET", "/storage/{**}", [this](const Call &call) { return serve(call.request); });
    router.addRoot("GET", "/npm/{**}", [this](const Call &call) { return serve(call.request); });       // emoji pictures
    router.add("POST", "/files/check-hash", [this](const Call &call) {
        const File *file = byHash(call.text("sha256").toLatin1());
        // The size has to agree as well as the hash. Hashes are stored as lower-case hex, so one
        // in capitals isn't found.
        const bool exists = file && file->data().size() == call.body["file_size"].toInteger();
        return QJsonObject{{"exists", exists}, {"stored_file_id", exists ? QJsonValue(file->id) : QJsonValue()}};
    });
    addStorageCalls(router);
}

void Files::addStorageCalls(Router &router)
{
    router.add("GET", "/storage", [this](const Call &call) {
        const double used = limit - free(call.me);
        return QJsonObject{{"storage_used_mb", used / megabyte}, {"storage_limit_mb", limit / megabyte},
                           {"storage_percent", used * 100 / limit}};
    });
    router.add("GET", "/me/storage", [this](const Call &call) { return QJsonObject{{"free", free(call.me)}}; });
    router.add("GET", "/chats/{chat}/storage", [this](const Call &call) {
        const qint64 left = free(m_world.chatOf(call).id);
        return QJsonObject{{"used", limit - left}, {"limit", limit}, {"free", left}};
    });
}

const File &Files::add(const Upload &content, const QString &folder)
{
    File file{m_world.newId(), {}, content};
    const QString suffix = QMimeDatabase().mimeTypeForName(content.type).preferredSuffix();
    // The id makes the path unique: a PNG with id 7 becomes files/7.png, served at
    // /media/files/7.png. A type without a known suffix gets "bin".
    file.path = QString("%1/%2.%3").arg(folder).arg(file.id).arg(suffix.isEmpty() ? "bin" : suffix);
    const QString address = "/media/" + file.path;
    if (folder != u"stories")                           // a message would lose it with the story
        m_byHash[QCryptographicHash::hash(content.data, QCryptographicHash::Sha256).toHex()] = address;
    return m_files[address] = file;
}

void Files::put(const QString &address, const QByteArray &data, const QString &type)
{
    // For "/storage/stickers/a/1.webp" the path is "stickers/a/1.webp" and the name "1.webp". A
    // file already at the address is replaced, and the new one has a new id.
    m_files[address] = {m_world.newId(), address.section('/', 2), {address.section('/', -1), type, data}};
}

const File *Files::byHash(const QByteArray &sha256) const
{
    // The hash leads to an address, not to the file, so a hash left behind by a removed file gives
    // null and no dangling pointer.
    const auto found = m_files.find(m_byHash.value(sha256));
    return found == m_files.end() ? nullptr : &found->second;
}

const File *Files::byId(Id id) const
{
    for (const auto &[address, file] : m_files) {
        if (file.id == id)
            return &file;
    }
    return nullptr;
}

qint64 Files::free(Id owner) const
{
    // Owners have no entry until something changes their room; until then the whole limit is free.
    return m_free.value(owner, limit);
}

void Files::take(Id owner, qint64 bytes)
{
    // giveBack passes a negative amount, which raises the room. Taking exactly what is left is
    // allowed, and a refusal comes before either number changes.
    const qint64 left = free(owner) - bytes;
    if (left < 0)
        throw Refusal(413, "Хранилище заполнено", {{"error", "Хранилище заполнено"}});
    m_free[owner] = left;
    // Owners are people or chats; only a chat keeps its own count as well.
    if (const auto chat = m_world.chats.find(owner); chat != m_world.chats.end())
        chat->second.storageUsed += bytes;
}

void Files::remove(const QString &address, Id owner)
{
    if (const auto gone = m_files.extract(address))
        giveBack(owner, gone.mapped().data().size());
}

Answer Files::serve(const Request &request) const
{
    const auto found = m_files.find(request.path);
    if (found == m_files.end())
        throw Refusal(404, "File not found");
    const File &file = found->second;
    Answer answer(200, file.data(), file.content.type.toLatin1());
    answer.headers = {{"Accept-Ranges", "bytes"}, {"Cache-Control", "max-age=3600"}};
    const QByteArray range = request.header("range");
    if (!range.startsWith("bytes="))
        return answer;

    const qint64 size = file.data().size();
    // Both ends are inclusive. Of 1000 bytes, "200-299" gives 100 bytes, "200-" runs to 999,
    // "900-2000" is cut to 900-999, and "-5000" starts at 0.
    const QList<QByteArray> ends = range.mid(6).split('-');
    const bool isFromEnd = ends.first().isEmpty();                  // "-500": the last 500 bytes
    const qint64 first = isFromEnd ? qMax<qint64>(0, size - ends.value(1).toLongLong()) : ends.first().toLongLong();
    const qint64 last = isFromEnd || ends.value(1).isEmpty() ? size - 1 : qMin(size - 1, ends[1].toLongLong());
    const QByteArray total = '/' + QByteArray::number(size);
    if (first > last) {
        answer.status = 416;
        answer.body.clear();
        answer.headers << std::pair("Content-Range", "bytes *" + total);
        return answer;
    }
    answer.status = 206;
    answer.body = file.data().mid(first, last - first + 1);
    answer.headers << std::pair("Content-Range", "bytes " + QByteArray::number(first) + '-' + QByteArray::number(last) + total);
    return answer;
}

}
