// A process of its own for each picture, since LibRaw's memory never shrinks: it develops one RAW file into a KVR16
// file. messages.ts describes its command line. Its threads begin in this file too.
import { once } from 'node:events';
import { parseArgs } from 'node:util';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { type DevelopOrder, develop } from './develop.ts';
import { type Work, work } from './work.ts';

if (isMainThread) {
  const answer = await develop(readCommandLine(), {
    unpackPieces: (order) => onNewThread('unpackPieces', order),
    developStrip: (order) => onNewThread('developStrip', order),
  });
  // After a failure, other threads may still be at work.
  process.stdout.write(`${JSON.stringify(answer)}\n`, () => process.exit('reason' in answer ? 1 : 0));
} else {
  const { name, order }: { name: keyof Work; order: never } = workerData;
  parentPort?.postMessage(await work[name](order));
}

async function onNewThread(name: keyof Work, order: object) {
  const [answer] = await once(new Worker(import.meta.filename, { workerData: { name, order } }), 'message');
  return answer;
}

function readCommandLine(): DevelopOrder {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: {
      demosaic: { type: 'string', default: 'ahd' },
      'xtrans-passes': { type: 'string', default: '3' },
      fbdd: { type: 'string', default: '0' },
      highlight: { type: 'string', default: '0' },
      'long-edge': { type: 'string' },
      strips: { type: 'string' },
    },
  });
  const [source, target] = positionals;
  if (!source || !target) throw new Error('An input file and an output file are needed');
  return {
    source,
    target,
    demosaic: values.demosaic,
    xtransPasses: Number(values['xtrans-passes']),
    fbdd: Number(values.fbdd),
    highlight: Number(values.highlight),
    longEdge: Number(values['long-edge']) || undefined,
    strips: Number(values.strips) || undefined,
  };
}
