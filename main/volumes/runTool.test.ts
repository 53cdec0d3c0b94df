import { expect, it } from 'vitest';
import { outputOf } from './runTool.ts';

const node = (script: string, limitMs = 10_000) => outputOf(process.execPath, ['-e', script], limitMs);

it('reads what a Japanese Windows prints', async () => {
  // "リモート名 \\nas\表" in Shift JIS, where the second byte of the last letter is that of a backslash.
  const printed = '838a8382815b836796bc205c5c6e61735c955c';
  expect(await node(`process.stdout.write(Buffer.from('${printed}', 'hex'))`)).toBe('リモート名 \\\\nas\\表');
});

it('fails when the tool fails, whatever it printed', async () => {
  await expect(node("console.log('Volume UUID: AAAA'); process.exitCode = 1")).rejects.toThrow();
});

it('gives up on a tool that hangs and does not listen', async () => {
  const hanging = node("process.on('SIGTERM', () => {}); setInterval(() => {}, 1000)", 300);
  await expect(hanging).rejects.toThrow('No answer');
});
