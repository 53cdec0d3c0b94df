import type { editorGeometry as english } from '../en/editorGeometry.ts';
import type { Translation } from '../messageTypes.ts';

export const editorGeometry: Translation<typeof english> = {
  'edit.crop.customRatio': '自定义比例',
  'edit.crop.toggleOrientation': '切换横向／纵向',
  'edit.crop.landscape': '横向',
  'edit.crop.portrait': '纵向',

  'edit.cropPreset.free': '自由',
  'edit.cropPreset.original': '原始比例',
  'edit.cropPreset.square': '1:1',
  'edit.cropPreset.fourThree': '4:3',
  'edit.cropPreset.threeTwo': '3:2',
  'edit.cropPreset.lSize': '5 寸',
  'edit.cropPreset.sixteenNine': '16:9',

  'edit.geometry.off': '关闭',
  'edit.geometry.offTitle': '仅取消自动校正。',
  'edit.geometry.level': '拉直',
  'edit.geometry.levelTitle': '仅自动拉直。',
  'edit.geometry.upright': '拉直＋透视',
  'edit.geometry.uprightTitle': '自动拉直并校正透视。',
  'edit.geometry.uprightFailed': '未能测量这张照片的透视，因此未做任何更改。（{{error}}）',
  'edit.geometry.autoMode': '自动校正',

  'edit.grid.title': '显示网格',
  'edit.grid.none': '无',
  'edit.grid.thirds': '三分法（3×3）',
  'edit.grid.fine': '细网格（12×12）',
  'edit.grid.golden': '黄金比例',
  'edit.grid.diagonal': '对角线',
  'edit.grid.cross': '中心十字线',

  'edit.rotate.title': '旋转 90°',
  'edit.rotate.ccwTitle': '逆时针旋转 90°',
  'edit.rotate.cwTitle': '顺时针旋转 90°',
};
