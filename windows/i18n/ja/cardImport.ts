/*
 * Supplies the Japanese wording for two related jobs: importing photos into a library folder, and
 * organizing files by moving or copying them out of a chosen folder. Keys starting with "import."
 * also cover the settings of the organizing job, because both share one settings window with two
 * tabs, while "organize." holds the texts shown when that job runs. The English table is used only
 * as a type, to tie this one to the same keys.
 */
import type { cardImport as english } from '../en/cardImport.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Several texts state behavior as fact, so they have to change together with the code that does
 * the work: the yyyy/mm folders, skipping on equal SHA-256, renaming on a name clash, and the 200
 * rows named in the preview note. That 200 is plain text, while the total beside it is a slot. The
 * two completion lines list failed and deferred in a different order, which is harmless because
 * slots are matched by name and not by position. Both closing warnings put a short headline before
 * the line break and the consequence after it.
 */
export const cardImport: Translation<typeof english> = {
  'import.title': '取り込み設定',
  'import.saveFailed': '設定を保存できませんでした',
  'import.selectSourceDialog': '取り込み元フォルダを選択（SDカードなど）',
  'import.noLibraryFolder':
    'Kivoにライブラリのフォルダが登録されていません。フォルダを追加してから取り込んでください。',
  'import.source': '取り込み元（サブフォルダも含む）',
  'import.chooseFolder': '📂 フォルダを選択',
  'import.destination': '取り込み先（Kivoの登録フォルダ内）',
  'import.behavior':
    '取り込み元をサブフォルダまで調べ、対応するファイル（NEF、JPG、DNG、ARW、CR3など）をyyyy/mmフォルダにコピーします。SDカードなどの元のファイルは変更しません。SHA-256が一致するファイルはスキップし、同名で内容が異なるファイルは名前を変えてコピーします。',
  'import.stillsOnly':
    '取り込むのはRAW、JPEG、HEIFの静止画のみです。動画、TIFF、PNG、その他のファイルはカードに残ります。',
  'import.sameDisk':
    '取り込み先は取り込み元と同じディスクにあります。そのディスクを初期化すると、コピーも消えます。',
  'import.incomplete': '取り込まれていないファイルがあります。カードはまだ初期化しないでください。',
  'import.emptyFile': 'ファイルが空です。',
  'import.unfinishedFile': 'ファイルがまだ完全ではないか、途中で変更されました。',
  'import.closing':
    '写真の取り込みが終わっていません\n今閉じると、一部の写真は取り込まれません。カードはまだ初期化しないでください。',
  'import.previewHint': '取り込み元と取り込み先を選ぶと、プレビューが表示されます。',
  'import.buildingPreview': 'プレビューを作成中…',
  'import.running': '取り込み中… しばらくお待ちください',
  'import.complete': '✅ 完了: {{applied}} / スキップ: {{skipped}} / 保留: {{deferred}} / 失敗: {{failed}}',
  'import.sourceFolder': '整理するフォルダ',
  'import.chooseSource': '整理するフォルダを選択',
  'import.autoInterval': '自動取り込みの間隔',
  'import.secondsUnit': '秒',
  'import.autoHint':
    'オンの間は、保存した設定でファイル整理を定期的に実行します。モバイルからの手動実行も引き続き使えます。',
  'import.extensions': '拡張子',
  'import.driveMove': 'Google Drive内で移動',
  'import.driveDestination': '移動先（Google Drive内のサブフォルダ）',
  'import.chooseDriveDestination': '移動先フォルダを選択',
  'import.localCopy': 'ローカルにコピー',
  'import.localDestination': 'コピー先（Mac／外付けSSD）',
  'import.chooseLocalDestination': 'コピー先フォルダを選択',
  'import.organizeWarning':
    '⚠ 整理するフォルダはKivoに登録しないでください。登録フォルダのファイルをGoogle Drive内で移動すると、レーティングや編集内容などの記録がファイルから切り離されることがあります。詳しくはマニュアルをご覧ください。',
  'import.run': '{{count}}件を取り込み',
  'import.saveSettings': '設定を保存',
  'import.breakdown': '取り込みの内訳',
  'import.total': '合計',
  'import.files': '{{count}}件',
  'import.moreErrors': '…ほか{{count}}件',
  'import.pending':
    'Google Driveがダウンロード中または確認中のファイル{{count}}件は保留しました。確認が終わると取り込めます。',
  'import.noReadyFiles': 'ダウンロードと確認が終わった対象ファイルはまだありません。',
  'import.noFiles': '対象のファイルが見つかりませんでした。',
  'import.columnFile': 'ファイル',
  'import.columnImport': '取り込み',
  'import.showingFirst': '…{{total}}件のうち最初の200件を表示',
  'import.tabImport': '取り込み',
  'import.tabOrganize': 'ファイル整理',
  'import.localSummary': '新規: {{newCount}} / 名前変更: {{renameCount}} / スキップ: {{skipCount}}',

  'organize.missingSettings':
    'ファイル整理の設定がされていません。「取り込み設定」の「ファイル整理」タブで、整理するフォルダと、移動先またはコピー先を設定してください。',
  'organize.title': 'ファイル整理を実行',
  'organize.preparing': '準備中…',
  'organize.running': 'ファイルを整理中… しばらくお待ちください',
  'organize.closing':
    'ファイルの整理が終わっていません\n今閉じると、残りのファイルは元のフォルダに残ります。',
  'organize.deferred':
    'Google Driveがダウンロード中または確認中のファイル{{count}}件は保留しました。自動取り込みまたは次回の実行時に取り込みます。',
  'organize.complete': '✅ 完了: {{applied}} / スキップ: {{skipped}} / 失敗: {{failed}} / 保留: {{deferred}}',
};
