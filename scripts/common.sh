# shellcheck shell=bash
# What ./run, ./test, ./bench and .ci/run share: sourced from the top folder of the checkout.
set -euo pipefail

export HOME="${HOME:-/root}"
build=build
options=()                  # for cmake, when the folder is new

# Everything that the program needs from Debian 12 and later, or from Ubuntu 24.04, to be built, run and tested.
packages=(
    # the build
    g++ cmake ninja-build pkg-config ccache mold
    qt6-base-dev qt6-base-private-dev qt6-declarative-dev qt6-declarative-private-dev qt6-websockets-dev
    qt6-httpserver-dev qt6-multimedia-dev qt6-positioning-dev qt6-shadertools-dev qt6-svg-dev qt6-5compat-dev
    qt6-l10n-tools qcoro-qt6-dev qtkeychain-qt6-dev libsecret-1-dev libpulse-dev
    libsqlitecpp-dev libsqlite3-dev zlib1g-dev libssl-dev libjpeg-dev libxcb1-dev libseccomp-dev
    libmpv-dev librlottie-dev libqrcodegencpp-dev libgl-dev
    protobuf-compiler libprotobuf-dev fonts-inter fonts-material-design-icons-iconfont hunspell-ru
    # the running program
    qml6-module-qtquick qml6-module-qtquick-window qml6-module-qtquick-controls qml6-module-qtquick-layouts
    qml6-module-qtquick-templates qml6-module-qtquick-shapes qml6-module-qtqml qml6-module-qtqml-models
    qml6-module-qtqml-workerscript qml6-module-qt5compat-graphicaleffects qml6-module-qt-labs-platform
    qml6-module-qtmultimedia
    qt6-image-formats-plugins qt6-translations-l10n fonts-noto-core fonts-noto-color-emoji ffmpeg xdg-utils desktop-file-utils
    libgl1-mesa-dri libqt6positioning6-plugins
    # the tests
    xvfb dbus gnome-keyring openbox metacity xdotool iproute2 pulseaudio-utils
)
# The build fetches a few packages with npm. A Node from elsewhere brings its own, and Debian's would clash with it.
command -v npm > /dev/null || packages+=(nodejs npm)
# Only one of curl's development packages can be there, and either has the header that the build needs. The library itself comes
# with curl's own program.
if dpkg -s libcurl4-gnutls-dev &> /dev/null; then packages+=(curl); else packages+=(libcurl4-openssl-dev); fi
# The test of a real call starts sound servers of its own. Where PipeWire serves the desktop, this one would push it aside.
command -v pipewire > /dev/null || packages+=(pulseaudio)

say() { printf '\n== %s\n' "$*"; }

as_root() {
    if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi
}

missing_of() {              # package...
    local installed package
    installed=" $(dpkg-query -W -f '${db:Status-Status}:${Package}\n' 2>/dev/null | sed -n 's/^installed://p' | tr '\n' ' ')"
    for package; do
        [[ $installed == *" $package "* ]] || echo "$package"
    done
}

install_packages() {
    local missing
    mapfile -t missing < <(missing_of "${packages[@]}")
    if [ ${#missing[@]} != 0 ]; then
        say "Asking what the system has of ${#missing[@]} missing packages"
        as_root apt-get update -q
    fi
    # Releases that have SVG's plug-ins in a package of their own need both: without them icons can't be read, and the
    # program misses what Wayland can do. On a new machine apt knows of them only now.
    if apt-cache show qt6-svg-plugins &> /dev/null; then
        mapfile -t -O ${#missing[@]} missing < <(missing_of qt6-svg-plugins qt6-wayland)
    fi
    [ ${#missing[@]} = 0 ] && return
    say "Installing ${#missing[@]} packages: ${missing[*]}"
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends \
        -o DPkg::Lock::Timeout=600 -o Dpkg::Use-Pty=0 "${missing[@]}"
}

# build_targets [target...]: none means everything. At most one compiler for each 1.5 GB of memory.
build_targets() {
    say "Building${*:+ $*}"
    if [ ! -f $build/build.ninja ] || [ -f $build/missing-packages ]; then
        cmake -S . -B $build -G Ninja "${options[@]}"
    fi
    local memory processors jobs
    memory=$(awk '/^MemAvailable/ { print int($2 / 1500000) }' /proc/meminfo)
    processors=$(nproc)
    jobs=$((memory < processors ? memory : processors))
    cmake --build $build --parallel $((jobs > 1 ? jobs : 1)) ${*:+--target "$@"}
}
