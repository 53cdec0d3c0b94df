import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';

/** Windows takes no command line of more than 32,767 characters. */
const LONGEST_COMMAND_LINE = 32_000;

/** Opens files with an application. Fails with the reason when the application does not start. */
export async function openWith(
  platform: NodeJS.Platform,
  appPath: string,
  filePaths: readonly string[],
): Promise<void> {
  if (platform === 'darwin') return openBundle(appPath, filePaths);
  for (const part of platform === 'win32' ? partsFor(appPath, filePaths) : [filePaths]) {
    const program = spawn(appPath, part, { detached: true, stdio: 'ignore' });
    await once(program, 'spawn');
    program.unref();
  }
}

/** As many files in each as fit into one command line. */
function partsFor(appPath: string, filePaths: readonly string[]): string[][] {
  const parts: string[][] = [];
  let room = 0;
  for (const filePath of filePaths) {
    // With a blank and quotes.
    const length = filePath.length + 3;
    if (room < length) {
      parts.push([]);
      room = LONGEST_COMMAND_LINE - appPath.length;
    }
    parts.at(-1)?.push(filePath);
    room -= length;
  }
  return parts;
}

/** An application on macOS is a folder, which the tool "open" starts. It ends once that is done or has failed. */
async function openBundle(appPath: string, filePaths: readonly string[]): Promise<void> {
  const open = spawn('open', ['-a', appPath, ...filePaths], { stdio: ['ignore', 'ignore', 'pipe'] });
  const [reason, [exitCode]] = await Promise.all([text(open.stderr), once(open, 'close')]);
  if (exitCode !== 0) throw new Error(reason.trim());
}
