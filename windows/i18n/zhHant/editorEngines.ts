import type { editorEngines as english } from '../en/editorEngines.ts';
import type { Translation } from '../messageTypes.ts';

export const editorEngines: Translation<typeof english> = {
  'edit.engine.nikon.badge': 'Nikon 色彩 · HE RAW',
  'edit.engine.nikon.description':
    '優先支援 Picture Control、主動式 D-Lighting 與高效率 RAW，是保留 Nikon 色彩與相機設定的標準方式。',
  'edit.engine.dng.badge': 'DNG · 16 位元',
  'edit.engine.dng.description': '使用 Adobe DNG SDK（未安裝時使用 LibRaw）以 16 位元顯影 DNG 檔案。',
  'edit.engine.libraw.badge': '通用 · 進階',
  'edit.engine.libraw.description':
    '使用通用的 LibRaw 顯影。適合其他相機的 RAW，或需要細調去馬賽克、FBDD 與亮部復原時使用。',
  'edit.engine.appleRaw.badge': 'RAW9 · Apple NR',
  'edit.engine.appleRaw.description':
    '使用 macOS 標準的 RAW 顯影與 Apple 雜訊抑制。Nikon 色彩與 Picture Control 的還原度不如 Nikon SDK。',
  'edit.engine.heif.badge': '10-bit HEIF',
  'edit.engine.heif.description': '直接解碼 HEIF/HIF，以 10 位元影像進行編輯。',
  'edit.engine.jpg.badge': '輕量預覽',
  'edit.engine.jpg.description': '使用內嵌預覽或 JPEG，不進行 RAW 顯影，適合快速檢視與匯出。',
  'edit.engine.current': '目前：{{engine}}',
  'edit.engine.resetWarning': '目前的編輯會重設。請選擇要切換的引擎。',
  'edit.engine.chooseTitle': '按兩下可選擇引擎',
  'edit.engine.switchTitle': '按兩下可切換至 {{targetLabel}}',
  'edit.engine.nikonEdit': 'Nikon SDK 編輯',
  'edit.engine.appleRawEdit': 'Apple RAW 編輯',
  'edit.engine.librawEdit': 'LibRaw 編輯',
  'edit.engine.jpgEdit': 'JPG 編輯',
  'edit.engine.confirmSwitch': '目前的編輯會遺失。是否要切換至 {{nextLabel}}？',
  'edit.engine.switchAria': '切換編輯引擎',
  'edit.engine.notInstalled': '未安裝',
  'edit.engine.title': 'RAW 引擎',

  'edit.alert.appleRawFallback':
    'Apple RAW 引擎無法顯影這個 {{rawKind}}，已自動切換至 {{fallbackLabel}} 引擎。',
  'edit.alert.heUnsupported':
    '這個 NEF 採用高效率（HE/HE*）壓縮，LibRaw 無法解碼，已自動切換至 Nikon SDK 引擎。',
  'edit.alert.dngDecodeFailed': '無法解碼這個 DNG，因此無法進行 RAW 編輯。',
  'edit.alert.saveFailed':
    '未能儲存 {{name}} 的編輯\n編輯內容會保留到此視窗關閉為止。請檢查圖庫所在的磁碟，然後在編輯器中重新開啟這張照片以儲存。\n{{reason}}',
  'edit.confirm.closeUnsaved':
    '未能儲存 {{names}} 的編輯\n現在關閉此視窗會遺失編輯內容。請確認圖庫所在的磁碟已連接且有可用空間，然後再試一次。',
  'edit.closeUnsaved': '不儲存並關閉',

  'edit.problem.noGpu': '圖形加速無法使用，無法顯示影像。',
  'edit.problem.gpuLost': 'GPU 已重設。影像即將恢復，編輯內容不受影響。',
  'edit.problem.weakGpu': '此 GPU 無法顯示 RAW 顯影。目前以內嵌 JPEG 編輯。',
  'edit.problem.unreadableEdit': '無法讀取已儲存的編輯。在此處做出變更之前，它將保持原樣。',
  'edit.problem.tooLarge': '此影像過大，此 GPU 無法顯示。編輯內容不受影響。',
  'edit.problem.noPicture': '無法載入影像。請確認檔案可以存取。',
  'edit.problem.highEfficiency': '高效率 NEF 需要 Nikon SDK，但尚未安裝。目前以內嵌 JPEG 編輯。',
  'edit.problem.decodeFailed': '無法顯影此檔案。目前以內嵌 JPEG 編輯。',
  'edit.problem.decodeTooLarge': '此 RAW 檔案過大，此 GPU 無法顯示。目前以內嵌 JPEG 編輯。',

  'edit.appleRaw.sharpness': '銳利度',
  'edit.appleRaw.microContrast': '微對比',
  'edit.appleRaw.detail': '細節',
  'edit.appleRaw.moire': '摩爾紋抑制',
  'edit.appleRaw.localTone': '局部階調',
  'edit.appleRaw.toneCurve': 'RAW 增強',
  'edit.appleRaw.shadowBoost': '陰影增強',
  'edit.appleRaw.unavailable': '無法使用',
  'edit.appleRaw.gamutMapping': '色域對應',
  'edit.appleRaw.lensCorrection': '鏡頭校正',
  'edit.appleRaw.unsupportedMac': '（此 macOS 不支援）',
  'edit.appleRaw.toggle': '展開或收合 Apple RAW 設定',
  'edit.appleRaw.loading': '正在載入 Apple RAW…',
  'edit.appleRaw.reset': '重設 Apple RAW',

  'edit.nikonSdk.hlgHelp':
    'RAW HLG＋Nikon SDK 模式，只顯示支援 HDR 的項目。可使用 SDK NR；ADL、去朦朧、明度降噪與 Lensfun 已停用。',
  'edit.nikonSdk.applyLevel': 'Picture Control 套用程度',
  'edit.nikonSdk.redecodeHlg':
    '變更 Picture Control / SDK NR / Picture Control 套用程度後，SDK 會重新解碼（5–6 秒）',
  'edit.nikonSdk.redecode':
    '變更 Picture Control / ADL / SDK NR / Picture Control 套用程度後，SDK 會重新解碼（5–6 秒）',
  'edit.nikonSdk.toggle': '展開或收合 Nikon SDK 設定',
  'edit.nikonSdk.lastExact': '上次載入',
  'edit.nikonSdk.resetTitle': '將 Picture Control、ADL、SDK NR 和 Picture Control 套用程度重設為預設值',
  'edit.nikonSdk.reset': '重設 SDK',
  'edit.nikonSdk.loadingRaw16': '正在載入 RAW16…',
  'edit.nikonSdk.developing': '正在使用 Nikon SDK 顯影…',

  'edit.libraw.loadingHelp': '正在載入並套用 RAW16。這時仍可變更 LibRaw 選項，會以最新的設定解碼。',
  'edit.libraw.help':
    '每張照片可分別選擇去馬賽克、FBDD 雜訊抑制與亮部復原。每次變更都會重新解碼（約 3–7 秒）。',
  'edit.libraw.bayerDemosaic': '拜耳去馬賽克',
  'edit.libraw.adaptiveRecommended': '自適應（建議）',
  'edit.libraw.antiAliasedHighQuality': '抗鋸齒 AHD（高畫質）',
  'edit.libraw.highDetailSlowest': '高細節（最慢）',
  'edit.libraw.xtransPassCount': 'X-Trans Markesteijn 處理次數',
  'edit.libraw.highQualityRecommended': '高畫質（建議）',
  'edit.libraw.faster': '速度約 1.7 倍',
  'edit.libraw.fbdd': 'FBDD 雜訊抑制',
  'edit.libraw.highlightRecovery': '亮部復原',
  'edit.libraw.toggle': '展開或收合 LibRaw 解碼設定',
  'edit.libraw.loading': '正在載入 RAW16…',

  'edit.cameraMatch.followSettings': '依照設定',
  'edit.cameraMatch.on': '開啟 — 套用相機的色彩與階調',
  'edit.cameraMatch.off': '關閉 — RAW 引擎原本的色彩',
  'edit.cameraMatch.help':
    '從內嵌 JPEG 估算相機的色彩與階調並套用，同時保留 RAW 的階調與細節。0% 為 RAW 引擎原本的結果，100% 為估算結果。',

  'edit.pictureControl.sampleNote': '此為固定範例，實際效果因照片而異。',
  'edit.pictureControl.useRecorded': '使用檔案中記錄的 Picture Control',

  'edit.lens.stateUnknown': '狀態不明，已暫停自動校正',
  'edit.lens.include': '內嵌',
  'edit.lens.profile': '描述檔',
  'edit.lens.vignette': '暗角',
  'edit.lens.selectProfile': '選擇描述檔',
  'edit.lens.noProfiles': '沒有 Lensfun 描述檔',
  'edit.lens.noCorrection': '無校正',
  'edit.lens.includeDistortion': '內嵌（變形）',
  'edit.lens.includeVignette': '內嵌（暗角）',
  'edit.lens.loading': '正在載入 Lensfun…',
  'edit.lens.toggle': '展開或收合鏡頭校正設定',

  'edit.option.default': '預設',
  'edit.option.light': '弱',
  'edit.option.medium': '中',
  'edit.option.strong': '強',
  'edit.option.aggressive': '強力',
  'edit.option.maximum': '最強',
};
