# Puts clips on a new timeline of the open project, in their order and with their LUTs.
TIMELINE_NAME = "Kivoma Import"


def key_of(pool_item, name):
    """Two cards hold clips of the same name, so the name counts only where Resolve tells no path."""
    return path_of(pool_item) or name


def keys_of(file):
    return comparable_path(file["filePath"]), os.path.basename(file["filePath"])


def append_in_order(pool, clips, files):
    clip_of_key = {key_of(clip, clip.GetName()): clip for clip in clips}
    for file in files:
        by_path, by_name = keys_of(file)
        clip = clip_of_key.get(by_path) or clip_of_key.get(by_name)
        if clip:
            # Resolve sorts a list of several in its own way.
            pool.AppendToTimeline([clip])


def apply_luts(resolve, timeline, files):
    lut_of_key = {key: file["lutPath"] for file in files if file.get("lutPath") for key in keys_of(file)}
    if not lut_of_key:
        return 0
    resolve.OpenPage("color")
    applied = 0
    for item in video_items(timeline):
        lut_path = lut_of_key.get(key_of(item.GetMediaPoolItem(), item.GetName()))
        if lut_path and item.SetLUT(1, lut_path):
            applied += 1
    resolve.OpenPage("edit")
    return applied


def main(resolve, request):
    files = request["files"]
    project = open_project(resolve, "No project is open in DaVinci Resolve")
    pool = require(project.GetMediaPool(), "Cannot access Media Pool")
    clips = require(
        pool.ImportMedia([file["filePath"] for file in files]), "Failed to import media into Media Pool"
    )

    timeline = pool.CreateEmptyTimeline(TIMELINE_NAME) or pool.CreateEmptyTimeline(
        f"{TIMELINE_NAME} {int(time.time())}"
    )
    lut_applied = 0
    if timeline:
        append_in_order(pool, clips, files)
        lut_applied = apply_luts(resolve, timeline, files)
    project.RefreshLUTList()
    return {"imported": len(clips), "lutApplied": lut_applied}
