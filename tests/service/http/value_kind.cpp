/*
 * Checks JSON values, and texts read as such, against short descriptions of members. faultIn and
 * faultInTexts try the forms of a description in turn with faultInOne, which cuts each member into
 * name and kind and asks fits. For a record, fits goes back to faultIn, so objects can nest.
 * Success is a null QString throughout; a text that is merely empty would count as a fault.
 */
#include "value_kind.h"

#include <QDateTime>
#include <QHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>

#include <functional>

namespace standin::value_kind {

namespace {

// toInteger gives 0 for a fraction, so 2.5 is compared with 0 and fails, while 2.0 passes as 2.
bool isWhole(const QJsonValue &value) { return value.isDouble() && value.toDouble() == double(value.toInteger()); }

// anchoredPattern makes the whole text match and not just a piece of it.
std::function<bool(const QJsonValue &)> matching(const char *pattern)
{
    return [expression = QRegularExpression(QRegularExpression::anchoredPattern(pattern))](const QJsonValue &value) {
        return value.isString() && expression.match(value.toString()).hasMatch();
    };
}

const QHash<QString, std::function<bool(const QJsonValue &)>> &plainKinds()
{
    // period asks toInteger for -1 where there is no whole number: with the usual 0, a text would
    // pass as the 0 in its list.
    static const QHash<QString, std::function<bool(const QJsonValue &)>> kinds{
        {"text", [](const QJsonValue &value) { return value.isString(); }},
        {"filled", [](const QJsonValue &value) { return !value.toString().isEmpty(); }},
        {"id", [](const QJsonValue &value) { return isWhole(value) && value.toInteger() > 0; }},
        {"int", isWhole},
        {"count", [](const QJsonValue &value) { return isWhole(value) && value.toInteger() >= 0; }},
        {"number", [](const QJsonValue &value) { return value.isDouble(); }},
        {"period", [](const QJsonValue &value) { return QList<qint64>{0, 900, 3600, 28800}.contains(value.toInteger(-1)); }},
        {"bool", [](const QJsonValue &value) { return value.isBool(); }},
        {"true", [](const QJsonValue &value) { return value.toBool(); }},
        {"null", [](const QJsonValue &value) { return value.isNull(); }},
        {"file", [](const QJsonValue &value) { return value.toString() == u"file"; }},
        {"object", [](const QJsonValue &value) { return value.isObject(); }},
        {"time", [](const QJsonValue &value) { return QDateTime::fromString(value.toString(), Qt::ISODate).isValid(); }},
        {"date", matching(R"(\d{4}-\d\d-\d\d)")},
        {"digits", matching(R"(\d+)")},
        {"phone", matching(R"(\+\d+)")},
        {"uuid", matching("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}")},
        {"sha256", matching("[0-9a-f]{64}")},
    };
    return kinds;
}

const QHash<QString, QString> &records()
{
    // Descriptions in the same language, which may name each other, as meta names emoji and story.
    // fits looks here before plainKinds, so a name in both would mean the record.
    static const QHash<QString, QString> records{
        {"meta", "custom_emoji?:emoji[]+ link_preview?:object no_link_preview?:true story_reply?:story"
                 " effect?:=slam|gentle|shake|bounce|loud|pulse|sway|jelly|rainbow|float|spin|flip|drop|quake|gold|orbit"},
        {"emoji", "o:count l:count id:id thumb:text pack?:count e?:text t?:text url?:text webp?:text? paint?:bool"},
        {"story", "story_id?:id author_id:id media_type:=image|video caption?:text?"},
        {"platform", "os_version?:text"},
        {"point", "lat:number lng:number accuracy_m:int at:time heading?:number"},
        {"ship", "x:count y:count len:count horizontal:bool"},
        {"tile", "r:count c:count letter:filled blank?:bool"},
    };
    return records;
}

bool fits(const QJsonValue &value, QString kind)
{
    // Suffixes are read from the end: id[50]+ loses "+", then "[50]", and id is left for each
    // item. A fixed text must therefore not end in one of these signs.
    if (kind.endsWith('?')) {
        kind.chop(1);
        return value.isNull() || fits(value, kind);
    }
    if (kind.endsWith('+')) {
        kind.chop(1);
        // Anything but a list or an object counts as empty here, so a text never fits a kind with
        // "+"; filled is the kind for that.
        return (!value.toArray().isEmpty() || !value.toObject().isEmpty()) && fits(value, kind);
    }
    static const QRegularExpression brackets(R"(\[(\d*)\]$)");
    if (const QRegularExpressionMatch list = brackets.match(kind); list.hasMatch()) {
        kind.chop(list.capturedLength());
        const QJsonArray items = value.toArray();
        const bool isTooLong = !list.captured(1).isEmpty() && items.size() > list.captured(1).toInt();
        const auto isOne = [&kind](const QJsonValue &item) { return fits(item, kind); };
        // toArray makes an empty list of anything else, and all_of is true for that, so isArray
        // has to be asked as well.
        return value.isArray() && !isTooLong && std::all_of(items.begin(), items.end(), isOne);
    }
    if (kind.startsWith('='))
        return value.isString() && kind.mid(1).split('|').contains(value.toString());
    if (records().contains(kind))
        return value.isObject() && faultIn(value.toObject(), records()[kind]).isNull();
    const auto test = plainKinds().find(kind);
    // Reached only with a value to test, so a misspelt kind doesn't show before a request sends
    // that member.
    if (test == plainKinds().end())
        qFatal("there is no kind \"%s\"", qPrintable(kind));
    return (*test)(value);
}

struct Member
{
    explicit Member(const QString &text)
        : name(text.section(':', 0, 0)), kind(text.section(':', 1)), isOptional(name.endsWith('?'))
    {
        if (isOptional)
            name.chop(1);
    }

