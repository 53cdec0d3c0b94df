// The application, which here can open a second main window, as users never can: for tests of what windows send each
// other.
import path from 'node:path';
import { app } from 'electron';
import '../../main/main.ts';
import { createWindow } from '../../main/shell/mainWindow.ts';

app.getAppPath = () => path.resolve(import.meta.dirname, '../..');
Reflect.set(globalThis, 'createWindow', createWindow);
