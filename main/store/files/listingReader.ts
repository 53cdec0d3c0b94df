// The thread that reads the listing. It ends by itself, and its connection to the library with it. It starts while the
// application is busiest, so it must load little code.
import { parentPort } from 'node:worker_threads';
import { findSidecars } from '../../../common/library/sidecars.ts';
import { setConnection } from '../connection.ts';
import { openForReading } from '../openForReading.ts';
import { type PackedFiles, readPackedFiles } from './packedFiles.ts';

export interface Reading {
  /** The library's file. */
  library: string;
  /** Ends with a separator. */
  thumbnailFolder: string;
  showJpegSidecars: boolean;
}

/** What the thread sends: the files part by part, and then those of them that are hidden beside a RAW file. */
export type Read = PackedFiles | { hidden: string[] };

parentPort?.once('message', ({ library, thumbnailFolder, showJpegSidecars }: Reading) => {
  setConnection(openForReading(library));
  const namesIn = new Map<string, string[]>();
  for (const files of readPackedFiles(thumbnailFolder)) {
    addNames(files, namesIn);
    // The bytes are transferred, not copied.
    const columns = Object.values(files.columns).map(({ buffer }) => buffer);
    parentPort?.postMessage(files satisfies Read, columns);
  }
  const hidden = [...namesIn].flatMap(([directory, names]) =>
    findSidecars(names, showJpegSidecars).map((name) => directory + name),
  );
  parentPort?.postMessage({ hidden } satisfies Read);
});

function addNames({ columns, directories }: PackedFiles, namesIn: Map<string, string[]>): void {
  const directoryOf: number[] = valuesOf(columns.directory);
  valuesOf(columns.fileName).forEach((name: string, position: number) => {
    const directory = directories[directoryOf[position] ?? 0] ?? '';
    const names = namesIn.get(directory);
    if (names) names.push(name);
    else namesIn.set(directory, [name]);
  });
}

const valuesOf = (json: Uint8Array) => JSON.parse(new TextDecoder().decode(json));
