import { execFile } from 'node:child_process';

// One "-o" each: with several "name=" in one, some systems take the rest for the heading of the first.
const COLUMNS = ['pid=', '%cpu=', 'rss=', 'etime=', 'command='].flatMap((column) => ['-o', column]);

/** The line that `ps` prints about a process, empty when there is no such process. */
export function processLine(pid: number): Promise<string> {
  return new Promise((resolve, reject) => {
    execFile('ps', [...COLUMNS, '-p', String(pid)], { timeout: 2000 }, (error, stdout, stderr) => {
      // An unknown process ends `ps` with code 1 and no output; a real failure prints a message.
      const isGone = error?.code === 1 && stdout.trim() === '' && stderr === '';
      if (error && !isGone) reject(error);
      else resolve(stdout.trim().split('\n', 1).join());
    });
  });
}

/** Null for a line in another form. `elapsed` stays as `ps` prints it, such as "2-03:04:05". */
export function parseUsage(line: string) {
  const [, pid, cpuPercent, rssKB, elapsed, command] =
    /^(\d+)\s+([\d.]+)\s+(\d+)\s+(\S+)\s+(.*)$/.exec(line) ?? [];
  if (pid === undefined) return null;
  return {
    pid: Number(pid),
    cpuPercent: Number(cpuPercent),
    rssKB: Number(rssKB),
    rssMB: Math.round((Number(rssKB) / 1024) * 10) / 10,
    elapsed,
    command,
  };
}
