/*
 * Traditional Chinese labels and help for the RAW settings: turning development on, choosing an
 * engine, the LibRaw decoding options, camera color matching and the lens correction database. It
 * is a flat table from message key to text, without logic. The English table is imported as a type
 * alone, so this one is checked against it without loading it.
 */
import type { rawSettings as english } from '../en/rawSettings.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Dots in a key belong to one string and don't nest, which is why `app.raw.libraw.bayer` can carry
 * a text of its own beside `app.raw.libraw.bayer.ahd`. Values in double braces are filled in by
 * name: `{{engine}}`, `{{engines}}` and `{{error}}` must keep their spelling, while the words
 * around them may move. The `\n` in `app.raw.lensfun.importFailed` puts the error on a line of its
 * own. Option names such as AHD, Blend or 1-pass stay in Latin letters before the dash, and only
 * the explanation after it is translated.
 */
export const rawSettings: Translation<typeof english> = {
  'app.raw.enable': '啟用 RAW 顯影',
  'app.raw.preferredEngine': '優先使用的 RAW 引擎',
  'app.raw.preferredEngineHelp':
    '選擇顯影 Nikon RAW（NEF / NRW）時優先使用的引擎。DNG 與其他廠牌的 RAW 仍依各自格式的方式顯影。',
  'app.raw.enable.offHelp': '關閉：所有檔案都以縮圖預覽開啟（輕量）。',
  'app.raw.enable.onHelp': '開啟：RAW 檔案會先顯影再開啟。',
  'app.raw.engine.nikon': 'Nikon RAW SDK — Nikon 色彩 / HE RAW',
  'app.raw.engine.apple': 'Apple RAW — 優先使用 RAW9 / Apple NR',
  'app.raw.engine.libraw': 'LibRaw — 通用 / 分析',
  'app.raw.engine.nikonHelp': '優先支援 Nikon 色彩、Picture Control 與高效率 RAW，最能保留 Nikon 的風格。',
  'app.raw.engine.appleHelp':
    '使用 macOS 內建的 RAW 顯影。支援 RAW9 時優先使用，否則自動改用其他版本。不會保留 Nikon Picture Control 的風格。',
  'app.raw.engine.librawHelp':
    '通用的 16 位元 RAW 顯影。適合細調去馬賽克、FBDD 與亮部，或以相同流程處理不同廠牌的相機。',
  'app.raw.engine.heWarning': 'LibRaw 不支援高效率 RAW（HE / HE*）的 NEF 檔案，請使用 Nikon RAW SDK。',
  'app.raw.engine.startsWith': 'Nikon RAW（NEF / NRW）會以 {{engine}} 開啟。',
  'app.raw.engine.routes':
    'DNG 檔案（Leica / GR III / iPhone ProRAW 等）以 Adobe DNG SDK（未安裝時以 LibRaw）顯影；其他 RAW 檔案（ARW / RAF / CR3 / LibRaw 模式的 NEF 等）以 LibRaw 顯影。',
  'app.raw.engine.switchHelp': '在編輯模式中按兩下引擎名稱，即可從 {{engines}} 中選擇引擎。',
  'app.raw.libraw.title': 'LibRaw 顯影選項',
  'app.raw.libraw.help': 'LibRaw 的解碼設定。變更後會清除記憶體中的 RAW16 快取，下次開啟檔案時重新解碼。',
  'app.raw.libraw.bayer': '拜耳去馬賽克方式',
  'app.raw.libraw.bayerHelp':
    '大多數照片使用 AHD 即可。風景照要呈現細節可試試 DHT，人像照要減少偽色可試試 AAHD。',
  'app.raw.libraw.xtrans': 'X-Trans 去馬賽克（Markesteijn）',
  'app.raw.libraw.xtransHelp': '用於 Fujifilm X-Trans 機身。1-pass 適合在底片顯示窗格中快速瀏覽。',
  'app.raw.libraw.fbdd': 'FBDD 雜訊抑制（去馬賽克前）',
  'app.raw.libraw.fbddHelp':
    '在去馬賽克前，先減少感光元件原始資料的雜訊。適合高 ISO 照片，可與編輯模式的明度／色彩降噪滑桿併用。',
  'app.raw.libraw.highlight': '亮部復原',
  'app.raw.libraw.highlightHelp':
    '設定過曝亮部的處理方式。Rebuild 數值越大，越會依周圍資料重建，但色相可能偏移。',
  'app.raw.libraw.bayer.ahd': 'AHD — 自適應（建議，快速）',
  'app.raw.libraw.bayer.aahd': 'AAHD — 抗鋸齒 AHD（高畫質，較慢）',
  'app.raw.libraw.bayer.dcb': 'DCB — 邊緣強化（反覆運算）',
  'app.raw.libraw.bayer.dht': 'DHT — 高細節（細節最佳，最慢）',
  'app.raw.libraw.xtrans.three': '3-pass — 高畫質（建議）',
  'app.raw.libraw.xtrans.one': '1-pass — 速度約 1.7 倍，偽色略多',
  'app.raw.libraw.fbdd.off': '關閉（預設）',
  'app.raw.libraw.fbdd.light': 'Light — 弱',
  'app.raw.libraw.fbdd.full': 'Full — 強力',
  'app.raw.libraw.highlight.clip': 'Clip — 保留過曝（預設）',
  'app.raw.libraw.highlight.blend': 'Blend — 平滑混合',
  'app.raw.libraw.highlight.rebuild3': 'Rebuild 3 — 重建（弱）',
  'app.raw.libraw.highlight.rebuild5': 'Rebuild 5 — 重建（中）',
  'app.raw.libraw.highlight.rebuild7': 'Rebuild 7 — 重建（強）',
  'app.raw.libraw.highlight.rebuild9': 'Rebuild 9 — 重建（最強）',
  'app.raw.cameraMatch.title': '相機色彩匹配（Apple RAW / LibRaw / DNG）',
  'app.raw.cameraMatch.help':
    '微調色彩與階調，讓 RAW16 一開啟就接近相機的內嵌預覽。關閉後，會使用 RAW 引擎本身的中性階調。',
  'app.raw.cameraMatch.amount': '相機色彩匹配強度',
  'app.raw.lensfun.title': '鏡頭校正資料庫',
  'app.raw.lensfun.help': 'Kivo 內建 Lensfun 資料庫，也可匯入較新的版本取代。',
  'app.raw.lensfun.source': '來源',
  'app.raw.lensfun.updated': '更新日期',
  'app.raw.lensfun.path': '資料庫路徑',
  'app.raw.lensfun.imported': '已匯入新版鏡頭校正資料庫。',
  'app.raw.lensfun.importFailed': '無法匯入鏡頭校正資料庫。\n{{error}}',
  'app.raw.lensfun.import': '匯入新版資料庫',
  'app.raw.lensfun.resetConfirm': '是否要改回內建的鏡頭校正資料庫？',
  'app.raw.lensfun.reset': '使用內建資料庫',
  'app.raw.lensfun.importHelp':
    '請選擇下載的 Lensfun 資料庫資料夾。Kivo 會複製一份，並優先於內建資料庫使用。',
  'app.raw.lensfun.source.user': '匯入的資料庫',
  'app.raw.lensfun.source.bundled': '內建資料庫',
  'app.raw.lensfun.source.missing': '無',
};
