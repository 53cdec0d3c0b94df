/*
 * Supplies the Japanese wording for the preview: zoom help, the reasons a picture cannot be shown,
 * the choice between original and edited views, and the labels of shooting details. The English
 * table is imported as a type only and gives the pattern for the keys.
 */
import type { preview as english } from '../en/preview.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * The file messages keep different causes apart, so that a missing, slow, oversized or unsupported
 * file is not reported as damaged. With name "A.NEF", the missing case starts A.NEFが見つかりません. The
 * first zoom help defines what 100% means: the original size in the metadata, or the full size
 * after cropping in the edited view.
 */
export const preview: Translation<typeof english> = {
  'preview.zoomHelp1':
    '100%は、メタデータにある元の画像サイズを基準にしています。「編集後」の表示では、切り抜き後のフル解像度のサイズが基準になります。',
  'preview.zoomHelp2':
    '表示している画像は、埋め込みJPEG、保存済みの編集プレビュー、スマートプレビューのいずれかです。',
  'preview.zoomHelp3':
    '❗が出ているときは、表示している画像の解像度が元の画像と異なります。細部は編集モードで確認してください。',
  'preview.zoomHelp4': '初期倍率で「スライダー」を選ぶと、現在の表示倍率が次回の初期倍率になります。',
  'preview.zoomInformation': 'プレビューの表示倍率の説明',
  'preview.sourceWarning': 'プレビュー画像の解像度に関する注意',
  'preview.editMode': '編集モード（v3.0 PoC）',
  'preview.edit': '編集',
  'preview.closeEsc': '閉じる（ESC）',
  'preview.clickToClose': 'ESCまたはクリックで閉じる',
  'preview.filmstrip': 'フィルムストリップ',
  'preview.exifPanel': 'EXIFパネル',
  'preview.unavailable': 'プレビューを表示できません',
  'preview.zoom': 'ズーム',
  'preview.fileMissing':
    '{{name}}が見つかりません。移動または削除されたか、カードやドライブが接続されていません。',
  'preview.diskSilent':
    '{{name}}を今は読み込めません。保存先のディスクまたはネットワークドライブが応答していません。',
  'preview.fileWithoutPreview': '{{name}}には表示できるプレビューがありません。',
  'preview.fileTooLarge': '{{name}}は大きすぎるため表示できません。ファイル自体に問題はありません。',
  'preview.fileUnsupported':
    '{{name}}は表示に対応していない形式です。ファイルが破損しているわけではありません。',
  'preview.fileDamaged': '{{name}}を読み込めません。ファイルが破損しているか、不完全です。',
  'preview.fileSlow': '{{name}}の読み込みに時間がかかっています。読み込みが終わりしだい表示します。',
  'preview.display': '表示',
  'preview.original': 'オリジナル',
  'preview.edited': '編集後',
  'preview.showEdited': '保存済みの編集プレビューを表示',
  'preview.noEdit': 'このファイルには保存済みの編集がありません',
  'preview.histogram': 'ヒストグラム',
  'preview.afPoint': 'AFポイント',
  'preview.originalZoom': '元の解像度で100%表示／全体表示',
  'preview.resetZoom': '初期倍率に戻し、AFポイントを中央に表示',
  'preview.default': '初期値',
  'preview.slider': 'スライダー',
  'preview.fit': '全体表示',
  'preview.centerAf': 'AFポイントを中央に表示',
  'preview.export': '書き出し',
  'preview.copyMetadata': 'メタデータをコピー',
  'preview.clearRating': 'レーティングをクリア',
  'preview.clearColor': 'カラーラベルをクリア',
  'preview.cropSize': '切り抜きサイズ',
  'preview.date': '撮影日時',
  'preview.afMode': 'モード',
  'preview.afPosition': '位置',
  'preview.afArea': 'エリア',
  'preview.openIn': '{{app}}で開く',
};
