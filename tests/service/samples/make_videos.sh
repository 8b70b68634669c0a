#!/bin/sh
# Makes the two sample videos and their still pictures beside this script. Needs ffmpeg.
set -e
cd "$(dirname "$0")"
make() {
    ffmpeg -v error -y -f lavfi -i "$2" -f lavfi -i "sine=frequency=330:duration=$3,tremolo=f=3:d=0.8" -t "$3" \
        -c:v libx264 -preset veryslow -crf 30 -pix_fmt yuv420p -c:a aac -b:a 32k -ac 1 -movflags +faststart "$1"
}
make video.mp4 "gradients=size=640x360:rate=24:speed=0.02:c0=0x3f6fb5:c1=0xf2b36b:c2=0x6fc29a:n=3:seed=7" 8
make round.mp4 "gradients=size=480x480:rate=24:speed=0.03:type=radial:c0=0xffe0a8:c1=0xd96b6b:c2=0x6d5bb5:n=3:seed=3" 5
for name in video round; do
    ffmpeg -v error -y -ss 2 -i $name.mp4 -frames:v 1 -q:v 6 $name.jpg
done
