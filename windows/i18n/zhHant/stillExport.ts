/*
 * Traditional Chinese texts for exporting still photos: destination, resolution, format, quality
 * and the hints beside them. It is a flat table of message keys whose type is derived from the
 * English one.
 */
import type { stillExport as english } from '../en/stillExport.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * `{{count}}` and `{{reason}}` are replaced by name, so `export.action` with a count of 3 reads 匯出
 * 3 張照片. In `export.fromEmbeddedJpeg` the `\n` parts the headline from its explanation.
 */
export const stillExport: Translation<typeof english> = {
  'export.title': '匯出 {{count}} 張照片',
  'export.destination': '匯出位置',
  'export.folder': '資料夾',
  'export.photosApp': '「照片」App',
  'export.photosHint': '直接加入「照片」圖庫。若已開啟 iCloud 照片，也會同步至其他裝置。',
  'export.outputFolder': '匯出資料夾',
  'export.notSet': '未設定',
  'export.choose': '選擇…',
  'export.resolution': '解析度',
  'export.full': '原尺寸',
  'export.custom': '自訂',
  'export.longEdge': 'px（長邊）',
  'export.resolutionHint': '會分別套用至每張照片。',
  'export.format': '格式',
  'export.heifAllSupported': '所選照片都能匯出為 10 位元 HEIF。',
  'export.heifUnavailableReason': '無法使用 10 位元 HEIF：{{reason}}',
  'export.heifUnavailable': '此平台無法匯出 10 位元 HEIF。',
  'export.windowsHlgUnsupported': '在 Windows 上，HLG 照片無法匯出為 10 位元 HEIF。',
  'export.quality': '畫質',
  'export.qualityHigh': '高畫質',
  'export.qualityStandard': '標準',
  'export.qualityCompressed': '高壓縮',
  'export.underMb': 'MB 以下',
  'export.targetSizeHint': '至少 1 MB。會自動調整畫質，讓檔案不超過上限。若最低畫質仍超過上限，則無法匯出。',
  'export.sameFilename': '沿用原檔名',
  'export.fromEmbeddedJpeg':
    '已從內嵌 JPEG 匯出 {{count}} 張照片\n已安裝的引擎皆無法處理這些 RAW 檔案。已改用相機內嵌的全尺寸 JPEG，並套用您的編輯後匯出。',
  'export.queuing': '正在加入佇列…',
  'export.action': '匯出 {{count}} 張照片',
};
