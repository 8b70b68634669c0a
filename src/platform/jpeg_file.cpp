#include "jpeg_file.h"

#include "picture_file.h"

#include <QColorSpace>

#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include <jpeglib.h>

namespace {

struct Failure : jpeg_error_mgr
{
    jmp_buf back;
    char text[JMSG_LENGTH_MAX] = {};
};

struct Encoded
{
    unsigned char *bytes = nullptr;
    unsigned long size = 0;
    ~Encoded() { std::free(bytes); }
};

void giveUp(j_common_ptr codec)                 // the library would end the program
{
    auto *failure = static_cast<Failure *>(codec->err);
    failure->format_message(codec, failure->text);
    std::longjmp(failure->back, 1);
}

// Nothing in here may need to be destroyed.
bool encode(const uchar *pixels, qsizetype lineLength, int width, int height, int quality, const QByteArray &profile,
            Encoded &result, Failure &failure)
{
    jpeg_compress_struct codec;
    codec.err = jpeg_std_error(&failure);
    failure.error_exit = giveUp;
    if (setjmp(failure.back)) {
        jpeg_destroy_compress(&codec);
        return false;
    }
    jpeg_create_compress(&codec);
    jpeg_mem_dest(&codec, &result.bytes, &result.size);
    codec.image_width = width;
    codec.image_height = height;
    codec.input_components = 3;
    codec.in_color_space = JCS_RGB;
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, quality, TRUE);
    codec.comp_info[0].h_samp_factor = 1;
    codec.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&codec, TRUE);
    if (!profile.isEmpty())
        jpeg_write_icc_profile(&codec, reinterpret_cast<const JOCTET *>(profile.data()), profile.size());
    while (codec.next_scanline < codec.image_height) {
        auto *line = const_cast<JSAMPROW>(pixels + lineLength * codec.next_scanline);
        jpeg_write_scanlines(&codec, &line, 1);
    }
    jpeg_finish_compress(&codec);
    jpeg_destroy_compress(&codec);
    return true;
}

} // namespace

QByteArray jpegOf(const QImage &picture, int quality)
{
    const QImage pixels = onPaper(picture).convertToFormat(QImage::Format_RGB888);
    const QByteArray profile = picture.colorSpace().iccProfile();
    Encoded result;
    Failure failure;
    if (!encode(pixels.constBits(), pixels.bytesPerLine(), pixels.width(), pixels.height(), quality, profile, result, failure))
        throw std::runtime_error(failure.text);
    return {reinterpret_cast<const char *>(result.bytes), qsizetype(result.size)};
}
