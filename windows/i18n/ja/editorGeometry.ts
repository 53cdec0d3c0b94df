/*
 * Supplies the Japanese wording for the editor's geometry tools: crop ratios, automatic leveling
 * and perspective correction, grid overlays and quarter turns. The English table is used only as a
 * type, to tie both languages to the same keys.
 */
import type { editorGeometry as english } from '../en/editorGeometry.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Ratios such as 3:2 are the same in both languages but still have entries, so each preset is
 * looked up the same way. The off title says that just the automatic correction is removed, and
 * the perspective failure text says nothing was changed, so both depend on the tool leaving other
 * adjustments alone.
 */
export const editorGeometry: Translation<typeof english> = {
  'edit.crop.customRatio': 'カスタム比率',
  'edit.crop.toggleOrientation': '縦横を切り替え',
  'edit.crop.landscape': '横向き',
  'edit.crop.portrait': '縦向き',

  'edit.cropPreset.free': '自由',
  'edit.cropPreset.original': '元の比率',
  'edit.cropPreset.square': '1:1',
  'edit.cropPreset.fourThree': '4:3',
  'edit.cropPreset.threeTwo': '3:2',
  'edit.cropPreset.lSize': 'L判',
  'edit.cropPreset.sixteenNine': '16:9',

  'edit.geometry.off': 'オフ',
  'edit.geometry.offTitle': '自動補正だけを解除します。',
  'edit.geometry.level': '傾き',
  'edit.geometry.levelTitle': '傾きだけを自動で補正します。',
  'edit.geometry.upright': '傾き＋遠近',
  'edit.geometry.uprightTitle': '傾きと遠近を自動で補正します。',
  'edit.geometry.uprightFailed': 'この写真の遠近を測定できなかったため、何も変更していません。({{error}})',
  'edit.geometry.autoMode': '自動補正',

  'edit.grid.title': 'グリッド表示',
  'edit.grid.none': 'なし',
  'edit.grid.thirds': '三分割法（3×3）',
  'edit.grid.fine': '細かいグリッド（12×12）',
  'edit.grid.golden': '黄金比',
  'edit.grid.diagonal': '対角線',
  'edit.grid.cross': '中央の十字線',

  'edit.rotate.title': '90°回転',
  'edit.rotate.ccwTitle': '反時計回りに90°回転',
  'edit.rotate.cwTitle': '時計回りに90°回転',
};
