#include "attachment_sign.h"

using namespace Qt::Literals::StringLiterals;

namespace {

struct Row
{
    Attachment::Kind kind;
    QLatin1StringView type;                 // of its messages
    QString (*name)(Language);
    QLatin1StringView icon;
    QLatin1StringView iconOfType;
};

constexpr Row rows[] = {
    {Attachment::Location, "location"_L1, interfaceText<"location">, "insert_drive_file"_L1, {}},
    {Attachment::Sticker, "sticker"_L1, interfaceText<"sticker">, "photo"_L1, "sentiment_satisfied"_L1},
    {Attachment::Image, "image"_L1, interfaceText<"photo">, "photo"_L1, "photo"_L1},
    {Attachment::Video, "video"_L1, interfaceText<"video">, "videocam"_L1, "videocam"_L1},
    {Attachment::Voice, "voice"_L1, interfaceText<"voiceMessage">, "mic_none"_L1, "mic_none"_L1},
    {Attachment::Audio, "audio"_L1, interfaceText<"audio">, "music_note"_L1, "music_note"_L1},
    {Attachment::File, "file"_L1, interfaceText<"file">, "insert_drive_file"_L1, "insert_drive_file"_L1},
};

constexpr bool hasEachKind()
{
    for (size_t kind = 0; kind < std::size(rows); ++kind) {
        if (rows[kind].kind != Attachment::Kind(kind))
            return false;
    }
    return std::size(rows) == Attachment::File + 1;
}
static_assert(hasEachKind(), "a row for each kind, in their order");

const Row *rowOf(const QString &type)
{
    const auto row = std::find_if(std::begin(rows), std::end(rows), [&type](const Row &row) { return row.type == type; });
    return row == std::end(rows) ? nullptr : row;
}

} // namespace

QString attachment_sign::name(const Attachment &attachment, Language language)
{
    if (attachment.isLocation() && attachment.live)
        return interfaceText<"liveLocation">(language);
    return rows[attachment.kind()].name(language);
}

QString attachment_sign::icon(const Attachment &attachment)
{
    return rows[attachment.kind()].icon;
}

QString attachment_sign::nameOfType(const QString &type, Language language)
{
    const Row *row = rowOf(type);
    return row ? row->name(language) : QString();
}

QString attachment_sign::iconOfType(const QString &type)
{
    const Row *row = rowOf(type);
    return row ? row->iconOfType : QString();
}
