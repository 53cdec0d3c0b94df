/*
 * Holds the Traditional Chinese counterpart of zhHans.ts, with the same keys and value names, so
 * that calling code needn't know which language it was given. The wording is not a conversion
 * character by character: 文件 becomes 檔案, 文件夹 becomes 資料夾, 帧 becomes 影格 and 退出 becomes 結束. A change
 * to a sentence in one language therefore has to be worded anew in the other. The functions build
 * their text from the values passed in and nothing else, and the caller decides which text fits
 * the case.
 */
import type { MainMessages } from './en.ts';

/**
 * A key added to MainMessages as required must be added here as well as in zhHans, or type
 * checking fails; there is no fallback to another language within this object.
 */
export const zhHant: MainMessages = {
  aboutApp: ({ appName }) => `關於 ${appName}`,
  aboutManual: ({ manualUrl }) => `使用手冊：${manualUrl}`,
  aboutNotices: '第三方軟體的授權資訊，請在選單中選擇「開放原始碼授權…」查看。',
  acknowledgements: '開放原始碼授權…',
  applications: '應用程式',
  bringAllToFront: '將所有視窗移至最前',
  customTags: '自訂標籤…',
  edit: '編輯',
  editCaptureTime: '編輯拍攝時間…',
  assignLocationFromGpx: '從 GPX 加入位置資訊…',
  executables: '執行檔',
  file: '檔案',
  fullScreen: '切換全螢幕',
  help: '說明',
  hideApp: ({ appName }) => `隱藏 ${appName}`,
  hideOthers: '隱藏其他',
  manual: '使用手冊',
  migrationButton: '移轉並啟動',
  migrationDetail:
    '移轉後，已加入的資料夾、縮圖、影片預覽影格、評等、設定等資料可在 3.0.1 中繼續使用。\n如果現在不移轉，應用程式將會結束。',
  migrationMessage: '首次啟動 3.0.1 前，Kivo 需要移轉現有資料。',
  migrationTitle: '移轉至 3.0.1',
  minimize: '最小化',
  quit: '結束',
  quitApp: ({ appName }) => `結束 ${appName}`,
  settings: '設定…',
  window: '視窗',
  workspaces: '工作區…',
  zoom: '縮放',

  export: {
    replace: '取代',
    skip: '略過',
    replaceAll: '全部取代',
    skipAll: '全部略過',
    cancel: '取消',
    fileExistsTitle: '檔案已存在',
    // Names are quoted with 「」 here, where zhHans uses “”. Keep the marks in the template, so that
    // callers can pass the same bare name for either language.
    fileExistsMessage: ({ fileName }) => `「${fileName}」已存在。`,
    replacePrompt: '是否要取代？',
    mayBeOriginal: '此檔案不是由 Kivo Mediascope 匯出的，可能是原始檔案。',
    chooseFolder: '選擇匯出資料夾',
    photoReplaced: '照片已移動，或已被另一張照片取代。請重新整理資料夾後再試一次。',
  },

  frameExtract: {
    chooseOutputFolder: '選擇儲存位置',
    ffmpegExporting: '正在使用 ffmpeg 匯出…',
    addingExif: '正在寫入 EXIF 資訊…',
    // Both numbers are printed unchecked, the finished ones first: completed 3 and total 12 end
    // the text in 3/12.
    addingExifProgress: ({ completed, total }) => `正在寫入 EXIF 資訊… ${completed}/${total}`,
    davinciExporting: '正在使用 DaVinci Resolve 匯出…',
    tiffOutputNotFound: '找不到 DaVinci Resolve 匯出的 TIFF 檔案',
    tiffInputNotFound: '找不到要讀取的 DaVinci Resolve TIFF 檔案',
    tiffDecodeFailed: '無法將 DaVinci Resolve 的 TIFF 檔案解碼為 16 位元 RGB',
    invalidTemporaryDirectory: 'DaVinci Resolve 的暫存資料夾無效',
    tiffOutputMismatch: ({ expected, found }) =>
      `DaVinci Resolve 匯出的 TIFF 數量不符：應為 ${expected} 張，實際 ${found} 張`,
  },

  import: {
    chooseSourceFolder: '選擇匯入來源資料夾（SD 卡等）',
    sourceRequired: '未指定匯入來源資料夾',
    // The path stands last, after a full-width colon, so that a long one doesn't tear the sentence
    // apart.
    noFilesFound: ({ sourceFolder }) => `在匯入來源資料夾中找不到符合條件的檔案：${sourceFolder}`,
    packageLeftOut: ({ folder }) => `屬於其他應用程式，不會匯入：${folder}`,
  },

  dialog: {
    chooseFolder: '選擇資料夾',
    chooseLutFolder: '選擇 LUT 資料夾',
    exportQuilltag: '匯出至 Quilltag',
  },

  scanner: {
    fullScan: '掃描',
    deltaScan: '增量掃描',
    // Two sentences can result. With folder A, the label 掃描, 3 issues and deletedFilesSkipped
    // true, the first reports 3 處讀取失敗 and the second adds that deleted files were not checked this
    // time. When the flag is false the text ends after the first full stop.
    warning: ({ folderName, scanLabel, issueCount, deletedFilesSkipped }) =>
      `「${folderName}」的${scanLabel}不完整，有 ${issueCount} 處讀取失敗。${
        deletedFilesSkipped ? '這次未檢查已刪除的檔案。' : ''
      }`,
  },

  organize: {
    settingsNotConfigured: '尚未完成檔案整理設定',
  },

  videoPlayer: {
    playableFileNotFound: '找不到可播放的檔案（播放 RAW 影片需要 MP4 代理檔）',
    playerNotFound: '找不到影片播放器',
    abnormalExit: ({ code }) => `播放器意外結束（結束代碼：${code}）`,
    launchError: ({ detail }) => `啟動時發生錯誤：${detail}`,
  },

  cloudKit: {
    bridgeUnavailable: '無法使用 CloudKit 服務',
    fetchingFileInfo: '正在從 iCloud 取得檔案資訊…',
    deletingFileInfo: ({ count }) => `正在從 iCloud 刪除檔案資訊…（${count}）`,
    // Called with an empty object it ends in the ellipsis; called with a count of 5 it ends in
    // （5）. deleteAllRecords knows the number beforehand and passes it, whereas purge doesn't.
    deletingRatings: ({ count }) => `正在從 iCloud 刪除評等…${count === undefined ? '' : `（${count}）`}`,
    // purge and its upload report the number of all persisted files here, taken before the upload
    // begins, so it is a total and doesn't count down.
    resendingLocalFiles: ({ count }) => `正在將本機檔案資訊重新上傳至 iCloud…（${count}）`,
    checkingData: '正在檢查 Kivoma 的 iCloud 資料…',
  },

  ffmpeg: {
    inputNotFound: ({ filePath }) => `找不到輸入檔案：${filePath}`,
    lutNotFound: ({ filePath }) => `找不到 LUT 檔案：${filePath}`,
    clipUnreadable: '片段不完整或已損毀',
    lutUnreadable: 'LUT 檔案不是完整的 3D LUT',
    noFrames: '沒有可擷取的影格',
    noPicture: '片段在此時間點沒有畫面',
    exportingJpeg: ({ fileName }) => `正在匯出 JPEG：${fileName}…`,
    // The colon is part of the guarded piece: 2.5 seconds with the detail x gives 無法擷取 2.5
    // 秒處的影格：x, and with an empty detail the text stops at 影格.
    extractFailed: ({ timeSeconds, detail }) =>
      `無法擷取 ${timeSeconds} 秒處的影格${detail && `：${detail}`}`,
    timedOut: ({ seconds, filePath }) => `ffmpeg 執行超過 ${seconds} 秒，已中止（檔案：${filePath}）`,
    exited: ({ code, detail }) => `ffmpeg 異常結束（結束代碼：${code}）：${detail}`,
    spawnFailed: ({ detail }) => `無法啟動 ffmpeg：${detail}`,
    complete: '完成',
  },

  davinci: {
    scriptingApiNotFound: '找不到 DaVinci Resolve 指令碼 API',
    invalidFrameRate: '來源影片的影格速率無效',
    invalidInterval: '影格間隔必須大於零',
    invalidDuration: '來源影片的長度無效',
    sendingRenderRequest: '正在向 DaVinci Resolve 傳送算圖要求…',
    resolveNotRunning: 'DaVinci Resolve 尚未啟動',
    openProject: '請在 DaVinci Resolve 中開啟專案',
    noProject: '沒有開啟任何專案',
    noTimeline: '找不到時間軸',
    noTimelineInProject: ({ projectName }) =>
      `專案「${projectName}」中沒有時間軸。請在 DaVinci Resolve 中建立時間軸並加入該片段。`,
    temporaryProjectCreationFailed: '無法建立暫時專案',
    mediaImportFailed: '無法匯入媒體',
    timelineCreationFailed: '無法建立時間軸',
    renderJobCreationFailed: '無法在 DaVinci Resolve 中建立算圖工作',
    // The || falls back to the exit code only when the detail is empty, so a message from Python
    // takes precedence over the bare number. The two line breaks set the script path apart in
    // either case.
    pythonExited: ({ code, scriptPath, detail }) =>
      `${detail || `Python 異常結束（結束代碼：${code}）`}\n\n指令碼：${scriptPath}`,
    parseResponseFailed: '無法讀取 DaVinci Resolve 的回應',
    pythonRunFailed: ({ detail }) => `無法執行 Python：${detail}`,
  },

  lensfun: {
    probeHelperNotFound: '找不到 lensfun 查詢程式',
    selectedFolderHasNoDatabase: '所選資料夾中沒有 lensfun 資料庫',
    databaseNotFound: '找不到 lensfun 資料庫',
    imageMetadataIncomplete: '缺少影像尺寸資訊，無法用 lensfun 尋找鏡頭',
    probeFailed: '無法用 lensfun 找到鏡頭',
    cameraLensMetadataIncomplete: '缺少相機或鏡頭資訊，無法取得 lensfun 校正資料',
    resolveFailed: '無法取得 lensfun 校正資料',
    noAnswer: '無法計算鏡頭校正。請再試一次，或關閉這張照片的鏡頭校正。',
  },

  photoReview: {
    critiqueNotFound: '找不到講評資料',
    integrationDisabled: '未啟用 Brimlore 整合功能',
    credentialsMissing: '尚未設定 Brimlore 網址或 API 權杖',
    previewLoadFailed: '無法載入預覽影像',
    sent: '已傳送至 Brimlore',
    invalidToken: 'API 權杖無效，請檢查設定',
    alreadyRegistered: '已存在於 Brimlore 中',
    brimloreServerError: ({ status }) => `Brimlore 伺服器錯誤：${status}`,
    brimloreNotRunning: 'Brimlore 尚未啟動，請啟動後再試一次',
    sendError: ({ detail }) => `傳送時發生錯誤：${detail}`,
    brimloreUrlMissing: '尚未設定 Brimlore 網址',
    connected: '已連線',
    connectionFailed: ({ detail }) => `連線失敗：${detail}`,
    editedBufferRequired: '要講評編輯後的照片，需要已算圖的影像資料',
    // Swapping the two values would still type-check if both are numbers, yet turn the meaning
    // round: the first is what the image has, the second the least it needs.
    previewTooSmall: ({ actual, required }) => `預覽影像太小（長邊 ${actual} px，至少需要 ${required} px）`,
    intelligenceUnavailable: '無法使用 Apple Intelligence（需要 macOS 26 或以上版本及 Apple 晶片）',
    helperMissing: '尚未安裝講評所需的 AI 輔助程式',
    imageFileNotFound: '找不到影像檔案',
    critiqueCardNotFound: '找不到講評卡片影像',
  },

  ai: {
    searchConditionsUnknown: '無法辨識搜尋條件。',
    searchConditionsHint: '無法辨識搜尋條件。請加上相機名稱、拍攝日期或檔案格式等資訊。',
    clipsFound: ({ count }) => `找到 ${count} 個片段。`,
    noClipsFound: '找不到符合條件的片段。',
    helperNotRunning: 'AI 輔助程式尚未啟動。',
    // The measure word 個 fits any number, so the count needs no separate singular text.
    analysisProgress: ({ count }) => `正在使用 Apple Intelligence 分析 ${count} 個片段…`,
  },
};
