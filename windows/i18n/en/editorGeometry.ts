export const editorGeometry = {
  'edit.crop.customRatio': 'Custom Ratio',
  'edit.crop.toggleOrientation': 'Toggle orientation',
  'edit.crop.landscape': 'Landscape',
  'edit.crop.portrait': 'Portrait',

  'edit.cropPreset.free': 'Free',
  'edit.cropPreset.original': 'Original',
  'edit.cropPreset.square': '1:1',
  'edit.cropPreset.fourThree': '4:3',
  'edit.cropPreset.threeTwo': '3:2',
  'edit.cropPreset.lSize': 'L-size',
  'edit.cropPreset.sixteenNine': '16:9',

  'edit.geometry.off': 'Off',
  'edit.geometry.offTitle': 'Remove auto correction only.',
  'edit.geometry.level': 'Level',
  'edit.geometry.levelTitle': 'Auto level only.',
  'edit.geometry.upright': 'Upright',
  'edit.geometry.uprightTitle': 'Auto level and perspective.',
  'edit.geometry.uprightFailed':
    'The perspective of this photo could not be measured, so nothing has changed. ({{error}})',
  'edit.geometry.autoMode': 'Auto Mode',

  'edit.grid.title': 'Grid overlay',
  'edit.grid.none': 'None',
  'edit.grid.thirds': 'Rule of Thirds (3×3)',
  'edit.grid.fine': 'Fine Grid (12×12)',
  'edit.grid.golden': 'Golden Ratio',
  'edit.grid.diagonal': 'Diagonal',
  'edit.grid.cross': 'Center Cross',

  'edit.rotate.title': 'Rotate 90°',
  'edit.rotate.ccwTitle': 'Rotate 90° CCW',
  'edit.rotate.cwTitle': 'Rotate 90° CW',
} as const;
