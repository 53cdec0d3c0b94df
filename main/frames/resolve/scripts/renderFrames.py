# Renders frames of a clip at an interval, from the open timeline or in a project made for it.
from contextlib import contextmanager
from itertools import count


def wanted_frames(request):
    fps, duration = request["fps"], request["durationSec"]
    last = max(0, round(duration * fps) - 1)
    frames = []
    for wanted in request["ranges"] or [{"startSec": 0, "endSec": duration}]:
        for step in count():
            seconds = wanted["startSec"] + step * request["intervalSec"]
            if seconds > wanted["endSec"] + 1e-9 or round(seconds * fps) > last:
                break
            frames.append(max(0, round(seconds * fps)))
    return list(dict.fromkeys(frames))


@contextmanager
def temporary_project(resolve):
    """Resolve has one project open at a time, so the user's is saved first and loaded again afterwards."""
    manager = resolve.GetProjectManager()
    before = manager.GetCurrentProject()
    name_before = before and before.GetName()
    # The untitled project with which Resolve starts can't be saved, and holds nothing to lose.
    if before and not manager.SaveProject() and before.GetTimelineCount() > 0:
        raise Failure(f"{TEXTS['temporaryProjectCreationFailed']}: \"{name_before}\" could not be saved")

    name = f"_Kivoma_Extract_{int(time.time())}"
    project = require(manager.CreateProject(name), TEXTS["temporaryProjectCreationFailed"])
    try:
        yield project
    finally:
        with suppress(Exception):
            manager.CloseProject(project)
        if name_before:
            with suppress(Exception):
                manager.LoadProject(name_before)
        with suppress(Exception):
            manager.DeleteProject(name)


def find_placement(timeline, clip_path):
    """None when the timeline does not tell where the clip is."""
    wanted = comparable_path(clip_path)

    def is_wanted(item):
        with suppress(Exception):
            return path_of(item.GetMediaPoolItem()) == wanted

    def has_wanted_name(item):
        with suppress(Exception):
            return os.path.normcase(item.GetName()) == os.path.basename(wanted)

    with suppress(Exception):
        items = video_items(timeline)
        found = list(filter(is_wanted, items)) or list(filter(has_wanted_name, items))
        if found or len(items) == 1:
            return placement_of((found or items)[0])


def timeline_frames(project, timeline, placement, frames, fps):
    """Pairs frames of the clip with those of the timeline, without the ones that were trimmed off."""
    if not placement:
        start, rate = timeline.GetStartFrame(), first_number(project.GetSetting("timelineFrameRate"), fps)
        return [(frame, start + round(frame / fps * rate)) for frame in frames]
    start, duration, source_start, span = placement
    return [
        (frame, round(start + (frame - source_start) / span * duration))
        for frame in frames
        if -1e-6 <= frame - source_start <= span + 1e-6
    ]


def render_frames(project, timeline, placement, frames, request):
    fps, output_dir = request["fps"], request["outputDir"]
    settings = prepare_rendering(project, output_dir)
    jobs, records = [], []
    try:
        for frame, timeline_frame in timeline_frames(project, timeline, placement, frames, fps):
            name = f"kivoframe_{frame:010d}"
            job = add_job(project, settings, name, timeline_frame)
            jobs.append(require(job, f"DaVinci render job could not be created for source frame {frame}"))
            records.append(
                {
                    "imagePath": os.path.join(output_dir, f"{name}.tif"),
                    "sourceFrame": frame,
                    "sourceTimeSec": frame / fps,
                    "sourceFps": fps,
                    "timelineFrame": timeline_frame,
                }
            )
        require(jobs, "Requested source frames are outside the clip used on the current timeline")
        render(project, jobs, 0.5)
        troubles = [(job, trouble_of(project, job)) for job in jobs]
    finally:
        delete_jobs(project, jobs)

    failed = [f"{job}: {trouble}" for job, trouble in troubles if trouble]
    if failed:
        raise Failure(f"DaVinci render failed: {', '.join(failed)}")
    return records


def render_in_open_project(resolve, frames, request):
    project = open_project(resolve, TEXTS["openProject"])
    timeline = None
    with suppress(Exception):
        timeline = current_or_first_timeline(project)
    require(timeline, TEXTS["noTimelineNamed"].replace("__PROJECT__", project.GetName() or "unknown"))
    return render_frames(project, timeline, find_placement(timeline, request["clipPath"]), frames, request)


def render_in_own_project(resolve, frames, request):
    with temporary_project(resolve) as project:
        timeline = timeline_of_clip(resolve, project, "Extract", request)
        if request.get("lutPath"):
            resolve.OpenPage("edit")
        return render_frames(project, timeline, None, frames, request)


def main(resolve, request):
    frames = require(wanted_frames(request), TEXTS["noFrames"])
    render_in_project = render_in_open_project if request["useCurrentProject"] else render_in_own_project
    try:
        records = render_in_project(resolve, frames, request)
    except Exception as error:
        raise Failure(str(error))
    return {
        "totalFrames": len(records),
        "outputFiles": [record["imagePath"] for record in records],
        "frameNumbers": frames,
        "frames": records,
    }
