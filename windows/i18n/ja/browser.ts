/*
 * Supplies the Japanese wording for browsing the library: folders, status bar, scan warnings,
 * toolbar and workspaces. The English table is imported purely as a type, so it serves as the
 * pattern for the keys and adds nothing at run time. Texts are grouped by the first part of their
 * key, and the values shown in them come from the caller through named slots in double braces. No
 * logic runs here; choosing between related texts, such as one display or several, is left to the
 * caller.
 */
import type { browser as english } from '../en/browser.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Slot names must stay exactly as they are, but their position may follow Japanese word order.
 * Nothing is calculated from them: the rescan text shows 再スキャン: 5/20（25%） only if the caller
 * passes current 5, total 20 and percent 25. Counts need no plural form, since 件 fits one as well
 * as many. The two folder removal questions must not be swapped: one warns that ratings, edits and
 * caches are deleted for good, the other promises that photos stay in the outer folder with their
 * ratings and edits.
 */
export const browser: Translation<typeof english> = {
  'folder.removeConfirm':
    '「{{name}}」（{{count}}件）の登録を解除しますか？\nこのフォルダのレーティング、カラーラベル、編集内容、キャッシュ、解析データもKivoから完全に削除されます。',
  'folder.removeInnerConfirm':
    '「{{name}}」をフォルダの一覧から外しますか？\n写真は「{{outer}}」に残り、レーティング、カラーラベル、編集内容もそのままです。',
  'folder.addVideoFolder': '写真や動画のフォルダを追加してください',
  'folder.showTrash': 'ゴミ箱のファイルを表示',
  'folder.labelPlaceholder': 'ラベルを入力…',
  'folder.changeLabel': 'ラベルを変更',
  'folder.removeLabel': 'ラベルを削除',
  'folder.permanentDateConfirm':
    '⚠ 完全に削除すると元に戻せません。\n\n{{date}}のファイル{{count}}件をすべて完全に削除しますか？',
  'folder.keepOneMode': 'MOVIEとSTILLを両方オフにすることはできません',
  'folder.folders': 'フォルダ',
  'folder.all': 'すべて',
  'folder.refreshAll': 'すべて更新（Cmd+R）',
  'folder.offline': 'オフライン',
  'folder.online': 'オンライン',
  'folder.trash': 'ゴミ箱',
  'folder.deleteDate': 'この日付のファイルをすべて削除',
  'folder.addFolder': '+ フォルダを追加',
  'folder.trashCount': 'ゴミ箱（{{count}}件）',
  'folder.cachedProgress': 'キャッシュ: {{loaded}}/{{total}}',
  'folder.pendingCount': '処理待ち{{count}}件',
  'folder.noDataCount': 'データなし{{count}}件',

  'status.filterPending': 'ダブルクリックで処理待ちのファイルだけを表示',
  'status.filterMissing':
    'メタデータ、サムネイル、スクラブプレビューのいずれかが未取得です。ダブルクリックで絞り込みます。',
  'status.cancelExportConfirm': '残りの書き出しを中止しますか？',
  'status.cancelExportHint': 'ダブルクリックで中止',
  'status.scanning': 'スキャン中…',
  'status.ready': '準備完了',
  'status.still': '静止画',
  'status.metadataProgress': 'メタデータ: {{loaded}}/{{total}}',
  'status.pendingCount': '処理待ち{{count}}件',
  'status.noDataCount': 'データなし{{count}}件',
  'status.missingCount': '未取得{{count}}件',
  'status.buildingCache': 'キャッシュ作成: {{progress}}',
  'status.compressing': '圧縮: {{progress}}',
  'status.rescanning': '再スキャン: {{current}}/{{total}}（{{percent}}%）',
  'status.exporting': '書き出し: {{current}}/{{total}}',
  'status.synced': '最終同期: {{time}}',

  'scan.delta': '差分スキャン',
  'scan.full': 'スキャン',
  'scan.incomplete': '「{{folder}}」の{{scan}}が完了しませんでした',
  'scan.otherWarnings': '（ほか{{count}}件の警告）',
  'scan.readFailures': '{{count}}件を読み取れませんでした。',
  'scan.dataPreserved': '削除判定をスキップしたため、既存のデータはそのまま残っています。',
  'scan.retryRecommended': 'もう一度スキャンすることをおすすめします。',
  'scan.refusedByMac':
    'macOSがこのフォルダの読み取りを許可していません。「システム設定」→「プライバシーとセキュリティ」→「ファイルとフォルダ」で許可してから、アプリをもう一度開いてください。',
  'scan.example': '例: {{paths}}',
  'scan.retryDelta': '差分スキャンを再試行',
  'scan.reloadAll': 'すべて再読み込み',

  'toolbar.customTagPalette': 'カスタムタグパレット',
  'toolbar.remoteDescription':
    '同じLANにあるSafariなどのブラウザから操作できる、試験的なWeb UIです。画像の処理はこのパソコンで行います。',
  'toolbar.ipFallback': '（.localを使えない機器用）',
  'toolbar.folderPanel': 'フォルダパネル',
  'toolbar.detailsPanel': '詳細パネル',

  'workspace.cycle': 'ワークスペースを切り替え',
  'workspace.noPriority': 'ピン留めしたワークスペースはありません',
  'workspace.displayOne': 'ディスプレイ1台: {{display}}',
  'workspace.displayMany': 'ディスプレイ{{count}}台: {{displays}}',
  'workspace.noDisplayInfo': 'ディスプレイ情報なし',
  'workspace.saveFailed': '保存できませんでした: {{error}}',
  'workspace.loadFailed': '呼び出せませんでした: {{error}}',
  'workspace.deleteConfirm': '「{{name}}」を削除しますか？',
  'workspace.priorityFailed':
    'ピン留めを変更できませんでした: {{error}}\n\nピン留めできるワークスペースは3つまでです。',
  'workspace.renameFailed': '名前を変更できませんでした: {{error}}',
  'workspace.saveTitle': 'ワークスペースを保存',
  'workspace.manageTitle': 'ワークスペースの管理',
  'workspace.current': '現在: {{summary}}',
  'workspace.namePlaceholder': 'ワークスペース名',
  'workspace.saveCurrent': '現在の配置を保存',
  'workspace.noneSaved': '保存したワークスペースはまだありません',
  'workspace.matchesCurrent': '現在の構成と一致',
  'workspace.secondary': 'サブウィンドウ: {{mode}}',
  'workspace.pinTitle': 'ツールバーでの切り替え用にピン留め（3つまで）',
  'workspace.pin': 'ピン留め',
  'workspace.load': '呼び出し',
  'workspace.rename': '名前を変更',

  'app.workspace.requiresMultiWindow':
    'ワークスペースを使うには、「設定」→「表示」でマルチウィンドウをオンにしてください。',
};
