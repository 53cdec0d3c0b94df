import type { RawFailureTexts } from '../en/rawFailure.ts';

export const rawFailure: RawFailureTexts = {
  title: '無法開啟 RAW',
  unsupported: '目前的 Nikon SDK 無法開啟這個 RAW。檔案未匯出為 JPEG/HEIF，也未加入「照片」App。',
  guidance:
    '以相同設定再試一次也無法開啟。請查看 Kivoma 是否有搭載相容 SDK 的更新，也可以改用相機直出的 JPEG，或用支援此相機的軟體轉檔。看得到縮圖，不代表支援 RAW 顯影。',
  failed: '匯出失敗',
  close: '關閉',
  help: 'Nikon SDK 支援資訊',
  retry: '再試一次',
  selected: '失敗的檔案仍保持選取。請檢查原因與匯出設定。',
  hlgIncompatible: 'HDR HEIF 不支援目前的部分調整。請重設不支援的調整，或匯出為 JPG。',
};
