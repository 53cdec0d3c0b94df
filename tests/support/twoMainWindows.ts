// The application, which here can open a second main window, as users never can: for tests of what windows tell each
// other.
import path from 'node:path';
import { app } from 'electron';
import '../../main/main.ts';
import { openMainWindow } from '../../main/shell/mainWindow.ts';

app.getAppPath = () => path.resolve(import.meta.dirname, '../..');
Reflect.set(globalThis, 'openMainWindow', openMainWindow);
