// The application, which here can open a second main window, as users never can: for tests of what windows send each
// other.
import { readFileSync } from 'node:fs';
import { registerHooks } from 'node:module';
import path from 'node:path';
import { app } from 'electron';

// The sources run unbuilt here, and only the build knows that "?raw" asks for a file's text.
registerHooks({
  load(url, context, next) {
    if (!url.endsWith('?raw')) return next(url, context);
    const source = `export default ${JSON.stringify(readFileSync(new URL(url), 'utf8'))}`;
    return { format: 'module', source, shortCircuit: true };
  },
});
await import('../../main/main.ts');
const { createWindow } = await import('../../main/shell/mainWindow.ts');

app.getAppPath = () => path.resolve(import.meta.dirname, '../..');
Reflect.set(globalThis, 'createWindow', createWindow);
