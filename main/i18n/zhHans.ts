/*
 * Supplies the Simplified Chinese texts of the main process as one constant object, with menu and
 * migration texts at the top level and the rest grouped by feature. Fixed texts are plain strings;
 * texts that carry values are functions that take one object of named values and return the
 * finished sentence. Nothing here keeps state, so texts can be read in any order and as often as
 * needed. Code such as emptyCloud.ts picks a group from the current messages and hands the text on
 * to the windows.
 */
import type { MainMessages } from './en.ts';

/**
 * The annotation gives the destructured parameters their types, so the names in braces must be
 * those that MainMessages declares. Their place within a sentence is free, since values are passed
 * by name.
 */
export const zhHans: MainMessages = {
  aboutApp: ({ appName }) => `关于 ${appName}`,
  aboutManual: ({ manualUrl }) => `使用手册：${manualUrl}`,
  aboutNotices: '第三方软件的许可信息，请在菜单中选择“开源许可…”查看。',
  acknowledgements: '开源许可…',
  applications: '应用程序',
  bringAllToFront: '前置全部窗口',
  customTags: '自定义标签…',
  edit: '编辑',
  editCaptureTime: '编辑拍摄时间…',
  assignLocationFromGpx: '从 GPX 添加位置信息…',
  executables: '可执行文件',
  file: '文件',
  fullScreen: '切换全屏',
  help: '帮助',
  hideApp: ({ appName }) => `隐藏 ${appName}`,
  hideOthers: '隐藏其他',
  manual: '使用手册',
  migrationButton: '迁移并启动',
  migrationDetail:
    '迁移后，已添加的文件夹、缩略图、视频预览帧、星级、设置等数据可在 3.0.1 中继续使用。\n如果现在不迁移，应用将退出。',
  migrationMessage: '首次启动 3.0.1 前，Kivo 需要迁移现有数据。',
  migrationTitle: '迁移到 3.0.1',
  minimize: '最小化',
  quit: '退出',
  quitApp: ({ appName }) => `退出 ${appName}`,
  settings: '设置…',
  window: '窗口',
  workspaces: '工作区…',
  zoom: '缩放',

  export: {
    replace: '替换',
    skip: '跳过',
    replaceAll: '全部替换',
    skipAll: '全部跳过',
    cancel: '取消',
    fileExistsTitle: '文件已存在',
    // The quotation marks belong to the text, so callers pass the bare name: a.jpg gives
    // “a.jpg”已存在。
    fileExistsMessage: ({ fileName }) => `“${fileName}”已存在。`,
    replacePrompt: '是否替换？',
    mayBeOriginal: '此文件不是由 Kivo Mediascope 导出的，可能是原始文件。',
    chooseFolder: '选择导出文件夹',
    photoReplaced: '照片已移动，或已被另一张照片取代。请刷新文件夹后重试。',
  },

  frameExtract: {
    chooseOutputFolder: '选择保存位置',
    ffmpegExporting: '正在用 ffmpeg 导出…',
    addingExif: '正在写入 EXIF 信息…',
    addingExifProgress: ({ completed, total }) => `正在写入 EXIF 信息… ${completed}/${total}`,
    davinciExporting: '正在用 DaVinci Resolve 导出…',
    tiffOutputNotFound: '找不到 DaVinci Resolve 导出的 TIFF 文件',
    tiffInputNotFound: '找不到要读取的 DaVinci Resolve TIFF 文件',
    tiffDecodeFailed: '无法将 DaVinci Resolve 的 TIFF 文件解码为 16 位 RGB',
    invalidTemporaryDirectory: 'DaVinci Resolve 的临时文件夹无效',
    // Names keep the two numbers apart: expected 10 and found 8 give 应为 10 张，实际 8 张, in whatever
    // order the caller lists them.
    tiffOutputMismatch: ({ expected, found }) =>
      `DaVinci Resolve 导出的 TIFF 数量不符：应为 ${expected} 张，实际 ${found} 张`,
  },

  import: {
    chooseSourceFolder: '选择导入来源文件夹（SD 卡等）',
    sourceRequired: '未指定导入来源文件夹',
    noFilesFound: ({ sourceFolder }) => `在导入来源文件夹中没有找到符合条件的文件：${sourceFolder}`,
    packageLeftOut: ({ folder }) => `属于其他应用，不会导入：${folder}`,
  },

  dialog: {
    chooseFolder: '选择文件夹',
    chooseLutFolder: '选择 LUT 文件夹',
    exportQuilltag: '导出到 Quilltag',
  },

  scanner: {
    fullScan: '扫描',
    deltaScan: '增量扫描',
    // The scan label is set into the middle of the sentence, so fullScan and deltaScan must stay
    // bare noun phrases. With folder A, the label 增量扫描 and 2 issues it reads “A”的增量扫描不完整，有 2
    // 处读取失败。 The remark on deleted files follows only when deletedFilesSkipped is true; otherwise
    // an empty string leaves no trace.
    warning: ({ folderName, scanLabel, issueCount, deletedFilesSkipped }) =>
      `“${folderName}”的${scanLabel}不完整，有 ${issueCount} 处读取失败。${
        deletedFilesSkipped ? '本次未检查已删除的文件。' : ''
      }`,
  },

  organize: {
    settingsNotConfigured: '尚未完成文件整理设置',
  },

  videoPlayer: {
    playableFileNotFound: '找不到可播放的文件（播放 RAW 视频需要 MP4 代理文件）',
    playerNotFound: '找不到视频播放器',
    abnormalExit: ({ code }) => `播放器意外退出（退出代码：${code}）`,
    launchError: ({ detail }) => `启动出错：${detail}`,
  },

  cloudKit: {
    bridgeUnavailable: '无法使用 CloudKit 服务',
    fetchingFileInfo: '正在从 iCloud 获取文件信息…',
    deletingFileInfo: ({ count }) => `正在从 iCloud 删除文件信息…（${count}）`,
    // The count may be left out: purge passes an empty object and gets the text without brackets.
    // The test is for undefined and not for a falsy value, so a count of 0 would still show as
    // （0）.
    deletingRatings: ({ count }) => `正在从 iCloud 删除星级…${count === undefined ? '' : `（${count}）`}`,
    resendingLocalFiles: ({ count }) => `正在将本地文件信息重新上传到 iCloud…（${count}）`,
    checkingData: '正在检查 Kivoma 的 iCloud 数据…',
  },

  ffmpeg: {
    inputNotFound: ({ filePath }) => `找不到输入文件：${filePath}`,
    lutNotFound: ({ filePath }) => `找不到 LUT 文件：${filePath}`,
    clipUnreadable: '片段不完整或已损坏',
    lutUnreadable: 'LUT 文件不是完整的 3D LUT',
    noFrames: '没有可提取的帧',
    noPicture: '片段在此时间点没有画面',
    exportingJpeg: ({ fileName }) => `正在导出 JPEG：${fileName}…`,
    // An empty detail makes the && yield the empty string, so the colon disappears along with it.
    // This relies on detail being a string, because undefined would be printed as a word.
    extractFailed: ({ timeSeconds, detail }) => `无法提取 ${timeSeconds} 秒处的帧${detail && `：${detail}`}`,
    // The number is printed as it comes, so a limit kept in milliseconds has to be divided by 1000
    // first: 600000 must arrive as 600.
    timedOut: ({ seconds, filePath }) => `ffmpeg 运行超过 ${seconds} 秒，已中止（文件：${filePath}）`,
    exited: ({ code, detail }) => `ffmpeg 异常退出（退出代码：${code}）：${detail}`,
    spawnFailed: ({ detail }) => `无法启动 ffmpeg：${detail}`,
    complete: '完成',
  },

  davinci: {
    scriptingApiNotFound: '找不到 DaVinci Resolve 脚本 API',
    invalidFrameRate: '源视频的帧率无效',
    invalidInterval: '帧间隔必须大于零',
    invalidDuration: '源视频的时长无效',
    sendingRenderRequest: '正在向 DaVinci Resolve 发送渲染请求…',
    resolveNotRunning: 'DaVinci Resolve 未运行',
    openProject: '请在 DaVinci Resolve 中打开一个项目',
    noProject: '没有打开任何项目',
    noTimeline: '找不到时间线',
    noTimelineInProject: ({ projectName }) =>
      `项目“${projectName}”中没有时间线。请在 DaVinci Resolve 中新建时间线并添加该片段。`,
    temporaryProjectCreationFailed: '无法创建临时项目',
    mediaImportFailed: '无法导入媒体',
    timelineCreationFailed: '无法创建时间线',
    renderJobCreationFailed: '无法在 DaVinci Resolve 中创建渲染作业',
    // Here the detail replaces the first sentence instead of extending it. With code 1 and an
    // empty detail the text starts with Python 异常退出（退出代码：1）; with a detail, the exit code isn't
    // shown. The script path follows after a blank line in both cases.
    pythonExited: ({ code, scriptPath, detail }) =>
      `${detail || `Python 异常退出（退出代码：${code}）`}\n\n脚本：${scriptPath}`,
    parseResponseFailed: '无法读取 DaVinci Resolve 的响应',
    pythonRunFailed: ({ detail }) => `无法运行 Python：${detail}`,
  },

  lensfun: {
    probeHelperNotFound: '找不到 lensfun 查询程序',
    selectedFolderHasNoDatabase: '所选文件夹中没有 lensfun 数据库',
    databaseNotFound: '找不到 lensfun 数据库',
    imageMetadataIncomplete: '缺少图像尺寸信息，无法用 lensfun 查找镜头',
    probeFailed: '用 lensfun 查找镜头失败',
    cameraLensMetadataIncomplete: '缺少相机或镜头信息，无法获取 lensfun 校正数据',
    resolveFailed: '获取 lensfun 校正数据失败',
    noAnswer: '无法计算镜头校正。请重试，或关闭这张照片的镜头校正。',
  },

  photoReview: {
    critiqueNotFound: '找不到点评数据',
    integrationDisabled: '未启用 Brimlore 集成',
    credentialsMissing: '尚未设置 Brimlore 网址或 API 令牌',
    previewLoadFailed: '无法载入预览图像',
    sent: '已发送到 Brimlore',
    invalidToken: 'API 令牌无效，请检查设置',
    alreadyRegistered: '已存在于 Brimlore 中',
    brimloreServerError: ({ status }) => `Brimlore 服务器错误：${status}`,
    brimloreNotRunning: 'Brimlore 未运行，请启动后重试',
    sendError: ({ detail }) => `发送出错：${detail}`,
    brimloreUrlMissing: '尚未设置 Brimlore 网址',
    connected: '已连接',
    connectionFailed: ({ detail }) => `连接失败：${detail}`,
    editedBufferRequired: '要点评编辑后的照片，需要已渲染的图像数据',
    // Both numbers are pixels of the longer side, the measured one first: actual 800 and required
    // 1024 read 长边 800 px，至少需要 1024 px.
    previewTooSmall: ({ actual, required }) => `预览图像太小（长边 ${actual} px，至少需要 ${required} px）`,
    intelligenceUnavailable: '无法使用 Apple Intelligence（需要 macOS 26 或更高版本以及 Apple 芯片）',
    helperMissing: '尚未安装点评所需的 AI 辅助程序',
    imageFileNotFound: '找不到图像文件',
    critiqueCardNotFound: '找不到点评卡片图像',
  },

  ai: {
    searchConditionsUnknown: '无法识别搜索条件。',
    searchConditionsHint: '无法识别搜索条件。请加上相机名称、拍摄日期或文件格式等信息。',
    // Chinese needs no plural form, so one template serves 1 and 20 alike. For no result there is
    // the separate noClipsFound, which the caller has to choose itself.
    clipsFound: ({ count }) => `找到 ${count} 个片段。`,
    noClipsFound: '没有找到符合条件的片段。',
    helperNotRunning: 'AI 助手程序未运行。',
    analysisProgress: ({ count }) => `正在用 Apple Intelligence分析 ${count} 个片段…`,
  },
};
