// What `import ... from 'electron'` yields in the local shell: the part of Electron that the application uses,
// a file for each thing. What is missing here does not exist, and importing it fails at once.
export { app } from './app.ts';
export { BrowserWindow } from './browserWindow.ts';
export { ClipboardItem, clipboard } from './clipboard.ts';
export { dialog } from './dialog.ts';
export { ipcMain } from './ipcMain.ts';
export { Menu } from './menu.ts';
export { nativeImage } from './nativeImage.ts';
export { nativeTheme } from './nativeTheme.ts';
export { net } from './net.ts';
export { powerMonitor } from './powerMonitor.ts';
export { powerSaveBlocker } from './powerSaveBlocker.ts';
export { protocol } from './protocol.ts';
export { safeStorage } from './safeStorage.ts';
export { screen } from './screen.ts';
export { session } from './session.ts';
export { shell } from './shell.ts';
export { webContents } from './webContents.ts';
