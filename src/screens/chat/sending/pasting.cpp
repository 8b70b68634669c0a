#include "pasting.h"

#include "file_sending.h"
#include "platform/clipboard.h"
#include "platform/folders.h"
#include "providers/session_providers.h"
#include "screens/chat/composer/composer.h"
#include "screens/chat/previews/file_drop.h"
#include "utils/background.h"
#include "utils/html_markup.h"
#include "utils/new_file.h"

using namespace Qt::StringLiterals;

Pasting::Pasting(SessionProviders &providers, Clipboard &clipboard, Composer &composer, FileSending &files, FileDrop &drop, QObject *parent)
    : QObject(parent), m_providers(providers), m_clipboard(clipboard), m_composer(composer), m_files(files), m_drop(drop)
{
}

void Pasting::handleClipboardPaste()
{
    inBackground(paste(true));
}

void Pasting::handleMobilePaste()
{
    inBackground(paste(false));
}

QCoro::Task<> Pasting::paste(bool withMarkup)
{
    const Turn life = m_files.life();
    if (const QStringList files = m_clipboard.files(); !files.isEmpty()) {       // copied in a file manager
        m_drop.drop(files);
        co_return;
    }
    QByteArray image;
    if (!m_clipboard.html().contains("<table"_L1, Qt::CaseInsensitive))     // of a spreadsheet's cells it is only their picture
        image = co_await m_clipboard.image();
    if (!life.isCurrent())
        co_return;
    if (image.isEmpty()) {
        insertText(withMarkup);
        co_return;
    }
    QString path;
    try {
        const auto write = [=, folder = m_providers.folders.temporary] {
            return newFile(folder, withMarkup ? u"clipboard_"_s : u"pasted_"_s, u".png"_s, image);
        };
        path = co_await m_writer.run(write);
    } catch (const std::exception &failure) {
        qWarning("[ChatScreen] Clipboard paste error: %s", failure.what());
    }
    if (!life.isCurrent())
        co_return;
    if (path.isEmpty())
        insertText(false);
    else
        co_await m_drop.showMedium(path);
}

void Pasting::insertText(bool withMarkup)
{
    const QString markup = withMarkup ? clipboardMarkup() : QString();
    if (!markup.isEmpty())
        emit m_composer.insertionWanted(markup);
    else if (!m_clipboard.text().isEmpty())
        emit plainTextWanted();
}

QString Pasting::clipboardMarkup() const
{
    const auto lengthOf = [](const QString &text, const char *none) {
        return text.isNull() ? QString(none) : u"%1 chars"_s.arg(text.size());
    };
    const QString html = m_clipboard.html();
    DebugLogService::chat(u"paste: html="_s + lengthOf(html, "null"));
    if (html.isEmpty())
        return {};
    const QString markup = htmlToMarkup(html);
    DebugLogService::chat(u"paste: markup="_s + lengthOf(markup, "none"));
    return markup;
}
