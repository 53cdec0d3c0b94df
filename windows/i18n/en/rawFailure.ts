export const rawFailure = {
  title: 'Cannot open RAW',
  unsupported:
    'The current Nikon SDK cannot open this RAW. It was not exported to JPEG/HEIF or added to Photos.',
  guidance:
    'Retrying the same settings will not help. Check for a Kivoma update with a compatible SDK. Use an existing camera JPEG or an image converted by software that supports this camera. A visible thumbnail does not mean RAW development is supported.',
  failed: 'Export failed',
  close: 'Close',
  help: 'Nikon SDK support',
  retry: 'Retry',
  selected: 'Failed files remain selected. Check the cause and export settings.',
  hlgIncompatible:
    'HDR HEIF does not support some of the current adjustments. Reset unsupported adjustments or export as JPG.',
  noEngine: 'No installed engine can develop this file, and it holds no JPEG of full size.',
  tooLarge: 'The picture is too large to be exported. The file itself is fine.',
  notDrawn:
    "The picture could not be drawn. It may be too large for this computer's graphics card. The file itself is fine.",
  unknownKind: "This kind of picture can't be opened. The file is not damaged.",
  damaged: 'The picture could not be decoded. The file may be damaged or incomplete.',
  unreadableEdit: 'The saved edit cannot be read. Edit the photo again in the editor, or remove its edit.',
  cutOff: 'Not exported, because the window had stopped working.',
  diskFull: 'The disk is full. Free some space, then try again.',
  noAccess: 'Access was denied. Check the permissions of the folder, or choose another one.',
  nameTooLong: 'The file name is too long for this folder. Please give the photo a shorter name.',
  notFound: 'The file or folder was not found. Check that its disk is connected.',
  diskFailed: 'The disk does not respond. Check its connection, then try again.',
  inUse: 'Another program is using the file. Close it there, then try again.',
  libraryInUse:
    'Another program is using the library, so your last changes were not saved. Close that program, then try again.',
  libraryDamaged:
    'The library is damaged, so your last changes were not saved. Quit the app, then put a backup of the library in its place. The manual says where it is.',
};

export type RawFailureTexts = typeof rawFailure;
