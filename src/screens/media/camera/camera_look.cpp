/*
 * Stateless helpers with which CameraShooting picks a camera, zoom buttons and the next flash
 * setting.
 */
#include "camera_look.h"

using namespace Qt::StringLiterals;

namespace camera_look {

static int facing(const QList<CameraInfo> &cameras, CameraInfo::Facing facing)
{
    const auto found = std::find_if(cameras.begin(), cameras.end(), [=](const CameraInfo &camera) { return camera.facing == facing; });
    return found == cameras.end() ? -1 : int(found - cameras.begin());
}

QList<ZoomLevel> zoomLevels(double minZoom, double maxZoom)
{
    QList<ZoomLevel> levels;
    const auto add = [&](double level, const QString &label) {
        // A level that is already there gets the new label instead of a second button. With a
        // range of 2 to 8, the clamp below turns 1 into 2, and adding 2 then renames that button
        // from "1" to "2".
        for (ZoomLevel &known : levels) {
            if (known.level == level) {
                known.label = label;
                return;
            }
        }
        levels.append({level, label});
    };
    if (minZoom <= 0.6)
        add(minZoom, u"0.5"_s);
    // The inner max keeps the bounds in order, which std::clamp requires.
    add(std::clamp(1.0, minZoom, std::max(minZoom, maxZoom)), u"1"_s);
    if (maxZoom >= 2)
        add(2, u"2"_s);
    if (maxZoom >= 5)
        add(5, u"5"_s);
    // One level is no choice, so a range of 1 to 1.5 gives no buttons.
    return levels.size() < 2 ? QList<ZoomLevel>() : levels;
}

CameraDevice::Flash nextFlash(CameraDevice::Flash flash, bool isVideoMode)
{
    using Flash = CameraDevice::Flash;
    if (isVideoMode)
        return flash == Flash::Off ? Flash::Torch : Flash::Off;
    return flash == Flash::Off ? Flash::Auto : flash == Flash::Auto ? Flash::Always : Flash::Off;
}

QString flashIcon(CameraDevice::Flash flash)
{
    return flash == CameraDevice::Off ? u"flash_off"_s : flash == CameraDevice::Auto ? u"flash_auto"_s : u"flash_on"_s;
}

int firstCamera(const QList<CameraInfo> &cameras)
{
    const int back = facing(cameras, CameraInfo::Back);
    return back < 0 && !cameras.isEmpty() ? 0 : back;
}

int otherCamera(const QList<CameraInfo> &cameras, int index)
{
    // Also guards cameras[index] against an empty list, as canTurn() may ask before any are
    // listed.
    if (cameras.size() < 2)
        return -1;
    const int other = facing(cameras, cameras[index].facing == CameraInfo::Back ? CameraInfo::Front : CameraInfo::Back);
    return other == index ? -1 : other;
}

} // namespace camera_look
