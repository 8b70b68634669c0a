#include "movie_file.h"

#include "lottie_file.h"
#include "picture_movie.h"

std::shared_ptr<MovieFile> MovieFile::open(const QString &path, const std::shared_ptr<Animator> &animator, std::stop_token stop)
{
    if (std::shared_ptr<MovieFile> pictures = PictureMovie::open(path, stop))
        return pictures;
    return LottieFile::open(path, animator);
}
