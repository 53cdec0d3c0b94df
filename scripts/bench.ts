// Measures the figures that the files in `bench/` declare, and prints them as a table with their limits. Arguments
// choose figures by their keys.
import { globSync } from 'node:fs';
import { availableParallelism, loadavg } from 'node:os';
import path from 'node:path';
import type { Figure, Figures } from '../bench/figure.ts';
import { buildWhenChanged } from './build.ts';

const root = path.resolve(import.meta.dirname, '..');
const chosen = process.argv.slice(2);

await buildWhenChanged();
printRow('figure', 'measured', 'against', 'hold', '');
for (const file of globSync('bench/*.ts', { cwd: root }).sort()) {
  const { figures = {} }: { figures?: Figures } = await import(`../${file}`);
  for (const [key, figure] of Object.entries(figures))
    if (chosen.length === 0 || chosen.includes(key)) await measure(figure);
}

async function measure({ name, against, atMost, unit, measure }: Figure) {
  try {
    const { value, reference } = await measure();
    const beside = reference ? `${against} ${reference.toFixed(2)} ${unit ?? 's'}` : clock();
    const hold = reference ? `at most ${atMost} times` : `at most ${atMost} ${unit ?? 's'}`;
    const holds = value <= atMost * (reference ?? 1);
    printRow(name, `${value.toFixed(2)} ${unit ?? 's'}`, beside, hold, holds ? 'holds' : 'TOO SLOW');
  } catch (error) {
    printRow(name, 'failed', '', '', String(error));
  }
}

/** A busy machine is slower: what else runs on it belongs to the figure. */
function clock(): string {
  const [busy = 0] = loadavg();
  return `the clock, ${busy.toFixed()} busy on ${availableParallelism()} cores`;
}

function printRow(...cells: string[]) {
  const widths = [52, 10, 34, 16, 0];
  console.log(cells.map((cell, column) => cell.padEnd(widths[column] ?? 0)).join('  '));
}
