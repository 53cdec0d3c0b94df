import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';

// PowerShell has read its input, in the old encoding of the console, before the script can choose another one.
// So each line is the Base64 of a path's UTF-8 bytes, which every encoding leaves as it is.
const script = `
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Windows.Forms
$files = New-Object System.Collections.Specialized.StringCollection
foreach ($line in $input) {
  [void]$files.Add([Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($line)))
}
[Windows.Forms.Clipboard]::SetFileDropList($files)`;

/** Fails with the reason when the clipboard does not take the files. */
export async function setWindowsFileDropList(filePaths: readonly string[]): Promise<void> {
  // By its full path: a program of the same name in the current folder is never run.
  const program = `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`;
  const powershell = spawn(program, ['-NoProfile', '-STA', '-Command', script], {
    stdio: ['pipe', 'ignore', 'pipe'],
    timeout: 5000,
    windowsHide: true,
  });
  // When it ends before it has read everything, its exit code and error output give the reason.
  powershell.stdin.on('error', () => {});
  powershell.stdin.end(filePaths.map((filePath) => `${Buffer.from(filePath).toString('base64')}\n`).join(''));

  const [reason, [exitCode]] = await Promise.all([text(powershell.stderr), once(powershell, 'close')]);
  if (exitCode !== 0) throw new Error(reason.trim() || 'The clipboard did not take the files in time');
}
