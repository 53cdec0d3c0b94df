# For the scripts that render single frames as 16-bit TIFF files.
# The render queue is the user's too: only jobs that were made here are started and deleted.
from collections import namedtuple
from contextlib import suppress

COMPLETE = ("complete", "completed", "success", "succeeded", "完了")

# Where a clip lies on the timeline, and which of its own frames are used there.
Placement = namedtuple("Placement", "start duration source_start source_span")


def placement_of(item):
    duration = max(1, item.GetDuration())
    left, right = max(0, item.GetLeftOffset()), max(0, item.GetRightOffset())
    clip = item.GetMediaPoolItem()
    total = first_number(clip and clip.GetClipProperty("Frames"), 0)
    return Placement(item.GetStart(), duration, left, total - left - right if total > left + right else duration)


def folded(text):
    return str(text or "").strip().casefold()


def find_rgb16(codecs):
    for codec in codecs.values():
        if folded(codec) == "rgb16":
            return codec
    for name, codec in codecs.items():
        letters = re.sub("[^a-z0-9]", "", folded(f"{name} {codec}"))
        if "rgb16" in letters and "xyz16" not in letters:
            return codec
    listed = ", ".join(f"{name} ({codec})" for name, codec in codecs.items())
    raise Failure(f"DaVinci TIFF RGB 16-bit codec is unavailable: {listed or 'none'}")


def select_rgb16_tiff(project):
    formats = (project.GetRenderFormats() or {}).items()
    tiffs = [key for name, key in formats if {folded(name), folded(key)} & {"tif", "tiff"}]
    tiff = require(tiffs, "DaVinci TIFF render format is unavailable")[0]
    codec = find_rgb16(project.GetRenderCodecs(tiff) or {})

    is_set = project.SetCurrentRenderFormatAndCodec(tiff, codec)
    current = project.GetCurrentRenderFormatAndCodec() or {}
    now_format, now_codec = current.get("format") or "?", current.get("codec") or "?"
    if is_set is False or (folded(now_format), folded(now_codec)) != (folded(tiff), folded(codec)):
        raise Failure(
            "DaVinci rejected TIFF RGB 16-bit render settings "
            f"(requested {tiff}/{codec}, current {now_format}/{now_codec})"
        )


def prepare_rendering(project, output_dir):
    """Answers the settings that all jobs share."""
    os.makedirs(output_dir, exist_ok=True)
    select_rgb16_tiff(project)
    return {
        "TargetDir": output_dir,
        "FormatWidth": int(project.GetSetting("timelineResolutionWidth") or 1920),
        "FormatHeight": int(project.GetSetting("timelineResolutionHeight") or 1080),
        "ExportVideo": True,
        "ExportAudio": False,
    }


def add_job(project, settings, name, timeline_frame):
    project.SetRenderSettings(dict(settings, CustomName=name, MarkIn=timeline_frame, MarkOut=timeline_frame))
    return project.AddRenderJob()


def render(project, jobs, poll_seconds):
    project.StartRendering(jobs)
    while project.IsRenderingInProgress():
        time.sleep(poll_seconds)


def trouble_of(project, job):
    """None for a job that is complete."""
    try:
        status = project.GetRenderJobStatus(job) or {}
    except Exception:
        return "status unavailable"
    state, percent = status.get("JobStatus", "Unknown"), status.get("CompletionPercentage", "?")
    # The state is a word in the language of Resolve.
    if folded(state) in COMPLETE or (isinstance(percent, (int, float)) and percent >= 100):
        return None
    return f"{state} ({percent}%)"


def delete_jobs(project, jobs):
    for job in jobs:
        # A job that stays in the queue does no harm, and the frames are there.
        with suppress(Exception):
            project.DeleteRenderJob(job)
