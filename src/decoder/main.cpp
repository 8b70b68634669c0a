#include "animation.h"
#include "apart/decoder_messages.h"
#include "apart/message_socket.h"
#include "apart/shared_memory.h"
#include "apart/small_program.h"
#include "confined/process.h"
#include "confined/system_calls.h"
#include "picture.h"

#include <QBuffer>

#include <chrono>
#include <map>

#include <unistd.h>

// Reads pictures and draws animations for the program. They come from strangers: one that crashes, or takes too much time or
// memory, ends this process, and the program starts another.

using namespace std::chrono_literals;
using namespace decoder;

namespace {

using Time = std::chrono::microseconds;                             // of the processor's
constexpr Time s_patience = 2s, s_patienceForFrame = 200ms;         // at first, and for each frame more
constexpr Time s_patienceForPixels = 200ms;                         // for each million of a picture
constexpr Time s_patienceForRows = 20ms;                            // for each million that is never in memory
constexpr auto s_turn = 8ms;                                        // then others are drawn
constexpr rlim_t s_memoryForAnimations = 512 << 20;
constexpr rlim_t s_memoryForPictures = 128 << 20, s_memoryForPixel = 16;
constexpr rlim_t s_mostMemory = s_memoryForPictures + s_memoryForPixel * mostPixelsOfOwn;

struct File
{
    std::unique_ptr<Animation> animation;
    std::unique_ptr<Picture> picture;
    Time mostPatience = s_patience, patience = mostPatience;
    qint64 pixels = 0;                              // that it may hold in memory
};

// Later none can be loaded.
void loadPictureReaders()
{
    for (const char *format : {"jpeg", "gif", "webp", "ico"}) {
        QBuffer nothing;
        nothing.open(QIODevice::ReadOnly);
        QImageReader reader(&nothing, format);
        reader.setAutoDetectImageFormat(false);
        reader.canRead();
    }
    QImageReader::setAllocationLimit(mostMegabytes);
}

// The kernel ends the process when the work takes longer than its file may.
void spend(File &file, const auto &work)
{
    confined::spendAtMost(file.patience);
    work();
    file.patience = confined::spendAtMost(Time(0));
}

void spendOnFrame(File &file, const auto &work)
{
    file.patience = std::min(file.mostPatience, file.patience + s_patienceForFrame);
    spend(file, work);
}

class Decoder
{
public:
    void serve();

private:
    void tell(const auto &answer) const { sendMessage(SmallProgram::socketHandle, answer); }
    std::unique_ptr<QFile> takeFile();
    void limitMemoryOfPictures() const;
    AnimationFacts openAnimation(File &file);
    Drawn drawAnimation(File &file);
    PictureFacts openPicture(File &file);
    Frame readPicture(File &file);

    std::map<std::uint32_t, File> m_files;
    Request m_request;
    int m_handle = -1;                              // what came with it
};

std::unique_ptr<QFile> Decoder::takeFile()
{
    auto file = std::make_unique<QFile>();
    file->open(m_handle, QIODevice::ReadOnly, QFileDevice::AutoCloseHandle);
    return file;
}

AnimationFacts Decoder::openAnimation(File &file)
{
    confined::limitMemory(s_memoryForAnimations);
    spend(file, [&] { file.animation = Animation::open(takeFile()->readAll()); });
    return file.animation ? AnimationFacts{std::uint32_t(file.animation->frameCount()), file.animation->frameRate()} : AnimationFacts();
}

// One at least, and no more than others can wait for.
Drawn Decoder::drawAnimation(File &file)
{
    const SharedMemory memory = SharedMemory::from(m_handle);
    const auto begin = std::chrono::steady_clock::now();
    const std::size_t size = std::size_t(m_request.width) * m_request.height;
    auto *pixels = reinterpret_cast<std::uint32_t *>(memory.data());
    Drawn drawn;
    while (drawn.count < m_request.count && (drawn.count == 0 || std::chrono::steady_clock::now() - begin < s_turn)) {
        spendOnFrame(file, [&] { file.animation->draw(m_request.frames[drawn.count], pixels, m_request.width, m_request.height); });
        pixels += size;
        ++drawn.count;
    }
    return drawn;
}

void Decoder::limitMemoryOfPictures() const
{
    rlim_t most = s_memoryForPictures;
    for (const auto &[number, file] : m_files)
        most += s_memoryForPixel * rlim_t(file.pixels);
    confined::limitMemory(most);
}

PictureFacts Decoder::openPicture(File &file)
{
    limitMemoryOfPictures();
    spend(file, [&] { file.picture = Picture::open(takeFile(), m_request.wish); });
    if (!file.picture)
        return {};
    // A photo with more than are wanted is read row by row, and made smaller by halves. That is quick, too.
    const PictureFacts &facts = file.picture->facts();
    const qint64 pixels = file.picture->pixels(), read = qint64(facts.readWidth) * facts.readHeight;
    file.pixels = std::min(pixels, m_request.wish.isShrunkLater ? m_request.wish.most : std::max<qint64>(m_request.wish.most, 4 * read));
    const Time more = (s_patienceForPixels * file.pixels + s_patienceForRows * (pixels - file.pixels)) / 1'000'000;
    file.mostPatience += more;
    file.patience += more;
    limitMemoryOfPictures();
    return facts;
}

Frame Decoder::readPicture(File &file)
{
    SharedMemory memory = SharedMemory::from(m_handle);
    while (file.picture->next() < m_request.frames[0])
        spendOnFrame(file, [&] { file.picture->skip(); });
    Frame frame;
    spendOnFrame(file, [&] { frame = file.picture->read({int(m_request.width), int(m_request.height)}, m_request.hasProfile, memory); });
    return frame;
}

void Decoder::serve()
{
    while (receiveMessage(SmallProgram::socketHandle, m_request, m_handle)) {
        if (m_request.kind == Request::Close) {
            m_files.erase(m_request.file);
            continue;
        }
        File &file = m_files[m_request.file];
        switch (m_request.kind) {
        case Request::OpenAnimation: tell(openAnimation(file)); break;
        case Request::DrawAnimation: tell(drawAnimation(file)); break;
        case Request::OpenPicture: tell(openPicture(file)); break;
        default: tell(readPicture(file)); break;
        }
    }
}

} // namespace

int main()
{
    confined::begin("kolta-decoder");
    qputenv("QT_NO_GLIB", "1");                             // whose threads want more than they may
    loadPictureReaders();
    confined::endFirst();
    confined::limitMemory(s_mostMemory, s_mostMemory);      // no copy can allow itself more
    confined::startCopies([] {
        confined::beSilent();
        if (!SystemCalls().allowNoOther())
            _exit(SmallProgram::cannotBeConfined);
        Decoder().serve();
    });
}
