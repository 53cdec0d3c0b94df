/*
 * Traditional Chinese texts that tell why a RAW file could not be opened or an image could not be
 * exported. They are plain strings without placeholders and are read as properties, as the
 * transfer report does with `notFound` for a file that has gone missing.
 */
import type { RawFailureTexts } from '../en/rawFailure.ts';

/**
 * The annotation lets the compiler check the keys against `RawFailureTexts`, so a new text starts
 * in that type.
 */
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
  noEngine: '已安裝的引擎皆無法顯影此檔案，檔案中也沒有全尺寸的內嵌 JPEG。',
  tooLarge: '影像過大，無法匯出。檔案本身沒有問題。',
  notDrawn: '無法繪製影像。對這台電腦的 GPU 來說，它可能過大。檔案本身沒有問題。',
  unknownKind: '不支援此類影像。檔案並未損毀。',
  damaged: '無法解碼影像。檔案可能已損毀或不完整。',
  unreadableEdit: '無法讀取已儲存的編輯。請在編輯器中重新編輯，或移除編輯設定。',
  cutOff: '視窗已停止運作，因此未匯出。',
  diskFull: '磁碟空間已滿。請釋出空間後再試一次。',
  noAccess: '沒有存取權限。請檢查資料夾的權限，或選擇其他資料夾。',
  nameTooLong: '對此資料夾而言，檔名過長。請縮短照片的檔名。',
  notFound: '找不到檔案或資料夾。請確認所在的磁碟已連接。',
  diskFailed: '磁碟沒有回應。請檢查連線後再試一次。',
  inUse: '其他 App 正在使用這個檔案。請關閉後再試一次。',
  libraryInUse: '其他 App 正在使用圖庫，因此剛才的更改未儲存。請關閉該 App 後再試一次。',
  libraryDamaged:
    '圖庫已損毀，因此剛才的更改未儲存。請結束 App，然後將圖庫的備份放回原處。手冊中說明了其位置。',
};
