# Opens one clip for grading, on a timeline of its name.
def main(resolve, request):
    project = open_project(resolve, TEXTS["openProject"])
    name = os.path.splitext(os.path.basename(request["clipPath"]))[0]
    timeline = timeline_of_clip(resolve, project, name, request)
    resolve.OpenPage("color")
    return {"projectName": project.GetName(), "timelineName": timeline.GetName()}
