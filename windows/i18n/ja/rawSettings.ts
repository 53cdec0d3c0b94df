/*
 * Supplies the Japanese wording for the RAW development settings: turning development on, choosing
 * an engine, LibRaw decode options, camera match and the lens correction database. It is plain
 * data with no logic, read by key, and the double-brace names inside the strings are slots for
 * values known at run time. The key set is defined by the English table, whose type passes through
 * Translation to check the object below. Both imports are type-only, so they vanish at run time
 * and loading this module does not pull in the English text.
 */
import type { rawSettings as english } from '../en/rawSettings.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Keys are flat strings, so the dots do not nest. That lets 'app.raw.libraw.bayer' be a label
 * itself while 'app.raw.libraw.bayer.ahd' labels one of its options; turning the table into nested
 * objects would break such pairs. Some labels state a default or recommendation in words (AHD and
 * 3-pass recommended, FBDD off, highlights on Clip), so changing a default in the decoder settings
 * means editing these strings too. The Rebuild labels must keep rising in strength from 3 to 9,
 * because the highlight help says a larger number recovers more.
 */
export const rawSettings: Translation<typeof english> = {
  'app.raw.enable': 'RAW現像を使用',
  'app.raw.preferredEngine': '優先するRAWエンジン',
  'app.raw.preferredEngineHelp':
    'NikonのRAW（NEF / NRW）で優先するエンジンを選びます。DNGや他社のRAWは、それぞれの形式に合った方法で現像します。',
  'app.raw.enable.offHelp': 'オフ: すべてのファイルをサムネイルのプレビューで開きます（軽量）。',
  'app.raw.enable.onHelp': 'オン: RAWファイルを現像して開きます。',
  'app.raw.engine.nikon': 'Nikon RAW SDK — Nikonカラー / HE RAW',
  'app.raw.engine.apple': 'Apple RAW — RAW9優先 / Apple NR',
  'app.raw.engine.libraw': 'LibRaw — 汎用 / 解析',
  'app.raw.engine.nikonHelp':
    'Nikonの色、ピクチャーコントロール、高効率RAWへの対応を優先します。Nikonらしい仕上がりを残したいときに最適です。',
  'app.raw.engine.appleHelp':
    'macOS標準のRAW現像を使います。RAW9に対応していれば優先し、対応していなければ自動で切り替えます。Nikonのピクチャーコントロールの仕上がりは再現されません。',
  'app.raw.engine.librawHelp':
    '汎用の16ビットRAW現像です。デモザイク、FBDD、ハイライトを細かく調整したいときや、カメラのメーカーを問わず同じ手順で現像したいときに向いています。',
  'app.raw.engine.heWarning':
    '高効率RAW（HE / HE*）のNEFは、LibRawでは現像できません。Nikon RAW SDKを使ってください。',
  'app.raw.engine.startsWith': 'NikonのRAW（NEF / NRW）は{{engine}}で開きます。',
  'app.raw.engine.routes':
    'DNG（Leica / GR III / iPhone ProRAWなど）はAdobe DNG SDK（未インストールの場合はLibRaw）で、そのほかのRAW（ARW / RAF / CR3 / LibRawモードのNEFなど）はLibRawで現像します。',
  'app.raw.engine.switchHelp':
    '編集モードのエンジン名をダブルクリックすると、{{engines}}からエンジンを選べます。',
  'app.raw.libraw.title': 'LibRaw現像オプション',
  'app.raw.libraw.help':
    'LibRawのデコード設定です。変更するとメモリ上のRAW16キャッシュを破棄し、次にファイルを開くときにデコードし直します。',
  'app.raw.libraw.bayer': 'ベイヤーデモザイクの方式',
  'app.raw.libraw.bayerHelp':
    'ほとんどの写真はAHDで十分です。風景の細部にはDHT、ポートレートの偽色を抑えたいときはAAHDをお試しください。',
  'app.raw.libraw.xtrans': 'X-Transデモザイク（Markesteijn）',
  'app.raw.libraw.xtransHelp':
    'FujifilmのX-Trans搭載機で使います。1-passは、フィルムストリップで次々に見ていくときに向いています。',
  'app.raw.libraw.fbdd': 'FBDDノイズ低減（デモザイク前）',
  'app.raw.libraw.fbddHelp':
    'デモザイク前のセンサーの値からノイズを減らします。高感度の写真に効果的で、編集モードの輝度NR／カラーNRスライダーと併用できます。',
  'app.raw.libraw.highlight': 'ハイライト復元',
  'app.raw.libraw.highlightHelp':
    '白とびしたハイライトの処理方法です。Rebuildの数値が大きいほど周囲の情報から多く復元しますが、色合いが変わることがあります。',
  'app.raw.libraw.bayer.ahd': 'AHD — 適応型（推奨、高速）',
  'app.raw.libraw.bayer.aahd': 'AAHD — アンチエイリアスAHD（高画質、低速）',
  'app.raw.libraw.bayer.dcb': 'DCB — 輪郭強調（反復処理）',
  'app.raw.libraw.bayer.dht': 'DHT — 高精細（細部を最もよく再現、最も低速）',
  'app.raw.libraw.xtrans.three': '3-pass — 高画質（推奨）',
  'app.raw.libraw.xtrans.one': '1-pass — 約1.7倍高速、偽色がやや増加',
  'app.raw.libraw.fbdd.off': 'オフ（デフォルト）',
  'app.raw.libraw.fbdd.light': 'Light — 弱め',
  'app.raw.libraw.fbdd.full': 'Full — 強力',
  'app.raw.libraw.highlight.clip': 'Clip — 白とびのまま（デフォルト）',
  'app.raw.libraw.highlight.blend': 'Blend — なめらかに合成',
  'app.raw.libraw.highlight.rebuild3': 'Rebuild 3 — 弱めの復元',
  'app.raw.libraw.highlight.rebuild5': 'Rebuild 5 — 中程度の復元',
  'app.raw.libraw.highlight.rebuild7': 'Rebuild 7 — 強めの復元',
  'app.raw.libraw.highlight.rebuild9': 'Rebuild 9 — 最大の復元',
  'app.raw.cameraMatch.title': 'カメラマッチ（Apple RAW / LibRaw / DNG）',
  'app.raw.cameraMatch.help':
    '色と階調を少し補正し、RAW16を埋め込みプレビューに近い見た目から始められるようにします。オフにすると、RAWエンジン本来のニュートラルな階調になります。',
  'app.raw.cameraMatch.amount': 'カメラマッチの適用量',
  'app.raw.lensfun.title': 'レンズ補正データベース',
  'app.raw.lensfun.help': '付属のLensfun DBを使います。新しいDBを取り込んで置き換えることもできます。',
  'app.raw.lensfun.source': '使用中のDB',
  'app.raw.lensfun.updated': '更新日',
  'app.raw.lensfun.path': 'DBのパス',
  'app.raw.lensfun.imported': '新しいレンズ補正DBを取り込みました。',
  'app.raw.lensfun.importFailed': 'レンズ補正DBを取り込めませんでした。\n{{error}}',
  'app.raw.lensfun.import': '新しいDBを取り込み',
  'app.raw.lensfun.resetConfirm': '付属のレンズ補正DBに戻しますか？',
  'app.raw.lensfun.reset': '付属DBを使用',
  'app.raw.lensfun.importHelp':
    'ダウンロードしたLensfun DBのフォルダを選択してください。Kivoのデータにコピーし、付属DBより優先して使います。',
  'app.raw.lensfun.source.user': '取り込んだDB',
  'app.raw.lensfun.source.bundled': '付属DB',
  'app.raw.lensfun.source.missing': 'なし',
};
