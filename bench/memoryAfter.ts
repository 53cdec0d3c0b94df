/** The gigabytes that the page and the main process hold after each script. */
export async function memoryAfter(
  { BrowserWindow }: typeof import('electron'),
  given: string[],
): Promise<number[]> {
  const { execFileSync } = process.getBuiltinModule('node:child_process');
  const page = BrowserWindow.getAllWindows()[0]?.webContents;
  const held: number[] = [];
  for (const script of given) {
    await page?.executeJavaScript(script);
    const kilobytes = Number(execFileSync('ps', ['-o', 'rss=', '-p', String(page?.getOSProcessId())]));
    held.push((kilobytes * 1024 + process.memoryUsage.rss()) / 1e9);
  }
  return held;
}
