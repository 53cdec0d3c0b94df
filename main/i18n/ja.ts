/*
 * Supplies the Japanese texts of the main process as one constant object, which mainMessages.ts
 * files under the key "ja" and hands out by reference. Fixed texts are plain strings, while a text
 * that carries a value is a function of one object and builds its string at the call. Some texts
 * stand at the top level, the others in groups one level deep. Nothing here holds state or picks a
 * language. The order of the entries counts as well, since messages.test.ts compares the list of
 * paths with the English one.
 */
import type { MainMessages } from './en.ts';

/**
 * The annotation also gives the destructured parameters their types, so the functions below
 * declare none. TypeScript accepts a function that uses less than it is offered, so a value left
 * out of a text passes the type check. It is messages.test.ts that notices, by comparing the names
 * that appear in the texts.
 */
export const ja: MainMessages = {
  // The particle について keeps its form after any word, so the name can be put in without looking at
  // how it ends.
  aboutApp: ({ appName }) => `${appName}について`,
  aboutManual: ({ manualUrl }) => `マニュアル: ${manualUrl}`,
  aboutNotices:
    '使用しているソフトウェアのライセンスは、メニューの「オープンソースライセンス…」で確認できます。',
  acknowledgements: 'オープンソースライセンス…',
  applications: 'アプリケーション',
  bringAllToFront: 'すべてを手前に移動',
  customTags: 'カスタムタグ…',
  edit: '編集',
  editCaptureTime: '撮影日時を編集…',
  assignLocationFromGpx: 'GPXから位置情報を設定…',
  executables: '実行ファイル',
  file: 'ファイル',
  fullScreen: 'フルスクリーン表示を切り替え',
  help: 'ヘルプ',
  hideApp: ({ appName }) => `${appName}を非表示`,
  hideOthers: 'ほかを非表示',
  manual: 'マニュアル',
  migrationButton: '移行して起動',
  migrationDetail:
    '移行すると、登録フォルダ、サムネイル、スクラブ、レーティング、設定などを3.0.1用に引き継ぎます。\n移行しない場合、アプリは終了します。',
  migrationMessage: '3.0.1を初めて起動するため、既存データの移行が必要です。',
  migrationTitle: '3.0.1への移行',
  minimize: '最小化',
  quit: '終了',
  quitApp: ({ appName }) => `${appName}を終了`,
  settings: '設定…',
  window: 'ウィンドウ',
  workspaces: 'ワークスペース…',
  zoom: '拡大／縮小',

  export: {
    replace: '上書き',
    skip: 'スキップ',
    replaceAll: 'すべて上書き',
    skipAll: 'すべてスキップ',
    cancel: '中止',
    fileExistsTitle: 'ファイルがすでに存在します',
    fileExistsMessage: ({ fileName }) => `「${fileName}」はすでに存在します。`,
    replacePrompt: '上書きしますか？',
    mayBeOriginal:
      'このファイルはKivo Mediascopeが書き出したものではありません。オリジナルの可能性があります。',
    chooseFolder: '書き出し先フォルダを選択',
    photoReplaced:
      '写真が移動されたか、別の写真に置き換わっています。フォルダを更新してから、もう一度お試しください。',
  },

  frameExtract: {
    chooseOutputFolder: '保存先フォルダを選択',
    ffmpegExporting: 'ffmpegで書き出し中…',
    addingExif: 'EXIF情報を書き込み中…',
    addingExifProgress: ({ completed, total }) => `EXIF情報を書き込み中… ${completed}/${total}`,
    davinciExporting: 'DaVinci Resolveで書き出し中…',
    tiffOutputNotFound: 'DaVinci Resolveが書き出したTIFFが見つかりません',
    tiffInputNotFound: '読み込むDaVinci ResolveのTIFFが見つかりません',
    tiffDecodeFailed: 'DaVinci ResolveのTIFFを16ビットRGBとして読み込めませんでした',
    invalidTemporaryDirectory: 'DaVinci Resolve用の一時フォルダが正しくありません',
    // The planned number comes first: 10 and 8 read 予定10枚、実際8枚. Swapping the two would pass the
    // type check and the tests, which compare the names sorted.
    tiffOutputMismatch: ({ expected, found }) =>
      `DaVinci Resolveが書き出したTIFFの枚数が合いません（予定${expected}枚、実際${found}枚）`,
  },

  import: {
    chooseSourceFolder: '取り込み元フォルダを選択（SDカードなど）',
    sourceRequired: '取り込み元フォルダが指定されていません',
    noFilesFound: ({ sourceFolder }) =>
      `取り込み元フォルダに対象のファイルが見つかりませんでした: ${sourceFolder}`,
    packageLeftOut: ({ folder }) => `ほかのアプリのデータのため、取り込みません: ${folder}`,
  },

  dialog: {
    chooseFolder: 'フォルダを選択',
    chooseLutFolder: 'LUTフォルダを選択',
    exportQuilltag: 'Quilltag用に書き出し',
  },

  scanner: {
    fullScan: 'スキャン',
    deltaScan: '差分スキャン',
    // The caller passes scanLabel as finished text, such as 差分スキャン from just above. The remark
    // about deletions has to stay last, because the test expects the text without it to be the
    // beginning of the text with it. Its leading space belongs to the remark, so that nothing
    // trails when it is left out.
    warning: ({ folderName, scanLabel, issueCount, deletedFilesSkipped }) =>
      `${folderName}の${scanLabel}が不完全でした。${issueCount}件の読み取り失敗がありました。${
        deletedFilesSkipped ? ' 削除判定はスキップしました。' : ''
      }`,
  },

  organize: {
    settingsNotConfigured: 'ファイル整理の設定がされていません',
  },

  videoPlayer: {
    playableFileNotFound: '再生できるファイルが見つかりません（RAW動画の再生にはプロキシMP4が必要です）',
    playerNotFound: '動画プレーヤーが見つかりません',
    abnormalExit: ({ code }) => `プレーヤーが予期せず終了しました（終了コード: ${code}）`,
    launchError: ({ detail }) => `起動エラー: ${detail}`,
  },

  cloudKit: {
    bridgeUnavailable: 'CloudKitとの連携を利用できません',
    fetchingFileInfo: 'iCloudからファイル情報を取得中…',
    deletingFileInfo: ({ count }) => `iCloudからファイル情報を削除中…（${count}件）`,
    // Compares with undefined instead of testing for a truthy value, so a count of 0 still shows
    // （0件）. Without a count the text ends at the ellipsis.
    deletingRatings: ({ count }) =>
      `iCloudからレーティングを削除中…${count === undefined ? '' : `（${count}件）`}`,
    resendingLocalFiles: ({ count }) => `ローカルファイルの情報をiCloudに再送信中…（${count}件）`,
    checkingData: 'iCloud上のKivomaのデータを確認中…',
  },

  ffmpeg: {
    inputNotFound: ({ filePath }) => `入力ファイルが見つかりません: ${filePath}`,
    lutNotFound: ({ filePath }) => `LUTファイルが見つかりません: ${filePath}`,
    clipUnreadable: 'クリップが不完全か、破損しています',
    lutUnreadable: 'LUTファイルが完全な3D LUTではありません',
    noFrames: '切り出すフレームがありません',
    noPicture: 'この時点の映像がクリップにありません',
    exportingJpeg: ({ fileName }) => `JPEGを書き出し中… ${fileName}`,
    // An empty detail makes the && expression yield the empty string itself, so the colon
    // disappears together with the detail. "1.50" with "EOF" ends in "でした: EOF", and "1.50" with
    // "" ends in "でした".
    extractFailed: ({ timeSeconds, detail }) =>
      `${timeSeconds}秒の位置のフレームを切り出せませんでした${detail && `: ${detail}`}`,
    timedOut: ({ seconds, filePath }) =>
      `ffmpegの処理が${seconds}秒以内に終わらなかったため中止しました（ファイル: ${filePath}）`,
    exited: ({ code, detail }) => `ffmpegがエラーで終了しました（終了コード: ${code}）: ${detail}`,
    spawnFailed: ({ detail }) => `ffmpegを起動できませんでした: ${detail}`,
    complete: '完了',
  },

  davinci: {
    scriptingApiNotFound: 'DaVinci ResolveのスクリプトAPIが見つかりません',
    invalidFrameRate: '元の動画のフレームレートが正しくありません',
    invalidInterval: 'フレームの間隔には0より大きい値を指定してください',
    invalidDuration: '元の動画の長さが正しくありません',
    sendingRenderRequest: 'DaVinci Resolveにレンダリングを依頼中…',
    resolveNotRunning: 'DaVinci Resolveが起動していません',
    openProject: 'DaVinci Resolveでプロジェクトを開いてください',
    noProject: 'プロジェクトが開かれていません',
    noTimeline: 'タイムラインが見つかりません',
    noTimelineInProject: ({ projectName }) =>
      `プロジェクト「${projectName}」にはタイムラインがありません。DaVinci Resolveでタイムラインを作成し、クリップを追加してください。`,
    temporaryProjectCreationFailed: '一時プロジェクトを作成できませんでした',
    mediaImportFailed: 'メディアを読み込めませんでした',
    timelineCreationFailed: 'タイムラインを作成できませんでした',
    renderJobCreationFailed: 'DaVinci Resolveのレンダージョブを作成できませんでした',
    // A detail that is not empty replaces the whole first sentence, exit code included: code 7
    // with "No module" shows only "No module" above the script path. With an empty detail, the
    // general sentence names code 7. The blank line and the path follow in both cases.
    pythonExited: ({ code, scriptPath, detail }) =>
      `${detail || `Pythonがエラーで終了しました（終了コード: ${code}）`}\n\nスクリプト: ${scriptPath}`,
    parseResponseFailed: 'DaVinci Resolveからの応答を読み取れませんでした',
    pythonRunFailed: ({ detail }) => `Pythonを実行できませんでした: ${detail}`,
  },

  lensfun: {
    probeHelperNotFound: 'lensfunの検索プログラムが見つかりません',
    selectedFolderHasNoDatabase: '選択したフォルダにlensfunデータベースがありません',
    databaseNotFound: 'lensfunデータベースが見つかりません',
    imageMetadataIncomplete: '画像サイズの情報が足りないため、lensfunでレンズを検索できません',
    probeFailed: 'lensfunでレンズを検索できませんでした',
    cameraLensMetadataIncomplete: 'カメラやレンズの情報が足りないため、lensfunの補正データを取得できません',
    resolveFailed: 'lensfunの補正データを取得できませんでした',
    noAnswer: 'レンズ補正を計算できませんでした。もう一度試すか、この写真のレンズ補正をオフにしてください。',
  },

  photoReview: {
    critiqueNotFound: '講評データが見つかりません',
    integrationDisabled: 'Brimloreとの連携がオフになっています',
    credentialsMissing: 'BrimloreのURLまたはAPIトークンが設定されていません',
    previewLoadFailed: 'プレビュー画像を読み込めませんでした',
    sent: 'Brimloreに送信しました',
    invalidToken: 'APIトークンが無効です。設定を確認してください。',
    alreadyRegistered: 'すでにBrimloreに登録されています',
    brimloreServerError: ({ status }) => `Brimloreサーバーエラー: ${status}`,
    brimloreNotRunning: 'Brimloreが起動していません。起動してからもう一度お試しください。',
    sendError: ({ detail }) => `送信エラー: ${detail}`,
    brimloreUrlMissing: 'BrimloreのURLが設定されていません',
    connected: '接続できました',
    connectionFailed: ({ detail }) => `接続できませんでした: ${detail}`,
    editedBufferRequired: '編集後の写真の講評には、現像済みの画像データが必要です',
    // Both numbers are pixels of the long side, so a caller has to measure that side and not the
    // width: 800 and 1024 read 長辺800px、必要なサイズ1024px.
    previewTooSmall: ({ actual, required }) =>
      `プレビューが小さすぎます（長辺${actual}px、必要なサイズ${required}px）`,
    intelligenceUnavailable: 'Apple Intelligenceを利用できません（macOS 26以降とAppleシリコンが必要です）',
    helperMissing: '講評に必要なAIヘルパーがインストールされていません',
    imageFileNotFound: '画像ファイルが見つかりません',
    critiqueCardNotFound: '講評カードの画像が見つかりません',
  },

  ai: {
    searchConditionsUnknown: '検索条件を読み取れませんでした。',
    searchConditionsHint:
      '検索条件を読み取れませんでした。カメラ名、撮影日、ファイル形式などを含めて入力してください。',
    clipsFound: ({ count }) => `${count}件のクリップが見つかりました。`,
    noClipsFound: '条件に合うクリップは見つかりませんでした。',
    helperNotRunning: 'AIヘルパーが起動していません。',
    analysisProgress: ({ count }) => `Apple Intelligenceで${count}件のクリップを解析中…`,
  },
};
