/*
 * Supplies the Korean texts of the main process, which mainMessages.ts files under the key "ko".
 * Callers read a string directly or call a function with the values to be put in. Korean particles
 * change with the final sound of the word before them, and the functions cannot know how an
 * inserted name ends. The sentences are therefore built so that a particle follows a fixed noun or
 * a counter, or so that the value stands alone after a colon. Keep to this when changing a text.
 */
import type { MainMessages } from './en.ts';

/**
 * Since this is an object literal with a declared type, an entry unknown to English is rejected as
 * well. A new text therefore has to be added to the English catalogue along with this one.
 */
export const ko: MainMessages = {
  // The name stands directly before the noun, without a particle, so it fits whether it ends in a
  // vowel or a consonant. The entries for hiding and quitting the app do the same.
  aboutApp: ({ appName }) => `${appName} 정보`,
  aboutManual: ({ manualUrl }) => `사용 설명서: ${manualUrl}`,
  aboutNotices: '타사 소프트웨어의 라이선스 정보는 메뉴의 “오픈 소스 라이선스…”에서 확인할 수 있습니다.',
  acknowledgements: '오픈 소스 라이선스…',
  applications: '응용 프로그램',
  bringAllToFront: '모두 앞으로 가져오기',
  customTags: '사용자 지정 태그…',
  edit: '편집',
  editCaptureTime: '촬영 시간 편집…',
  assignLocationFromGpx: 'GPX에서 위치 정보 가져오기…',
  executables: '실행 파일',
  file: '파일',
  fullScreen: '전체 화면 전환',
  help: '도움말',
  hideApp: ({ appName }) => `${appName} 가리기`,
  hideOthers: '기타 가리기',
  manual: '사용 설명서',
  migrationButton: '데이터 이전 후 시작',
  migrationDetail:
    '데이터를 이전하면 등록한 폴더, 썸네일, 동영상 미리보기 프레임, 별점, 설정 등을 3.0.1에서도 그대로 사용할 수 있습니다.\n지금 이전하지 않으면 앱이 종료됩니다.',
  migrationMessage: '3.0.1을 처음 시작하려면 기존 Kivo 데이터를 이전해야 합니다.',
  migrationTitle: '3.0.1로 데이터 이전',
  minimize: '최소화',
  quit: '종료',
  quitApp: ({ appName }) => `${appName} 종료`,
  settings: '설정…',
  window: '창',
  workspaces: '작업 영역…',
  zoom: '확대/축소',

  export: {
    replace: '덮어쓰기',
    skip: '건너뛰기',
    replaceAll: '모두 덮어쓰기',
    skipAll: '모두 건너뛰기',
    cancel: '취소',
    fileExistsTitle: '파일이 이미 있음',
    // The subject particle 이 belongs to 파일, not to the file name. Attached to the name itself, it
    // would have to switch between 이 and 가.
    fileExistsMessage: ({ fileName }) => `“${fileName}” 파일이 이미 있습니다.`,
    replacePrompt: '덮어쓰시겠습니까?',
    mayBeOriginal: 'Kivo Mediascope에서 내보낸 파일이 아닙니다. 원본일 수 있습니다.',
    chooseFolder: '내보낼 폴더 선택',
    photoReplaced:
      '사진이 이동되었거나 다른 사진으로 바뀌었습니다. 폴더를 새로 고친 다음 다시 시도해 주세요.',
  },

  frameExtract: {
    chooseOutputFolder: '저장할 폴더 선택',
    ffmpegExporting: '내보내는 중(ffmpeg)…',
    addingExif: 'EXIF 정보 기록 중…',
    addingExifProgress: ({ completed, total }) => `EXIF 정보 기록 중… ${completed}/${total}`,
    davinciExporting: '내보내는 중(DaVinci Resolve)…',
    tiffOutputNotFound: 'DaVinci Resolve에서 내보낸 TIFF 파일을 찾을 수 없습니다',
    tiffInputNotFound: '불러올 DaVinci Resolve TIFF 파일을 찾을 수 없습니다',
    tiffDecodeFailed: 'DaVinci Resolve TIFF 파일을 16비트 RGB로 디코딩할 수 없습니다',
    invalidTemporaryDirectory: 'DaVinci Resolve용 임시 폴더가 올바르지 않습니다',
    // The numbers are followed by the counter 개, the expected one first: 10 and 8 read 예상 10개, 실제
    // 8개.
    tiffOutputMismatch: ({ expected, found }) =>
      `DaVinci Resolve에서 내보낸 TIFF 파일 수가 맞지 않습니다(예상 ${expected}개, 실제 ${found}개)`,
  },

  import: {
    chooseSourceFolder: '가져올 폴더 선택(SD 카드 등)',
    sourceRequired: '가져올 폴더가 지정되지 않았습니다',
    // The path comes last, after a colon, so that no particle has to follow it. The next entry and
    // the ffmpeg texts about files that are not found work the same way.
    noFilesFound: ({ sourceFolder }) => `가져올 폴더에 조건에 맞는 파일이 없습니다: ${sourceFolder}`,
    packageLeftOut: ({ folder }) => `다른 앱의 데이터이므로 가져오지 않습니다: ${folder}`,
  },

  dialog: {
    chooseFolder: '폴더 선택',
    chooseLutFolder: 'LUT 폴더 선택',
    exportQuilltag: 'Quilltag용으로 내보내기',
  },

  scanner: {
    fullScan: '스캔',
    deltaScan: '증분 스캔',
    // Here the particle 이 does follow an inserted word. It is right because both labels above end
    // in 스캔, with a final consonant; a label ending in a vowel would need 가. The remark about
    // deleted files brings its own leading space and stays at the end, where the test expects it.
    warning: ({ folderName, scanLabel, issueCount, deletedFilesSkipped }) =>
      `“${folderName}” 폴더의 ${scanLabel}이 완전히 끝나지 않았습니다. 읽기 오류가 ${issueCount}건 발생했습니다.${
        deletedFilesSkipped ? ' 삭제된 파일은 확인하지 않았습니다.' : ''
      }`,
  },

  organize: {
    settingsNotConfigured: '파일 정리 설정이 되어 있지 않습니다',
  },

  videoPlayer: {
    playableFileNotFound: '재생할 수 있는 파일이 없습니다(RAW 동영상을 재생하려면 프록시 MP4가 필요합니다)',
    playerNotFound: '동영상 플레이어를 찾을 수 없습니다',
    abnormalExit: ({ code }) => `플레이어가 예기치 않게 종료되었습니다(종료 코드: ${code})`,
    launchError: ({ detail }) => `실행 오류: ${detail}`,
  },

  cloudKit: {
    bridgeUnavailable: 'CloudKit 연동을 사용할 수 없습니다',
    fetchingFileInfo: 'iCloud에서 파일 정보를 가져오는 중…',
    deletingFileInfo: ({ count }) => `iCloud에서 파일 정보를 삭제하는 중… (${count}개)`,
    // The space before the bracket is inside the conditional part, so that a text without a count
    // ends exactly at the ellipsis. A count of 0 is a known count and gives " (0개)".
    deletingRatings: ({ count }) =>
      `iCloud에서 별점을 삭제하는 중…${count === undefined ? '' : ` (${count}개)`}`,
    resendingLocalFiles: ({ count }) => `로컬 파일 정보를 iCloud로 다시 보내는 중… (${count}개)`,
    checkingData: 'iCloud에 있는 Kivoma 데이터를 확인하는 중…',
  },

  ffmpeg: {
    inputNotFound: ({ filePath }) => `입력 파일을 찾을 수 없습니다: ${filePath}`,
    lutNotFound: ({ filePath }) => `LUT 파일을 찾을 수 없습니다: ${filePath}`,
    clipUnreadable: '클립이 불완전하거나 손상되었습니다',
    lutUnreadable: 'LUT 파일이 완전한 3D LUT가 아닙니다',
    noFrames: '추출할 프레임이 없습니다',
    noPicture: '클립의 이 시점에는 영상이 없습니다',
    exportingJpeg: ({ fileName }) => `JPEG 내보내는 중… ${fileName}`,
    // For an empty detail the inner expression is the empty string, and the sentence ends without
    // a colon. A detail of "EOF" adds ": EOF".
    extractFailed: ({ timeSeconds, detail }) =>
      `${timeSeconds}초 위치의 프레임을 추출하지 못했습니다${detail && `: ${detail}`}`,
    // The seconds are the limit that was set, not the time that passed: 30 reads 30초 안에, "within
    // 30 seconds".
    timedOut: ({ seconds, filePath }) =>
      `ffmpeg 작업이 ${seconds}초 안에 끝나지 않아 중단했습니다(파일: ${filePath})`,
    // 작업 carries the particle, so the sentence does not depend on how ffmpeg is read aloud. 프로그램
    // does the same in the next entry.
    exited: ({ code, detail }) => `ffmpeg 작업이 오류로 종료되었습니다(종료 코드: ${code}): ${detail}`,
    spawnFailed: ({ detail }) => `ffmpeg 프로그램을 실행하지 못했습니다: ${detail}`,
    complete: '완료',
  },

  davinci: {
    scriptingApiNotFound: 'DaVinci Resolve 스크립팅 API를 찾을 수 없습니다',
    invalidFrameRate: '원본 동영상의 프레임 속도가 올바르지 않습니다',
    invalidInterval: '프레임 간격은 0보다 커야 합니다',
    invalidDuration: '원본 동영상의 길이가 올바르지 않습니다',
    sendingRenderRequest: 'DaVinci Resolve에 렌더링을 요청하는 중…',
    resolveNotRunning: 'DaVinci Resolve가 실행 중이 아닙니다',
    openProject: 'DaVinci Resolve에서 프로젝트를 열어 주세요',
    noProject: '열려 있는 프로젝트가 없습니다',
    noTimeline: '타임라인을 찾을 수 없습니다',
    // 프로젝트 takes the particle 에 in place of the project name, which the user can choose freely.
    noTimelineInProject: ({ projectName }) =>
      `“${projectName}” 프로젝트에 타임라인이 없습니다. DaVinci Resolve에서 타임라인을 만들고 클립을 추가해 주세요.`,
    temporaryProjectCreationFailed: '임시 프로젝트를 만들지 못했습니다',
    mediaImportFailed: '미디어를 가져오지 못했습니다',
    timelineCreationFailed: '타임라인을 만들지 못했습니다',
    renderJobCreationFailed: 'DaVinci Resolve 렌더링 작업을 만들지 못했습니다',
    // Uses || so that the sentence with the exit code appears only for an empty detail. Otherwise
    // the detail stands in its place and the code is not shown. The script path follows after a
    // blank line either way.
    pythonExited: ({ code, scriptPath, detail }) =>
      `${detail || `Python이 오류로 종료되었습니다(종료 코드: ${code})`}\n\n스크립트: ${scriptPath}`,
    parseResponseFailed: 'DaVinci Resolve의 응답을 읽지 못했습니다',
    pythonRunFailed: ({ detail }) => `Python을 실행하지 못했습니다: ${detail}`,
  },

  lensfun: {
    probeHelperNotFound: 'lensfun 검색 프로그램을 찾을 수 없습니다',
    selectedFolderHasNoDatabase: '선택한 폴더에 lensfun 데이터베이스가 없습니다',
    databaseNotFound: 'lensfun 데이터베이스를 찾을 수 없습니다',
    imageMetadataIncomplete: '이미지 크기 정보가 부족하여 lensfun에서 렌즈를 검색할 수 없습니다',
    probeFailed: 'lensfun에서 렌즈를 검색하지 못했습니다',
    cameraLensMetadataIncomplete: '카메라 또는 렌즈 정보가 부족하여 lensfun 보정 데이터를 불러올 수 없습니다',
    resolveFailed: 'lensfun 보정 데이터를 불러오지 못했습니다',
    noAnswer: '렌즈 보정을 계산하지 못했습니다. 다시 시도하거나 이 사진의 렌즈 보정을 꺼 주세요.',
  },

  photoReview: {
    critiqueNotFound: '비평 데이터를 찾을 수 없습니다',
    integrationDisabled: 'Brimlore 연동이 꺼져 있습니다',
    credentialsMissing: 'Brimlore URL 또는 API 토큰이 설정되지 않았습니다',
    previewLoadFailed: '미리보기 이미지를 불러오지 못했습니다',
    sent: 'Brimlore로 보냈습니다',
    invalidToken: 'API 토큰이 유효하지 않습니다. 설정을 확인해 주세요.',
    alreadyRegistered: '이미 Brimlore에 등록되어 있습니다',
    brimloreServerError: ({ status }) => `Brimlore 서버 오류: ${status}`,
    brimloreNotRunning: 'Brimlore가 실행 중이 아닙니다. 실행한 후 다시 시도해 주세요.',
    sendError: ({ detail }) => `전송 오류: ${detail}`,
    brimloreUrlMissing: 'Brimlore URL이 설정되지 않았습니다',
    connected: '연결됨',
    connectionFailed: ({ detail }) => `연결 실패: ${detail}`,
    editedBufferRequired: '편집한 사진을 비평하려면 렌더링된 이미지 데이터가 필요합니다',
    previewTooSmall: ({ actual, required }) =>
      `미리보기가 너무 작습니다(긴 변 ${actual}px, 필요한 크기 ${required}px)`,
    intelligenceUnavailable: 'Apple Intelligence를 사용할 수 없습니다(macOS 26 이상 및 Apple Silicon 필요)',
    helperMissing: '비평에 필요한 AI 보조 프로그램이 설치되어 있지 않습니다',
    imageFileNotFound: '이미지 파일을 찾을 수 없습니다',
    critiqueCardNotFound: '비평 카드 이미지를 찾을 수 없습니다',
  },

  ai: {
    searchConditionsUnknown: '검색 조건을 파악하지 못했습니다.',
    searchConditionsHint:
      '검색 조건을 파악하지 못했습니다. 카메라 이름, 촬영 날짜, 파일 형식 등을 함께 입력해 주세요.',
    // The object particle follows the counter 개 and not the number, so 를 is right for any count: 1
    // gives 클립 1개를, 10 gives 클립 10개를.
    clipsFound: ({ count }) => `클립 ${count}개를 찾았습니다.`,
    noClipsFound: '조건에 맞는 클립이 없습니다.',
    helperNotRunning: 'AI 도우미가 실행 중이 아닙니다.',
    analysisProgress: ({ count }) => `Apple Intelligence로 클립 ${count}개를 분석하는 중…`,
  },
};
