/** The English texts. They also set which entries and arguments every other language must have. */
export const en = {
  aboutApp: ({ appName }: { appName: string }) => `About ${appName}`,
  aboutManual: ({ manualUrl }: { manualUrl: string }) => `Manual: ${manualUrl}`,
  aboutNotices: 'For third-party software notices, open the "Acknowledgements..." menu item.',
  acknowledgements: 'Acknowledgements...',
  applications: 'Applications',
  bringAllToFront: 'Bring All to Front',
  customTags: 'Custom Tags...',
  edit: 'Edit',
  editCaptureTime: 'Edit Capture Time...',
  assignLocationFromGpx: 'Assign Location from GPX...',
  executables: 'Executables',
  file: 'File',
  fullScreen: 'Toggle Full Screen',
  help: 'Help',
  hideApp: ({ appName }: { appName: string }) => `Hide ${appName}`,
  hideOthers: 'Hide Others',
  manual: 'Manual',
  migrationButton: 'Migrate and Launch',
  migrationDetail:
    'This will carry over your registered folders, thumbnails, scrubs, ratings, settings, and related data for use with 3.0.1.\n' +
    'If you do not migrate now, the app will quit.',
  migrationMessage: 'Kivo needs to migrate your existing data for first launch on 3.0.1.',
  migrationTitle: '3.0.1 Migration',
  minimize: 'Minimize',
  quit: 'Quit',
  quitApp: ({ appName }: { appName: string }) => `Quit ${appName}`,
  settings: 'Settings...',
  window: 'Window',
  workspaces: 'Workspaces...',
  zoom: 'Zoom',

  export: {
    replace: 'Replace',
    skip: 'Skip',
    replaceAll: 'Replace All',
    skipAll: 'Skip All',
    cancel: 'Cancel',
    fileExistsTitle: 'File Exists',
    fileExistsMessage: ({ fileName }: { fileName: string }) => `"${fileName}" already exists.`,
    replacePrompt: 'Do you want to replace it?',
    mayBeOriginal: 'Kivo Mediascope did not export this file. It may be an original.',
    chooseFolder: 'Choose Export Folder',
    photoReplaced: 'It was moved, or another photo has taken its place. Refresh the folder, then try again.',
  },

  frameExtract: {
    chooseOutputFolder: 'Choose Output Folder',
    ffmpegExporting: 'Exporting with ffmpeg...',
    addingExif: 'Adding EXIF metadata...',
    addingExifProgress: ({ completed, total }: { completed: number; total: number }) =>
      `Adding EXIF... ${completed}/${total}`,
    davinciExporting: 'Exporting with DaVinci Resolve...',
    tiffOutputNotFound: 'DaVinci TIFF output was not found',
    tiffInputNotFound: 'DaVinci TIFF input was not found',
    tiffDecodeFailed: 'Could not decode DaVinci TIFF as RGB16',
    invalidTemporaryDirectory: 'Invalid DaVinci temporary directory',
    tiffOutputMismatch: ({ expected, found }: { expected: number; found: number }) =>
      `DaVinci TIFF output mismatch: expected ${expected}, found ${found}`,
  },

  import: {
    chooseSourceFolder: 'Choose Import Source Folder (SD Card, etc.)',
    sourceRequired: 'Import source folder is not specified',
    noFilesFound: ({ sourceFolder }: { sourceFolder: string }) =>
      `No matching files were found under the import source folder: ${sourceFolder}`,
    packageLeftOut: ({ folder }: { folder: string }) =>
      `Not imported, since it belongs to another program: ${folder}`,
  },

  dialog: {
    chooseFolder: 'Choose Folder',
    chooseLutFolder: 'Choose LUT Folder',
    exportQuilltag: 'Export Quilltag',
  },

  scanner: {
    fullScan: 'scan',
    deltaScan: 'incremental scan',
    warning: ({ folderName, scanLabel, issueCount, deletedFilesSkipped }: ScanWarning) =>
      `${folderName} had an incomplete ${scanLabel}. ${issueCount} read operation(s) failed.${
        deletedFilesSkipped ? ' Deletion detection was skipped.' : ''
      }`,
  },

  organize: {
    settingsNotConfigured: 'Organize settings are not configured',
  },

  videoPlayer: {
    playableFileNotFound: 'No playable file was found (RAW requires a proxy MP4)',
    playerNotFound: 'Video player was not found',
    abnormalExit: ({ code }: { code: number | string }) => `The player exited unexpectedly (code=${code})`,
    launchError: ({ detail }: { detail: string }) => `Launch error: ${detail}`,
  },

  cloudKit: {
    bridgeUnavailable: 'CloudKit bridge is not available',
    fetchingFileInfo: 'Fetching file information from the cloud...',
    deletingFileInfo: ({ count }: { count: number }) =>
      `Deleting file information from the cloud... (${count})`,
    deletingRatings: ({ count }: { count?: number }) =>
      `Deleting ratings from the cloud...${count === undefined ? '' : ` (${count})`}`,
    resendingLocalFiles: ({ count }: { count: number }) => `Resending local files to the cloud... (${count})`,
    checkingData: 'Checking Kivoma iCloud data...',
  },

  ffmpeg: {
    inputNotFound: ({ filePath }: { filePath: string }) => `Input file not found: ${filePath}`,
    lutNotFound: ({ filePath }: { filePath: string }) => `LUT file not found: ${filePath}`,
    clipUnreadable: 'The clip is incomplete or damaged',
    lutUnreadable: 'The LUT file is not a complete 3D LUT',
    noFrames: 'No frames to extract',
    noPicture: 'The clip has no picture at this time',
    exportingJpeg: ({ fileName }: { fileName: string }) => `Exporting JPEG ${fileName}...`,
    /** `timeSeconds` comes with its decimals already chosen, such as "1.50". */
    extractFailed: ({ timeSeconds, detail }: { timeSeconds: string; detail: string }) =>
      `Failed to extract frame at ${timeSeconds}s${detail && `: ${detail}`}`,
    timedOut: ({ seconds, filePath }: { seconds: number; filePath: string }) =>
      `ffmpeg timed out after ${seconds}s (file: ${filePath})`,
    /** `code` is the exit code, or the name of the signal that ended the program. */
    exited: ({ code, detail }: { code: number | string; detail: string }) =>
      `ffmpeg exited with code ${code}: ${detail}`,
    spawnFailed: ({ detail }: { detail: string }) => `Failed to spawn ffmpeg: ${detail}`,
    complete: 'Complete',
  },

  davinci: {
    scriptingApiNotFound: 'DaVinci Resolve Scripting API not found',
    invalidFrameRate: 'Invalid source frame rate',
    invalidInterval: 'Frame interval must be greater than zero',
    invalidDuration: 'Invalid source duration',
    sendingRenderRequest: 'Sending render request to DaVinci Resolve...',
    resolveNotRunning: 'DaVinci Resolve is not running',
    openProject: 'Open a project in DaVinci Resolve',
    noProject: 'No project is open',
    noTimeline: 'No timeline found',
    noTimelineInProject: ({ projectName }: { projectName: string }) =>
      `Project "${projectName}" has no timeline. Create a timeline in DaVinci Resolve and add the clip.`,
    temporaryProjectCreationFailed: 'Failed to create temporary project',
    mediaImportFailed: 'Failed to import media',
    timelineCreationFailed: 'Failed to create timeline',
    renderJobCreationFailed: 'DaVinci render job could not be created',
    /** `code` is the exit code, or the name of the signal that ended the program. */
    pythonExited: ({
      code,
      scriptPath,
      detail,
    }: {
      code: number | string;
      scriptPath: string;
      detail: string;
    }) => `${detail || `Python process exited with code ${code}`}\n\nScript: ${scriptPath}`,
    parseResponseFailed: 'Failed to parse DaVinci response',
    pythonRunFailed: ({ detail }: { detail: string }) => `Failed to run Python: ${detail}`,
  },

  lensfun: {
    probeHelperNotFound: 'lensfun probe helper not found',
    selectedFolderHasNoDatabase: 'No lensfun DB was found in the selected folder',
    databaseNotFound: 'lensfun database not found',
    imageMetadataIncomplete: 'Image size metadata is incomplete for lensfun probe',
    probeFailed: 'lensfun probe failed',
    cameraLensMetadataIncomplete: 'Camera/lens metadata is incomplete for lensfun resolve',
    resolveFailed: 'lensfun resolve failed',
    noAnswer:
      'The lens correction could not be worked out. Try again, or switch lens correction off for this photo.',
  },

  photoReview: {
    critiqueNotFound: 'Critique data not found',
    integrationDisabled: 'Brimlore integration is disabled',
    credentialsMissing: 'Brimlore URL or API Token is not set',
    previewLoadFailed: 'Failed to load preview image',
    sent: 'Sent to Brimlore',
    invalidToken: 'Invalid API Token. Please check your settings',
    alreadyRegistered: 'Already registered in Brimlore',
    brimloreServerError: ({ status }: { status: number }) => `Brimlore server error: ${status}`,
    brimloreNotRunning: 'Brimlore is not running. Start it and try again',
    sendError: ({ detail }: { detail: string }) => `Send error: ${detail}`,
    brimloreUrlMissing: 'Brimlore URL is not set',
    connected: 'Connected',
    connectionFailed: ({ detail }: { detail: string }) => `Failed: ${detail}`,
    editedBufferRequired: 'Edited variant requires a rendered image buffer',
    previewTooSmall: ({ actual, required }: { actual: number | '?'; required: number }) =>
      `Preview too small (long edge ${actual}px / required ${required}px)`,
    intelligenceUnavailable: 'Apple Intelligence not available (requires macOS 26 + Apple Silicon)',
    helperMissing: 'Critiques need the AI helper, which is not installed',
    imageFileNotFound: 'Image file not found',
    critiqueCardNotFound: 'Critique card image not found',
  },

  ai: {
    searchConditionsUnknown: 'Could not determine the search criteria.',
    searchConditionsHint:
      'Could not determine the search criteria. Include a camera name, capture date, format, or similar detail.',
    clipsFound: ({ count }: { count: number }) => `${count} clip(s) found.`,
    noClipsFound: 'No matching clips were found.',
    helperNotRunning: 'AI helper is not running.',
    analysisProgress: ({ count }: { count: number }) =>
      `Analyzing ${count} clip(s) with Apple Intelligence...`,
  },
};

interface ScanWarning {
  folderName: string;
  /** `fullScan` or `deltaScan` of the same language. */
  scanLabel: string;
  issueCount: number;
  deletedFilesSkipped: boolean;
}

export type MainMessages = typeof en;