    // Declared before isOptional, which is initialized from it while the question mark is still
    // on.
    QString name;
    QString kind;
    bool isOptional;
};

QString faultInOne(const QJsonObject &object, const QString &members)
{
    QStringList unknown = object.keys();
    for (const QString &text : members.split(' ', Qt::SkipEmptyParts)) {
        const Member member(text);
        // Undefined means missing. A null that was sent is something else and goes on to fits.
        const QJsonValue value = object[member.name];
        unknown.removeOne(member.name);
        if (value.isUndefined() && !member.isOptional)
            return member.name + " is missing";
        // QJsonDocument holds no bare value, hence the list around it, as in: user_id is no id:
        // ["5"]
        if (!value.isUndefined() && !fits(value, member.kind))
            return member.name + " is no " + member.kind + ": " + QJsonDocument(QJsonArray{value}).toJson(QJsonDocument::Compact);
    }
    return unknown.isEmpty() ? QString() : "nobody knows " + unknown.join(", ");
}

// A text is read as what it stands for, where it stands for something.
QJsonValue valueOf(const QString &text, const QString &kind)
{
    // These kinds want a text even where it looks like a number: "123" for digits has to stay one.
    static const QRegularExpression isText("^(=|text|filled|file|digits|phone|date|time|uuid)");
    if (kind.contains(isText))
        return text;
    // fromJson needs the brackets: 5 becomes [5] and gives a number. What can't be read, or gives
    // two items like 1,2, stays a text.
    const QJsonArray read = QJsonDocument::fromJson('[' + text.toUtf8() + ']').array();
    return read.size() == 1 ? read.first() : QJsonValue(text);
}

}

QString faultIn(const QJsonObject &object, const QString &members)
{
    QStringList faults;
    for (const QString &form : members.split(" | ")) {
        faults << faultInOne(object, form);
        if (faults.last().isNull())
            return {};
    }
    return faults.join("; or ");
}

QString faultInTexts(const QList<std::pair<QString, QString>> &texts, const QString &members)
{
    static const QRegularExpression index(R"(\[\d+\]$)");
    QStringList faults;
    for (const QString &form : members.split(" | ")) {
        // Texts are read anew for each form, as the kind decides: "true" stays a text for =true,
        // but becomes a bool for true.
        QHash<QString, QString> kinds;
        for (const QString &text : form.split(' ', Qt::SkipEmptyParts)) {
            const Member member(text);
            kinds[member.name] = member.kind;
        }
        QJsonObject object;
        for (const auto &[name, text] : texts) {
            const QString plain = QString(name).remove(index);      // "ids[0]", "ids[1]" are a list
            QJsonArray items = object.value(plain).toArray();
            items.append(valueOf(text, kinds.value(plain)));
            // ids[0]=4 and ids[1]=7 grow to [4] and then [4,7], in order of arrival. Without an
            // index, a repeated name keeps its last value.
            object[plain] = plain == name ? items.last() : QJsonValue(items);
        }
        faults << faultInOne(object, form);
        if (faults.last().isNull())
            return {};
    }
    return faults.join("; or ");
}

}
