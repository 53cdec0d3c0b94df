/*
 * Supplies the Japanese wording for a RAW file that cannot be opened and for exports that fail,
 * with one text per cause and a hint on what to do next.
 */
import type { RawFailureTexts } from '../en/rawFailure.ts';

/**
 * Uses short keys and a named type shared with the English side, and has no slots to fill, so each
 * text can be shown as it stands.
 */
export const rawFailure: RawFailureTexts = {
  title: 'RAWを開けません',
  unsupported:
    '現在のNikon SDKでは、このRAWを開けません。JPEG/HEIFへの書き出しも、写真アプリへの追加も行われていません。',
  guidance:
    '同じ設定で再試行しても開けません。対応するSDKを搭載したKivomaのアップデートがないか確認してください。または、カメラで記録したJPEGか、このカメラに対応するソフトで変換した画像を使ってください。サムネイルが表示されていても、RAW現像に対応しているとは限りません。',
  failed: '書き出せませんでした',
  close: '閉じる',
  help: 'Nikon SDKの対応情報',
  retry: '再試行',
  selected: '失敗したファイルは選択されたままです。原因と書き出し設定を確認してください。',
  hlgIncompatible:
    'HDR HEIFは、現在の調整の一部に対応していません。対応していない調整をリセットするか、JPGで書き出してください。',
  diskFull: 'ディスクの空き容量がありません。空き容量を増やしてから、もう一度お試しください。',
  noAccess: 'アクセスが許可されていません。フォルダのアクセス権を確認するか、別のフォルダを選んでください。',
  notFound: 'ファイルまたはフォルダが見つかりません。ディスクが接続されているか確認してください。',
  diskFailed: 'ディスクが応答しません。接続を確認してから、もう一度お試しください。',
  inUse: 'ほかのアプリがこのファイルを使用中です。閉じてから、もう一度お試しください。',
};
