// Plays the makers' helper programs, which tests can't have: PROGRAM LOG ARGUMENTS…
// Words in the name of the file that is decoded make it misbehave.
import { appendFileSync, existsSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as delay } from 'node:timers/promises';
import { kvr16Header } from '../../../common/decoding/kvr16.ts';

const [program = '', log = '', ...args] = process.argv.slice(2);
const [WIDTH, HEIGHT] = [96, 64];

const note = (words: string[]) => appendFileSync(log, `${JSON.stringify([program, ...words])}\n`);
const print = (answer: unknown) => console.log(JSON.stringify(answer));

/**
 * Writes the picture for one source, or throws to refuse it. Only the file's own name is searched
 * for the special words, so the name of a folder has no effect.
 */
async function render([source = '', target = '']: string[]): Promise<void> {
  const says = (word: string) => path.basename(source).includes(word);
  if (says('unsupported')) throw new Error('OpenSession failed: 0x00000003');
  // Only a worker crashes. The same file succeeds in a process of its own, which lets tests see
  // the fallback.
  if (says('crash') && args[0] === '--worker') process.exit(9);
  while (says('hang') && !existsSync(`${source}.go`)) await delay(10);

  const brightest = says('black') ? 0 : 60_000;
  const samples = Uint16Array.from({ length: WIDTH * HEIGHT * 3 }, (_, index) => {
    const pixel = Math.floor(index / 3);
    // Red grows from left to right, green from top to bottom, and blue, for which the list has no
    // third entry, stays at half. Column 48 of row 32 gets 30000, 30468 and 30000.
    return brightest * ([(pixel % WIDTH) / WIDTH, pixel / WIDTH / HEIGHT][index % 3] ?? 0.5);
  });
  if (/16$/.test(target))
    return writeFileSync(target, Buffer.concat([kvr16Header(WIDTH, HEIGHT), Buffer.from(samples.buffer)]));
  const { default: sharp } = await import('sharp');
  const picture = sharp(samples, { raw: { width: WIDTH, height: HEIGHT, channels: 3 } }).toColourspace(
    'srgb',
  );
  writeFileSync(target, await picture.toFormat(target.endsWith('.png') ? 'png' : 'jpeg').toBuffer());
}

async function nikonAnswer(command: string, given: string[]): Promise<unknown> {
  if (command === 'list-pc') return { ids: [1, 3, 8, 101, 999] };
  if (command === 'info') return { asShotKelvin: 5200 };
  return render(given);
}

async function workAsNikonWorker(): Promise<void> {
  print({ ready: true });
  for await (const line of createInterface(process.stdin)) {
    const { id, command, args: given = [] } = JSON.parse(line);
    note(['worker', command, ...given]);
    if (command === 'shutdown') return;
    // A refusal becomes an answer, so the worker lives on for the next line. Requests are worked
    // on one at a time, so one that hangs holds up those behind it.
    await nikonAnswer(command, given).then(
      (data) => print({ id, success: true, data }),
      (error) => print({ id, success: false, error: error.message }),
    );
  }
}

async function runOnce(): Promise<unknown> {
  const [first = ''] = args;
  if (first === '--probe-cpu') return { avx2: true, x64v3: true };
  // A one-off decode starts with the path instead of a command, so it matches neither name and is
  // rendered.
  if (program === 'nikon-sdk-helper') return nikonAnswer(first.replace(/^--/, ''), args);
  if (first !== '--probe') await render(args);
  // The missing 0.0005 of height lies within the tolerance of the report's crop check, so this
  // counts as no crop.
  if (program !== 'Kivoma-AppleRaw') return { engine: 'libraw', cameraCrop: { x: 0, y: 0, w: 1, h: 0.9995 } };
  const versions = { selectedDecoderVersion: '8', supportedDecoderVersions: ['7', '8'] };
  return { raw16LinearInput: false, probe: { ...versions, sharpnessSupported: true, detailSupported: 1 } };
}

// Noted before any work, so that starts which later fail or hang are in the log too.
note(args);
if (args[0] === '--worker') await workAsNikonWorker();
else
  await runOnce().then(print, (error) => {
    // The reason goes to the error output and the exit code tells of the failure, leaving no JSON
    // answer on the standard output.
    console.error(error.message);
    process.exit(1);
  });
