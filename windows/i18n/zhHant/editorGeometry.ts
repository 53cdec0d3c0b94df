import type { editorGeometry as english } from '../en/editorGeometry.ts';
import type { Translation } from '../messageTypes.ts';

export const editorGeometry: Translation<typeof english> = {
  'edit.crop.customRatio': '自訂比例',
  'edit.crop.toggleOrientation': '切換橫向／直向',
  'edit.crop.landscape': '橫向',
  'edit.crop.portrait': '直向',

  'edit.cropPreset.free': '自由',
  'edit.cropPreset.original': '原始比例',
  'edit.cropPreset.square': '1:1',
  'edit.cropPreset.fourThree': '4:3',
  'edit.cropPreset.threeTwo': '3:2',
  'edit.cropPreset.lSize': '3.5×5 吋',
  'edit.cropPreset.sixteenNine': '16:9',

  'edit.geometry.off': '關閉',
  'edit.geometry.offTitle': '只移除自動校正。',
  'edit.geometry.level': '拉直',
  'edit.geometry.levelTitle': '只自動拉直。',
  'edit.geometry.upright': '拉直＋透視',
  'edit.geometry.uprightTitle': '自動拉直並校正透視。',
  'edit.geometry.uprightFailed': '未能測量這張照片的透視，因此沒有任何變更。（{{error}}）',
  'edit.geometry.autoMode': '自動校正',

  'edit.grid.title': '格線',
  'edit.grid.none': '無',
  'edit.grid.thirds': '三分法（3×3）',
  'edit.grid.fine': '細格線（12×12）',
  'edit.grid.golden': '黃金比例',
  'edit.grid.diagonal': '對角線',
  'edit.grid.cross': '中央十字線',

  'edit.rotate.title': '旋轉 90°',
  'edit.rotate.ccwTitle': '逆時針旋轉 90°',
  'edit.rotate.cwTitle': '順時針旋轉 90°',
};
