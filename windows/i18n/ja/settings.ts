/*
 * Holds the Japanese text of the settings screen, from its table of contents through display,
 * integrations, tools, maintenance and data management, and also the open source licence screen.
 * Labels, help lines, confirmation questions and result messages for one action share a key
 * prefix, so an action's wording can be followed from the question to the outcome. Values such as
 * counts and error text enter through named slots, which have to keep the names their callers
 * supply. The English table gives the type that the object is checked against, and it is imported
 * as a type alone.
 */
import type { settings as english } from '../en/settings.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Several strings describe behaviour that lives in other code and must change with it. The reset
 * question sorts data into three groups, namely permanently deleted, rebuilt from the files, and
 * kept, so moving a kind of data between groups means editing it here before users agree to the
 * wrong thing. The cleanup note opens with a word meaning "their", so it makes sense only after
 * the cleanup question that names the missing files. The 640px thumbnail size and the five-minute
 * burst window are written as literal text, not slots, and do not follow a changed setting.
 */
export const settings: Translation<typeof english> = {
  'app.settings.title': '設定',
  'app.settings.navigationHelp': '目次から項目を選んでください。',
  'app.settings.contents': '目次',
  'app.settings.section.display': '表示',
  'app.settings.section.raw': 'RAW現像',
  'app.settings.section.integrations': '連携',
  'app.settings.section.tools': 'ツール',
  'app.settings.section.maintenance': 'メンテナンス',
  'app.settings.section.data': 'データ管理',
  'app.settings.appearance.title': '外観',
  'app.settings.appearance.help':
    '画面ごとに「システム」「ライト」「ダーク」から選べます。変更はすぐに反映されます。',
  'app.settings.appearance.thumbnail': 'サムネイル',
  'app.settings.appearance.preview': 'プレビュー',
  'app.settings.appearance.edit': '編集',
  'app.settings.appearance.system': 'システム',
  'app.settings.appearance.light': 'ライト',
  'app.settings.appearance.dark': 'ダーク',
  'app.settings.appearance.current': '現在: {{appearance}}',
  'app.settings.uiLanguage.title': '言語',
  'app.settings.uiLanguage.label': '表示言語',
  'app.settings.uiLanguage.help': '画面に表示する言語を選びます。変更はすぐに反映されます。',
  'app.settings.uiLanguage.system': 'システムのデフォルト',
  'app.settings.display.performance': '表示パフォーマンス',
  'app.settings.display.memoryBudget': '高速表示に使うメモリ',
  'app.settings.display.memoryBudgetHelp':
    'Kivomaを中心に使う場合を想定した設定です。大きくするほどサムネイルの読み込みと再表示が速くなります。ほかのアプリも同時に使うときは、1段階下を選んでください。',
  'app.settings.display.editControls': '編集の操作',
  'app.settings.display.invertWheel': 'ホイールの方向を反転',
  'app.settings.display.invertWheelHelp': '編集モードで、マウスホイールによるスライダーの増減を逆にします。',
  'app.settings.display.remoteAction': 'サムネイルのデフォルト動作',
  'app.settings.display.remoteActionHelp':
    'Remoteで選んだサムネイルを、プレビューと編集のどちらで開くかを選びます。',
  'app.settings.display.multiWindow': 'マルチウィンドウ',
  'app.settings.display.separateWindow': 'プレビュー／編集を別のウィンドウで開く',
  'app.settings.display.separateWindowHelp':
    'サムネイル一覧を表示したまま、選択したファイルを2つ目のウィンドウに表示します。',
  'app.settings.display.restoreSession': '起動時に前回の状態を復元',
  'app.settings.display.restoreSessionHelp':
    '次回の起動時に、メインウィンドウとサブウィンドウの配置を復元します。',
  'app.settings.display.matchingNames': '同名ファイル',
  'app.settings.display.showRawJpg': '同名のRAW+JPGを両方表示',
  'app.settings.display.showRawJpgHelp':
    'RAWと同じ名前のJPG/JPEGも表示します。次回のスキャンまたは再スキャンから反映されます。',
  'app.settings.display.stacking': 'スタック',
  'app.settings.display.burstStack': 'Nikon Zの連写を自動でスタック',
  'app.settings.display.burstStackHelp':
    'BurstGroupIDが同じで、撮影時刻の差が5分以内のNikon Zのファイルをまとめます。先頭の画像は手動で変更できます。',
  'app.settings.display.customTags': 'カスタムタグ',
  'app.settings.display.customTagsEnable': 'C.TAGを使用',
  'app.settings.display.customTagsEnableHelp':
    'オフにすると、C.TAG、タグパレット、サムネイルのタグを表示しません。',
  'app.settings.display.customTagsShortcuts': '数字キーでC.TAGを設定',
  'app.settings.display.customTagsShortcutsHelp':
    'オン: 1〜9/0 = C.TAG、Cmd+0〜5 = レーティング。オフ: 0〜5 = レーティング、Cmd+1〜9/0 = C.TAG。',
  'app.settings.display.memory.low': '少なめ（8 GB向け）',
  'app.settings.display.memory.standard': '標準',
  'app.settings.display.memory.32gb': '32 GB向け',
  'app.settings.display.memory.64gb': '64 GB向け',
  'app.settings.integrations.externalApps': '右クリックメニューから静止画を開くアプリを登録します。',
  'app.settings.integrations.noProgram':
    'このプログラムは存在しないか、起動できません。別のプログラムを選んでください。\n{{error}}',
  'app.settings.integrations.lightroom': 'Lightroom連携',
  'app.settings.integrations.lightroomHelp': 'ファイルをAdobe Lightroomに送信します。',
  'app.settings.integrations.adobeApiKeyPlaceholder': 'Adobe API Keyを入力',
  'app.settings.integrations.connectLightroom': 'Lightroomに接続',
  'app.settings.integrations.exiftool': 'exiftool拡張',
  'app.settings.integrations.exiftoolEnable': 'exiftool拡張を使用',
  'app.settings.integrations.exiftoolHelp':
    'カメラが番号でしか記録しないレンズの名前と、初期のカメラのISO感度を調べます。AFポイントはexiftoolなしで読み取れます。',
  'app.settings.integrations.exiftoolInstalled': '✓ インストール済み: exiftool {{version}}',
  'app.settings.integrations.exiftoolMissing':
    '⚠ exiftoolが見つかりません。インストール方法はマニュアルをご覧ください。',
  'app.settings.integrations.exiftoolRescanHelp':
    'exiftoolをインストールしてオンにしたあと、既存のファイルを右クリックして「再スキャン」を選ぶと、レンズ名を取得し直します。',
  'app.settings.integrations.critique': '講評',
  'app.settings.integrations.critiqueLanguage': '講評の言語',
  'app.settings.integrations.critiqueLanguageHelp':
    'Apple Intelligenceが講評を書く言語です。表示言語とは別に選べます。',
  'app.settings.integrations.brimlore': 'Brimlore連携',
  'app.settings.integrations.brimloreHelp': '講評をBrimloreに送信し、ナレッジベースとして蓄積します。',
  'app.settings.integrations.brimloreTokenPlaceholder': 'Brimloreの設定からペースト',
  'app.settings.tools.quilltagExported': '{{count}}件のメタデータを書き出しました。Quilltagで取り込めます。',
  'app.settings.tools.quilltagExport': 'Quilltag用に書き出し（.quilltag）',
  'app.settings.tools.quilltagExportHelp': 'EXIFメタデータをQuilltag用に書き出します。',
  'app.settings.maintenance.scrub': 'スクラブプレビュー',
  'app.settings.maintenance.generating': '作成中… {{completed}}/{{total}}',
  'app.settings.maintenance.generateScrub': 'スクラブプレビューを作成',
  'app.settings.maintenance.generateScrubHelp': 'すべての動画のスクラブプレビュー画像を作成します。',
  'app.settings.maintenance.cache': 'キャッシュ',
  'app.settings.maintenance.compressConfirm':
    'サムネイルのキャッシュを圧縮して、ディスク容量を節約しますか？640pxより大きいサムネイルを縮小します。時間がかかることがあります。',
  'app.settings.maintenance.compress': 'サムネイルを圧縮',
  'app.settings.maintenance.compressingProgress': '圧縮中… {{current}}/{{total}}',
  'app.settings.maintenance.compressing': '圧縮中…',
  'app.settings.maintenance.compressHelp': '640pxに縮小してディスク容量を節約',
  'app.settings.maintenance.backgroundHelp': 'バックグラウンドで実行し、設定を閉じても続きます。',
  'app.settings.maintenance.cacheBusy':
    'バックグラウンドでキャッシュを作成しています。完了してからもう一度お試しください。',
  'app.settings.maintenance.noMissingItems': '未取得の項目はありません。',
  'app.settings.maintenance.refetchConfirm':
    '未取得の{{total}}件（メタデータ: {{metadata}}、サムネイル: {{thumbnails}}、スクラブ: {{scrub}}）を再取得しますか？',
  'app.settings.maintenance.refetch': '未取得の項目を再取得',
  'app.settings.maintenance.refetchHelp':
    'メタデータ、サムネイル、スクラブプレビューが足りないファイルを取得し直します。',
  'app.settings.maintenance.compressDone':
    '圧縮が完了しました。圧縮: {{compressed}}件、スキップ: {{skipped}}件',
  'app.settings.scrub.confirm':
    '{{count}}件の動画のスクラブプレビューを作成しますか？時間がかかることがあります。',
  'app.settings.data.enableDelete': '削除機能を使用',
  'app.settings.data.enableDeleteHelp': 'ファイルをKivomaのゴミ箱に移動できるようにします。',
  'app.settings.data.trashLimit': 'ゴミ箱の上限サイズ',
  'app.settings.data.trashCurrent': '現在: {{current}} GB / 上限: {{limit}} GB',
  'app.settings.data.trashLimitRange': '{{min}}〜{{max}}の整数を入力してください。',
  'app.settings.data.emptyTrashConfirm':
    'Kivomaのゴミ箱にあるファイルをすべて完全に削除しますか？この操作は取り消せません。',
  'app.settings.data.emptyTrash': 'ゴミ箱を空にする',
  'app.settings.data.emptyTrashHelp': 'ゴミ箱のファイルをすべて完全に削除します。',
  'app.settings.data.cleanupConfirm':
    'ディスク上に存在しないファイルの登録情報を削除しますか？オフラインのドライブはスキップします。',
  'app.settings.data.cleanupNote':
    'それらのレーティング、タグ、GPXの位置情報、撮影日時の修正、編集内容、編集バリエーション、サムネイルも削除します。',
  'app.settings.data.cleanupDone': 'リンク切れのファイル{{count}}件の登録情報を削除しました。',
  'app.settings.data.noMissingFiles': 'リンク切れのファイルはありません。',
  'app.settings.data.cleanup': 'リンク切れのファイルを整理',
  'app.settings.data.cleanupHelp':
    'ディスク上に存在しないファイルの登録情報を削除します。オフラインのドライブはスキップします。',
  'app.settings.data.vision': 'Vision解析',
  'app.settings.data.analysisResetConfirm':
    'Apple Intelligenceの解析データをリセットしますか？次回の検索時に、すべてのファイルを解析し直します。',
  'app.settings.data.analysisResetDone': 'Apple Intelligenceの解析データをリセットしました。',
  'app.settings.data.analysisReset': '解析をリセット',
  'app.settings.data.analysisResetHelp': '解析結果を削除し、次回の検索時に解析し直します。',
  'app.settings.data.reset': 'リセット',
  'app.settings.data.resetConfirm':
    'ライブラリのデータを削除してリセットしますか？\n完全に削除：C.TAGの割り当て、撮影日時の修正、スタック、編集バリエーション（編集内容とマークを含む）、LUTの割り当て、フォルダのラベル、保存したフィルタと選択、解析データ\n\nファイルから再作成：サムネイル、プレビュー、メタデータ\n\n残るもの：ディスク上のファイル、オリジナルのレーティング・カラーラベル・編集内容、GPXの位置情報、フォルダの登録、設定',
  'app.settings.data.resetDone': 'ライブラリのデータを削除しました。フォルダを再スキャンします。',
  'app.settings.data.resetAll': 'すべて削除してリセット',
  'app.settings.data.resetHelp':
    'キャッシュ、タグの割り当て、スタック、編集バリエーションなどを削除して再スキャンします。ファイル、レーティング、フォルダの登録、画面の設定は残ります。',
  'app.settings.icloud.legacy': '旧モバイル版のiCloud同期',
  'app.settings.icloud.legacyHelp':
    'V3.0.0でモバイル版とのiCloud同期は終了し、常にオフになっています。このMacのレーティングはそのまま残ります。',
  'app.settings.icloud.status': '現在の状態: {{status}}',
  'app.settings.icloud.delete': 'iCloudにあるKivomaのデータをすべて削除',
  'app.settings.icloud.deleteHelp':
    '旧モバイル版で使っていたCloudKitとiCloud Driveのデータを削除します。このMacのレーティングとファイルは残ります。',
  'app.settings.icloud.deleteConfirm':
    'CloudKitとiCloud DriveにあるKivomaのデータをすべて削除しますか？このMacのレーティングとファイルは残ります。V3.0.0では、削除後もiCloud同期はオフのままです。',
  'app.settings.icloud.deleteFailed': 'iCloudのデータを削除できませんでした。\n{{error}}',
  'app.settings.icloud.deleted':
    'iCloudにあるKivomaのデータを削除しました。\nCloudKitのファイル情報: {{files}}\nCloudKitのレーティング: {{ratings}}\niCloud Driveのスクラブ: {{scrub}}\niCloud DriveのLUT: {{luts}}',

  'ack.title': 'オープンソースライセンス',
  'ack.intro':
    'このアプリは、以下のサードパーティ製ソフトウェアとランタイムを使用しています。該当する著作権表示とライセンスの全文を収録しています。',
  'ack.platformDetails':
    'プラットフォームによって、各コンポーネントは個別のプログラム、動的ライブラリ、またはヘルパーにリンクしたコードとして動作します。再リンクとソースコードの入手方法については、NOTICEをご覧ください。',
  'ack.viewNotice': 'NOTICEを表示',
  'ack.noticeTitle': 'NOTICE — サードパーティ製ソフトウェア',
  'ack.loadFailed':
    '内部エラー: ライセンスの本文を読み込めませんでした。ビルドの問題ですので、お手数ですがご報告ください。',
  'ack.section.foundation': 'アプリの基盤',
  'ack.section.video': '動画エンジン',
  'ack.section.raw': 'RAW／静止画の現像',
  'ack.section.runtime': 'ランタイム／ツール',
};
