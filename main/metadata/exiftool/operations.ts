import { handle } from '../../../bridge/main/index.ts';
import { forgetProgramPaths, runHelper } from '../../programs/index.ts';
import { getSetting, setSetting } from '../../store/index.ts';
import { getExiftoolPath } from './readTags.ts';

const SETTING = 'exiftool_extension_enabled';

/**
 * Whether exiftool is asked for the names of lenses while files are read. On until it is switched off, since Nikon F
 * lenses have no name without it. Exports ask it regardless.
 */
export const isExiftoolExtensionEnabled = () => getSetting(SETTING) !== '0';

export function registerExiftoolExtIPC(): void {
  handle('exiftoolExtGetEnabled', isExiftoolExtensionEnabled);
  handle('exiftoolExtSetEnabled', (_sender, enabled) => {
    setSetting(SETTING, enabled ? '1' : '0');
    forgetProgramPaths();
    return { ok: true as const };
  });
  handle('exiftoolExtGetStatus', async () => {
    forgetProgramPaths();
    const path = getExiftoolPath();
    const run = await runHelper(path, ['-ver'], { timeoutMs: 3000 });
    const version = run.ok ? run.output.toString().trim() : null;
    return { path, version, available: version !== null };
  });
}
