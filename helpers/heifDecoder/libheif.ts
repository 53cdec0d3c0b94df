// libheif's C functions, as far as they are needed here. Each of them that can fail writes an error record to the
// address in its first argument; other results go to addresses that the caller passes too.
import loadLibrary from 'libheif-js/libheif-wasm/libheif.js';

export const library = loadLibrary();

/** Why a file cannot be decoded, in the library's words. */
export class HeifError extends Error {}

/** A code, a more exact one, and the address of a text. */
export const ERROR_RECORD_BYTES = 12;
const errorRecord = library._malloc(ERROR_RECORD_BYTES);
const resultPointer = library._malloc(8);

/** The memory moves when it grows: never keep one of these views. */
export const memory = {
  bytes: (): Uint8Array<ArrayBuffer> => library.HEAPU8,
  numbers: (): Uint32Array => library.HEAPU32,
};
export const numberAt = (address: number): number => memory.numbers()[address >>> 2] ?? 0;

export function attempt(call: (errorRecord: number) => void): void {
  call(errorRecord);
  if (numberAt(errorRecord) !== 0) throw new HeifError(textAt(numberAt(errorRecord + 8)));
}

/** The number, mostly an address, that a function answers besides its error record. */
export function answerOf(call: (errorRecord: number, resultPointer: number) => void): number {
  attempt((errorRecord) => call(errorRecord, resultPointer));
  return numberAt(resultPointer);
}

function textAt(address: number): string {
  const bytes = memory.bytes();
  return Buffer.from(bytes.subarray(address, bytes.indexOf(0, address))).toString();
}
