/*
 * Builds the menu of one message from a fixed table. messageMenu has factsOf boil the message and
 * its surroundings down to plain facts, then walks the entries in order and keeps those that the
 * caller supports and whose own test accepts the facts. The order of the table is thus the order
 * on the screen. A new action needs a value in the enum, a row in the table and a place in
 * supportedActions, or the default menu won't have it.
 */
#include "message_menu_item.h"

#include "screens/chat/files/file_card.h"
#include "utils/plural.h"

using namespace Qt::StringLiterals;

namespace {

// The tests in the table see nothing but this, which lets them be plain function pointers without
// captures. All of it comes from factsOf except canStopSharing, which messageMenu sets afterwards.
struct Facts
{
    bool isMine = false;
    bool isGroup = false;
    bool hasField = true;               // to write in
    bool canPin = false;
    bool isPinned = false;
    bool canStopSharing = false;
    bool canEdit = false;
    bool hasFailed = false;
    bool hasText = false;
    bool hasImage = false;
    bool canCopy = false;
    bool canShare = false;
    bool canSave = false;
    bool canOpen = false;
    qsizetype albumSize = 0;
};

bool canBeShared(const Attachment &file)
{
    return file.type == "image"_L1 || file.type == "video"_L1 || file.type == "voice"_L1 || file.type == "audio"_L1;
}

Facts factsOf(const Message &message, const MessageSurroundings &around, bool isPinned, bool canCopyMedia, bool hasTranscript)
{
    const QList<Attachment> files = filesOf(message, around.album);
    // One matching file in an album is enough. Without files each of these is false, so a message
    // of text alone offers neither Share nor Save nor Open.
    const auto hasFile = [&files](auto is) { return std::any_of(files.begin(), files.end(), is); };
    Facts facts;
    facts.isMine = around.myUserId == message.userId;
    facts.isGroup = around.isGroup;
    facts.hasField = !around.isChannel;
    // Pin and Unpin both hang on this, so a channel, a removed user and a message that is still
    // temporary get neither.
    facts.canPin = !around.isChannel && !around.isRemoved && !message.isTemporary();
    facts.isPinned = isPinned;
    facts.hasText = !message.text.isEmpty();
    // Only text can be edited: one's own picture without a caption has no Edit.
    facts.canEdit = facts.hasField && facts.isMine && facts.hasText && !around.isRemoved;
    facts.hasFailed = facts.isMine && message.isTemporary() && message.status == MessageStatus::failed;
    facts.hasImage = hasFile([](const Attachment &file) { return file.type == "image"_L1; });
    // canCopyMedia says whether the caller supports CopyMedia. With it, a picture without text
    // offers Copy alone, and a picture with text offers both Copy and CopyMedia, since the
    // latter's test asks for both. Without it, a picture needs text or a transcript to be copied.
    facts.canCopy = facts.hasText || hasTranscript || (canCopyMedia && facts.hasImage);
    facts.canShare = hasFile(canBeShared);
    facts.canSave = hasFile([](const Attachment &file) { return !file.isLocation(); });
    facts.canOpen = hasFile([](const Attachment &file) {
        // What remains are files that are neither pictures, recordings, videos nor places.
        return file.type != "image"_L1 && !file.isVideo() && !file.isAudio() && !file.isVoice() && !file.isLocation();
    });
    facts.albumSize = around.album.size();
    return facts;
}

using Label = QString (*)(Language);

// Rows are filled by position. Both flags at the end may be left out, but isDanger can't be given
// without runsAtOnce before it, hence `later` in the rows for Report and Delete. A null label
// stands for a text that comes from elsewhere.
struct Entry
{
    MessageMenuItem::Action action;
    const char *name;
    Label label;
    const char *icon;
    bool (*isShown)(const Facts &);
    bool runsAtOnce = false;
    bool isDanger = false;
};

bool always(const Facts &)
{
    return true;
}

constexpr bool atOnce = true, later = false, danger = true;

using Item = MessageMenuItem;

// Unpin and Pin test isPinned in opposite ways, so at most one of them is shown.
constexpr Entry entries[] = {
    {Item::ShowReaders, "readers", nullptr, "done_all", [](const Facts &is) { return is.isMine && is.isGroup; }},
    {Item::SendAgain, "sendAgain", interfaceText<"sendAgain">, "refresh", [](const Facts &is) { return is.hasFailed; }, atOnce},
    {Item::Answer, "answer", interfaceText<"reply">, "reply", [](const Facts &is) { return is.hasField; }},
    {Item::Unpin, "unpin", interfaceText<"unpin">, "push_pin", [](const Facts &is) { return is.canPin && is.isPinned; }},
    {Item::Pin, "pin", interfaceText<"pin">, "push_pin", [](const Facts &is) { return is.canPin && !is.isPinned; }},
    {Item::StopSharing, "stopSharing", [](Language) { return fixedText<"placeStop">(); }, "location_off",
     [](const Facts &is) { return is.isMine && is.canStopSharing; }, atOnce, danger},
    {Item::Edit, "edit", interfaceText<"edit">, "edit", [](const Facts &is) { return is.canEdit; }},
    {Item::Copy, "copy", interfaceText<"copy">, "content_copy", [](const Facts &is) { return is.canCopy; }, atOnce},
    {Item::CopyMedia, "copyMedia", interfaceText<"copyMedia">, "photo_library",
     [](const Facts &is) { return is.hasImage && is.hasText; }, atOnce},
    {Item::Forward, "forward", interfaceText<"forward">, "forward", always},
    {Item::Share, "share", interfaceText<"share">, "share", [](const Facts &is) { return is.canShare; }},
    {Item::Save, "save", interfaceText<"save">, "save_alt", [](const Facts &is) { return is.canSave; }, atOnce},
    {Item::Open, "open", interfaceText<"open">, "open_in_new", [](const Facts &is) { return is.canOpen; }},
    {Item::Report, "report", interfaceText<"report">, "flag", [](const Facts &is) { return !is.isMine; }, later, danger},
    {Item::Delete, "delete", interfaceText<"delete">, "delete_outline", always, later, danger},
    {Item::Select, "select", interfaceText<"select">, "check_circle_outline", always},
};

QString selectAlbum(qsizetype size)
{
    // The text must hold three words with single spaces between them: forms[2] is read without a
    // check.
    const QStringList forms = fixedText<"elementForms">().split(u' ');
    return fixedText<"selectElements">().arg(size).arg(russianPlural(size, forms[0], forms[1], forms[2]));
}

} // namespace

