/**
 * Holds the English wording for the settings screens and for the acknowledgements, as one flat
 * table from dotted key to text. The key is what callers and other languages share, so wording can
 * change freely while a renamed key has to change everywhere. "as const" keeps the keys and texts
 * as readonly literal types, which lets other types be derived from the table. Names in double
 * braces are slots for values: with completed 3 and total 12, the scrub progress reads
 * "Generating… 3/12". Facts repeated across entries must move together, such as 640px in the
 * compression question and its help, or what a reset keeps.
 */
export const settings = {
  'app.settings.title': 'Settings',
  'app.settings.navigationHelp': 'Choose a category from the contents.',
  'app.settings.contents': 'Contents',
  'app.settings.section.display': 'Display',
  'app.settings.section.raw': 'RAW Develop',
  'app.settings.section.integrations': 'Integrations',
  'app.settings.section.tools': 'Tools',
  'app.settings.section.maintenance': 'Maintenance',
  'app.settings.section.data': 'Data Management',
  'app.settings.appearance.title': 'Appearance',
  'app.settings.appearance.help':
    'Choose System, Light, or Dark independently for each screen. Changes apply immediately.',
  'app.settings.appearance.thumbnail': 'Thumbnails',
  'app.settings.appearance.preview': 'Preview',
  'app.settings.appearance.edit': 'Edit',
  'app.settings.appearance.system': 'System',
  'app.settings.appearance.light': 'Light',
  'app.settings.appearance.dark': 'Dark',
  'app.settings.appearance.current': 'Current: {{appearance}}',
  'app.settings.uiLanguage.title': 'Language',
  'app.settings.uiLanguage.label': 'Display Language',
  'app.settings.uiLanguage.help': 'Choose the interface language. Changes apply immediately.',
  'app.settings.uiLanguage.system': 'System Default',
  'app.settings.display.performance': 'Display Performance',
  'app.settings.display.memoryBudget': 'Fast Display Memory Budget',
  'app.settings.display.memoryBudgetHelp':
    'This assumes Kivoma is the main app in use. Higher values favor thumbnail loading and redisplay; choose one step lower when multitasking.',
  'app.settings.display.editControls': 'Edit Controls',
  'app.settings.display.invertWheel': 'Invert Wheel Direction',
  'app.settings.display.invertWheelHelp': 'Reverses mouse-wheel slider adjustments in Edit mode.',
  'app.settings.display.remoteAction': 'Default Thumbnail Action',
  'app.settings.display.remoteActionHelp':
    'Choose whether a thumbnail selected in Remote opens in Preview or Edit.',
  'app.settings.display.multiWindow': 'Multi-Window',
  'app.settings.display.separateWindow': 'Open Preview/Edit in a Separate Window',
  'app.settings.display.separateWindowHelp':
    'Keep the thumbnail list visible and show the selected file in a second window.',
  'app.settings.display.restoreSession': 'Restore Last Session on Startup',
  'app.settings.display.restoreSessionHelp':
    'Restore the previous main and secondary window layout on the next launch.',
  'app.settings.display.matchingNames': 'Matching Names',
  'app.settings.display.showRawJpg': 'Show Matching-Name RAW+JPG Pairs',
  'app.settings.display.showRawJpgHelp':
    'Show JPG/JPEG files with matching base names. Applies on the next scan or rescan.',
  'app.settings.display.stacking': 'Stacking',
  'app.settings.display.burstStack': 'Nikon Z Burst Auto Stack',
  'app.settings.display.burstStackHelp':
    'Group Nikon Z files with the same BurstGroupID within five minutes. You can change the lead image manually.',
  'app.settings.display.customTags': 'Custom Tags',
  'app.settings.display.customTagsEnable': 'Enable C.TAG',
  'app.settings.display.customTagsEnableHelp':
    'When off, hides C.TAG, the tag palette, and tags on thumbnails.',
  'app.settings.display.customTagsShortcuts': 'Number Shortcuts for C.TAG',
  'app.settings.display.customTagsShortcutsHelp':
    'On: 1–9/0 = C.TAG, Cmd+0–5 = ratings. Off: 0–5 = ratings, Cmd+1–9/0 = C.TAG.',
  'app.settings.display.memory.low': 'Low (for 8 GB)',
  'app.settings.display.memory.standard': 'Standard',
  'app.settings.display.memory.32gb': 'For 32 GB',
  'app.settings.display.memory.64gb': 'For 64 GB',
  'app.settings.integrations.externalApps': 'Register apps that open stills from the context menu.',
  'app.settings.integrations.noProgram':
    'This program does not exist or cannot be started. Choose another one.\n{{error}}',
  'app.settings.integrations.lightroom': 'Lightroom Sync',
  'app.settings.integrations.lightroomHelp': 'Send files to Adobe Lightroom.',
  'app.settings.integrations.adobeApiKeyPlaceholder': 'Enter your Adobe API Key',
  'app.settings.integrations.connectLightroom': 'Connect to Lightroom',
  'app.settings.integrations.exiftool': 'exiftool Extension',
  'app.settings.integrations.exiftoolEnable': 'Enable exiftool Extension',
  'app.settings.integrations.exiftoolHelp':
    'Look up the names of lenses that a camera records only as a number, and the ISO of early cameras. AF points are read without exiftool.',
  'app.settings.integrations.exiftoolInstalled': '✓ exiftool {{version}} installed',
  'app.settings.integrations.exiftoolMissing':
    '⚠ exiftool not found. See the manual for installation instructions.',
  'app.settings.integrations.exiftoolRescanHelp':
    'After installing exiftool and turning it on, right-click existing files and choose Rescan to look up their lens names.',
  'app.settings.integrations.critique': 'Critique',
  'app.settings.integrations.critiqueLanguage': 'Output Language',
  'app.settings.integrations.critiqueLanguageHelp':
    'Language for Apple Intelligence critique output. This is independent of the display language.',
  'app.settings.integrations.brimlore': 'Brimlore Integration',
  'app.settings.integrations.brimloreHelp': 'Send critiques to Brimlore as a knowledge base.',
  'app.settings.integrations.brimloreTokenPlaceholder': 'Paste from Brimlore settings',
  'app.settings.tools.quilltagExported':
    'Exported {{count}} metadata entries. They can be imported in Quilltag.',
  'app.settings.tools.quilltagExport': 'Export for Quilltag (.quilltag)',
  'app.settings.tools.quilltagExportHelp': 'Export EXIF metadata for Quilltag.',
  'app.settings.maintenance.scrub': 'Scrub Preview',
  'app.settings.maintenance.generating': 'Generating… {{completed}}/{{total}}',
  'app.settings.maintenance.generateScrub': 'Generate Scrub Preview',
  'app.settings.maintenance.generateScrubHelp': 'Generate scrub preview images for all videos.',
  'app.settings.maintenance.cache': 'Cache',
  'app.settings.maintenance.compressConfirm':
    'Compress the thumbnail cache to save disk space? Thumbnails larger than 640px will be resized. This may take a while.',
  'app.settings.maintenance.compress': 'Compress Thumbnails',
  'app.settings.maintenance.compressingProgress': 'Compressing… {{current}}/{{total}}',
  'app.settings.maintenance.compressing': 'Compressing…',
  'app.settings.maintenance.compressHelp': 'Resize to 640px to save disk space',
  'app.settings.maintenance.backgroundHelp': 'Runs in the background and continues after closing Settings.',
  'app.settings.maintenance.cacheBusy':
    'The cache is being built in the background. Try again after it completes.',
  'app.settings.maintenance.noMissingItems': 'No missing items found.',
  'app.settings.maintenance.refetchConfirm':
    'Re-fetch {{total}} missing items (metadata: {{metadata}}, thumbnails: {{thumbnails}}, scrub: {{scrub}})?',
  'app.settings.maintenance.refetch': 'Re-fetch Missing',
  'app.settings.maintenance.refetchHelp':
    'Re-fetch files with missing metadata, thumbnails, or scrub previews.',
  'app.settings.maintenance.compressDone':
    'Compression complete. {{compressed}} compressed, {{skipped}} skipped.',
  'app.settings.scrub.confirm': 'Generate scrub previews for {{count}} video(s)? This may take some time.',
  'app.settings.data.enableDelete': 'Enable Delete',
  'app.settings.data.enableDeleteHelp': 'Allow moving files to Kivoma Trash.',
  'app.settings.data.trashLimit': 'Trash Size Limit',
  'app.settings.data.trashCurrent': 'Current: {{current}} GB / Limit: {{limit}} GB',
  'app.settings.data.trashLimitRange': 'Enter a whole number from {{min}} to {{max}}.',
  'app.settings.data.emptyTrashConfirm':
    'Permanently delete all files in Kivoma Trash? This cannot be undone.',
  'app.settings.data.emptyTrash': 'Empty Trash',
  'app.settings.data.emptyTrashHelp': 'Permanently delete all trashed files.',
  'app.settings.data.cleanupConfirm':
    'Remove database entries for files that no longer exist on disk? Offline drives will be skipped.',
  'app.settings.data.cleanupNote':
    'Their ratings, tags, GPX locations, capture-time corrections, edits, edit variants, and thumbnails are deleted with them.',
  'app.settings.data.cleanupDone': 'Removed {{count}} missing file(s).',
  'app.settings.data.noMissingFiles': 'No missing files found.',
  'app.settings.data.cleanup': 'Clean Up Missing Files',
  'app.settings.data.cleanupHelp': 'Remove entries for missing files. Offline drives are skipped.',
  'app.settings.data.vision': 'Vision Analysis',
  'app.settings.data.analysisResetConfirm':
    'Reset Apple Intelligence analysis data? All files will be re-analyzed on the next search.',
  'app.settings.data.analysisResetDone': 'Apple Intelligence analysis data has been reset.',
  'app.settings.data.analysisReset': 'Reset Analysis',
  'app.settings.data.analysisResetHelp': 'Delete results and re-analyze on the next search.',
  'app.settings.data.reset': 'Reset',
  'app.settings.data.resetConfirm':
    'Delete library data and reset?\nDeleted for good: C.TAG assignments, capture-time corrections, stacks, edit variants with their edits and marks, LUT assignments, folder labels, saved filters and selections, and analysis data.\n\nRebuilt from the files: thumbnails, previews, and metadata.\n\nKept: the files on disk, the ratings, color labels, and edits of originals, GPX locations, folder registrations, and settings.',
  'app.settings.data.resetDone': 'Library data deleted. Rescanning folders.',
  'app.settings.data.resetAll': 'Delete All & Reset',
  'app.settings.data.resetHelp':
    'Delete caches, tag assignments, stacks, edit variants, and more, then rescan. Your files, ratings, folder registrations, and UI settings are preserved.',
  'app.settings.icloud.legacy': 'Legacy Mobile iCloud Sync',
  'app.settings.icloud.legacyHelp':
    'V3.0.0 discontinued mobile iCloud sync and keeps it off in the background. Local ratings on this Mac remain intact.',
  'app.settings.icloud.status': 'Current status: {{status}}',
  'app.settings.icloud.delete': 'Delete All Kivoma iCloud Data',
  'app.settings.icloud.deleteHelp':
    'Delete legacy CloudKit and iCloud Drive data for old mobile users. Local ratings and files on this Mac are kept.',
  'app.settings.icloud.deleteConfirm':
    'Delete all Kivoma data from CloudKit and iCloud Drive? Local ratings and files on this Mac will be kept. V3.0.0 will keep iCloud sync off after cleanup.',
  'app.settings.icloud.deleteFailed': 'Failed to delete iCloud data.\n{{error}}',
  'app.settings.icloud.deleted':
    'Deleted Kivoma iCloud data.\nCloudKit file info: {{files}}\nCloudKit ratings: {{ratings}}\niCloud Drive scrub entries: {{scrub}}\niCloud Drive LUT entries: {{luts}}',

  'ack.title': 'Acknowledgements',
  'ack.intro':
    'This app uses the following third-party software and runtimes. The applicable notices and full license texts are included.',
  'ack.platformDetails':
    'Depending on the platform, components run separately, as dynamic libraries, or as helper-linked code. Relinking and source-availability details are described in NOTICE.',
  'ack.viewNotice': 'View NOTICE',
  'ack.noticeTitle': 'NOTICE — Third-Party Software',
  'ack.loadFailed':
    'Internal error: license text could not be loaded. This is a build issue; please report it.',
  'ack.section.foundation': 'Application Foundation',
  'ack.section.video': 'Video Engine',
  'ack.section.raw': 'RAW / Still Development',
  'ack.section.runtime': 'Runtime / Tools',
} as const;
