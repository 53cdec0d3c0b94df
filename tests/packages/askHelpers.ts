// Runs on the Node of the system that the application was packed for, and asks each helper of the packed tree for
// something real: TREE RAW HEIF ANSWERS
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import path from 'node:path';

const [application = '', raw = '', heif = '', answersPath = ''] = process.argv.slice(2);
const script = (name: string) => path.join(application, 'dist/main', `${name}.js`);
const target = (name: string) => path.join(path.dirname(answersPath), name);
const load = createRequire(script('main'));

async function ask(helper: string, question: object): Promise<unknown> {
  const child = fork(script(helper), { serialization: 'advanced' });
  child.send(question);
  const [answer] = await once(child, 'message');
  child.disconnect();
  return answer;
}

async function develop(): Promise<unknown> {
  const settings = { demosaic: 'ahd', xtransPasses: 3, fbdd: 0, highlight: 0 };
  await ask('rawDeveloper', { source: raw, target: target('raw.kvr16'), ...settings });
  const header = readFileSync(target('raw.kvr16')).subarray(0, 16);
  return [header.toString('latin1', 0, 8), header.readUInt32LE(8), header.readUInt32LE(12)];
}

const shot = {
  cameraMake: 'NIKON CORPORATION',
  cameraModel: 'NIKON Z 8',
  lensModel: 'NIKKOR Z 24-70mm f/4 S',
  focalLength: 24,
  aperture: 4,
  distance: 10,
  width: 600,
  height: 400,
};
const questions = {
  raw: develop,
  heif: () => ask('heifDecoder', { source: heif, target: target('heif.tif'), depth: 16 }),
  lens: () =>
    ask('lensDatabase', { database: { folder: path.join(application, 'dist/lensfun'), revision: 0 }, shot }),
  vision: () => ask('vision', { task: 'load' }),
  database: async () => new (load('better-sqlite3'))(':memory:').prepare('SELECT 1 AS one').get(),
  picture: async () => load('sharp')(target('heif.tif')).metadata(),
};

const answers: Record<string, unknown> = {};
for (const [name, answer] of Object.entries(questions)) answers[name] = await answer().catch(String);
writeFileSync(answersPath, JSON.stringify(answers));
process.exit();
