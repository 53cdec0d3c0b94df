export const rawSettings = {
  'app.raw.enable': 'Enable RAW Develop',
  'app.raw.preferredEngine': 'Preferred RAW Engine',
  'app.raw.preferredEngineHelp':
    'Choose the preferred engine for Nikon RAW (NEF / NRW). DNG and other vendor RAW files keep their format-specific route.',
  'app.raw.enable.offHelp': 'Off: All files open from the thumbnail preview (lightweight).',
  'app.raw.enable.onHelp': 'On: RAW files decode through the develop pipeline.',
  'app.raw.engine.nikon': 'Nikon RAW SDK — Nikon Color / HE RAW',
  'app.raw.engine.apple': 'Apple RAW — Prefer RAW9 / Apple NR',
  'app.raw.engine.libraw': 'LibRaw — General / Analysis',
  'app.raw.engine.nikonHelp':
    'Prioritizes Nikon color, Picture Control, and High Efficiency RAW support. Best for preserving the Nikon look.',
  'app.raw.engine.appleHelp':
    'Uses the macOS system developer, preferring RAW9 when supported and falling back automatically. It does not preserve the Nikon Picture Control look.',
  'app.raw.engine.librawHelp':
    'A general 16-bit RAW path for detailed demosaic, FBDD, and highlight controls or a common workflow across camera brands.',
  'app.raw.engine.heWarning':
    'High Efficiency RAW (HE / HE*) NEF files are not supported by LibRaw. Use Nikon RAW SDK.',
  'app.raw.engine.startsWith': 'Nikon RAW (NEF / NRW) starts with {{engine}}.',
  'app.raw.engine.routes':
    'DNG files (Leica / GR III / iPhone ProRAW, etc.) develop via Adobe DNG SDK where it is installed, otherwise via LibRaw. Other RAW files (ARW / RAF / CR3 / LibRaw-mode NEF, etc.) develop directly via LibRaw.',
  'app.raw.engine.switchHelp':
    'Double-click the EditMode pill to choose {{engines}} from the engine selection dialog.',
  'app.raw.libraw.title': 'LibRaw Develop Options',
  'app.raw.libraw.help':
    'Decode parameters for the LibRaw path. Changes invalidate the in-memory raw16 cache and trigger a fresh decode on the next file open.',
  'app.raw.libraw.bayer': 'Bayer Demosaic Method',
  'app.raw.libraw.bayerHelp':
    'AHD is fine for most photos. Try DHT for landscape detail or AAHD to reduce false color in portraits.',
  'app.raw.libraw.xtrans': 'X-Trans Demosaic (Markesteijn)',
  'app.raw.libraw.xtransHelp':
    'Used for Fujifilm X-Trans bodies. 1-pass is intended for fast filmstrip browsing.',
  'app.raw.libraw.fbdd': 'FBDD Noise Reduction (Pre-Demosaic)',
  'app.raw.libraw.fbddHelp':
    'Reduces noise in raw sensor values before demosaic. Useful for high-ISO files and compatible with the Luminance / Color NR sliders in EditMode.',
  'app.raw.libraw.highlight': 'Highlight Recovery',
  'app.raw.libraw.highlightHelp':
    'Controls clipped highlights. Higher Rebuild values reconstruct more from neighboring data but may shift hues.',
  'app.raw.libraw.bayer.ahd': 'AHD — Adaptive (Recommended, Fast)',
  'app.raw.libraw.bayer.aahd': 'AAHD — Anti-Aliased AHD (High Quality, Slow)',
  'app.raw.libraw.bayer.dcb': 'DCB — Edge-Enhanced (Iterative)',
  'app.raw.libraw.bayer.dht': 'DHT — High Detail (Best Detail, Slowest)',
  'app.raw.libraw.xtrans.three': '3-pass — High Quality (Recommended)',
  'app.raw.libraw.xtrans.one': '1-pass — About 1.7× Faster, Slightly More False Color',
  'app.raw.libraw.fbdd.off': 'Off (Default)',
  'app.raw.libraw.fbdd.light': 'Light — Mild',
  'app.raw.libraw.fbdd.full': 'Full — Aggressive',
  'app.raw.libraw.highlight.clip': 'Clip — Keep Clipping (Default)',
  'app.raw.libraw.highlight.blend': 'Blend — Smooth Blend',
  'app.raw.libraw.highlight.rebuild3': 'Rebuild 3 — Light Reconstruction',
  'app.raw.libraw.highlight.rebuild5': 'Rebuild 5 — Medium Reconstruction',
  'app.raw.libraw.highlight.rebuild7': 'Rebuild 7 — Strong Reconstruction',
  'app.raw.libraw.highlight.rebuild9': 'Rebuild 9 — Maximum Reconstruction',
  'app.raw.cameraMatch.title': 'Camera Match (Apple RAW / LibRaw / DNG)',
  'app.raw.cameraMatch.help':
    'Applies a small color and tone match so RAW16 starts close to the embedded camera preview. Turn it off for the neutral RAW-engine tone.',
  'app.raw.cameraMatch.amount': 'Camera Match Amount',
  'app.raw.lensfun.title': 'Lens Correction Database',
  'app.raw.lensfun.help':
    'Kivo uses a bundled Lensfun DB, which can be overridden with an imported newer DB.',
  'app.raw.lensfun.source': 'Source',
  'app.raw.lensfun.updated': 'Updated',
  'app.raw.lensfun.path': 'DB Path',
  'app.raw.lensfun.imported': 'Imported the updated lens correction DB.',
  'app.raw.lensfun.importFailed': 'Failed to import the lens correction DB.\n{{error}}',
  'app.raw.lensfun.import': 'Import Updated DB',
  'app.raw.lensfun.resetConfirm': 'Reset to the bundled lens correction DB?',
  'app.raw.lensfun.reset': 'Use Bundled DB',
  'app.raw.lensfun.importHelp':
    'Select a downloaded Lensfun DB folder. Kivo copies it into user data and prefers it over the bundled DB.',
  'app.raw.lensfun.source.user': 'User-Updated DB',
  'app.raw.lensfun.source.bundled': 'Bundled DB',
  'app.raw.lensfun.source.missing': 'Missing',
} as const;
