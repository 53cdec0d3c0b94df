export const editorEngines = {
  'edit.engine.nikon.badge': 'Nikon Color · HE RAW',
  'edit.engine.nikon.description':
    'Prioritizes Picture Control, Active D-Lighting, and High Efficiency RAW. The standard path for preserving Nikon color and camera settings.',
  'edit.engine.dng.badge': 'DNG · 16-bit',
  'edit.engine.dng.description':
    'Develops DNG files with a 16-bit pipeline: through Adobe DNG SDK where it is installed, otherwise through LibRaw.',
  'edit.engine.libraw.badge': 'General · Advanced',
  'edit.engine.libraw.description':
    'The general LibRaw path, suited to other camera RAW formats and detailed control of demosaic, FBDD, and highlight recovery.',
  'edit.engine.appleRaw.badge': 'RAW9 · Apple NR',
  'edit.engine.appleRaw.description':
    'Uses the standard macOS RAW pipeline and Apple noise reduction. It preserves Nikon color and Picture Control less faithfully than Nikon SDK.',
  'edit.engine.heif.badge': '10-bit HEIF',
  'edit.engine.heif.description': 'Decodes HEIF/HIF natively and edits the 10-bit still image directly.',
  'edit.engine.jpg.badge': 'Lightweight Preview',
  'edit.engine.jpg.description':
    'A lightweight embedded-preview or JPEG path that prioritizes review and quick export without RAW development.',
  'edit.engine.current': 'Current: {{engine}}',
  'edit.engine.resetWarning': 'Current edits will be reset. Choose the next engine.',
  'edit.engine.chooseTitle': 'Double-click to choose an engine',
  'edit.engine.switchTitle': 'Double-click to switch to {{targetLabel}}',
  'edit.engine.nikonEdit': 'Nikon SDK Edit',
  'edit.engine.appleRawEdit': 'Apple RAW Edit',
  'edit.engine.librawEdit': 'LibRaw Edit',
  'edit.engine.jpgEdit': 'JPG Edit',
  'edit.engine.confirmSwitch': 'Current edits will be lost. Switch to {{nextLabel}}?',
  'edit.engine.switchAria': 'Edit engine switch',
  'edit.engine.notInstalled': 'Not installed',
  'edit.engine.title': 'RAW Engine',

  'edit.alert.appleRawFallback':
    'This {{rawKind}} cannot be developed by the Apple RAW engine. Switched automatically to the {{fallbackLabel}} engine.',
  'edit.alert.heUnsupported':
    'This NEF uses High Efficiency (HE/HE*) compression, which LibRaw cannot decode. Switched automatically to the Nikon SDK engine.',
  'edit.alert.dngDecodeFailed': 'This DNG cannot be decoded, so RAW editing is unavailable.',
  'edit.alert.saveFailed':
    'The edit of {{name}} was not saved\nIt is kept until this window closes. Check the disk that holds the library, then open the photo in the editor again to save it.\n{{reason}}',
  'edit.confirm.closeUnsaved':
    'The edit of {{names}} could not be saved\nIf this window closes now, it is lost. Check that the disk that holds the library is connected and has room, then try again.',
  'edit.closeUnsaved': 'Close Without Saving',

  'edit.problem.noGpu': 'The picture cannot be drawn, because graphics acceleration is not available.',
  'edit.problem.gpuLost':
    'The graphics processor was reset. The picture will be back shortly; your edit is safe.',
  'edit.problem.weakGpu':
    'This graphics processor cannot show RAW development. You are editing on the embedded JPEG.',
  'edit.problem.unreadableEdit':
    'The saved edit could not be read. It stays as it is until you change something here.',
  'edit.problem.tooLarge': 'This picture is too large for this graphics card. Your edit is safe.',
  'edit.problem.noPicture': 'The picture could not be loaded. Check that the file is available.',
  'edit.problem.highEfficiency':
    'High Efficiency NEF needs the Nikon SDK, which is not installed. You are editing on the embedded JPEG.',
  'edit.problem.decodeFailed': 'This file could not be developed. You are editing on its embedded JPEG.',
  'edit.problem.decodeTooLarge':
    'This RAW file is too large for this graphics card. You are editing on its embedded JPEG.',

  'edit.appleRaw.sharpness': 'Sharpness',
  'edit.appleRaw.microContrast': 'Micro Contrast',
  'edit.appleRaw.detail': 'Detail',
  'edit.appleRaw.moire': 'Moiré Reduction',
  'edit.appleRaw.localTone': 'Local Tone',
  'edit.appleRaw.toneCurve': 'RAW Boost',
  'edit.appleRaw.shadowBoost': 'Shadow Boost',
  'edit.appleRaw.unavailable': 'Unavailable',
  'edit.appleRaw.gamutMapping': 'Gamut Mapping',
  'edit.appleRaw.lensCorrection': 'Lens Correction',
  'edit.appleRaw.unsupportedMac': '(unsupported on this macOS)',
  'edit.appleRaw.toggle': 'Toggle Apple RAW controls',
  'edit.appleRaw.loading': 'Loading Apple RAW...',
  'edit.appleRaw.reset': 'Apple RAW Reset',

  'edit.nikonSdk.hlgHelp':
    'RAW HLG + Nikon SDK mode. Only HDR-compatible controls are shown. SDK NR is available; ADL, Dehaze, Luminance NR, and Lensfun are disabled.',
  'edit.nikonSdk.applyLevel': 'PC Apply Level',
  'edit.nikonSdk.redecodeHlg': 'PC / SDK NR / PC Apply Level changes trigger an SDK re-decode (5–6s)',
  'edit.nikonSdk.redecode': 'PC / ADL / SDK NR / PC Apply Level changes trigger an SDK re-decode (5–6s)',
  'edit.nikonSdk.toggle': 'Toggle Nikon SDK controls',
  'edit.nikonSdk.lastExact': 'Last exact',
  'edit.nikonSdk.resetTitle': 'Reset PC, ADL, SDK NR, and Apply Level to defaults',
  'edit.nikonSdk.reset': 'SDK Reset',
  'edit.nikonSdk.loadingRaw16': 'Loading RAW16 exact...',
  'edit.nikonSdk.developing': 'Developing with Nikon SDK...',

  'edit.libraw.loadingHelp':
    'Loading and applying RAW16. You can keep changing LibRaw options; the latest settings will be decoded.',
  'edit.libraw.help':
    'Choose demosaic, FBDD noise reduction, and highlight recovery per photo. Each change triggers a fresh decode (~3–7s).',
  'edit.libraw.bayerDemosaic': 'Bayer Demosaic',
  'edit.libraw.adaptiveRecommended': 'Adaptive (Recommended)',
  'edit.libraw.antiAliasedHighQuality': 'Anti-Aliased AHD (High quality)',
  'edit.libraw.highDetailSlowest': 'High Detail (Slowest)',
  'edit.libraw.xtransPassCount': 'X-Trans Markesteijn Pass Count',
  'edit.libraw.highQualityRecommended': 'High quality (Recommended)',
  'edit.libraw.faster': 'About 1.7× faster',
  'edit.libraw.fbdd': 'FBDD Noise Reduction',
  'edit.libraw.highlightRecovery': 'Highlight Recovery',
  'edit.libraw.toggle': 'Toggle LibRaw decode controls',
  'edit.libraw.loading': 'Loading RAW16 exact...',

  'edit.cameraMatch.followSettings': 'Follow Settings',
  'edit.cameraMatch.on': 'On — Apply camera color and tone',
  'edit.cameraMatch.off': 'Off — Native RAW-engine color',
  'edit.cameraMatch.help':
    'Applies camera color and tone estimated from the embedded JPEG while preserving RAW tone and detail. 0% is the native RAW-engine result; 100% is the estimate.',

  'edit.pictureControl.sampleNote': 'Fixed samples; actual results vary by image.',
  'edit.pictureControl.useRecorded': 'Use the Picture Control recorded in the file',

  'edit.lens.stateUnknown': 'State unknown — automatic correction paused',
  'edit.lens.include': 'Include',
  'edit.lens.profile': 'Profile',
  'edit.lens.vignette': 'Vignette',
  'edit.lens.selectProfile': 'Select Profile',
  'edit.lens.noProfiles': 'No Lensfun profiles',
  'edit.lens.noCorrection': 'No correction',
  'edit.lens.includeDistortion': 'Include Distortion',
  'edit.lens.includeVignette': 'Include Vignette',
  'edit.lens.loading': 'Lensfun loading...',
  'edit.lens.toggle': 'Toggle lens correction controls',

  'edit.option.default': 'Default',
  'edit.option.light': 'Light',
  'edit.option.medium': 'Medium',
  'edit.option.strong': 'Strong',
  'edit.option.aggressive': 'Aggressive',
  'edit.option.maximum': 'Maximum',
} as const;
