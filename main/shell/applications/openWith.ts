import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';

/** Opens files with an application. Fails with the reason when the application does not start. */
export async function openWith(
  platform: NodeJS.Platform,
  appPath: string,
  filePaths: readonly string[],
): Promise<void> {
  if (platform === 'darwin') return openBundle(appPath, filePaths);
  const program = spawn(appPath, filePaths, { detached: true, stdio: 'ignore' });
  await once(program, 'spawn');
  program.unref();
}

/** An application on macOS is a folder, which the tool "open" starts. It ends once that is done or has failed. */
async function openBundle(appPath: string, filePaths: readonly string[]): Promise<void> {
  const open = spawn('open', ['-a', appPath, ...filePaths], { stdio: ['ignore', 'ignore', 'pipe'] });
  const [reason, [exitCode]] = await Promise.all([text(open.stderr), once(open, 'close')]);
  if (exitCode !== 0) throw new Error(reason.trim());
}
