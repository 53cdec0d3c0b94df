/*
 * Supplies the Korean labels for the editor's geometry tools: crop ratios, automatic levelling and
 * perspective, grid overlays and 90-degree rotation. It is a flat lookup table typed from its
 * English counterpart.
 */
import type { editorGeometry as english } from '../en/editorGeometry.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Where a geometry key has a partner ending in 'Title', the first is the short label and the
 * second explains its effect. 'level' straightens the horizon alone, and 'upright' adds
 * perspective. 'uprightFailed' tells the user that nothing was changed, so it fits only a failure
 * that leaves the photo's geometry as it was.
 */
export const editorGeometry: Translation<typeof english> = {
  'edit.crop.customRatio': '사용자 지정 비율',
  'edit.crop.toggleOrientation': '가로/세로 전환',
  'edit.crop.landscape': '가로',
  'edit.crop.portrait': '세로',

  'edit.cropPreset.free': '자유',
  'edit.cropPreset.original': '원본 비율',
  'edit.cropPreset.square': '1:1',
  'edit.cropPreset.fourThree': '4:3',
  'edit.cropPreset.threeTwo': '3:2',
  'edit.cropPreset.lSize': 'L 사이즈',
  'edit.cropPreset.sixteenNine': '16:9',

  'edit.geometry.off': '끔',
  'edit.geometry.offTitle': '자동 보정만 해제합니다.',
  'edit.geometry.level': '수평',
  'edit.geometry.levelTitle': '수평만 자동으로 맞춥니다.',
  'edit.geometry.upright': '수평+원근',
  'edit.geometry.uprightTitle': '수평과 원근을 자동으로 보정합니다.',
  'edit.geometry.uprightFailed': '이 사진의 원근을 측정하지 못해 아무것도 변경하지 않았습니다. ({{error}})',
  'edit.geometry.autoMode': '자동 보정',

  'edit.grid.title': '격자 표시',
  'edit.grid.none': '없음',
  'edit.grid.thirds': '3분할(3×3)',
  'edit.grid.fine': '촘촘한 격자(12×12)',
  'edit.grid.golden': '황금비',
  'edit.grid.diagonal': '대각선',
  'edit.grid.cross': '중앙 십자선',

  'edit.rotate.title': '90° 회전',
  'edit.rotate.ccwTitle': '반시계 방향으로 90° 회전',
  'edit.rotate.cwTitle': '시계 방향으로 90° 회전',
};