const QSet<MessageMenuItem::Action> &supportedActions()
{
    // Built at the first call and kept until the program ends, so the reference may be held on to.
    static const QSet<Item::Action> supported{
        Item::ShowReaders, Item::SendAgain, Item::Answer, Item::Pin, Item::Unpin, Item::StopSharing, Item::Edit, Item::Copy,
        Item::CopyMedia, Item::Forward, Item::Share, Item::Save, Item::Open, Item::Report, Item::Delete, Item::Select,
    };
    return supported;
}

QList<MessageMenuItem> messageMenu(const Message &message, const MessageSurroundings &around, bool isPinned, Language language,
                                   const QSet<MessageMenuItem::Action> &supported, bool hasTranscript, bool canStopSharing)
{
    Facts facts = factsOf(message, around, isPinned, supported.contains(Item::CopyMedia), hasTranscript);
    facts.canStopSharing = canStopSharing;
    QList<MessageMenuItem> items;
    for (const Entry &entry : entries) {
        // Support alone isn't enough: SendAgain, though supported, stays away from a message that
        // hasn't failed.
        if (!supported.contains(entry.action) || !entry.isShown(facts))
            continue;
        // An album of 3 is offered as a whole, with its number in the label. Sizes 0 and 1 keep
        // the usual word.
        const bool isAlbum = entry.action == Item::Select && facts.albumSize > 1;
        const QString label = isAlbum ? selectAlbum(facts.albumSize) : entry.label ? entry.label(language) : QString();
        // Here isDanger comes before runsAtOnce, the other way round than in Entry. Both are bool,
        // so the compiler wouldn't notice if they were swapped.
        items.append({entry.action, QLatin1StringView(entry.name), label, QLatin1StringView(entry.icon), entry.isDanger, entry.runsAtOnce});
    }
    return items;
}
