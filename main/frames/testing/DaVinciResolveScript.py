# Plays DaVinci Resolve for tests. In the folder that STAND_IN_RESOLVE names it reads how things stand from
# scene.json, notes each call that changes something in calls.jsonl, and "renders" by copying frame.tif.
import json
import os
import shutil

FOLDER = os.environ["STAND_IN_RESOLVE"]
with open(os.path.join(FOLDER, "scene.json"), encoding="utf-8") as file:
    SCENE = json.load(file)


def note(*call):
    with open(os.path.join(FOLDER, "calls.jsonl"), "a") as file:
        print(json.dumps(call), file=file)


class Answers:
    """Has a method for each given answer."""

    def __init__(self, **answers):
        self.__dict__.update({name: lambda *_, answer=answer: answer for name, answer in answers.items()})


class Clip(Answers):
    def __init__(self, path):
        super().__init__(GetName=os.path.basename(path))
        self.path = path

    def GetClipProperty(self, name):
        path = "" if SCENE.get("hidesPaths") else self.path
        return {"File Path": path, "Resolution": "96 x 64", "Frames": "1000", "FPS": 25.0}[name]


class Item(Answers):
    def __init__(self, path, start=0, duration=1000, left=0, right=0):
        clip = Clip(path)
        super().__init__(GetName=clip.GetName(), GetMediaPoolItem=clip, GetStart=start, GetDuration=duration)
        super().__init__(GetLeftOffset=left, GetRightOffset=right)
        self.path = path

    def SetLUT(self, node, lut):
        note("SetLUT", self.path, lut)
        return True


class Timeline(Answers):
    def __init__(self, name, items=(), start=0, startTimecode="00:00:00:00", timecode="00:00:00:00"):
        self.items = [Item(**item) for item in items]
        super().__init__(GetName=name, GetTrackCount=1, GetItemListInTrack=self.items, GetStartFrame=start)
        super().__init__(GetEndFrame=start + 1000, GetStartTimecode=startTimecode, GetCurrentTimecode=timecode)
        super().__init__(GetCurrentVideoItem=self.items[0] if items else None)


class Project(Answers):
    def __init__(self, name, timeline=None):
        codecs = SCENE.get("codecs", {"XYZ 16 bits": "XYZ16", "RGB 16 bits": "RGB16LZW"})
        super().__init__(GetName=name, GetMediaPool=self, RefreshLUTList=True, IsRenderingInProgress=False)
        super().__init__(GetRenderFormats={"QuickTime": "mov", "TIFF": "tif"}, GetRenderCodecs=codecs)
        super().__init__(GetTimelineCount=int(bool(timeline)))
        self.timeline = timeline and Timeline(**timeline)
        self.settings = {"timelineFrameRate": SCENE.get("rate", "")}
        self.jobs = {}

    def GetSetting(self, name):
        return self.settings.get(name, "")

    def SetSetting(self, name, value):
        note("SetSetting", name, value)
        self.settings[name] = value

    def GetCurrentTimeline(self):
        return self.timeline

    def ImportMedia(self, paths):
        return [Clip(path) for path in sorted(paths)]

    def CreateEmptyTimeline(self, name):
        if name == SCENE.get("timeline", {}).get("name"):
            return None
        note("CreateEmptyTimeline", name)
        self.timeline = Timeline(name)
        return self.timeline

    def AppendToTimeline(self, clips):
        for clip in clips:
            note("AppendToTimeline", clip.path)
            self.timeline.items.append(Item(clip.path))

    def SetCurrentRenderFormatAndCodec(self, format, codec):
        super().__init__(GetCurrentRenderFormatAndCodec={"format": format, "codec": codec})
        note("SetCurrentRenderFormatAndCodec", format, codec)
        return True

    def SetRenderSettings(self, settings):
        self.render_settings = settings

    def AddRenderJob(self):
        if len(self.jobs) == SCENE.get("maxJobs"):
            return ""
        job = f"job{len(self.jobs)}"
        self.jobs[job] = self.render_settings
        return job

    def StartRendering(self, jobs):
        note("StartRendering", self.render_settings["TargetDir"])
        for job in jobs[SCENE.get("lostFiles", 0) :]:
            settings = self.jobs[job]
            name = f"{settings['CustomName']}{settings['MarkIn']:08d}.TIF"
            shutil.copy(os.path.join(FOLDER, "frame.tif"), os.path.join(settings["TargetDir"], name))

    def GetRenderJobStatus(self, job):
        return SCENE.get("status", {"JobStatus": "完了"})

    def DeleteRenderJob(self, job):
        note("DeleteRenderJob", job)


class ProjectManager:
    def GetCurrentProject(self):
        return None if SCENE.get("noProject") else Project("Wedding", SCENE.get("timeline"))

    def SaveProject(self):
        note("SaveProject")
        return not SCENE.get("cannotSave")

    def CreateProject(self, name):
        note("CreateProject", name)
        return Project(name)

    def CloseProject(self, project):
        note("CloseProject", project.GetName())

    def LoadProject(self, name):
        note("LoadProject", name)

    def DeleteProject(self, name):
        note("DeleteProject", name)


def scriptapp(name):
    if "prints" in SCENE:
        print(SCENE["prints"])
    if "crash" in SCENE:
        raise RuntimeError(SCENE["crash"])
    return None if SCENE.get("notRunning") else Answers(GetProjectManager=ProjectManager(), OpenPage=True)
