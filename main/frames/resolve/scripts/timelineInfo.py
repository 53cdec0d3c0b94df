# Describes the timeline that the user works on.
def main(resolve, request):
    project = open_project(resolve, TEXTS["noProject"])
    timeline = require(current_or_first_timeline(project), TEXTS["noTimeline"])
    rate_setting = project.GetSetting("timelineFrameRate")
    start_timecode = timeline.GetStartTimecode() or ""
    return {
        "projectName": project.GetName(),
        "timelineName": timeline.GetName(),
        "fps": first_number(rate_setting, 30.0),
        "dropFrame": is_drop_frame(rate_setting, start_timecode),
        "startTimecode": start_timecode,
        "durationFrames": timeline.GetEndFrame() - timeline.GetStartFrame(),
    }
