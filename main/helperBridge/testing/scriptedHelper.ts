// Plays the CloudKit helper and the AI helper, which tests can't have. FOLDER holds its rules and gets its log.
import { appendFileSync, copyFileSync, existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as delay } from 'node:timers/promises';
import type { HelperCall, Rule } from './standInHelpers.ts';

const [folder = ''] = process.argv.slice(2);
const inFolder = (name: string) => path.join(folder, name);

/** The first rule that fits counts. A command without one succeeds. */
function ruleFor({ command, params }: HelperCall): Partial<Rule> {
  const rules: Rule[] = JSON.parse(readFileSync(inFolder('rules.json'), 'utf8'));
  const fits = (rule: Rule) => rule.command === command && JSON.stringify(params).includes(rule.about ?? '');
  return rules.find(fits) ?? {};
}

/** The picture that was judged serves as its own thumbnail and card. */
function drawCritique(id: string, { imagePath, outputDir }: HelperCall['params']) {
  const [thumbnailPath, critiqueCardPath] = ['thumb', 'card'].map((kind) => {
    const picturePath = path.join(String(outputDir), `${id}_${kind}.jpg`);
    copyFileSync(String(imagePath), picturePath);
    return picturePath;
  });
  return { thumbnailPath, critiqueCardPath };
}

async function answer(id: string, call: HelperCall): Promise<void> {
  const { data, error, acts } = ruleFor(call);
  appendFileSync(inFolder('calls.log'), `${JSON.stringify(call)}\n`);
  if (acts === 'exits') process.exit(3);
  while (acts === 'waits' && !existsSync(inFolder('go'))) await delay(10);

  const result =
    call.command === 'critique-photo' ? { ...drawCritique(id, call.params), ...Object(data) } : data;
  const reply = Buffer.from(`${JSON.stringify({ id, success: error === undefined, data: result, error })}\n`);
  if (acts === 'garbles') process.stdout.write('\n{"id": half\nnull\n{"id": "nobody", "success": true}\n');
  if (acts !== 'stutters') return void process.stdout.write(reply);
  for (const byte of reply) {
    process.stdout.write(Buffer.of(byte));
    await delay(1);
  }
}

for await (const line of createInterface(process.stdin)) {
  const { id, command, params } = JSON.parse(line);
  void answer(id, { command, params });
}
process.exit();
