/*
 * Provides the Japanese labels, hints and messages for exporting still photos, covering
 * destination, resolution, format, quality, file size limit and progress. Each entry is a fixed
 * string or a template with named slots, checked against the type of the English table.
 */
import type { stillExport as english } from '../en/stillExport.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Japanese has no plural form, so one template serves any number: a count of 1 gives "1枚を書き出し" and
 * 20 gives "20枚を書き出し". The counter 枚 is for photos, while the closing warning uses 件 for export
 * jobs. In the closing and embedded JPEG messages, the newline parts a short statement from its
 * explanation, so keep it when rewording.
 */
export const stillExport: Translation<typeof english> = {
  'export.title': '{{count}}枚を書き出し',
  'export.destination': '書き出し先',
  'export.folder': 'フォルダ',
  'export.photosApp': '写真アプリ',
  'export.photosHint':
    '写真アプリのライブラリに直接追加します。iCloud写真がオンの場合は、ほかのデバイスにも同期されます。',
  'export.outputFolder': '書き出し先フォルダ',
  'export.notSet': '未設定',
  'export.choose': '選択…',
  'export.resolution': '解像度',
  'export.full': 'フル',
  'export.custom': 'カスタム',
  'export.longEdge': 'px（長辺）',
  'export.resolutionHint': '書き出す写真ごとに適用します。',
  'export.format': '形式',
  'export.heifAllSupported': '選択した静止画はすべて10ビットHEIFで書き出せます。',
  'export.heifUnavailableReason': '10ビットHEIFを利用できません: {{reason}}',
  'export.heifUnavailable': 'この環境では10ビットHEIFで書き出せません。',
  'export.windowsHlgUnsupported': 'Windowsでは、HLGの静止画を10ビットHEIFで書き出せません。',
  'export.quality': '画質',
  'export.qualityHigh': '高画質',
  'export.qualityStandard': '標準',
  'export.qualityCompressed': '高圧縮',
  'export.underMb': 'MB以下',
  'export.targetSizeHint':
    '1 MB以上で指定します。上限に収まるように画質を自動で調整します。最低の画質でも収まらない場合は書き出せません。',
  'export.sameFilename': '元と同じファイル名を使用',
  'export.fromEmbeddedJpeg':
    '{{count}}枚を埋め込みJPEGから書き出しました\nこれらのRAWを現像できるエンジンがインストールされていません。カメラが埋め込んだフルサイズのJPEGに編集を適用して書き出しました。',
  'export.confirm.closing': '{{count}}件の書き出しが終わっていません\n今閉じると、これらは書き出されません。',
  'export.queuing': 'キューに追加中…',
  'export.action': '{{count}}枚を書き出し',
};
