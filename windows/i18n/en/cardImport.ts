export const cardImport = {
  'import.title': 'Import Settings',
  'import.saveFailed': 'Failed to save settings',
  'import.selectSourceDialog': 'Select source folder (SD card, etc.)',
  'import.noLibraryFolder': 'No library folder is registered in Kivo. Add a folder before importing.',
  'import.source': 'Source (subfolders are scanned recursively)',
  'import.chooseFolder': '📂 Choose Folder',
  'import.destination': 'Destination (inside a registered Kivo folder)',
  'import.behavior':
    'Recursively scans the source and copies supported files (NEF, JPG, DNG, ARW, CR3, etc.) into yyyy/mm folders. Source files such as those on an SD card are not modified. SHA-256 matches are skipped; same-name files with different content are renamed.',
  'import.stillsOnly':
    'Only RAW, JPEG and HEIF stills are imported. Video clips, TIFF, PNG and all other files stay on the card.',
  'import.sameDisk':
    'The destination is on the same disk as the source. Formatting that disk erases the copies too.',
  'import.incomplete': 'Some files were not imported. Do not format the card yet.',
  'import.emptyFile': 'The file is empty.',
  'import.unfinishedFile': 'The file is not complete yet, or has changed meanwhile.',
  'import.closing':
    'Photos are still being imported\nIf the window closes now, some will be missing from the library. Do not format the card yet.',
  'import.previewHint': 'Choose both a source and destination to see a preview.',
  'import.buildingPreview': 'Building preview…',
  'import.running': 'Importing… Please wait',
  'import.complete':
    '✅ Complete: {{applied}} / skipped: {{skipped}} / deferred: {{deferred}} / failed: {{failed}}',
  'import.sourceFolder': 'Source Folder',
  'import.chooseSource': 'Select source folder',
  'import.autoInterval': 'Auto-import Interval',
  'import.secondsUnit': 'sec',
  'import.autoHint':
    'While on, the PC runs the saved Organize settings periodically. The manual mobile button remains available.',
  'import.extensions': 'Extensions',
  'import.driveMove': 'Move within Drive',
  'import.driveDestination': 'Destination (subfolder in Drive)',
  'import.chooseDriveDestination': 'Select Drive destination',
  'import.localCopy': 'Copy to Local',
  'import.localDestination': 'Destination (Mac / external SSD)',
  'import.chooseLocalDestination': 'Select local destination',
  'import.organizeWarning':
    '⚠ Do not register the Organize source folder in Kivo. Moving files within Drive from a registered folder can orphan ratings, edit parameters, and other database records. See the manual for details.',
  'import.run': 'Import {{count}} file(s)',
  'import.saveSettings': 'Save Settings',
  'import.breakdown': 'Import Breakdown',
  'import.total': 'Total',
  'import.files': '{{count}} files',
  'import.moreErrors': '…and {{count}} more',
  'import.pending':
    '{{count}} file(s) still being downloaded or verified by Google Drive were deferred. You can import them after verification completes.',
  'import.noReadyFiles': 'No eligible files have finished downloading and verification yet.',
  'import.noFiles': 'No eligible files found.',
  'import.columnFile': 'File',
  'import.columnImport': 'Import',
  'import.showingFirst': '…showing first 200 of {{total}}',
  'import.tabImport': 'Import',
  'import.tabOrganize': 'Organize',
  'import.localSummary': 'new: {{newCount}} / rename: {{renameCount}} / skip: {{skipCount}}',

  'organize.missingSettings':
    'Organize is not configured. Set a source folder and a Drive or Local destination on the Organize tab in Import.',
  'organize.title': 'Run Organize',
  'organize.preparing': 'Preparing…',
  'organize.running': 'Organizing… Please wait',
  'organize.closing':
    'Files are still being organized\nIf the window closes now, the rest will stay in the source folder.',
  'organize.deferred':
    '{{count}} file(s) still being downloaded or verified by Google Drive were deferred. They will be imported automatically or on the next run.',
  'organize.complete':
    '✅ Complete: {{applied}} / skipped: {{skipped}} / failed: {{failed}} / deferred: {{deferred}}',
} as const;
