# Renders the frame under the playhead of the open timeline.

# The numbers that drop-frame timecode leaves out at the start of a minute, except of every tenth, by rate.
DROPPED = {30: 2, 60: 4}


def frames_in(timecode, rate_setting, fps):
    try:
        hours, minutes, seconds, frames = map(int, re.split("[:;]", timecode))
    except ValueError:
        return 0
    rate, minutes = round(fps), hours * 60 + minutes
    dropped = DROPPED.get(rate, 0) if is_drop_frame(rate_setting, timecode) else 0
    return (minutes * 60 + seconds) * rate + frames - dropped * (minutes - minutes // 10)


def source_position(timeline, offset, fps):
    """Seconds into the clip and the clip's rate; those of the timeline where Resolve doesn't tell."""
    seconds, rate = offset / fps, fps
    with suppress(Exception):
        item = timeline.GetCurrentVideoItem()
        if item:
            clip = item.GetMediaPoolItem()
            rate = first_number(clip and clip.GetClipProperty("FPS"), fps)
            start, duration, source_start, span = placement_of(item)
            into_item = max(0, timeline.GetStartFrame() + offset - start)
            seconds = (source_start + into_item / duration * span) / rate
    return max(0, seconds), rate


def main(resolve, request):
    project = open_project(resolve, TEXTS["openProject"])
    timeline = require(project.GetCurrentTimeline(), TEXTS["noTimeline"])
    timecode = timeline.GetCurrentTimecode() or ""
    rate_setting = project.GetSetting("timelineFrameRate")
    fps = first_number(rate_setting, 24.0)
    start = frames_in(timeline.GetStartTimecode() or "", rate_setting, fps)
    offset = max(0, frames_in(timecode, rate_setting, fps) - start)
    timeline_frame = timeline.GetStartFrame() + offset
    seconds, source_fps = source_position(timeline, offset, fps)

    name = "kivocurrent_" + re.sub("[:;]", "", timecode)
    settings = prepare_rendering(project, request["outputDir"])
    job = require(add_job(project, settings, name, timeline_frame), TEXTS["renderJobCreationFailed"])
    try:
        render(project, [job], 0.3)
        trouble = trouble_of(project, job)
    finally:
        delete_jobs(project, [job])
    if trouble:
        raise Failure(f"DaVinci render failed: {trouble}")

    image_path = os.path.join(request["outputDir"], f"{name}.tif")
    return {
        "timecode": timecode,
        "outputFiles": [image_path],
        "frame": {
            "imagePath": image_path,
            "sourceFrame": round(seconds * source_fps),
            "sourceTimeSec": seconds,
            "sourceFps": source_fps,
            "timelineFrame": timeline_frame,
            "timelineTimecode": timecode,
        },
    }
